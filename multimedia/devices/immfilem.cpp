/*
 * Loads files into a device and asks for their names. load() sends the command and throws on
 * failure, while loadOnThread() runs that same load() through runBeside() and stores an error
 * number instead.
 */
#include "immfilem.hpp"
#include "platform/media/mediaservices.h"

// Waits while the object is still an IMMFileMedia: after this destructor virtual calls such as
// load() would no longer reach this class.
IMMFileMedia::~IMMFileMedia() { waitForCompanions(); }

IMMFileMedia& IMMFileMedia::load(const IString& fileName, Boolean readOnly, CallType call)
{
    const IExceptionLocation here = IExceptionLocation::in(
        "immfilem", "IMMFileMedia::load(const IString&,IBase::Boolean,IMMDevice::CallType)");
    static constexpr unsigned long fileGiven = 0x100;
    requireOpen(here);
    MediaFile file{{}, fileName};
    // The parameter hides the member of the same name. The member changes before the command is
    // sent and keeps its new value if that fails.
    setWritable(!readOnly);
    const unsigned long flags = call | fileGiven | (readOnly ? LOAD_READ_ONLY : 0u);
    requireSuccess(send(MEDIA_LOAD, flags, file, userParameter()), here, fileName);
    return *this;
}

IMMFileMedia& IMMFileMedia::loadOnThread(const IString& fileName, Boolean readOnly)
{
    const auto loadWhole = [&](CallType call) {
        load(fileName, readOnly, call);
        itemStatus(STATUS_LENGTH, 0, noWait); // which is answered when the file is there
    };
    if (const std::optional<unsigned long> error = runBeside(MEDIA_LOAD, loadWhole))
        setLastError(*error);
    return *this;
}

IString IMMFileMedia::fileNameFor(unsigned long flags, const IExceptionLocation& location) const
{
    static constexpr std::uint32_t usual = 261;
    requireOpen(location);
    std::string name(usual, '\0');
    MediaText question{{}, name.data(), usual};
    unsigned long error = send(MEDIA_INFORMATION, flags, question, userParameter());
    // The first try has room for 261 characters. If they are too few, question.size now holds the
    // size for a second and last try. The pointer must be taken anew because resize() may move the
    // text.
    if (error == MEDIA_BUFFER_TOO_SMALL) {
        name.resize(question.size);
        question.buffer = name.data();
        error = send(MEDIA_INFORMATION, flags, question, userParameter());
    }
    requireSuccess(error, location);
    // Going through c_str() ends the result at the first null character and drops the unused rest
    // of the buffer.
    return name.c_str();
}

IString IMMFileMedia::filename(CallType call) const
{
    return fileNameFor(
        call | unsigned{INFORM_FILE},
        IExceptionLocation::in("immfilem", "IMMFileMedia::filename(IMMDevice::CallType) const"));
}

IMMFileMedia& IMMFileMedia::setReadOnly(Boolean isReadOnly)
{
    readOnly = isReadOnly;
    return *this;
}
IMMFileMedia& IMMFileMedia::setWritable(Boolean isWritable) { return setReadOnly(!isWritable); }
