/*
 * Carries out what buttons share by asking and changing the window: messages for clicking and
 * highlighting, style bits for the focus, and colours with a default for each area. Text calls can
 * end the window while they run, so code that goes on afterwards holds an IWindowWatch and asks it
 * first.
 */
#include "ibutton.hpp"
#include "classnotification.h"
#include "colorareas.h"
#include "ibutnnot.hpp"
#include "icolor.hpp"
#include "platform/controls/button.h"
#include "styleflags.h"
#include "windowwatch.h"

// constinit makes the id usable by constructors of static objects in other sources.
constinit const INotificationId IButton::buttonClickId = "IButton::buttonClick";

IButton& IButton::click()
{
    sendEvent(BM_CLICK);
    return *this;
}

IButton& IButton::highlight(Boolean highlight)
{
    sendEvent(BM_SETHILITE, highlight);
    return *this;
}
IButton& IButton::unhighlight() { return highlight(false); }
IBase::Boolean IButton::isHighlighted() const { return sendEvent(BM_QUERYHILITE) != 0; }

IButton& IButton::enableMouseClickFocus(Boolean enable)
{
    // The header repeats the platform's bit as a number; this stops the build if the two ever
    // differ.
    static_assert(noPointerFocus == BS_NOPOINTERFOCUS);
    // The bit forbids the focus, so enabling clears it and allowsMouseClickFocus() negates it as
    // well.
    switchStyle(noPointerFocus.windowBits(), !enable);
    return *this;
}
IButton& IButton::disableMouseClickFocus() { return enableMouseClickFocus(false); }
IBase::Boolean IButton::allowsMouseClickFocus() const
{
    return !(style() & noPointerFocus.windowBits());
}

IButton& IButton::setText(const char* text)
{
    const IWindowWatch self(*this);
    ITextControl::setText(text);
    // A longer or shorter text changes the minimum size, but a window that is gone has no layout
    // to report to.
    if (!self.isGone())
        setLayoutChanged(minimumSizeChanged);
    return *this;
}

IButton& IButton::setText(const IResourceId& text)
{
    ITextControl::setText(text);
    return *this;
}

ISize IButton::roomForText() const
{
    const IWindowWatch self(*this);
    const IString text = this->text();
    if (self.isGone())
        return {};
    const ISize size = displaySize(text);
    // Adds the average width of a character: a text of 4 characters that is 40 wide gets 50. The
    // test for the length avoids dividing by 0 for an empty text.
    return size + ISize(text.length() ? size.width() / text.length() : 0, 0);
}

IColor IButton::foregroundColor() const
{
    // The second argument is the colour for a button that has none of its own set.
    return color(PP_FOREGROUND, IGUIColor(IColor::menuText));
}
IColor IButton::disabledForegroundColor() const
{
    return color(PP_DISABLED_FOREGROUND, IGUIColor(IColor::menuText));
}
IColor IButton::hiliteForegroundColor() const
{
    return color(PP_HILITE_FOREGROUND, IGUIColor(IColor::menuText));
}
IColor IButton::hiliteBackgroundColor() const
{
    return color(PP_HILITE_BACKGROUND, IGUIColor(IColor::menuText));
}

// Buttons that hold a state lie on the background of their surroundings; a push button is raised.
IColor IButton::backgroundColor() const
{
    // The kind is a number within the masked bits, not a flag, so it is masked out and compared as
    // a whole.
    const bool isPushButton = (style() & BS_KIND) == BS_PUSHBUTTON;
    return color(PP_BACKGROUND,
                 isPushButton ? IGUIColor(IColor::buttonFace) : defaultColorFor(handle()));
}

IWindowNotifyHandler& IButton::notifyHandler()
{
    // One handler serves all buttons and is never deleted, so it outlasts even static ones.
    static IButtonNotifyHandler& handler = *new IButtonNotifyHandler;
    return handler;
}

IButton& IButton::enableNotification(Boolean enable) { return enableNotificationOf(*this, enable); }

// In the order of ColorArea, which both functions below hand over together with this table; the
// two must change together.
static constexpr AreaColor colorAreas[] = {foregroundArea, backgroundArea, disabledForegroundArea,
                                           hiliteForegroundArea, borderArea};

IColor IButton::color(ColorArea area) const
{
    return colorOf(*this, area, colorAreas, "IButton::color(ColorArea) const");
}

IButton& IButton::setColor(ColorArea area, const IColor& color)
{
    setColorOf(*this, area, colorAreas, color, "IButton::setColor(ColorArea,const IColor&)");
    return *this;
}
