/*
 * Keeps settings under an application and a key by way of the platform's Prf calls, and reports
 * failed reads and writes as exceptions that name the public method. Texts and numbers are stored
 * through write(); texts and lists of names come back through readWhole(). An object either has a
 * file open, which a copy opens again for itself, or stands for one of the two standard profiles,
 * which it leaves open. A cursor reads its names when it is made and then walks through that list.
 * The methods that count or look for names make such a cursor for a single question.
 */
#include "iprofile.hpp"
#include "iexcept.hpp"
#include "platform/services/profiles.h"
#include "require.h"
#include "runtel.hpp"
#include <algorithm>
#include <string>

// ---- Profiles and their files

static bool isFile(long profile) { return profile > 0; }

static long openFile(const char* name, const ICaller& caller)
{
    const long profile = PrfOpenProfile(0, name);
    require(profile, "PrfOpenProfile", IExceptionLocation::in("iprofile", caller));
    return profile;
}

// The name is kept only once the file is open. If opening throws, the destructor doesn't run, so
// nothing is closed that was never opened.
IProfile::IProfile(const char* fileName)
{
    static const char function[] = "IProfile::IProfile(const char*)";
    if (!fileName)
        IException::assertParameter("profName != 0", IExceptionLocation::in("iprofile", function));
    profile = openFile(fileName, function);
    this->fileName = fileName;
}

// Gives the handle for a copy. A file is opened a second time, so that each object can close its
// own handle; the handle of a standard profile is simply shared.
long IProfile::opened(const IProfile& other, const ICaller& caller)
{
    return isFile(other.profile) ? openFile(other.fileName, caller) : other.profile;
}

IProfile::IProfile(const IProfile& other)
    : IVBase(other), profile(opened(other, "IProfile::IProfile(const IProfile&)")),
      fileName(other.fileName), defaultApplication(other.defaultApplication)
{}

IProfile& IProfile::operator=(const IProfile& other)
{
    if (profile == other.profile)
        return *this;
    // Opened before the old file is closed: if this throws, the object still has its old file and
    // names.
    const long next = opened(other, "IProfile::operator=(const IProfile&)");
    closeFile();
    profile = next;
    fileName = other.fileName;
    defaultApplication = other.defaultApplication;
    return *this;
}

// Only handles above 0 come from openFile(). Those of the standard profiles are left alone, so a
// temporary userProfile() can go without harm to others.
void IProfile::closeFile()
{
    if (isFile(profile))
        PrfCloseProfile(profile);
}
IProfile::~IProfile() { closeFile(); }

// Asks twice: the first call, without buffers, tells the lengths, the second fills buffers of that
// size. The result is empty if the first call fails.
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

// A standard profile is recognized by its name and passed over without an exception.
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

// Only a null pointer selects the default application; an empty text counts as a name. With
// neither a name nor a default, the exception names the caller.
IString IProfile::applicationFor(const char* application, const ICaller& caller) const
{
    if (application)
        return application;
    if (defaultApplication.length() == 0)
        IException::assertParameter("defApplName.length() > 0",
                                    IExceptionLocation::in("iprofile", caller));
    return defaultApplication;
}

// To the Prf calls a null key means the whole application: reading would list its keys, and
// deleteElementWithKey() would delete all of them. So it has to be stopped here.
static void requireKey(const char* key, const ICaller& caller)
{
    if (!key)
        IException::assertParameter("key != 0", IExceptionLocation::in("iprofile", caller));
}

unsigned long IProfile::length(const char* key, const char* application) const
{
    static const char function[] = "IProfile::length(const char*,const char*) const";
    requireKey(key, function);
    std::uint32_t size = 0;
    require(PrfQueryProfileSize(profile, applicationFor(application, function), key, &size),
            "PrfQueryProfileSize", IExceptionLocation::in("iprofile", function));
    return size;
}

