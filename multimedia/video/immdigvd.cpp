/*
 * Turns calls on a digital video device into commands for the media services. A typical method
 * checks that the device is open, fills a parameter block, joins the call type with flags that say
 * which parts of the block count, and passes both to perform() with the place to report for
 * errors. Questions go through statusOf or capabilityOf instead, and macros generate the methods
 * that differ only in name, item and numbers. Overloads that take an IWindow, and the play methods
 * for a speed, check under their own name and then forward to a shared method.
 */
#include "immdigvd.hpp"
#include "devicesteps.h"
#include "iwindow.hpp"
#include "platform/media/mediaservices.h"

// Joins the class name to the function at compile time, so the function must be a string literal.
// The numbers that follow are those for the open check and, if given, for later errors; the value
// is the location for the latter.
#define OPEN(function, ...) requireOpenFor("IMMDigitalVideo::" function, __VA_ARGS__)

static constexpr char videoType[] = "DIGITALVIDEO";

IMMDigitalVideo::IMMDigitalVideo(Boolean openNow, unsigned long deviceNumber, Boolean shareable)
    : IMMConfigurableAudio(videoType, openNow, deviceNumber, shareable)
{}
IMMDigitalVideo::IMMDigitalVideo(unsigned long deviceId, const IString& alias)
    : IMMConfigurableAudio(deviceId, alias)
{}

// Waits here, in the most derived destructor of this class, while its own overrides can still be
// called; the base classes are destroyed afterwards.
IMMDigitalVideo::~IMMDigitalVideo() { waitForCompanions(); }

IBase::Boolean IMMDigitalVideo::isValidDeviceName(const IString& name) const
{
    // IString counts positions from 1, so this accepts names that begin with the type, in either
    // case: "DigitalVideo01" passes, "MyDigitalVideo" does not.
    return IString::upperCase(name).indexOf(videoType) == 1;
}

// Translates the general items for sound formats into the ones that digital video uses. Status
// items and settings have separate numbers, so a format property needs an entry in both groups to
// be both read and set. Items without a counterpart give 0.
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

IExceptionLocation IMMDigitalVideo::requireOpenFor(const char* function, unsigned long line,
                                                   unsigned long errorLine) const
{
    static constexpr char file[] = "immdigvd";
    // The check and later errors report different numbers for the same function, so two locations
    // are built: one is used up here, the other goes back to the caller.
    requireOpen(IExceptionLocation::in(file, function, line));
    return IExceptionLocation::in(file, function, errorLine);
}

