/*
 * Keeps the state, colours and text of a push button that the library paints and that can stay
 * down. Each constructor attaches two shared handlers: one turns clicks and keys into calls back
 * into the button, the other reads this state to paint it. A new state goes through
 * setLatchedState, which stores it, tells the observers, repaints and then releases the rest of an
 * auto-latch group. Observers may delete the button meanwhile, so the code that follows a
 * notification checks a watch or keeps off the members.
 */
#include "icustbut.hpp"
#include "childsearch.h"
#include "controlconstructors.h"
#include "defaultstyle.h"
#include "icustbut_latching.h"
#include "icustdrw.hpp"
#include "iexcept.hpp"
#include "ifont.hpp"
#include "platform/controls/button.h"
#include "windowwatch.h"
#include <algorithm>

constinit const INotificationId ICustomButton::latchId = "ICustomButton::latch";

DEFAULT_STYLE(ICustomButton)

ICustomButton::ICustomButton()
{
    addHandler(&ICustomButtonLatchHandler::instance());
    addHandler(&ICustomButtonDrawHandler::instance());
}

ICustomButton::ICustomButton(unsigned long id, IWindow* parent, IWindow* owner,
                             const IRectangle& initial, const Style& style)
    : ICustomButton()
{
    required(parent, "parent!=0",
             IExceptionLocation::in("icustbut", CONSTRUCTOR_OF(ICustomButton)));
    createControl(id, *parent, owner, initial, style, className(CLASS_BUTTON));
}

ICustomButton::ICustomButton(const IWindowHandle& handle) : ICustomButton() { wrapWindow(handle); }

// The public constructors delegate to the default one, so this also runs when their own body
// throws, and the shared handlers are detached then too.
ICustomButton::~ICustomButton()
{
    removeHandler(&ICustomButtonDrawHandler::instance());
    removeHandler(&ICustomButtonLatchHandler::instance());
}

unsigned long ICustomButton::platformStyleBits(const IWindow::Style& style,
                                               Boolean extendedOnly) const
{
    const unsigned long bits = IButton::platformStyleBits(style, extendedOnly);
    // BS_USERBUTTON makes the platform ask for the painting by BN_PAINT, which the draw handler
    // answers.
    return extendedOnly ? bits : bits | (style.windowBits() & BS_OPTIONS) | BS_USERBUTTON;
}

// ---- Latching

ICustomButton& ICustomButton::enableLatching(Boolean enable)
{
    const IWindowWatch self(*this);
    // Unlatching has to come before the style is cleared: setLatchedState ignores a button that
    // has neither latching style, which would leave it down for good.
    if (!enable)
        unlatch();
    if (!self.isGone())
        switchExtendedStyle(latchable.extendedBits(), enable);
    return *this;
}
ICustomButton& ICustomButton::disableLatching() { return enableLatching(false); }
IBase::Boolean ICustomButton::isLatchable() const
{
    return extendedStyle() & latchable.extendedBits();
}

ICustomButton& ICustomButton::enableAutoLatch(Boolean enable)
{
    switchExtendedStyle(autoLatch.extendedBits(), enable);
    return *this;
}
ICustomButton& ICustomButton::disableAutoLatch() { return enableAutoLatch(false); }
IBase::Boolean ICustomButton::isAutoLatch() const
{
    return extendedStyle() & autoLatch.extendedBits();
}

ICustomButton& ICustomButton::setLatchedState(Boolean newState, Boolean refreshNow)
{
    if ((!isLatchable() && !isAutoLatch()) || latched == newState)
        return *this;
    // Stored before the observers are told, so that isLatched() gives them the new state and a
    // nested call with the same state returns at once.
    latched = newState;
    const IWindowWatch self(*this);
    notifyObservers(INotificationEvent(latchId, *this, true, newState));
    if (self.isGone())
        return *this;
    if (refreshNow)
        refresh();
    // Unlatching the others passes false and so never gets here again, which ends the recursion
    // after one round.
    if (newState && isAutoLatch())
        unlatchOthersOfGroup();
    return *this;
}
ICustomButton& ICustomButton::unlatch() { return setLatchedState(false); }
IBase::Boolean ICustomButton::isLatched() const { return latched; }

