/*
 * Plays, records and shows digital video by turning each call into a command block and flags for
 * IMMDevice's perform. Questions about the device go through status and capability, and the macros
 * make one method for each item asked. The play methods meet in playDigital, those that pick a
 * window in chooseWindow, and those that read a rectangle in placeOf. Errors come out as
 * exceptions that carry the location built with HERE, which is why the location is handed down to
 * the shared helpers.
 */
#include "immdigvd.hpp"
#include "iwindow.hpp"
#include "platform/media/mediaservices.h"

// Names this class and not IMMDevice, so that exceptions thrown by the inherited perform still
// tell which video method was called.
#define HERE(function)                                                                             \
    {                                                                                              \
        "immdigvd", "IMMDigitalVideo::" function, __LINE__                                         \
    }

// In capitals, because isValidDeviceName looks for it in a name that it has turned to capitals.
static constexpr char videoType[] = "DIGITALVIDEO";

IMMDigitalVideo::IMMDigitalVideo(Boolean openNow, unsigned long deviceNumber, Boolean shareable)
    : IMMConfigurableAudio(videoType, openNow, deviceNumber, shareable)
{}
IMMDigitalVideo::IMMDigitalVideo(unsigned long deviceId, const IString& alias)
    : IMMConfigurableAudio(deviceId, alias)
{}

// indexOf counts from 1, so the name has to begin with the type, in letters of either case.
// DigitalVideo01 passes; MyDigitalVideo has it at 3 and fails, and so does an empty name, where it
// is not found. open then returns without opening.
IBase::Boolean IMMDigitalVideo::isValidDeviceName(const IString& name) const
{
    return IString::upperCase(name).indexOf(videoType) == 1;
}

// Translates the general audio items into those for the sound of a video. Questions and settings
// have separate numbers, hence a STATUS and a SET case for each property. A property added to one
// group needs its partner in the other; an item without a case gives 0.
unsigned long IMMDigitalVideo::deviceItem(unsigned long item) const
{
    switch (item) {
    case STATUS_SAMPLES_PER_SECOND:
        return STATUS_VIDEO_SAMPLES_PER_SECOND;
    case STATUS_BYTES_PER_SECOND:
        return STATUS_VIDEO_BYTES_PER_SECOND;
    case STATUS_BLOCK_ALIGNMENT:
        return STATUS_VIDEO_BLOCK_ALIGNMENT;
    case STATUS_FORMAT_TAG:
        return STATUS_VIDEO_FORMAT_TAG;
    case STATUS_CHANNELS:
        return STATUS_VIDEO_CHANNELS;
    case STATUS_BITS_PER_SAMPLE:
        return STATUS_VIDEO_BITS_PER_SAMPLE;
    case SET_SAMPLES_PER_SECOND:
        return VIDEO_SAMPLES_PER_SECOND;
    case SET_BYTES_PER_SECOND:
        return VIDEO_BYTES_PER_SECOND;
    case SET_BLOCK_ALIGNMENT:
        return VIDEO_BLOCK_ALIGNMENT;
    case SET_FORMAT_TAG:
        return VIDEO_FORMAT_TAG;
    case SET_CHANNELS:
        return VIDEO_CHANNELS;
    case SET_BITS_PER_SAMPLE:
        return VIDEO_BITS_PER_SAMPLE;
    }
    return 0;
}

// ---- Questions

unsigned long IMMDigitalVideo::status(unsigned long item, CallType call,
                                      const IExceptionLocation& location,
                                      const char* callName) const
{
    // Checked here so that the exception carries the location of the method that asked, and before
    // anything is sent.
    requireOpen(location);
    return statusOf(item, 0, call, location, callName);
}
// Like status, but asks what the device is able to do and not how it stands now.
unsigned long IMMDigitalVideo::capability(unsigned long item, CallType call,
                                          const IExceptionLocation& location,
                                          const char* callName) const
{
    requireOpen(location);
    return capabilityOf(item, call, location, callName);
}

