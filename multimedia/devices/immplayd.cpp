/*
 * Turns the calls of a playing device into commands for the media services: a method fills a small
 * block, joins the call type with its flags and hands both to perform(). play() may first look at
 * the mode and go on from a pause through hasResumed() and resume() instead of starting anew. Cue
 * points and position messages have one method each that switches them on or off, to which the
 * add, remove, start and stop methods lead. Position and length are read through statusOf().
 */
#include "immplayd.hpp"
#include "devicesteps.h"
#include "platform/media/mediaservices.h"

IMMPlayableDevice::IMMPlayableDevice(const IString& deviceType, Boolean openNow,
                                     unsigned long deviceNumber, Boolean shareable)
    : IMMDevice(deviceType)
{
    if (openNow)
        openOnThread(deviceNumber, shareable);
}
IMMPlayableDevice::IMMPlayableDevice(unsigned long deviceId, const IString& alias)
    : IMMDevice(deviceId, alias)
{}

std::uint32_t IMMPlayableDevice::valueOf(const IMMTime& time)
{
    // The 0 for a missing time means nothing by itself; flagsFor() tells whether the value counts.
    // A valid 0 as the start and no end give the values 0 and 0, but only FROM_GIVEN.
    return time.isValid() ? static_cast<std::uint32_t>(time.commandValue()) : 0;
}
unsigned long IMMPlayableDevice::flagsFor(const IMMTime& from, const IMMTime& to)
{
    return (from.isValid() ? FROM_GIVEN : 0u) | (to.isValid() ? TO_GIVEN : 0u);
}
// Serves stop(), pause() and resume(), whose commands carry flags but no values of their own.
void IMMPlayableDevice::performSimply(unsigned short command, unsigned long flags,
                                      const IExceptionLocation& location) const
{
    MediaBlock block;
    perform(command, flags, block, location);
}

// ---- Playing

bool IMMPlayableDevice::hasResumed(Mode wanted, CallType call)
{
    // Both questions wait for their answers whatever the call type is, because the choice depends
    // on them. The second is asked only of a paused device and tells what the pause has
    // interrupted.
    const bool canGoOn = mode(wait) == paused && itemStatus(STATUS_PAUSED_MODE, 0, wait) == wanted;
    // The flag must be true here: with false, resume() would leave the paused device as it is.
    if (canGoOn)
        resume(true, call);
    return canGoOn;
}

IMMPlayableDevice& IMMPlayableDevice::play(const IMMTime& from, const IMMTime& to, Boolean resume,
                                           CallType call)
{
    const IExceptionLocation here =
        IExceptionLocation::in("immplayd", "IMMPlayableDevice::play(const IMMTime&,const "
                                           "IMMTime&,IBase::Boolean,IMMDevice::CallType)");
    requireOpen(here);
    // Lives until the method returns, so it spans the questions about the mode as well as the
    // command that follows from them.
    const IMMDeviceSteps steps(*this);
    // When this goes on from a pause, the command below is not sent and both times go unused. A
    // caller who needs them to count in any mode passes false for resume.
    if (resume && hasResumed(playing, call))
        return *this;
    MediaRange range{{}, valueOf(from), valueOf(to)};
    perform(MEDIA_PLAY, call | flagsFor(from, to), range, here);
    return *this;
}

IMMPlayableDevice& IMMPlayableDevice::stop(CallType call)
{
    performSimply(
        MEDIA_STOP, call,
        IExceptionLocation::in("immplayd", "IMMPlayableDevice::stop(IMMDevice::CallType)"));
    return *this;
}
IMMPlayableDevice& IMMPlayableDevice::pause(CallType call)
{
    performSimply(
        MEDIA_PAUSE, call,
        IExceptionLocation::in("immplayd", "IMMPlayableDevice::pause(IMMDevice::CallType)"));
    return *this;
}

IMMPlayableDevice& IMMPlayableDevice::resume(Boolean evenIfPaused, CallType call)
{
    const IExceptionLocation here = IExceptionLocation::in(
        "immplayd", "IMMPlayableDevice::resume(IBase::Boolean,IMMDevice::CallType)");
    requireOpen(here);
    const IMMDeviceSteps steps(*this);
    // With evenIfPaused the mode is not asked at all and the command goes out in any mode.
    if (evenIfPaused || mode(wait) != paused)
        performSimply(MEDIA_RESUME, call, here);
    return *this;
}

// A device that can't make itself ready plays all the same.
IMMPlayableDevice& IMMPlayableDevice::cueForPlayback(CallType call)
{
    static constexpr unsigned long forPlayback = 0x200;
    requireOpen(IExceptionLocation::in("immplayd",
                                       "IMMPlayableDevice::cueForPlayback(IMMDevice::CallType)"));
    MediaBlock block;
    // The error number that send() returns is dropped, so of the two calls here it is
    // requireOpen() that can report a problem to the caller.
    send(MEDIA_CUE, call | forPlayback, block, userParameter());
    return *this;
}

