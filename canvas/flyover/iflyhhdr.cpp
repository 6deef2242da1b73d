/*
 * Explains the control under the pointer, with a balloon beside it and a longer text in a text
 * control. Pointer messages note the watched window and start a timer, whose ticks call
 * lookAround(). That one compares the pointer's place with the one at the tick before and has
 * explain() show the texts when it has rested. Messages and ticks both go through comeTo(), which
 * records the count of presses and the control's report on arrival, so that explain() can tell
 * whether the user or the program has acted since. When the pointer leaves the watched or the
 * active window, the texts go and the timer stops until the next pointer message.
 */
#include "iflyhhdr.hpp"
#include "iapp.hpp"
#include "ictlevt.hpp"
#include "idynlib.hpp"
#include "iexcept.hpp"
#include "iflytext.hpp"
#include "iinfoa.hpp"
#include "iinfoa_messages.h"
#include "itbarfrm.hpp"
#include "platform/window/window.h"

class IFlyOverHelpHandler::Tick : public ITimerFn
{
public:
    explicit Tick(IFlyOverHelpHandler& handler) : handler(handler) {}
    void run(unsigned long) override { handler.lookAround(); }

private:
    IFlyOverHelpHandler& handler;
};

IFlyOverHelpHandler::IFlyOverHelpHandler(IFlyText* flyText, ITextControl* longTextControl,
                                         unsigned long initialDelay, unsigned long delay)
    : longControl(longTextControl), initialDelay(initialDelay), delay(delay)
{
    // Needs longControl, which is set by now: without a window given, the handler creates a fly
    // text on that control.
    IFlyOverHelpHandler::setFlyTextWindow(flyText);
}
IFlyOverHelpHandler::IFlyOverHelpHandler(ITextControl* longTextControl, unsigned long initialDelay,
                                         unsigned long delay)
    : IFlyOverHelpHandler(nullptr, longTextControl, initialDelay, delay)
{}
IFlyOverHelpHandler::IFlyOverHelpHandler(IFlyText* flyText, unsigned long initialDelay,
                                         unsigned long delay)
    : IFlyOverHelpHandler(flyText, nullptr, initialDelay, delay)
{}
// The timer's Tick refers to this handler, so no tick may come after its end.
IFlyOverHelpHandler::~IFlyOverHelpHandler() { timer.stop(); }

// ---- Watching the pointer

static void requireWindow(const IWindow* window, const char* function, unsigned long line)
{
    if (!window)
        IException::assertParameter("window != 0",
                                    IExceptionLocation::in("iflyhhdr", function, line));
}

IFlyOverHelpHandler& IFlyOverHelpHandler::handleEventsFor(IWindow* window)
{
    requireWindow(window, "IFlyOverHelpHandler::handleEventsFor(IWindow*)", 642);
    IHandler::handleEventsFor(window);
    startWatching();
    return *this;
}

IFlyOverHelpHandler& IFlyOverHelpHandler::stopHandlingEventsFor(IWindow* window)
{
    requireWindow(window, "IFlyOverHelpHandler::stopHandlingEventsFor(IWindow*)", 662);
    IHandler::stopHandlingEventsFor(window);
    // Other windows may still be handled by the same timer; the next pointer message over one of
    // them starts it again.
    timer.stop();
    hideTexts();
    return *this;
}

static IWindowHandle windowAt(const PelPoint& point)
{
    // With true the search goes down to the innermost child, not just to the frame.
    return WinWindowFromPoint(WINDOW_DESKTOP, &point, true);
}

static PelPoint pointerNow()
{
    PelPoint point{};
    WinQueryPointerPos(WINDOW_DESKTOP, &point);
    return point;
}

// A timer asks where the pointer is, twice within each delay.
void IFlyOverHelpHandler::startWatching()
{
    if (timer.isStarted())
        return;
    // With an initialDelay of 600 the first tick comes after 300 ms, and explains at once if the
    // pointer is still where it is noted here. If it has moved, lookAround() goes on at the pace
    // of delay instead.
    timer.start(IReference<ITimerFn>(new Tick(*this)), initialDelay / 2);
    lastPointer = pointerNow();
}

// Whoever made a control may have deleted it.
static bool isGone(const IWindow* control)
{
    // Null doesn't count as gone, so callers test for it themselves. The object is looked up
    // first, because isValid() mustn't be called on a deleted one.
    return control && !(IWindow::isWindowObject(control) && control->isValid());
}