// #name puts the method's name into the location, so the text of an exception follows the name
// given here. The answer is a plain number and is cast to the type wanted: for a Boolean, 0 is
// false and the rest true.
#define ANSWER(type, name, question, item)                                                         \
    type IMMDigitalVideo::name(CallType call) const                                                \
    {                                                                                              \
        return static_cast<type>(question(item, call, HERE(#name "(IMMDevice::CallType) const"))); \
    }
ANSWER(unsigned long, videoFileWidth, status, STATUS_VIDEO_WIDTH)
ANSWER(unsigned long, videoFileHeight, status, STATUS_VIDEO_HEIGHT)
ANSWER(IBase::Boolean, isPlayingForward, status, STATUS_FORWARD)
ANSWER(IBase::Boolean, isMonitoringEnabled, status, STATUS_VIDEO_MONITORING)
ANSWER(IWindowHandle, handle, status, STATUS_VIDEO_WINDOW)
ANSWER(IWindowHandle, monitorHandle, status, STATUS_MONITOR_WINDOW)
ANSWER(unsigned long, videoWidth, capability, WIDEST_VIDEO)
ANSWER(unsigned long, videoHeight, capability, HIGHEST_VIDEO)
ANSWER(unsigned long, maximumWindows, capability, MOST_VIDEO_WINDOWS)
ANSWER(IBase::Boolean, supportsOverlayGraphics, capability, HAS_OVERLAY)
ANSWER(IBase::Boolean, supportsStretchToFit, capability, CAN_STRETCH_AND_REVERSE)
ANSWER(IBase::Boolean, supportsReverse, capability, CAN_STRETCH_AND_REVERSE)
ANSWER(IBase::Boolean, supportsSizing, capability, CAN_STRETCH_AND_REVERSE)

#define SPEED(name, question, item, callName)                                                      \
    IMMSpeed IMMDigitalVideo::name(CallType call) const                                            \
    {                                                                                              \
        const unsigned long value =                                                                \
            question(item, call, HERE(#name "(IMMDevice::CallType) const"), callName);             \
        return IMMSpeed(speedFormat(wait), value);                                                 \
    }
SPEED(speed, status, STATUS_SPEED, "itemStatus")
SPEED(fileNormalSpeed, status, STATUS_NORMAL_SPEED, "itemStatus")
SPEED(normalSpeed, capability, SPEED_NORMAL, "itemCapability")
SPEED(fastSpeed, capability, SPEED_FAST, "itemCapability")
SPEED(slowSpeed, capability, SPEED_SLOW, "itemCapability")
SPEED(minimumSpeed, capability, SPEED_LOWEST, "itemCapability")
SPEED(maximumSpeed, capability, SPEED_HIGHEST, "itemCapability")

IString IMMDigitalVideo::videoFileName() const
{
    // Always waits, as the name has to be there when the method returns; so there is no CallType
    // to choose.
    return fileNameFor(CALL_WAIT | INFORM_VIDEO_FILE, HERE("videoFileName() const"));
}

// ---- Playing

IMMDigitalVideo& IMMDigitalVideo::playDigital(const IMMTime& from, const IMMTime& to, CallType call,
                                              unsigned long flags, unsigned long speed)
{
    // The inner braces fill the range, whose own first part is the common block that send
    // completes with the window. speed follows the range and is 0 for callers that give no speed.
    MediaPlay block{{{}, valueOf(from), valueOf(to)}, static_cast<std::uint32_t>(speed)};
    // Three sources share one flag word: how to wait, the manner of playing from the caller, and
    // what flagsFor derives from the two times.
    perform(MEDIA_PLAY, call | flags | flagsFor(from, to), block,
            HERE("playDigital(const IMMTime&,const IMMTime&,IMMDevice::CallType,unsigned "
                 "long,unsigned long)"));
    return *this;
}

IMMDigitalVideo& IMMDigitalVideo::playAt(const IMMSpeed& speed, const IMMTime& from,
                                         const IMMTime& to, CallType call)
{
    // playDigital would check this too, but its exception would name playDigital and not the
    // method that the program called.
    requireOpen(HERE("playAt(const IMMSpeed&,const IMMTime&,const IMMTime&,IMMDevice::CallType)"));
    // The number counts only together with PLAY_AT_SPEED, so the two have to be passed as a pair.
    return playDigital(from, to, call, PLAY_AT_SPEED, speed.value());
}

// Here the flag alone sets the pace, so the speed is 0. The check comes first for the same reason
// as in playAt.
#define PLAY(name, flag)                                                                           \
    IMMDigitalVideo& IMMDigitalVideo::name(const IMMTime& from, const IMMTime& to, CallType call)  \
    {                                                                                              \
        requireOpen(HERE(#name "(const IMMTime&,const IMMTime&,IMMDevice::CallType)"));            \
        return playDigital(from, to, call, flag, 0);                                               \
    }
PLAY(playFast, PLAY_FAST)
PLAY(playScan, PLAY_SCAN)
PLAY(playSlow, PLAY_SLOW)

// ---- Recording

IMMDigitalVideo& IMMDigitalVideo::record(const IMMTime& to, Boolean resume, CallType call)
{
    // Made once, because both the check and perform report it.
    const IExceptionLocation here =
        HERE("record(const IMMTime&,IBase::Boolean,IMMDevice::CallType)");
    requireOpen(here);
    // If a recording could be resumed, it goes on as it was and to is not used. Otherwise a new
    // one starts below.
    if (resume && hasResumed(call))
        return *this;
    // The start is 0 and flagsFor gets an empty IMMTime for it, so that block and flags agree.
    MediaRange range{{}, 0, valueOf(to)};
    perform(MEDIA_RECORD, call | flagsFor(IMMTime(), to), range, here);
    return *this;
}
IMMDigitalVideo& IMMDigitalVideo::record(Boolean, const IMMTime&, const IMMTime&, Boolean, CallType)
{
    requireOpen(HERE("record(IBase::Boolean,const IMMTime&,const IMMTime&,IBase::Boolean,"
                     "IMMDevice::CallType)"));
    return *this;
}

IMMDigitalVideo& IMMDigitalVideo::enableMonitoring(Boolean enable, CallType call)
{
    // The braces set all fields to 0, so nothing undefined is sent. On or off travels in the flags
    // and not in the block.
    MediaSetting setting{};
    setting.item = MONITOR_VIDEO;
    perform(MEDIA_SET, call | unsigned{SET_ITEM} | (enable ? SET_ON : SET_OFF), setting,
            HERE("enableMonitoring(IBase::Boolean,IMMDevice::CallType)"));
    return *this;
}
IMMDigitalVideo& IMMDigitalVideo::disableMonitoring(CallType call)
{
    // A failure is reported under the name of enableMonitoring.
    return enableMonitoring(false, call);
}

// ---- Windows

void IMMDigitalVideo::chooseWindow(unsigned long flags, const IWindowHandle& window,
                                   const IExceptionLocation& location)
{
    // The handle goes into the block even when it is empty; the flags decide whether it counts. So
    // a caller with a window passes WINDOW_GIVEN and one without passes WINDOW_DEFAULT.
    MediaWindow block{{}, static_cast<WindowHandle>(window.value())};
    perform(MEDIA_WINDOW, flags, block, location);
}

IMMDigitalVideo& IMMDigitalVideo::setWindow(const IWindowHandle& window, CallType call)
{
    chooseWindow(call | unsigned{WINDOW_GIVEN}, window,
                 HERE("setWindow(const IWindowHandle&,IMMDevice::CallType)"));
    return *this;
}
IMMDigitalVideo& IMMDigitalVideo::setWindow(const IWindow& window, CallType call)
{
    return setWindow(window.handle(), call);
}
IMMDigitalVideo& IMMDigitalVideo::useDefaultWindow(CallType call)
{
    // No window is given here, so the handle stays empty.
    chooseWindow(call | unsigned{WINDOW_DEFAULT}, IWindowHandle(),
                 HERE("useDefaultWindow(IMMDevice::CallType)"));
    return *this;
}

IMMDigitalVideo& IMMDigitalVideo::setMonitorWindow(const IWindowHandle& window, CallType call)
{
    // WINDOW_OF_MONITOR turns the same command to the monitor's window; without it the window for
    // playing is set.
    chooseWindow(call | unsigned{WINDOW_GIVEN | WINDOW_OF_MONITOR}, window,
                 HERE("setMonitorWindow(const IWindowHandle&,IMMDevice::CallType)"));
    return *this;
}
IMMDigitalVideo& IMMDigitalVideo::setMonitorWindow(const IWindow& window, CallType call)
{
    return setMonitorWindow(window.handle(), call);
}
IMMDigitalVideo& IMMDigitalVideo::useDefaultMonitorWindow(CallType call)
{
    chooseWindow(call | unsigned{WINDOW_DEFAULT | WINDOW_OF_MONITOR}, IWindowHandle(),
                 HERE("useDefaultMonitorWindow(IMMDevice::CallType)"));
    return *this;
}

// ---- Places

IRectangle IMMDigitalVideo::placeOf(unsigned long which, CallType call,
                                    const IExceptionLocation& location) const
{
    MediaPlace place{};
    perform(MEDIA_WHERE, call | which, place, location);
    // The corners are the lower left and the upper right one. Left 10, bottom 20, right 110 and
    // top 80 give a rectangle 100 wide and 60 high.
    return IRectangle(IPoint(place.left, place.bottom), IPoint(place.right, place.top));
}
IRectangle IMMDigitalVideo::sourceRectangle(CallType call) const
{
    return placeOf(PLACE_IN_PICTURE, call, HERE("sourceRectangle(IMMDevice::CallType) const"));
}
IRectangle IMMDigitalVideo::destinationRectangle(CallType call) const
{
    return placeOf(PLACE_OF_PICTURE, call, HERE("destinationRectangle(IMMDevice::CallType) const"));
}

// The way back from placeOf. The values are given by position, so their order has to follow the
// fields of MediaPlace.
static MediaPlace placeFrom(const IRectangle& rectangle)
{
    const PelRect place = rectangle.asRECTL();
    return {{}, place.left, place.bottom, place.right, place.top};
}

IMMDigitalVideo& IMMDigitalVideo::setDestination(const IRectangle& place, CallType call)
{
    MediaPlace block = placeFrom(place);
    perform(MEDIA_PUT, call | unsigned{PLACE_OF_PICTURE | PLACE_IN_PICTURE}, block,
            HERE("setDestination(const IRectangle&,IMMDevice::CallType)"));
    return *this;
}

// A rectangle without area is left out: its flag is not set and its part of the block stays 0.
// With a first of 100 by 50, area 5000, and an empty second, only REFRESH_FIRST is added to call.
// Two empty ones send the command with no rectangle at all.
IMMDigitalVideo& IMMDigitalVideo::refresh(const IRectangle& first, const IRectangle& second,
                                          CallType call)
{
    MediaRefresh block{};
    unsigned long flags = call;
    if (first.area()) {
        block.first = first.asRECTL();
        flags |= REFRESH_FIRST;
    }
    if (second.area()) {
        block.second = second.asRECTL();
        flags |= REFRESH_SECOND;
    }
    perform(MEDIA_REFRESH, flags, block,
            HERE("refresh(const IRectangle&,const IRectangle&,IMMDevice::CallType)"));
    return *this;
}
