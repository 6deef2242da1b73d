/*
 * Reads and writes values in profiles, where an application and a key together name a value. An
 * IProfile opens its own file and closes it again, while the user and system profiles are fixed
 * handles that are not closed. Calls that leave out the application use the default one. Questions
 * about names go through a Cursor, which reads the whole list when it is made and then walks its
 * own copy.
 */
#include "iprofile.hpp"
#include "iexcept.hpp"
#include "irequire.h"
#include "platform/services/profiles.h"
#include "runtel.hpp"
#include <algorithm>

// ---- Profiles and their files

static bool isFile(long profile) { return profile > 0; }

static long openFile(const char* name)
{
    const long profile = PrfOpenProfile(0, name);
    require(profile, "PrfOpenProfile", IEXCEPTION_LOCATION());
    return profile;
}

IProfile::IProfile(const char* fileName)
{
    if (!fileName)
        IException::assertParameter("profName != 0", IEXCEPTION_LOCATION());
    profile = openFile(fileName);
    this->fileName = fileName;
}

// A copy opens the file a second time by its name, so that each object can close its own handle.
// The handles of the user and system profiles are simply taken over.
long IProfile::opened(const IProfile& other)
{
    return isFile(other.profile) ? openFile(other.fileName) : other.profile;
}

IProfile::IProfile(const IProfile& other)
    : IVBase(other), profile(opened(other)), fileName(other.fileName),
      defaultApplication(other.defaultApplication)
{}

IProfile& IProfile::operator=(const IProfile& other)
{
    if (profile == other.profile)
        return *this;
    // Opened before the old file is closed: if opening throws, this object still has its profile.
    const long next = opened(other);
    closeFile();
    profile = next;
    fileName = other.fileName;
    defaultApplication = other.defaultApplication;
    return *this;
}

void IProfile::closeFile()
{
    if (isFile(profile))
        PrfCloseProfile(profile);
}
IProfile::~IProfile() { closeFile(); }

// Asks twice: the first call finds the lengths, the second fills buffers of that size. The name is
// empty if the first call fails.
static IString standardName(bool isUsers)
{
    ProfileNames names{};
    if (!PrfQueryProfile(0, &names))
        return {};
    std::vector<char> user(names.userLength), system(names.systemLength);
    names.user = user.data();
    names.system = system.data();
    PrfQueryProfile(0, &names);
    return isUsers ? names.user : names.system;
}
IProfile IProfile::userProfile() { return {PROFILE_USER, standardName(true)}; }
IProfile IProfile::systemProfile() { return {PROFILE_SYSTEM, standardName(false)}; }

// Does nothing, and reports nothing, when the name is that of the user or system profile in use.
void IProfile::deleteProfile(const char* fileName)
{
    const IString name = fileName;
    if (name != standardName(true) && name != standardName(false))
        runtel::remove(fileName);
}

// ---- Values

IProfile& IProfile::setDefaultApplicationName(const char* application)
{
    defaultApplication = application;
    return *this;
}

// Only null selects the default application. An empty text is passed on as it is.
IString IProfile::applicationFor(const char* application) const
{
    if (application)
        return application;
    if (defaultApplication.length() == 0)
        IException::assertParameter("defApplName.length() > 0", IEXCEPTION_LOCATION());
    return defaultApplication;
}

static void requireKey(const char* key)
{
    if (!key)
        IException::assertParameter("key != 0", IEXCEPTION_LOCATION());
}

unsigned long IProfile::length(const char* key, const char* application) const
{
    requireKey(key);
    std::uint32_t size = 0;
    require(PrfQueryProfileSize(profile, applicationFor(application), key, &size),
            "PrfQueryProfileSize", IEXCEPTION_LOCATION());
    return size;
}

IString IProfile::elementWithKey(const char* key, const char* application) const
{
    auto size = static_cast<std::uint32_t>(length(key, application));
    // The extra byte keeps the buffer from being empty when the value is. The length comes from
    // the size and not from a terminator, so zero bytes within a value are kept.
    std::vector<char> value(size + 1);
    require(PrfQueryProfileData(profile, applicationFor(application), key, value.data(), &size),
            "PrfQueryProfileData", IEXCEPTION_LOCATION());
    return IString(value.data(), size);
}

long IProfile::integerWithKey(const char* key, const char* application) const
{
    requireKey(key);
    std::int32_t value = 0;
    std::uint32_t size = sizeof value;
    require(PrfQueryProfileData(profile, applicationFor(application), key, &value, &size),
            "PrfQueryProfileData", IEXCEPTION_LOCATION());
    return value;
}

IProfile& IProfile::write(const char* key, const void* value, unsigned long length,
                          const char* application)
{
    requireKey(key);
    require(PrfWriteProfileData(profile, applicationFor(application), key, value,
                                static_cast<std::uint32_t>(length)),
            "PrfWriteProfileData", IEXCEPTION_LOCATION());
    return *this;
}