// What an information area shows when it explains nothing.
static IString reportOn(const ITextControl* control)
{
    const auto* area = isGone(control) ? nullptr : dynamic_cast<const IInfoArea*>(control);
    return area ? area->inactiveText() : IString();
}

static bool isButtonDown(VirtualKey button)
{
    return WinGetKeyState(WINDOW_DESKTOP, button) & 0x8000;
}

// Whoever clicks as soon as he is there needs no balloon, so this can't wait for the timer. Nor
// does he who drags something there.
void IFlyOverHelpHandler::comeTo(const IWindowHandle& window)
{
    if (window == pointed)
        return;
    pointed = window;
    // A button that is already down counts as a press made after the arrival. With a count of 7
    // and a button held this is 6, so explain() finds 7 and 6 different and shows no balloon; with
    // no button down, both are 7.
    pressesBefore = pressCount() - (isButtonDown(VK_BUTTON1) || isButtonDown(VK_BUTTON2));
    reportBefore = reportOn(longControl);
}

// The frame of a floating tool bar is a part of the program's frame.
static WindowHandle wholeAround(WindowHandle window)
{
    // Climbs to the nearest tool bar frame and answers the handle of its owner. Without such a
    // frame, or when that has no owner, the window given comes back unchanged.
    const IWindow* around = IWindow::windowWithHandle(window, true);
    while (around && !dynamic_cast<const IToolBarFrame*>(around))
        around = around->parent();
    return around && around->owner() ? around->owner()->handle().value() : window;
}

static bool liesIn(const IWindowHandle& window, WindowHandle around)
{
    return WinIsChild(window, around) || WinIsChild(wholeAround(window), around);
}

static bool isInActiveWindow(const IWindowHandle& window)
{
    // The active window is translated too: while a floating tool bar is active, the controls in
    // its owner still get their help.
    return liesIn(window, wholeAround(WinQueryActiveWindow(WINDOW_DESKTOP)));
}

IBase::Boolean IFlyOverHelpHandler::dispatchHandlerEvent(IEvent& event)
{
    switch (event.eventId()) {
    case WM_CONTROLPOINTER: {
        const IWindowHandle control = IControlEvent(event).controlHandle();
        // The message may reach an owner on behalf of one of its controls; then the control is
        // what is watched.
        watched = control ? control : event.handle();
        break;
    }
    case WM_MOUSEMOVE:
        watched = event.handle();
        break;
    case WM_ADJUSTWINDOWPOS:
        // The balloon would stay behind at the old place when the window moves.
        if (reinterpret_cast<const WindowPosition*>(event.parameter1().word())->flags & POS_MOVE)
            hideTexts();
        return false;
    default:
        return false;
    }
    PelPoint pointer; // as the message tells; to ask the display at each move takes too long
    WinQueryMsgPos(0, &pointer);
    comeTo(windowAt(pointer));
    if (isInActiveWindow(event.handle()))
        startWatching();
    return false;
}

void IFlyOverHelpHandler::lookAround()
{
    // A tick may come after the program has deleted one of the controls; then nothing is touched.
    if (isGone(flyText) || isGone(longControl))
        return;
    const PelPoint pointer = pointerNow();
    const IWindowHandle window = windowAt(pointer);
    // A balloon that lies under the pointer would otherwise count as a new window and hide itself.
    if (flyText && window == flyText->handle())
        return;
    if (!liesIn(window, watched) || !isInActiveWindow(window)) {
        hideTexts();
        timer.stop();
        // Coming back to the same window is then a new arrival, with a new count of presses.
        pointed = 0;
        return;
    }

    // The window under the pointer may have changed without a message, as when another one opens
    // there.
    comeTo(window);
    // The same place at two ticks in a row counts as resting. Movement inside a window that is
    // already explained leaves its texts alone.
    if (IPoint(pointer) == lastPointer) {
        explain(window);
    } else if (window != explained) {
        hideTexts();
        // From here on delay counts instead of initialDelay: with 200 the next look is after 100
        // ms.
        timer.setInterval(delay / 2);
    }
    lastPointer = pointer;
}

// ---- The texts