// The siblings from the one that starts the group up to the next group.
static std::vector<IWindowHandle> groupOf(const IWindow& button)
{
    std::vector<IWindowHandle> group;
    bool isSeen = false;
    const IWindow* parent = button.parent();
    if (!parent)
        return group;
    // Collects siblings and starts afresh at each group start until the button is seen; the next
    // group start then ends the walk. With A (group), B, C (group), D, the button B gives A and B,
    // while D drops those two at C and gives C and D.
    findChild(*parent, [&](const IWindowHandle& handle) {
        const IWindow* sibling = IWindow::windowWithHandle(handle);
        if (sibling && sibling->isGroup()) {
            if (isSeen)
                return true;
            group.clear();
        }
        isSeen |= sibling == &button;
        group.push_back(handle);
        return false;
    });
    return group;
}

// An observer may delete any of them.
void ICustomButton::unlatchOthersOfGroup()
{
    // The handles are collected before the first notification and the loop uses just this local
    // pointer, so it can go on when an observer has deleted this button.
    const IWindow* const self = this;
    for (const IWindowHandle& handle : groupOf(*this)) {
        auto* other = dynamic_cast<ICustomButton*>(windowWithHandle(handle));
        if (other && other != self && other->isAutoLatch())
            other->unlatch();
    }
}

// ---- Colours

IColor ICustomButton::backgroundColor() const
{
    return color(PP_BACKGROUND, IGUIColor(IColor::buttonFace));
}

IColor ICustomButton::latchedForegroundColor() const
{
    return latchedForeground ? *latchedForeground : foregroundColor();
}
IColor ICustomButton::latchedBackgroundColor() const
{
    return latchedBackground ? *latchedBackground : backgroundColor();
}

ICustomButton& ICustomButton::refreshIfLatched()
{
    if (latched)
        refresh();
    return *this;
}

ICustomButton& ICustomButton::setLatchedForegroundColor(const IColor& color)
{
    latchedForeground = color;
    return refreshIfLatched();
}
ICustomButton& ICustomButton::setLatchedBackgroundColor(const IColor& color, Boolean isHalftone)
{
    latchedBackground = color;
    halftone = isHalftone;
    return refreshIfLatched();
}
ICustomButton& ICustomButton::resetLatchedForegroundColor()
{
    latchedForeground.reset();
    return refreshIfLatched();
}
ICustomButton& ICustomButton::resetLatchedBackgroundColor()
{
    latchedBackground.reset();
    halftone = true;
    return refreshIfLatched();
}
IBase::Boolean ICustomButton::isLatchedHalftone() const { return halftone; }

// ---- Text

std::vector<IString> ICustomButton::textLines() const
{
    const std::string all(text());
    std::vector<IString> lines;
    // The search yields npos at the last line, which is still added before the loop ends. Empty
    // text therefore gives one empty line, and "A\n" gives "A" and an empty one.
    for (std::size_t start = 0, end = 0; end != all.npos; start = end + 1) {
        end = all.find('\n', start);
        lines.push_back(IString(all.substr(start, end - start).c_str()).strip());
    }
    return lines;
}

long ICustomButton::widthOfLine(const IString& line) const { return font().textWidth(line); }

ISize ICustomButton::calcMinimumSize() const
{
    static constexpr long edges = 5;
    static constexpr ISize gap(6, 3);
    const IWindowWatch self(*this);
    const std::vector<IString> lines = textLines();
    if (self.isGone())
        return {};
    long width = 0;
    for (const IString& line : lines)
        width = std::max(width, displaySize(line).width());
    const long lineHeight = font().maxCharHeight() - 1;
    // With borders of 1, two lines, a widest line of 40 and a character height of 16, this is 40 +
    // 6 + 5 = 51 wide and 1 + 2 * 15 + 3 + 5 = 39 high.
    return ISize(width, 1 + lines.size() * lineHeight) + gap +
           ISize(edges * WinQuerySysValue(WINDOW_DESKTOP, SV_CXBORDER),
                 edges * WinQuerySysValue(WINDOW_DESKTOP, SV_CYBORDER));
}
