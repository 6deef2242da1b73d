// A device that records into its file and edits it. Stretches go from where the device is to the
// end unless times are given.
#pragma once
#include "immfilem.hpp"

class IMMRecordable : public IMMFileMedia
{
public:
    using IMMFileMedia::IMMFileMedia;

    // Records over what is there or moves it. A paused recording goes on instead, if that is asked
    // for. Without a microphone it is an IAccessError, which no question tells before.
    virtual IMMRecordable& record(Boolean insert = false, const IMMTime& from = IMMTime(),
                                  const IMMTime& to = IMMTime(), Boolean resume = true,
                                  CallType call = notify);
    virtual IMMRecordable& cueForRecording(CallType call = wait);

    // An IAccessError where the file was loaded to be read only, which isWritable() tells, or can't
    // be written, as on a full disk. Who doesn't wait hears of a failure when the command has
    // ended. The recording is still there then: saveAs() rescues it in another place.
    virtual IMMRecordable& save(CallType call = wait);
    virtual IMMRecordable& saveAs(const IString& fileName, CallType call = wait);

    virtual IMMRecordable& undo(CallType call = wait);
    virtual IMMRecordable& redo(CallType call = wait);
    Boolean canUndo() const;
    Boolean canRedo() const;

    // Pasting takes the place of a stretch whose end is given.
    virtual const IMMRecordable& copy(const IMMTime& from = IMMTime(),
                                      const IMMTime& to = IMMTime(), CallType call = wait) const;
    virtual IMMRecordable& cut(const IMMTime& from = IMMTime(), const IMMTime& to = IMMTime(),
                               CallType call = wait);
    virtual IMMRecordable& paste(const IMMTime& from = IMMTime(), const IMMTime& to = IMMTime(),
                                 Boolean convert = false, CallType call = wait);
    virtual IMMRecordable& deleteSelection(const IMMTime& from = IMMTime(),
                                           const IMMTime& to = IMMTime(), CallType call = wait);

private:
    void edit(unsigned short command, const IMMTime& from, const IMMTime& to, unsigned long flags,
              const ICaller& caller) const;
};