// A part of a control that has no object belongs to the control. Who types or clicks needs no
// balloon any more, and what the program reports to him stays.
void IFlyOverHelpHandler::explain(const IWindowHandle& window)
{
    static constexpr unsigned long restingInterval = 333;
    // The system may give the handle of a destroyed window to a new one, which mustn't inherit its
    // texts.
    std::erase_if(texts, [](const auto& of) { return !IWindowHandle(of.first).isValid(); });
    const IWindow* object = IWindow::windowWithHandle(window, true);
    if (!object)
        object = IWindow::windowWithHandle(WinQueryWindow(window, QW_PARENT), true);
    if (object) {
        const Texts shown = textsFor(*object);
        // Without a long text the balloon's text serves for both.
        const IString& full = shown.full.length() ? shown.full : shown.fly;
        // The default text fills in for a missing one, but not where the program gave the texts
        // itself: there an empty one means no balloon.
        const IString& fly = shown.fly.length() || shown.isComplete ? shown.fly : usualText;
        const bool isIdle = pressCount() == pressesBefore;
        showFlyText(isIdle ? fly : IString(), *object);
        // After a press the long text is replaced only if the control still reports what it did on
        // arrival; anything else is news from the program.
        if (isIdle || reportOn(longControl) == reportBefore)
            showLongText(full);
    }
    explained = window;
    // The ticks go on, so that leaving is noticed, and a resting pointer is explained anew each
    // time, which picks up changed texts.
    timer.setInterval(restingInterval);
}

IFlyOverHelpHandler::Texts IFlyOverHelpHandler::textsFor(const IWindow& window) const
{
    const auto known = texts.find(window.handle());
    // Texts set for the window go before those of the string table. There a window with the id 100
    // and an offset of 1000 gets string 1100.
    if (known != texts.end())
        return known->second;
    const auto textAt = [&](long offset) {
        // Without an offset, the string with a frame's id is its title.
        const bool isTitle = window.isFrameWindow() && !offset; // which explains nothing
        return isTitle ? IString() : resourceLibrary().tryToLoadString(window.id() + offset);
    };
    return {textAt(flyTextOffset), textAt(longTextOffset), false};
}

static IRectangle placeIn(const IWindowHandle& parent, const IRectangle& place)
{
    const IWindowHandle desktop = IWindow::desktopWindow()->handle();
    return {IWindow::mapPoint(place.bottomLeft(), parent, desktop),
            IWindow::mapPoint(place.topRight(), parent, desktop)};
}

// As far as it is in sight: a drawing may be larger than the view port around it. A picture on a
// button covers nothing of its own; the button with the same id is meant.
static IRectangle placeOnDesktop(const IWindow& window)
{
    const IRectangle place = window.layoutRectangle();
    if (const IWindow* parent = window.parent();
        parent && place.area() == 0 && parent->id() == window.id())
        return placeOnDesktop(*parent);
    IWindowHandle around = WinQueryWindow(window.handle(), QW_PARENT);
    // The window's place is in its parent's coordinates, so it is mapped from there. Each window
    // around it then cuts off what lies outside: a drawing 1000 wide in a view port of 300 leaves
    // at most 300.
    IRectangle shown = placeIn(around, place);
    for (; around && around != WINDOW_DESKTOP; around = WinQueryWindow(around, QW_PARENT)) {
        PelRect whole;
        WinQueryWindowRect(around, &whole);
        shown &= placeIn(around, whole);
    }
    return shown;
}

void IFlyOverHelpHandler::showFlyText(const IString& text, const IWindow& window)
{
    // The handler's own fly text is not shown, only one that the program has set.
    if (!flyText || flyText == ownFlyText.get())
        return;
    if (text.length() == 0) {
        flyText->hide();
        return;
    }
    const IRectangle place = placeOnDesktop(window);
    // This runs at each tick while the pointer rests, and hiding and showing the same balloon
    // again would flicker.
    if (flyText->isVisible() && flyText->targetRectangle() == place &&
        flyText->text() == IString::change(text, "\n", ""))
        return;
    // Hidden first, so that the old balloon isn't seen with a new text or on its way to a new
    // place.
    flyText->hide();
    flyText->setText(text);
    flyText->positionFor(place).positionOnSiblings().show();
}

// An information area that explains a menu at the moment goes on with that.
void IFlyOverHelpHandler::showLongText(const IString& text)
{
    if (!longControl || longControl->sendEvent(isExplainingMenu) != 0)
        return;
    // The order is the text itself, the default text, an information area's inactive text and at
    // last a single blank.
    IString shown = text.length() ? text : usualText;
    if (const auto* area = dynamic_cast<const IInfoArea*>(longControl); area && !shown.length())
        shown = area->inactiveText();
    longControl->setText(shown.length() ? shown : IString(" "));
}