// ---- Places

IMMPlayableDevice& IMMPlayableDevice::seek(const IMMTime& to, CallType call)
{
    // TO_GIVEN is set whether or not the time is valid, and valueOf() makes 0 of an invalid one.
    // Such a call therefore asks for place 0.
    MediaCount place{{}, valueOf(to)};
    perform(MEDIA_SEEK, call | unsigned{TO_GIVEN}, place,
            IExceptionLocation::in("immplayd",
                                   "IMMPlayableDevice::seek(const IMMTime&,IMMDevice::CallType)"));
    return *this;
}
IMMPlayableDevice& IMMPlayableDevice::seekToStart(CallType call)
{
    // The flag alone names the target. The place stays 0 and is not marked as given, unlike in
    // seek().
    MediaCount place{};
    perform(
        MEDIA_SEEK, call | unsigned{SEEK_TO_START}, place,
        IExceptionLocation::in("immplayd", "IMMPlayableDevice::seekToStart(IMMDevice::CallType)"));
    return *this;
}
IMMPlayableDevice& IMMPlayableDevice::seekToEnd(CallType call)
{
    MediaCount place{};
    perform(
        MEDIA_SEEK, call | unsigned{SEEK_TO_END}, place,
        IExceptionLocation::in("immplayd", "IMMPlayableDevice::seekToEnd(IMMDevice::CallType)"));
    return *this;
}

IMMPlayableDevice& IMMPlayableDevice::stepFrame(unsigned long frames, Boolean forward,
                                                CallType call)
{
    static constexpr unsigned long framesGiven = 0x100;
    MediaCount count{{}, static_cast<std::uint32_t>(frames)};
    // The direction is a flag and not a sign: stepFrame(3, false) sends the count 3 with
    // STEP_BACKWARDS. The count is cut to 32 bits.
    perform(MEDIA_STEP, call | framesGiven | (forward ? 0u : STEP_BACKWARDS), count,
            IExceptionLocation::in(
                "immplayd",
                "IMMPlayableDevice::stepFrame(unsigned long,IBase::Boolean,IMMDevice::CallType)"));
    return *this;
}

unsigned long IMMPlayableDevice::position(CallType call) const
{
    return statusOf(STATUS_POSITION, wait,
                    IExceptionLocation::in(
                        "immplayd", "IMMPlayableDevice::position(IMMDevice::CallType) const"),
                    "itemStatus", call);
}
unsigned long IMMPlayableDevice::length(CallType call) const
{
    return statusOf(
        STATUS_LENGTH, wait,
        IExceptionLocation::in("immplayd", "IMMPlayableDevice::length(IMMDevice::CallType) const"),
        "itemStatus", call);
}

// ---- Hearing of places

IMMPlayableDevice& IMMPlayableDevice::setCuePoint(const IMMTime& time, Boolean add, CallType call)
{
    // The time is sent without the test that valueOf() makes, so callers must give a valid one,
    // for removing a point as well as for adding it.
    MediaCuePoint point{{}, static_cast<std::uint32_t>(time.commandValue()), userParameter()};
    perform(
        MEDIA_CUE_POINT, call | unsigned{add ? TURN_ON : TURN_OFF}, point,
        IExceptionLocation::in(
            "immplayd",
            "IMMPlayableDevice::setCuePoint(const IMMTime&,IBase::Boolean,IMMDevice::CallType)"));
    return *this;
}
IMMPlayableDevice& IMMPlayableDevice::addCuePoint(const IMMTime& time, CallType call)
{
    return setCuePoint(time, true, call);
}
IMMPlayableDevice& IMMPlayableDevice::removeCuePoint(const IMMTime& time, CallType call)
{
    return setCuePoint(time, false, call);
}

IMMPlayableDevice& IMMPlayableDevice::setPositionAdvise(const IMMTime& interval, Boolean enable,
                                                        CallType call)
{
    // The interval is read only for switching on. For switching off 0 is sent, which is why
    // stopPositionTracking() can pass an empty IMMTime.
    MediaCuePoint steps{
        {}, enable ? static_cast<std::uint32_t>(interval.commandValue()) : 0, userParameter()};
    perform(MEDIA_POSITION_MESSAGES, call | unsigned{enable ? TURN_ON : TURN_OFF}, steps,
            IExceptionLocation::in("immplayd", "IMMPlayableDevice::setPositionAdvise(const "
                                               "IMMTime&,IBase::Boolean,IMMDevice::CallType)"));
    return *this;
}
IMMPlayableDevice& IMMPlayableDevice::startPositionTracking(const IMMTime& interval, CallType call)
{
    return setPositionAdvise(interval, true, call);
}
IMMPlayableDevice& IMMPlayableDevice::stopPositionTracking(CallType call)
{
    return setPositionAdvise(IMMTime(), false, call);
}
