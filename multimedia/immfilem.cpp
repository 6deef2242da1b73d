/*
 * Loads files into a media device, on the caller's thread or beside a message loop, and asks the
 * device for file names. Both ways of loading end in load, which also sets whether the file may be
 * written; loadOnThread leaves its result as the last error.
 */
#include "immfilem.hpp"
#include "immowin.hpp"
#include "immplat.h"
#include "ithread.hpp"
#include "platform/media/mediaservices.h"

#define HERE(function)                                                                             \
    {                                                                                              \
        "immfilem", "IMMFileMedia::" function, __LINE__                                            \
    }

// Waits here although IMMDevice does so too: a loading thread calls load, which needs this part of
// the object still whole.
IMMFileMedia::~IMMFileMedia() { waitForCompanions(); }

IMMFileMedia& IMMFileMedia::load(const IString& fileName, Boolean readOnly, CallType call)
{
    const IExceptionLocation here = HERE("load(const IString&,IBase::Boolean,IMMDevice::CallType)");
    static constexpr unsigned long fileGiven = 0x100;
    requireOpen(here);
    MediaFile file{{}, fileName};
    send(MEDIA_LOAD, call | fileGiven | (readOnly ? LOAD_READ_ONLY : 0u), file, userParameter());
    setWritable(!readOnly);
    // Gives the file's name as the name of the call, so the exception tells which file failed.
    throwLastError(here, fileName);
    return *this;
}

namespace {

class IMMFileLoadFn : public IThreadFn
{
public:
    IMMFileLoadFn(IMMFileMedia& device, const IString& fileName, bool readOnly)
        : device(device), fileName(fileName), readOnly(readOnly)
    {}
    void run() override
    {
        try {
            device.load(fileName, readOnly, IMMDevice::notify);
        } catch (const IException& exception) {
            mmTellOfFailure(device, MEDIA_LOAD, exception.errorId(), MEDIA_NOT_OPEN);
        }
    }

private:
    IMMFileMedia& device;
    const IString fileName;
    const bool readOnly;
};

}

IMMFileMedia& IMMFileMedia::loadOnThread(const IString& fileName, Boolean readOnly)
{
    unsigned long result = 0;
    const auto isEnough = [&](const IEvent& event) {
        const IMMNotifyEvent end(event);
        // Overwritten by each message looked at; the wait stops at the end of the load, so that
        // one's error remains.
        result = end.errorId();
        return event.eventId() == MM_COMMAND_ENDED && end.command() == IMMNotifyEvent::load;
    };
    // After false the device is gone, and setting its error would write to a dead object.
    if (runBeside(new IMMFileLoadFn(*this, fileName, readOnly), isEnough))
        setLastError(result);
    return *this;
}

IString IMMFileMedia::fileNameFor(unsigned long flags, const IExceptionLocation& location) const
{
    static constexpr std::uint32_t usual = 261;
    requireOpen(location);
    std::string name(usual, '\0');
    MediaText question{{}, name.data(), usual};
    send(MEDIA_INFORMATION, flags, question, userParameter());
    if (lastError() == MEDIA_BUFFER_TOO_SMALL) {
        // The service has put the size it needs into question.size. Resizing may move the text, so
        // the buffer has to be set again.
        name.resize(question.size);
        question.buffer = name.data();
        send(MEDIA_INFORMATION, flags, question, userParameter());
    }
    throwLastError(location);
    // Through c_str the name ends at its first zero, without the unused rest.
    return name.c_str();
}

IString IMMFileMedia::filename(CallType call) const
{
    return fileNameFor(call | unsigned{INFORM_FILE}, HERE("filename(IMMDevice::CallType) const"));
}

IMMFileMedia& IMMFileMedia::setReadOnly(Boolean isReadOnly)
{
    readOnly = isReadOnly;
    return *this;
}
IMMFileMedia& IMMFileMedia::setWritable(Boolean isWritable) { return setReadOnly(!isWritable); }
