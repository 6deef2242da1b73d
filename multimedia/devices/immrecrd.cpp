/*
 * Turns recording, saving and editing calls into commands to the media services. The methods build
 * a command's block and flags, name themselves in an exception location and leave sending and
 * checking to inherited functions; only undo() looks at the error number itself. Copying, cutting,
 * pasting and deleting share edit() and differ just in command and flags. Commands return the
 * object, so that calls can be chained.
 */
#include "immrecrd.hpp"
#include "devicesteps.h"
#include "platform/media/mediaservices.h"

// ---- Recording

IMMRecordable& IMMRecordable::record(Boolean insert, const IMMTime& from, const IMMTime& to,
                                     Boolean resume, CallType call)
{
    const IExceptionLocation here = IExceptionLocation::in(
        "immrecrd", "IMMRecordable::record(IBase::Boolean,const IMMTime&,const "
                    "IMMTime&,IBase::Boolean,IMMDevice::CallType)");
    requireOpen(here);
    const IMMDeviceSteps steps(*this);
    // Once a paused recording goes on, no new command may follow, since it would begin another
    // stretch with the times given here.
    if (resume && hasResumed(recording, call))
        return *this;
    MediaRange range{{}, valueOf(from), valueOf(to)};
    // Exactly one of RECORD_INSERT and RECORD_OVER goes along, and flagsFor() has to see the same
    // two times that fill the range.
    perform(MEDIA_RECORD, call | flagsFor(from, to) | (insert ? RECORD_INSERT : RECORD_OVER), range,
            here);
    return *this;
}

IMMRecordable& IMMRecordable::cueForRecording(CallType call)
{
    static constexpr unsigned long forRecording = 0x100;
    performSimply(
        MEDIA_CUE, call | forRecording,
        IExceptionLocation::in("immrecrd", "IMMRecordable::cueForRecording(IMMDevice::CallType)"));
    return *this;
}

// ---- Files

IMMRecordable& IMMRecordable::save(CallType call)
{
    // The block has no file name and SAVE_AS isn't set, which is all that tells this command from
    // that of saveAs().
    MediaFile file{};
    perform(MEDIA_SAVE, call, file,
            IExceptionLocation::in("immrecrd", "IMMRecordable::save(IMMDevice::CallType)"));
    return *this;
}
IMMRecordable& IMMRecordable::saveAs(const IString& fileName, CallType call)
{
    MediaFile file{{}, fileName};
    perform(MEDIA_SAVE, call | unsigned{SAVE_AS}, file,
            IExceptionLocation::in("immrecrd",
                                   "IMMRecordable::saveAs(const IString&,IMMDevice::CallType)"));
    return *this;
}

// ---- Editing

// With nothing to undo all is as it should be.
IMMRecordable& IMMRecordable::undo(CallType call)
{
    const IExceptionLocation here =
        IExceptionLocation::in("immrecrd", "IMMRecordable::undo(IMMDevice::CallType)");
    requireOpen(here);
    MediaBlock block;
    // Sent with send() rather than perform(), because the error number has to be looked at before
    // it becomes an exception: MEDIA_NOTHING_TO_UNDO passes, other errors go to requireSuccess().
    // redo() makes no such exception.
    const unsigned long error = send(MEDIA_UNDO, call, block, userParameter());
    if (error != MEDIA_NOTHING_TO_UNDO)
        requireSuccess(error, here);
    return *this;
}
IMMRecordable& IMMRecordable::redo(CallType call)
{
    performSimply(MEDIA_REDO, call,
                  IExceptionLocation::in("immrecrd", "IMMRecordable::redo(IMMDevice::CallType)"));
    return *this;
}

IBase::Boolean IMMRecordable::canUndo() const
{
    // The answer is needed at once, so the question goes out with wait; a status other than 0
    // means yes.
    return statusOf(STATUS_CAN_UNDO, wait,
                    IExceptionLocation::in("immrecrd", "IMMRecordable::canUndo() const")) != 0;
}
IBase::Boolean IMMRecordable::canRedo() const
{
    return statusOf(STATUS_CAN_REDO, wait,
                    IExceptionLocation::in("immrecrd", "IMMRecordable::canRedo() const")) != 0;
}

// It is const because copy() is, though cut(), paste() and deleteSelection() go through it too.
// The caller is the signature that an error names.
void IMMRecordable::edit(unsigned short command, const IMMTime& from, const IMMTime& to,
                         unsigned long flags, const ICaller& caller) const
{
    MediaEdit block{};
    block.from = valueOf(from);
    block.to = valueOf(to);
    perform(command, flags | flagsFor(from, to), block, IExceptionLocation::in("immrecrd", caller));
}

const IMMRecordable& IMMRecordable::copy(const IMMTime& from, const IMMTime& to,
                                         CallType call) const
{
    edit(MEDIA_COPY, from, to, call,
         "IMMRecordable::copy(const IMMTime&,const IMMTime&,IMMDevice::CallType) const");
    return *this;
}
IMMRecordable& IMMRecordable::cut(const IMMTime& from, const IMMTime& to, CallType call)
{
    edit(MEDIA_CUT, from, to, call,
         "IMMRecordable::cut(const IMMTime&,const IMMTime&,IMMDevice::CallType)");
    return *this;
}
IMMRecordable& IMMRecordable::paste(const IMMTime& from, const IMMTime& to, Boolean convert,
                                    CallType call)
{
    edit(MEDIA_PASTE, from, to, call | (convert ? PASTE_CONVERT : 0u),
         "IMMRecordable::paste(const IMMTime&,const IMMTime&,IBase::Boolean,IMMDevice::CallType)");
    return *this;
}
IMMRecordable& IMMRecordable::deleteSelection(const IMMTime& from, const IMMTime& to, CallType call)
{
    edit(MEDIA_DELETE, from, to, call,
         "IMMRecordable::deleteSelection(const IMMTime&,const IMMTime&,IMMDevice::CallType)");
    return *this;
}