// Defines one question method. OPEN stands among the arguments, so the open check is finished
// before the question is asked, and #name puts the method's own name into the location. The answer
// is a number that is cast to the method's type.
#define ANSWER(type, name, question, item, ...)                                                    \
    type IMMDigitalVideo::name(CallType call) const                                                \
    {                                                                                              \
        return static_cast<type>(                                                                  \
            question(item, call, OPEN(#name "(IMMDevice::CallType) const", __VA_ARGS__)));         \
    }
// statusOf and capabilityOf choose the kind of question. The last three methods share one item, so
// stretching, reversing and sizing always get the same answer; telling them apart would need other
// items.
ANSWER(unsigned long, videoFileWidth, statusOf, STATUS_VIDEO_WIDTH, 598, 601)
ANSWER(unsigned long, videoFileHeight, statusOf, STATUS_VIDEO_HEIGHT, 612, 615)
ANSWER(IBase::Boolean, isPlayingForward, statusOf, STATUS_FORWARD, 391, 394)
ANSWER(IBase::Boolean, isMonitoringEnabled, statusOf, STATUS_VIDEO_MONITORING, 290, 293)
ANSWER(IWindowHandle, handle, statusOf, STATUS_VIDEO_WINDOW, 550, 553)
ANSWER(IWindowHandle, monitorHandle, statusOf, STATUS_MONITOR_WINDOW, 584, 587)
ANSWER(unsigned long, videoWidth, capabilityOf, WIDEST_VIDEO, 201, 204)
ANSWER(unsigned long, videoHeight, capabilityOf, HIGHEST_VIDEO, 215, 218)
ANSWER(unsigned long, maximumWindows, capabilityOf, MOST_VIDEO_WINDOWS, 229, 232)
ANSWER(IBase::Boolean, supportsOverlayGraphics, capabilityOf, HAS_OVERLAY, 350, 353)
ANSWER(IBase::Boolean, supportsStretchToFit, capabilityOf, CAN_STRETCH_AND_REVERSE, 116, 119)
ANSWER(IBase::Boolean, supportsReverse, capabilityOf, CAN_STRETCH_AND_REVERSE, 102, 105)
ANSWER(IBase::Boolean, supportsSizing, capabilityOf, CAN_STRETCH_AND_REVERSE, 88, 91)

#define SPEED(name, question, item, callName, ...)                                                 \
    IMMSpeed IMMDigitalVideo::name(CallType call) const                                            \
    {                                                                                              \
        const IMMDeviceSteps steps(*this);                                                         \
        const unsigned long value = question(                                                      \
            item, call, OPEN(#name "(IMMDevice::CallType) const", __VA_ARGS__), callName);         \
        return IMMSpeed(speedFormat(wait), value);                                                 \
    }
SPEED(speed, statusOf, STATUS_SPEED, "itemStatus", 626, 629)
SPEED(fileNormalSpeed, statusOf, STATUS_NORMAL_SPEED, "itemStatus", 336, 339)
SPEED(normalSpeed, capabilityOf, SPEED_NORMAL, "itemCapability", 173, 176)
SPEED(fastSpeed, capabilityOf, SPEED_FAST, "itemCapability", 130, 133)
SPEED(slowSpeed, capabilityOf, SPEED_SLOW, "itemCapability", 187, 190)
SPEED(minimumSpeed, capabilityOf, SPEED_LOWEST, "itemCapability", 159, 162)
SPEED(maximumSpeed, capabilityOf, SPEED_HIGHEST, "itemCapability", 145, 148)

IString IMMDigitalVideo::videoFileName() const
{
    // The method has no call type because it must return the name itself, so it always waits.
    return fileNameFor(CALL_WAIT | INFORM_VIDEO_FILE, OPEN("videoFileName() const", 704, 717));
}

// ---- Playing

IMMDigitalVideo& IMMDigitalVideo::playDigital(const IMMTime& from, const IMMTime& to, CallType call,
                                              unsigned long flags, unsigned long speed)
{
    // The block holds both times even if they are not given; flagsFor() tells the device which of
    // them count. The speed is cut to 32 bits.
    MediaPlay block{{{}, valueOf(from), valueOf(to)}, static_cast<std::uint32_t>(speed)};
    perform(MEDIA_PLAY, call | flags | flagsFor(from, to), block,
            OPEN("playDigital(const IMMTime&,const IMMTime&,IMMDevice::CallType,unsigned "
                 "long,unsigned long)",
                 732, 751));
    return *this;
}

IMMDigitalVideo& IMMDigitalVideo::playAt(const IMMSpeed& speed, const IMMTime& from,
                                         const IMMTime& to, CallType call)
{
    // The result is not needed. The call is made for its check, so that a closed device is
    // reported under this name and not as playDigital.
    OPEN("playAt(const IMMSpeed&,const IMMTime&,const IMMTime&,IMMDevice::CallType)", 367);
    // Only the number of the speed is passed on, so it has to be in the format that the device is
    // using.
    return playDigital(from, to, call, PLAY_AT_SPEED, speed.value());
}

// The speed is 0 because the flag alone selects it; only playAt() passes a number along with its
// flag.
#define PLAY(name, flag, line)                                                                     \
    IMMDigitalVideo& IMMDigitalVideo::name(const IMMTime& from, const IMMTime& to, CallType call)  \
    {                                                                                              \
        OPEN(#name "(const IMMTime&,const IMMTime&,IMMDevice::CallType)", line);                   \
        return playDigital(from, to, call, flag, 0);                                               \
    }
PLAY(playFast, PLAY_FAST, 380)
PLAY(playScan, PLAY_SCAN, 407)
PLAY(playSlow, PLAY_SLOW, 420)

// ---- Recording

IMMDigitalVideo& IMMDigitalVideo::record(const IMMTime& to, Boolean resume, CallType call)
{
    // Taken first, so a closed device is reported before anything is asked or resumed.
    const IExceptionLocation here =
        OPEN("record(const IMMTime&,IBase::Boolean,IMMDevice::CallType)", 260, 279);
    // Lives until the method returns, so it spans both the attempt to resume and the command to
    // record.
    const IMMDeviceSteps steps(*this);
    // With resume false, hasResumed() is not called at all and a new recording is started. If a
    // paused one went on, no record command may follow, and the end time given here is not used.
    if (resume && hasResumed(recording, call))
        return *this;
    MediaRange range{{}, 0, valueOf(to)};
    // The empty IMMTime() is invalid and stands for a start that is not given, which leaves the 0
    // in the range without meaning.
    perform(MEDIA_RECORD, call | flagsFor(IMMTime(), to), range, here);
    return *this;
}
IMMDigitalVideo& IMMDigitalVideo::record(Boolean, const IMMTime&, const IMMTime&, Boolean, CallType)
{
    // The open check is the only effect, so a closed device is still reported; no command is sent
    // and the arguments are ignored.
    OPEN("record(IBase::Boolean,const IMMTime&,const IMMTime&,IBase::Boolean,"
         "IMMDevice::CallType)",
         247);
    return *this;
}

IMMDigitalVideo& IMMDigitalVideo::enableMonitoring(Boolean enable, CallType call)
{
    MediaSetting setting{};
    setting.item = MONITOR_VIDEO;
    // SET_ITEM says that the block names an item, and the on or off flag carries its new state, so
    // the block needs no value.
    perform(MEDIA_SET, call | unsigned{SET_ITEM} | (enable ? SET_ON : SET_OFF), setting,
            OPEN("enableMonitoring(IBase::Boolean,IMMDevice::CallType)", 304, 314));
    return *this;
}
IMMDigitalVideo& IMMDigitalVideo::disableMonitoring(CallType call)
{
    // Goes through the virtual method, so a class that overrides enableMonitoring() handles both
    // directions. Errors are reported under that name.
    return enableMonitoring(false, call);
}

// ---- Windows

void IMMDigitalVideo::chooseWindow(unsigned long flags, const IWindowHandle& window,
                                   const IExceptionLocation& location)
{
    // Does not check that the device is open; callers do so when they build the location, which
    // also makes errors name the public method.
    MediaWindow block{{}, static_cast<WindowHandle>(window.value())};
    perform(MEDIA_WINDOW, flags, block, location);
}

IMMDigitalVideo& IMMDigitalVideo::setWindow(const IWindowHandle& window, CallType call)
{
    // WINDOW_GIVEN makes the handle in the block count. Without WINDOW_OF_MONITOR the choice
    // applies to the window for playing.
    chooseWindow(call | unsigned{WINDOW_GIVEN}, window,
                 OPEN("setWindow(const IWindowHandle&,IMMDevice::CallType)", 466, 474));
    return *this;
}
IMMDigitalVideo& IMMDigitalVideo::setWindow(const IWindow& window, CallType call)
{
    // Checked before the window is asked for its handle, and under the name of this overload.
    OPEN("setWindow(const IWindow&,IMMDevice::CallType)", 486);
    return setWindow(window.handle(), call);
}
IMMDigitalVideo& IMMDigitalVideo::useDefaultWindow(CallType call)
{
    // The empty handle only fills the block; WINDOW_DEFAULT is what selects the device's own
    // window.
    chooseWindow(call | unsigned{WINDOW_DEFAULT}, IWindowHandle(),
                 OPEN("useDefaultWindow(IMMDevice::CallType)", 531, 539));
    return *this;
}

IMMDigitalVideo& IMMDigitalVideo::setMonitorWindow(const IWindowHandle& window, CallType call)
{
    // The added flag directs the same command to the window for monitoring, so the two windows are
    // chosen independently.
    chooseWindow(call | unsigned{WINDOW_GIVEN | WINDOW_OF_MONITOR}, window,
                 OPEN("setMonitorWindow(const IWindowHandle&,IMMDevice::CallType)", 499, 507));
    return *this;
}
IMMDigitalVideo& IMMDigitalVideo::setMonitorWindow(const IWindow& window, CallType call)
{
    OPEN("setMonitorWindow(const IWindow&,IMMDevice::CallType)", 519);
    return setMonitorWindow(window.handle(), call);
}
IMMDigitalVideo& IMMDigitalVideo::useDefaultMonitorWindow(CallType call)
{
    chooseWindow(call | unsigned{WINDOW_DEFAULT | WINDOW_OF_MONITOR}, IWindowHandle(),
                 OPEN("useDefaultMonitorWindow(IMMDevice::CallType)", 564, 573));
    return *this;
}

// ---- Places

IRectangle IMMDigitalVideo::placeOf(unsigned long which, CallType call,
                                    const IExceptionLocation& location) const
{
    // Starts as zeros and is filled in by the command; which selects the rectangle that is asked
    // for.
    MediaPlace place{};
    perform(MEDIA_WHERE, call | which, place, location);
    // Bottom belongs to the first corner and top to the second, the same pairing that placeFrom()
    // uses the other way round. Change both together, or a place that was set would be read back
    // upside down.
    return IRectangle(IPoint(place.left, place.bottom), IPoint(place.right, place.top));
}
IRectangle IMMDigitalVideo::sourceRectangle(CallType call) const
{
    return placeOf(PLACE_IN_PICTURE, call,
                   OPEN("sourceRectangle(IMMDevice::CallType) const", 663, 672));
}
IRectangle IMMDigitalVideo::destinationRectangle(CallType call) const
{
    return placeOf(PLACE_OF_PICTURE, call,
                   OPEN("destinationRectangle(IMMDevice::CallType) const", 683, 693));
}

static MediaPlace placeFrom(const IRectangle& rectangle)
{
    const PelRect place = rectangle.asRECTL();
    // The values go in by position, after the empty common part, so their order must match the
    // fields of MediaPlace.
    return {{}, place.left, place.bottom, place.right, place.top};
}

IMMDigitalVideo& IMMDigitalVideo::setDestination(const IRectangle& place, CallType call)
{
    MediaPlace block = placeFrom(place);
    // The questions above send one of these flags each; here both go along with the single
    // rectangle.
    perform(MEDIA_PUT, call | unsigned{PLACE_OF_PICTURE | PLACE_IN_PICTURE}, block,
            OPEN("setDestination(const IRectangle&,IMMDevice::CallType)", 641, 652));
    return *this;
}

IMMDigitalVideo& IMMDigitalVideo::refresh(const IRectangle& first, const IRectangle& second,
                                          CallType call)
{
    MediaRefresh block{};
    unsigned long flags = call;
    // A rectangle without width or height has area 0 and counts as not given: its flag stays off
    // and its part of the block stays zero. The two are tested separately, so the second can be
    // given alone.
    if (first.area()) {
        block.first = first.asRECTL();
        flags |= REFRESH_FIRST;
    }
    if (second.area()) {
        block.second = second.asRECTL();
        flags |= REFRESH_SECOND;
    }
    // If both were empty, flags is just the call type, which asks for the whole picture to be
    // drawn again.
    perform(MEDIA_REFRESH, flags, block,
            OPEN("refresh(const IRectangle&,const IRectangle&,IMMDevice::CallType)", 433, 454));
    return *this;
}