void IFlyOverHelpHandler::hideTexts()
{
    // Lets the same window be explained again when the pointer next rests there.
    explained = 0;
    if (flyText && !isGone(flyText))
        flyText->hide();
    if (!isGone(longControl))
        showLongText({});
}

// ---- Settings

IFlyOverHelpHandler& IFlyOverHelpHandler::setFlyTextWindow(IFlyText* window)
{
    static constexpr unsigned long ownId = 999;
    // A window from the program remains the program's own to delete. With neither that nor a long
    // text control, flyText becomes null and there is no balloon.
    if (window)
        ownFlyText.reset();
    else if (!ownFlyText && longControl)
        ownFlyText = std::make_unique<IFlyText>(ownId, longControl);
    flyText = window ? window : ownFlyText.get();
    return *this;
}
IFlyOverHelpHandler& IFlyOverHelpHandler::setLongTextControl(ITextControl* control)
{
    longControl = control;
    // Otherwise explain() would compare the new control's report with that of the former one.
    reportBefore = reportOn(control);
    return *this;
}

IFlyOverHelpHandler& IFlyOverHelpHandler::setHelpText(const IWindowHandle& window,
                                                      const char* flyText, const char* longText)
{
    // Marked as complete, so the default text doesn't replace an empty fly text.
    texts[window] = {flyText, longText, true};
    return *this;
}
IFlyOverHelpHandler& IFlyOverHelpHandler::setHelpText(const IWindowHandle& window,
                                                      const IResourceId& flyText,
                                                      const IResourceId& longText)
{
    // Not complete: when the string can't be loaded, the default text appears in the balloon.
    texts[window] = {flyText.resourceLibrary().tryToLoadString(flyText),
                     longText.resourceLibrary().tryToLoadString(longText), false};
    return *this;
}
IFlyOverHelpHandler& IFlyOverHelpHandler::removeHelpText(const IWindowHandle& window)
{
    texts.erase(window);
    return *this;
}

IString IFlyOverHelpHandler::flyOverText(const IWindowHandle& window) const
{
    // Answers what setHelpText() has stored; texts that come from the string table by the window's
    // id are not found here.
    const auto known = texts.find(window);
    return known == texts.end() ? IString() : known->second.fly;
}
IString IFlyOverHelpHandler::longText(const IWindowHandle& window) const
{
    const auto known = texts.find(window);
    return known == texts.end() ? IString() : known->second.full;
}

IFlyOverHelpHandler& IFlyOverHelpHandler::setDefaultText(const char* text)
{
    usualText = text;
    return *this;
}
IFlyOverHelpHandler& IFlyOverHelpHandler::setDefaultText(unsigned long id)
{
    // Loaded at once, so a library set later doesn't change this text.
    usualText = resourceLibrary().tryToLoadString(id);
    return *this;
}

const IResourceLibrary& IFlyOverHelpHandler::resourceLibrary() const
{
    // Without a library of its own, the handler asks the application anew each time and follows a
    // change there.
    return library ? *library : IApplication::current().userResourceLibrary();
}
IFlyOverHelpHandler& IFlyOverHelpHandler::setResourceLibrary(const IModuleHandle& module)
{
    if (module)
        library = std::make_unique<IDynamicLinkLibrary>(module);
    else
        library = std::make_unique<IResourceLibrary>();
    return *this;
}
IFlyOverHelpHandler& IFlyOverHelpHandler::setResourceLibrary(const char* name)
{
    library = std::make_unique<IDynamicLinkLibrary>(name);
    return *this;
}

IFlyOverHelpHandler& IFlyOverHelpHandler::setFlyTextStringTableOffset(long offset)
{
    flyTextOffset = offset;
    return *this;
}
IFlyOverHelpHandler& IFlyOverHelpHandler::setLongTextStringTableOffset(long offset)
{
    longTextOffset = offset;
    return *this;
}

IFlyOverHelpHandler& IFlyOverHelpHandler::setDelayTime(unsigned long milliseconds)
{
    delay = milliseconds;
    // Takes effect at once, also for a timer that runs at another pace.
    timer.setInterval(delay / 2);
    return *this;
}
IFlyOverHelpHandler& IFlyOverHelpHandler::setInitialDelayTime(unsigned long milliseconds)
{
    // Read when the timer is started next; one that runs keeps its interval.
    initialDelay = milliseconds;
    return *this;
}