// Another program may make the value longer before it is read.
static bool readWhole(long profile, const char* application, const char* key, std::string& value)
{
    // Goes in as the room in the buffer and comes back as the length of the value.
    auto size = static_cast<std::uint32_t>(value.size());
    while (!PrfQueryProfileData(profile, application, key, value.data(), &size)) {
        // Failing although the buffer was large enough is a real error. If 5 bytes were expected
        // and the value now has 9, size is 9, the buffer grows and the loop tries again.
        if (size <= value.size())
            return false;
        value.resize(size);
    }
    // The value may also have become shorter since its length was asked.
    value.resize(size);
    return true;
}

// The value is returned by its length, not up to the first zero, so a text with zeros inside comes
// back whole.
IString IProfile::elementWithKey(const char* key, const char* application) const
{
    static const char function[] = "IProfile::elementWithKey(const char*,const char*) const";
    requireKey(key, function);
    const IString owner = applicationFor(application, function);
    std::string value(length(key, owner), '\0');
    require(readWhole(profile, owner, key, value), "PrfQueryProfileData",
            IExceptionLocation::in("iprofile", function));
    return IString(value.data(), static_cast<unsigned>(value.size()));
}

// Reads both widths that addOrReplaceElementWithKey() stores for a number, and chooses by the
// stored size: 8 bytes as a 64-bit number, others as a 32-bit one.
long IProfile::integerWithKey(const char* key, const char* application) const
{
    static const char function[] = "IProfile::integerWithKey(const char*,const char*) const";
    requireKey(key, function);
    const IString owner = applicationFor(application, function);
    // The type of the argument sets how many bytes are asked for; its value doesn't matter.
    const auto read = [&](auto value) -> long {
        std::uint32_t size = sizeof value;
        require(PrfQueryProfileData(profile, owner, key, &value, &size), "PrfQueryProfileData",
                IExceptionLocation::in("iprofile", function));
        return value;
    };
    // The result isn't checked here: for a key that doesn't exist, the read that follows throws.
    std::uint32_t size = 0;
    PrfQueryProfileSize(profile, owner, key, &size);
    return size == sizeof(std::int64_t) ? read(std::int64_t{}) : read(std::int32_t{});
}

IProfile& IProfile::write(const char* key, const void* value, unsigned long length,
                          const char* application, const ICaller& caller)
{
    requireKey(key, caller);
    require(PrfWriteProfileData(profile, applicationFor(application, caller), key, value,
                                static_cast<std::uint32_t>(length)),
            "PrfWriteProfileData", IExceptionLocation::in("iprofile", caller));
    return *this;
}

IProfile& IProfile::addOrReplaceElementWithKey(const char* key, const IString& value,
                                               const char* application)
{
    return write(key, static_cast<const char*>(value), value.length(), application,
                 "IProfile::addOrReplaceElementWithKey(const char*,const IString&,const char*)");
}
IProfile& IProfile::addOrReplaceElementWithKey(const char* key, long value, const char* application)
{
    static const char function[] =
        "IProfile::addOrReplaceElementWithKey(const char*,long,const char*)";
    const auto stored = static_cast<std::int32_t>(value);
    // A number that fits takes four bytes: 50 survives the conversion. 3000000000 would become
    // -1294967296, which differs, so it is stored in the full width of a long.
    if (stored != value)
        return write(key, &value, sizeof value, application, function);
    return write(key, &stored, sizeof stored, application, function);
}

IProfile& IProfile::deleteElementWithKey(const char* key, const char* application)
{
    static const char function[] = "IProfile::deleteElementWithKey(const char*,const char*)";
    requireKey(key, function);
    // A null value deletes the key.
    require(PrfWriteProfileString(profile, applicationFor(application, function), key, nullptr),
            "PrfWriteProfileString", IExceptionLocation::in("iprofile", function));
    return *this;
}
// Here the null key is meant: it deletes the application with all its keys. Without an argument
// this is the default application.
IProfile& IProfile::deleteElementWithApplication(const char* application)
{
    static const char function[] = "IProfile::deleteElementWithApplication(const char*)";
    require(PrfWriteProfileString(profile, applicationFor(application, function), nullptr, nullptr),
            "PrfWriteProfileString", IExceptionLocation::in("iprofile", function));
    return *this;
}

// ---- Names

