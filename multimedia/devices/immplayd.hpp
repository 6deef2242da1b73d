// A device that plays. Positions are in the time format that the device is set to; times go to it
// in the format of their own class. A new player counts 1/3000 seconds, as IMMTime does, so there
// IMMMillisecondTime(600) is only 200 ms. For 600 ms it is IMMTime(IMMMillisecondTime(600)), or the
// first one after setTimeFormat(IMMTime::millisecondFormat). Where both may come, as in
// "to < 0 ? IMMTime() : IMMMillisecondTime(to)", C++ makes an IMMTime of either. Write
// IMMMillisecondTime(IMMTime()) for the first one.
#pragma once
#include "immdev.hpp"

class IMMPlayableDevice : public IMMDevice
{
public:
    // Opened at once, the device can be used when the constructor returns.
    explicit IMMPlayableDevice(const IString& deviceType, Boolean openNow = true,
                               unsigned long deviceNumber = 0, Boolean shareable = true);
    IMMPlayableDevice(unsigned long deviceId, const IString& alias);

    // From where the device is and to the end, unless times are given. What was paused while it
    // played goes on instead, if that is asked for.
    virtual IMMPlayableDevice& play(const IMMTime& from = IMMTime(), const IMMTime& to = IMMTime(),
                                    Boolean resume = true, CallType call = notify);
    virtual IMMPlayableDevice& stop(CallType call = wait);
    virtual IMMPlayableDevice& pause(CallType call = wait);
    // Without the flag a paused device stays as it is.
    virtual IMMPlayableDevice& resume(Boolean evenIfPaused = true, CallType call = wait);
    virtual IMMPlayableDevice& cueForPlayback(CallType call = wait);

    virtual IMMPlayableDevice& seek(const IMMTime& to, CallType call = wait);
    virtual IMMPlayableDevice& seekToStart(CallType call = wait);
    virtual IMMPlayableDevice& seekToEnd(CallType call = wait);
    virtual IMMPlayableDevice& stepFrame(unsigned long frames = 1, Boolean forward = true,
                                         CallType call = wait);
    unsigned long position(CallType call = wait) const;
    unsigned long length(CallType call = wait) const;

    // Observers and handlers hear when playing passes a cue point, and where the device is: after
    // each interval, and when it was sent elsewhere, as by the buttons of an IMMPlayerPanel.
    virtual IMMPlayableDevice& addCuePoint(const IMMTime& time, CallType call = wait);
    virtual IMMPlayableDevice& removeCuePoint(const IMMTime& time, CallType call = wait);
    IMMPlayableDevice& setCuePoint(const IMMTime& time, Boolean add, CallType call = wait);
    virtual IMMPlayableDevice& startPositionTracking(const IMMTime& interval, CallType call = wait);
    virtual IMMPlayableDevice& stopPositionTracking(CallType call = wait);
    IMMPlayableDevice& setPositionAdvise(const IMMTime& interval, Boolean enable,
                                         CallType call = wait);

protected:
    // What a command carries for a time that may not be given.
    static std::uint32_t valueOf(const IMMTime& time);
    static unsigned long flagsFor(const IMMTime& from, const IMMTime& to);
    void performSimply(unsigned short command, unsigned long flags,
                       const IExceptionLocation& location) const;
    // For what goes on from a pause instead of beginning anew. Who paused a recording and plays, or
    // the other way round, begins something else.
    bool hasResumed(Mode wanted, CallType call);
};