IProfile& IProfile::addOrReplaceElementWithKey(const char* key, const IString& value,
                                               const char* application)
{
    // The length goes along, so the value is stored as bytes without a terminator.
    return write(key, static_cast<const char*>(value), value.length(), application);
}
IProfile& IProfile::addOrReplaceElementWithKey(const char* key, long value, const char* application)
{
    // Always 32 bits, however long a long is, because integerWithKey() reads the value back into
    // that type.
    const auto stored = static_cast<std::int32_t>(value);
    return write(key, &stored, sizeof stored, application);
}

IProfile& IProfile::deleteElementWithKey(const char* key, const char* application)
{
    requireKey(key);
    // To write null as the value is to remove the key.
    require(PrfWriteProfileString(profile, applicationFor(application), key, nullptr),
            "PrfWriteProfileString", IEXCEPTION_LOCATION());
    return *this;
}
IProfile& IProfile::deleteElementWithApplication(const char* application)
{
    // A null key removes the application with all its keys. If the caller names no application, it
    // is the default one that goes.
    require(PrfWriteProfileString(profile, applicationFor(application), nullptr, nullptr),
            "PrfWriteProfileString", IEXCEPTION_LOCATION());
    return *this;
}

// ---- Names

unsigned long IProfile::numberOfApplications() const { return Cursor(*this).names.size(); }
// Reads all the names just to count them, so a loop should ask once and keep the number.
unsigned long IProfile::numberOfKeys(const char* application) const
{
    return Cursor(*this, application).names.size();
}

IBase::Boolean IProfile::containsApplication(const char* application) const
{
    if (!application)
        IException::assertParameter("applName != 0", IEXCEPTION_LOCATION());
    return std::ranges::count(Cursor(*this).names, IString(application));
}
IBase::Boolean IProfile::containsKeyName(const char* key, const char* application) const
{
    requireKey(key);
    return std::ranges::count(Cursor(*this, application).names, IString(key));
}

IString IProfile::applicationOrKeyAt(const Cursor& cursor) const
{
    if (!cursor.isValid())
        IException::assertParameter("cursor.isValid()", IEXCEPTION_LOCATION());
    return cursor.names[cursor.position];
}

IProfile::Cursor::Cursor(const IProfile& profile) : profile(profile.profile), names(readNames()) {}
// readNames() uses the handle and the application, so both have to be declared before the names in
// the class. Only the handle is taken from the profile, which must therefore stay open for as long
// as the cursor may read again.
IProfile::Cursor::Cursor(const IProfile& profile, const char* application)
    : profile(profile.profile), application(profile.applicationFor(application)), names(readNames())
{}

// Without an application these are the names of the applications, otherwise the keys of that one.
std::vector<IString> IProfile::Cursor::readNames() const
{
    const char* const ofWhat =
        application.length() ? static_cast<const char*>(application) : nullptr;
    std::uint32_t size = 0;
    require(PrfQueryProfileSize(profile, ofWhat, nullptr, &size), "PrfQueryProfileSize",
            IEXCEPTION_LOCATION());
    // One zero byte more than the list needs, so that its last name ends within the buffer in any
    // case.
    std::vector<char> list(size + 1);
    PrfQueryProfileString(profile, ofWhat, nullptr, nullptr, list.data(), size + 1);
    std::vector<IString> found;
    // Each name ends with a zero and one more zero ends the list. For "ab" and "c" the size is 6:
    // names are found at 0 and 3, and at 5 the loop stops. Adding to the left side instead of
    // subtracting from the right keeps a size of 0 from wrapping round.
    for (std::size_t at = 0; at + 1 < size; at += found.back().length() + 1)
        found.emplace_back(&list[at]); // a name may be empty
    return found;
}

IBase::Boolean IProfile::Cursor::setToFirst() { return position = 0, isValid(); }
// An invalid cursor stays where it is, so calling this again after the end does no harm.
IBase::Boolean IProfile::Cursor::setToNext()
{
    if (isValid())
        ++position;
    return isValid();
}
// Before the first one there is none.
IBase::Boolean IProfile::Cursor::setToPrevious()
{
    if (isValid() && position)
        --position;
    else
        invalidate();
    return isValid();
}
IBase::Boolean IProfile::Cursor::setToLast()
{
    // Without names 0 is also their number, which makes the cursor invalid.
    position = names.empty() ? 0 : names.size() - 1;
    return isValid();
}

IBase::Boolean IProfile::Cursor::isValid(Boolean checkForChange) const
{
    // The check for changes reads the whole list again, and any name added, removed or moved makes
    // the cursor invalid.
    return position < names.size() && (!checkForChange || names == readNames());
}
// The position behind the last name is the mark of an invalid cursor.
void IProfile::Cursor::invalidate() { position = names.size(); }
