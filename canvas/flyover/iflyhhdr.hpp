// Explains the window under the pointer when the pointer rests: shortly in a balloon beside it,
// and at length in a text control, such as an information area. It is attached to a frame or a tool
// bar and explains what lies in it; the floating tool bars of a frame belong to that.
//
//   #include <iflytext.hpp>
//   #include <iinfoa.hpp>
//   IInfoArea info(&frame);
//   IFlyText balloon(1, &frame);
//   IFlyOverHelpHandler help(&balloon, &info, 500, 200);
//   help.setHelpText(canvas.handle(), "Letter", "The letter that you write.");
//   help.handleEventsFor(&frame);
//
// For windows without texts of their own the string resources serve that have the window's id plus
// an offset, as in samples/letters.
#pragma once
#include "ihandler.hpp"
#include "itextctl.hpp"
#include "itimer.hpp"
#include <map>
#include <memory>

class IFlyText;
class IResourceId;
class IResourceLibrary;

class IFlyOverHelpHandler : public IHandler
{
public:
    // Either control may be null; both stay the caller's. The delays are milliseconds: before the
    // first text, and on the way to the next window.
    IFlyOverHelpHandler(IFlyText* flyText, ITextControl* longTextControl,
                        unsigned long initialDelay, unsigned long delay);
    IFlyOverHelpHandler(ITextControl* longTextControl, unsigned long initialDelay,
                        unsigned long delay);
    IFlyOverHelpHandler(IFlyText* flyText, unsigned long initialDelay, unsigned long delay);
    ~IFlyOverHelpHandler() override;

    IFlyOverHelpHandler& handleEventsFor(IWindow* window) override;
    IFlyOverHelpHandler& stopHandlingEventsFor(IWindow* window) override;
    Boolean dispatchHandlerEvent(IEvent& event) override;

    // Null: the handler's own, which never shows.
    virtual IFlyOverHelpHandler& setFlyTextWindow(IFlyText* window);
    virtual IFlyOverHelpHandler& setLongTextControl(ITextControl* control);
    virtual IFlyText* flyTextWindow() const { return flyText; }
    virtual ITextControl* longTextControl() const { return longControl; }

    virtual IFlyOverHelpHandler& setHelpText(const IWindowHandle& window, const char* flyText,
                                             const char* longText);
    virtual IFlyOverHelpHandler& setHelpText(const IWindowHandle& window,
                                             const IResourceId& flyText,
                                             const IResourceId& longText);
    virtual IFlyOverHelpHandler& removeHelpText(const IWindowHandle& window);
    virtual IString flyOverText(const IWindowHandle& window) const;
    virtual IString longText(const IWindowHandle& window) const;

    // For windows without texts.
    virtual IFlyOverHelpHandler& setDefaultText(const char* text);
    virtual IFlyOverHelpHandler& setDefaultText(unsigned long id);
    virtual IString defaultText() const { return usualText; }

    // The application's user resource library, unless another one is set. Null or 0: the program.
    virtual const IResourceLibrary& resourceLibrary() const;
    virtual IFlyOverHelpHandler& setResourceLibrary(const IModuleHandle& module);
    virtual IFlyOverHelpHandler& setResourceLibrary(const char* name);
    virtual IFlyOverHelpHandler& setFlyTextStringTableOffset(long offset);
    virtual IFlyOverHelpHandler& setLongTextStringTableOffset(long offset);
    virtual long flyTextStringTableOffset() const { return flyTextOffset; }
    virtual long longTextStringTableOffset() const { return longTextOffset; }

    virtual IFlyOverHelpHandler& setDelayTime(unsigned long milliseconds);
    virtual IFlyOverHelpHandler& setInitialDelayTime(unsigned long milliseconds);
    virtual unsigned long delayTime() const { return delay; }
    virtual unsigned long initialDelayTime() const { return initialDelay; }

private:
    class Tick;
    struct Texts
    {
        IString fly, full;
        bool isComplete; // no default text takes the place of an empty short one
    };

    void startWatching();
    void comeTo(const IWindowHandle& window);
    void lookAround();
    void explain(const IWindowHandle& window);
    Texts textsFor(const IWindow& window) const;
    void showFlyText(const IString& text, const IWindow& window);
    void showLongText(const IString& text);
    void hideTexts();

    IFlyText* flyText;
    std::unique_ptr<IFlyText> ownFlyText;
    ITextControl* longControl;
    std::map<unsigned long, Texts> texts; // by window
    IString usualText;
    std::unique_ptr<IResourceLibrary> library;
    long flyTextOffset = 0, longTextOffset = 0;
    unsigned long initialDelay, delay;
    ITimer timer;
    IPoint lastPointer;
    IWindowHandle pointed;           // where the pointer is, or none
    unsigned long pressesBefore = 0; // of keys and buttons, when it came there
    IString reportBefore;            // the information area's inactive text then
    IWindowHandle watched;           // that last told of the pointer
    IWindowHandle explained;         // or none
};
