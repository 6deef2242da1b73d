/*
 * Turns WM_VSCROLL and WM_HSCROLL into callbacks that take an IScrollEvent. The dispatcher picks
 * the callback by the scroll code in the high half of parameter 2, and the default callbacks,
 * except the one for the end of scrolling, hand the event to moveScrollBox(), which finds the bar
 * and moves its box. The event keeps the box position from the moment it was made, and amounts are
 * measured from there.
 */
#include "iscrlhdr.hpp"
#include "iexcept.hpp"
#include "iscrobar.hpp"
#include "librarymessages.h"
#include "platform/window/window.h"
#include <algorithm>
#include <iterator>

IScrollEvent::IScrollEvent(const IEvent& event) : IEvent(event)
{
    // Read at once, because the bar answers differently after the box has moved, while
    // scrollAmount() still has to measure from here.
    const IScrollBar* bar = scrollBarWindow();
    oldPosition = bar ? bar->scrollBoxPosition() : 0;
}

// A child of the window that hears of it, or one that it owns.
IScrollBar* IScrollEvent::scrollBarWindow() const
{
    const unsigned long id = parameter1().lowHalf();
    IWindow* bar = nullptr;
    if (const WindowHandle child = WinWindowFromID(handle(), id))
        bar = IWindow::windowWithHandle(child, true);
    else if (const IWindow* owner = window())
        bar = IWindow::windowWithOwner(id, owner, true);
    // A window of another class with this id gives null, just as no window does, so callers have
    // to check.
    return dynamic_cast<IScrollBar*>(bar);
}

unsigned long IScrollEvent::newScrollBoxPosition() const
{
    // The low half of parameter 2 is used as a position with these two codes only; others throw
    // instead of returning a meaningless number.
    const unsigned code = parameter2().highHalf();
    if (code != SCROLL_TRACK && code != SCROLL_POSITION)
        IException::throwLibraryError(
            LibraryMessage::notInEvent,
            IExceptionLocation::in("iscrlevt", "IScrollEvent::newScrollBoxPosition() const", 208));
    return parameter2().lowHalf();
}

long IScrollEvent::scrollAmount() const
{
    const IScrollBar* bar = scrollBarWindow();
    if (!bar)
        return 0;
    long amount = 0;
    switch (parameter2().highHalf()) {
    case SCROLL_LINEUP:
        // Cast before negating, so that the minus applies to a signed number.
        amount = -static_cast<long>(bar->minScrollIncrement());
        break;
    case SCROLL_LINEDOWN:
        amount = bar->minScrollIncrement();
        break;
    case SCROLL_PAGEUP:
        amount = -static_cast<long>(bar->pageScrollIncrement());
        break;
    case SCROLL_PAGEDOWN:
        amount = bar->pageScrollIncrement();
        break;
    case SCROLL_TRACK:
    case SCROLL_POSITION:
        // Signed, since the box can go back: from 40 to 55 is 15, from 40 to 30 is -10.
        amount = static_cast<long>(newScrollBoxPosition()) - oldPosition;
        break;
    case SCROLL_END:
        break;
    default:
        IException::throwLibraryError(
            LibraryMessage::notInEvent,
            IExceptionLocation::in("iscrlevt", "IScrollEvent::scrollAmount() const", 150));
    }
    const IRange range = bar->scrollRange();
    // Keeps the old position plus the amount where the box can stand: at 70 in a range of 1 to 76,
    // a page of 24 is cut to 6.
    return std::clamp(amount, range.lowerBound() - oldPosition, range.upperBound() - oldPosition);
}

IBase::Boolean IScrollHandler::dispatchHandlerEvent(IEvent& event)
{
    if (event.eventId() != WM_VSCROLL && event.eventId() != WM_HSCROLL)
        return false;

    using Callback = Boolean (IScrollHandler::*)(IScrollEvent&);
    // Indexed by the scroll code, so the rows must stay in the order of the SCROLL_ values. Row 0
    // only fills the place of a code that is turned away below.
    static constexpr struct
    {
        Callback vertical, horizontal;
    } callbacks[] = {
        {nullptr, nullptr},
        {&IScrollHandler::lineUp, &IScrollHandler::lineLeft},
        {&IScrollHandler::lineDown, &IScrollHandler::lineRight},
        {&IScrollHandler::pageUp, &IScrollHandler::pageLeft},
        {&IScrollHandler::pageDown, &IScrollHandler::pageRight},
        {&IScrollHandler::scrollBoxTrack, &IScrollHandler::scrollBoxTrack},
        {&IScrollHandler::scrollBoxPosition, &IScrollHandler::scrollBoxPosition},
        {&IScrollHandler::endScroll, &IScrollHandler::endScroll},
    };
    const unsigned code = event.parameter2().highHalf();
    // Has to come before the lookup: code 0 would select a null member pointer, and a code of 8 or
    // more would read behind the table.
    if (code == 0 || code >= std::size(callbacks))
        return false;
    const Callback callback =
        event.eventId() == WM_VSCROLL ? callbacks[code].vertical : callbacks[code].horizontal;
    // Calling through the member pointer is still virtual, so an override in a derived handler is
    // what runs.
    return offerAs<IScrollEvent>(
        event, [=, this](IScrollEvent& event) { return (this->*callback)(event); });
}

IScrollHandler& IScrollHandler::moveScrollBox(IScrollEvent& event)
{
    IScrollBar* bar = event.scrollBarWindow();
    const unsigned code = event.parameter2().highHalf();
    if (!bar)
        return *this;
    // Relies on the four step codes being consecutive. A negative amount works although positions
    // are unsigned, as the sum wraps back: 50 and -1 give 49.
    if (SCROLL_LINEUP <= code && code <= SCROLL_PAGEDOWN)
        bar->moveScrollBoxTo(bar->scrollBoxPosition() + event.scrollAmount());
    else if (code == SCROLL_TRACK || code == SCROLL_POSITION)
        bar->moveScrollBoxTo(event.newScrollBoxPosition());
    return *this;
}

// Since moveScrollBox() is virtual, overriding it alone changes what all of these callbacks do.
// They return true because the box has been dealt with; endScroll() has nothing to move and
// returns false.
#define MOVES_SCROLL_BOX(callback)                                                                 \
    IBase::Boolean IScrollHandler::callback(IScrollEvent& event)                                   \
    {                                                                                              \
        moveScrollBox(event);                                                                      \
        return true;                                                                               \
    }
MOVES_SCROLL_BOX(lineUp)
MOVES_SCROLL_BOX(lineDown)
MOVES_SCROLL_BOX(pageUp)
MOVES_SCROLL_BOX(pageDown)
MOVES_SCROLL_BOX(lineLeft)
MOVES_SCROLL_BOX(lineRight)
MOVES_SCROLL_BOX(pageLeft)
MOVES_SCROLL_BOX(pageRight)
MOVES_SCROLL_BOX(scrollBoxTrack)
MOVES_SCROLL_BOX(scrollBoxPosition)
#undef MOVES_SCROLL_BOX
IBase::Boolean IScrollHandler::endScroll(IScrollEvent&) { return false; }