unsigned long IProfile::numberOfApplications() const { return Cursor(*this).names.size(); }
unsigned long IProfile::numberOfKeys(const char* application) const
{
    static const char function[] = "IProfile::numberOfKeys(const char*) const";
    // The name is settled before the cursor is made, so that an exception for a missing one names
    // this method and not the cursor's constructor.
    return Cursor(*this, applicationFor(application, function)).names.size();
}

IBase::Boolean IProfile::containsApplication(const char* application) const
{
    if (!application)
        IException::assertParameter(
            "applName != 0",
            IExceptionLocation::in("iprofile", "IProfile::containsApplication(const char*) const"));
    return std::ranges::count(Cursor(*this).names, IString(application));
}
IBase::Boolean IProfile::containsKeyName(const char* key, const char* application) const
{
    static const char function[] = "IProfile::containsKeyName(const char*,const char*) const";
    requireKey(key, function);
    return std::ranges::count(Cursor(*this, applicationFor(application, function)).names,
                              IString(key));
}

// The name comes from the cursor's own list, not from the profile, so it may have been deleted
// there since.
IString IProfile::applicationOrKeyAt(const Cursor& cursor) const
{
    if (!cursor.isValid())
        IException::assertParameter(
            "cursor.isValid()",
            IExceptionLocation::in("iprofile",
                                   "IProfile::applicationOrKeyAt(const Cursor&) const"));
    return cursor.names[cursor.position];
}

// The names are read last, as readNames() needs the other two members; their order in the class
// ensures it. Only the handle is kept, so a profile with a file of its own must outlive a cursor
// that checks for changes.
IProfile::Cursor::Cursor(const IProfile& profile) : profile(profile.profile), names(readNames()) {}
IProfile::Cursor::Cursor(const IProfile& profile, const char* application)
    : profile(profile.profile),
      application(profile.applicationFor(application,
                                         "IProfile::Cursor::Cursor(const IProfile&,const char*)")),
      names(readNames())
{}

std::vector<IString> IProfile::Cursor::readNames() const
{
    // Null asks for the names of the applications, otherwise for the keys of this one.
    const char* const ofWhat = application ? static_cast<const char*>(*application) : nullptr;
    const IExceptionLocation location =
        IExceptionLocation::in("iprofile", "IProfile::Cursor::Cursor(const IProfile&,const char*)");
    std::uint32_t size = 0;
    require(PrfQueryProfileSize(profile, ofWhat, nullptr, &size), "PrfQueryProfileSize", location);
    std::string list(size, '\0');
    require(readWhole(profile, ofWhat, nullptr, list), "PrfQueryProfileData", location);
    std::vector<IString> found;
    // Each name ends with a zero, and one more zero ends the list. "a", "bc" take 6 bytes: names
    // start at 0 and 2, and at 5 only the last zero is left. An empty name is no end, so the size
    // decides.
    for (std::size_t at = 0; at + 1 < list.size(); at += found.back().length() + 1)
        found.emplace_back(&list[at]); // a name may be empty
    return found;
}

IBase::Boolean IProfile::Cursor::setToFirst() { return position = 0, isValid(); }
IBase::Boolean IProfile::Cursor::setToNext()
{
    // From the last name this leads to names.size(), the position that counts as invalid, and
    // stays there.
    if (isValid())
        ++position;
    return isValid();
}
// Before the first one there is none.
IBase::Boolean IProfile::Cursor::setToPrevious()
{
    // An invalid cursor stays invalid: it doesn't step back to the last name.
    if (isValid() && position)
        --position;
    else
        invalidate();
    return isValid();
}
IBase::Boolean IProfile::Cursor::setToLast()
{
    // Without names, 0 is also names.size() and therefore invalid.
    position = names.empty() ? 0 : names.size() - 1;
    return isValid();
}

// The check reads the list again and compares names and their order, so it costs a full read and
// can throw. It is skipped if the position is invalid anyway.
IBase::Boolean IProfile::Cursor::isValid(Boolean checkForChange) const
{
    return position < names.size() && (!checkForChange || names == readNames());
}
void IProfile::Cursor::invalidate() { position = names.size(); }
