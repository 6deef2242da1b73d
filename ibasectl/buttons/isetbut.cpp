/*
 * Changes and reads the check state of a button, which is kept by its window. select() itself
 * tells the observers only of a click; the new state reaches them through the handler from
 * notifyHandler(). Whether a click changes the button by itself depends on the kind bits of the
 * window style, which kinds() supplies for platformStyleBits() at creation and for
 * enableAutoSelect() later.
 */
#include "isetbut.hpp"
#include "classnotification.h"
#include "hiddenwhileempty.h"
#include "isetbnot.hpp"
#include "platform/controls/button.h"
#include "platform/graphics/graphics.h"
#include "windowwatch.h"
#include <algorithm>

constinit const INotificationId ISettingButton::selectId = "ISettingButton::select";

ISettingButton& ISettingButton::select(Boolean select)
{
    // A button that already has the wanted state is left alone and its observers hear nothing. A
    // state that is neither of these two differs from both and is replaced.
    if (sendEvent(BM_QUERYCHECK) == (select ? CHECK_ON : CHECK_OFF))
        return *this;
    // Handlers that run during BM_SETCHECK may delete the button, so the watch must exist before
    // the message is sent.
    const IWindowWatch self(*this);
    {
        HiddenWhileEmpty hidden(*this);
        sendEvent(BM_SETCHECK, select);
    }
    if (!self.isGone())
        notifyObservers(INotificationEvent(buttonClickId, *this, false));
    return *this;
}
ISettingButton& ISettingButton::deselect() { return select(false); }
IBase::Boolean ISettingButton::isSelected() const { return sendEvent(BM_QUERYCHECK) != 0; }

ISettingButton& ISettingButton::enableAutoSelect(Boolean enable)
{
    const Kinds kinds = this->kinds();
    if (changeStyle((style() & ~BS_KIND) | (enable ? kinds.selfSelecting : kinds.plain)))
        refresh();
    return *this;
}
ISettingButton& ISettingButton::disableAutoSelect() { return enableAutoSelect(false); }
IBase::Boolean ISettingButton::isAutoSelect() const
{
    return (style() & BS_KIND) == kinds().selfSelecting;
}

unsigned long ISettingButton::platformStyleBits(const IWindow::Style& style,
                                                Boolean extendedOnly) const
{
    const unsigned long bits = IButton::platformStyleBits(style, extendedOnly);
    if (extendedOnly)
        return bits;
    const Kinds kinds = this->kinds();
    // Read from the object and not from the parameter: createControl() stores the extended bits
    // there before it asks for the platform's.
    const bool selectsItself = extendedStyle() & kinds.selfSelectingStyle.extendedBits();
    return bits | (style.windowBits() & BS_OPTIONS) |
           (selectsItself ? kinds.selfSelecting : kinds.plain);
}

// The system's picture of check boxes holds four of them side by side.
static long checkImageWidth()
{
    static constexpr int checkBoxes = 48, count = 4;
    static const long width = [] {
        BitmapHeaderShort header{.length = sizeof header};
        const BitmapHandle picture = WinGetSysBitmap(WINDOW_DESKTOP, checkBoxes);
        GpiQueryBitmapParameters(picture, &header);
        GpiDeleteBitmap(picture);
        return header.width / count;
    }();
    return width;
}

ISize ISettingButton::calcMinimumSize() const
{
    static constexpr long borders = 2, gap = 2;
    const ISize text = roomForText();
    // With a check box 13 wide and 12 from markFor(), the mark takes max(13, 15) = 15.
    const long mark = std::max<long>(checkImageWidth(), markFor(text.height()) * 5 / 4);
    return text + ISize(borders * WinQuerySysValue(WINDOW_DESKTOP, SV_CXBORDER) + mark + gap,
                        borders * WinQuerySysValue(WINDOW_DESKTOP, SV_CYBORDER));
}

IWindowNotifyHandler& ISettingButton::notifyHandler()
{
    static ISettingButtonNotifyHandler& handler = *new ISettingButtonNotifyHandler;
    return handler;
}

ISettingButton& ISettingButton::enableNotification(Boolean enable)
{
    return enableNotificationOf(*this, enable);
}
