// Digital video: plays, records and edits films, in a window of the program or one of its own.
//
//   IMMDigitalVideo player;
//   player.setWindow(canvas).load("holiday.avi");
//   player.play();
#pragma once
#include "immaud.hpp"
#include "irect.hpp"

class IWindow;
class IWindowHandle;

class IMMDigitalVideo : public IMMConfigurableAudio
{
public:
    explicit IMMDigitalVideo(Boolean openNow = true, unsigned long deviceNumber = 0,
                             Boolean shareable = true);
    IMMDigitalVideo(unsigned long deviceId, const IString& alias);
    ~IMMDigitalVideo() override;

    // From where the device is and to the end, unless times are given.
    // All of these, and play, go backwards and silently to a time that lies before.
    IMMDigitalVideo& playAt(const IMMSpeed& speed, const IMMTime& from = IMMTime(),
                            const IMMTime& to = IMMTime(), CallType call = notify);
    IMMDigitalVideo& playFast(const IMMTime& from = IMMTime(), const IMMTime& to = IMMTime(),
                              CallType call = notify);
    IMMDigitalVideo& playScan(const IMMTime& from = IMMTime(), const IMMTime& to = IMMTime(),
                              CallType call = notify);
    IMMDigitalVideo& playSlow(const IMMTime& from = IMMTime(), const IMMTime& to = IMMTime(),
                              CallType call = notify);
    // With the flags of the media services for the speed.
    IMMDigitalVideo& playDigital(const IMMTime& from, const IMMTime& to, CallType call,
                                 unsigned long flags, unsigned long speed);
    Boolean isPlayingForward(CallType call = wait) const;

    IMMSpeed speed(CallType call = wait) const;
    IMMSpeed fileNormalSpeed(CallType call = wait) const;
    IMMSpeed normalSpeed(CallType call = wait) const;
    IMMSpeed fastSpeed(CallType call = wait) const;
    IMMSpeed slowSpeed(CallType call = wait) const;
    IMMSpeed minimumSpeed(CallType call = wait) const;
    IMMSpeed maximumSpeed(CallType call = wait) const;

    // From where the device is. A paused recording goes on instead, if that is
    // asked for.
    virtual IMMDigitalVideo& record(const IMMTime& to = IMMTime(), Boolean resume = true,
                                    CallType call = notify);
    // Does nothing: video records neither from a given time nor in between.
    IMMDigitalVideo& record(Boolean insert, const IMMTime& from, const IMMTime& to, Boolean resume,
                            CallType call) override;
    // Shows what would be recorded.
    virtual IMMDigitalVideo& enableMonitoring(Boolean enable = true, CallType call = wait);
    virtual IMMDigitalVideo& disableMonitoring(CallType call = wait);
    Boolean isMonitoringEnabled(CallType call = wait) const;

    IString videoFileName() const;
    unsigned long videoFileWidth(CallType call = wait) const;
    unsigned long videoFileHeight(CallType call = wait) const;
    unsigned long videoWidth(CallType call = wait) const;
    unsigned long videoHeight(CallType call = wait) const;

    // Where the pictures are shown.
    IMMDigitalVideo& setWindow(const IWindow& window, CallType call = wait);
    IMMDigitalVideo& setWindow(const IWindowHandle& window, CallType call = wait);
    IMMDigitalVideo& useDefaultWindow(CallType call = wait);
    IWindowHandle handle(CallType call = wait) const;
    IMMDigitalVideo& setMonitorWindow(const IWindow& window, CallType call = wait);
    IMMDigitalVideo& setMonitorWindow(const IWindowHandle& window, CallType call = wait);
    IMMDigitalVideo& useDefaultMonitorWindow(CallType call = wait);
    IWindowHandle monitorHandle(CallType call = wait) const;

    // Which part of the pictures, and where in the window: as large as they can be in their own
    // proportions unless it is set.
    IRectangle sourceRectangle(CallType call = wait) const;
    IRectangle destinationRectangle(CallType call = wait) const;
    IMMDigitalVideo& setDestination(const IRectangle& place, CallType call = wait);
    // After something else has drawn there. Empty rectangles: all.
    IMMDigitalVideo& refresh(const IRectangle& first = IRectangle(),
                             const IRectangle& second = IRectangle(), CallType call = wait);

    unsigned long maximumWindows(CallType call = wait) const;
    Boolean supportsOverlayGraphics(CallType call = wait) const;
    Boolean supportsStretchToFit(CallType call = wait) const;
    Boolean supportsReverse(CallType call = wait) const;
    Boolean supportsSizing(CallType call = wait) const;
    Boolean isValidDeviceName(const IString& name) const override;

protected:
    unsigned long deviceItem(unsigned long item) const override;

private:
    // The function is one of this class. Its errors have a line of their own, whose place is
    // answered.
    IExceptionLocation requireOpenFor(const char* function, unsigned long line,
                                      unsigned long errorLine = 0) const;
    void chooseWindow(unsigned long flags, const IWindowHandle& window,
                      const IExceptionLocation& location);
    IRectangle placeOf(unsigned long which, CallType call,
                       const IExceptionLocation& location) const;
};
