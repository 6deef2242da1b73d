/*
 * Paints tool-bar buttons and answers the messages by which a tool bar sets or asks their view and
 * lets them be dragged. One handler object serves all the buttons and keeps nothing about them;
 * what differs is read from the button of each event. The drawing methods pass the remaining room
 * on through the event's item rectangle: drawBorder() shrinks it to the inside of the frame, and
 * drawText() divides what it is given, calling drawBitmap() first to learn where the text has to
 * end above.
 */
#include "itbarbut_drawing.h"
#include "freeregion.h"
#include "idmhndlr.hpp"
#include "itbar_messages.h"
#include "itbarbut.hpp"
#include "platform/window/drawing.h"
#include "platform/window/window.h"

IToolBarButtonDrawHandler& IToolBarButtonDrawHandler::instance()
{
    static IToolBarButtonDrawHandler& handler = *new IToolBarButtonDrawHandler;
    return handler;
}

IBase::Boolean IToolBarButtonDrawHandler::dispatchHandlerEvent(IEvent& event)
{
    // Any other kind of window with this handler gets the behaviour of the base class.
    auto* const button = dynamic_cast<IToolBarButton*>(event.dispatchingWindow());
    if (!button)
        return ICustomButtonDrawHandler::dispatchHandlerEvent(event);
    switch (event.eventId()) {
    case TBM_SHOWBITMAP:
    case TBM_SHOWTEXT:
    case TBM_SHOWBOTH:
        // The subtraction needs the three message numbers to be consecutive and in the order of
        // IToolBar::ButtonView.
        button->setView(static_cast<IToolBar::ButtonView>(event.eventId() - TBM_SHOWBITMAP));
        return true;
    case TBM_QUERYBITMAP:
        event.setResult(button->isBitmapVisible());
        return true;
    case TBM_QUERYTEXT:
        event.setResult(button->isTextVisible());
        return true;
    case TBM_REQUEST:
        // A provider that is already there is kept, so a repeated request sets up nothing twice.
        if (event.parameter1() == TBR_ALLOWDRAG && !IDMItemProvider::providerFor(button))
            IDMHandler::enableDragDropFor(button);
        if (event.parameter1() == TBR_ISMEMBER)
            event.setResult(true);
        // Other requests end here as well, without a result being set.
        return true;
    default:
        return ICustomButtonDrawHandler::dispatchHandlerEvent(event);
    }
}

// Takes the places of visible neighbours that are not custom buttons, such as entry fields, out of
// the region in which a button may paint. Outside a tool bar the region stays whole.
static void leaveOutFields(IFreeRegion& free, const IWindow& button)
{
    const auto* toolBar = dynamic_cast<const IToolBar*>(button.parent());
    if (!toolBar)
        return;
    const ISize size = toolBar->size();
    const IPoint corner = button.nativeRect().bottomLeft();
    forEachChild(*toolBar, [&](const IWindowHandle& handle) {
        const IWindow* other = IWindow::windowWithHandle(handle);
        // Turns tool-bar coordinates into those of the button: with the button's corner at (50,
        // 4), a field that begins at (70, 4) is left out from (20, 0).
        if (other && other->isVisible() && !dynamic_cast<const ICustomButton*>(other))
            free.leaveOut(coveredBy(*other, size).movedBy(-corner).asRECTL());
    });
}

// Neighbours share their outermost pels, so the frame lies inside them. Those of a field show its
// edge.
void IToolBarButtonDrawHandler::drawBorder(ICustomButtonDrawEvent& event, ISize margin)
{
    IFreeRegion free(static_cast<SpaceHandle>(event.graphicContext().handle().value()),
                     event.itemRect().asRECTL());
    leaveOutFields(free, *event.customButton());
    // Must come before drawFace(), or the frame would be painted over the edge of a neighbouring
    // field.
    free.clip();
    static const ISize& line = *new ISize(WinQuerySysValue(WINDOW_DESKTOP, SV_CXBORDER),
                                          WinQuerySysValue(WINDOW_DESKTOP, SV_CYBORDER));
    // With no margin and lines of 1 pel, an item from (0, 0) to (30, 26) has its frame from (1, 1)
    // to (29, 25), and (2, 2) to (28, 24) is left for the contents.
    const IRectangle plate = event.itemRect().shrunkBy(margin + line);
    drawFace(event, plate, true);
    event.setItemRect(plate.shrunkBy(line));
}

// Overrides the base class so that no background is painted at this step.
void IToolBarButtonDrawHandler::drawBackground(ICustomButtonDrawEvent&) {}

// Above a text, the bitmaps of buttons of standard size lie in a band of the same height.
long IToolBarButtonDrawHandler::drawBitmap(ICustomButtonDrawEvent& event,
                                           const IToolBarButton& button)
{
    // A button that is down without a latched bitmap goes on showing the normal one.
    const IToolBarButton::Picture& picture =
        event.isDown() && button.latched.bitmap ? button.latched : button.normal;
    const IRectangle area = event.itemRect();
    const ISize size = button.shownSize(picture), free = area.size() - size;
    const long band =
        button.isStandardSize() ? IToolBarButton::standardBitmapSize().height() : size.height();
    // Coordinates grow upwards. With the top at 40, a band of 17 and a bitmap 11 high, lower is 40
    // - 17 - 1 = 22 and the bitmap begins at 22 + (17 - 11) / 2 = 25. Without a text it is centred
    // in the whole height instead.
    const long lower = area.top() - band - 1;
    const long bottom = button.isTextVisible() ? lower + (band - size.height()) / 2
                                               : area.bottom() + free.height() / 2;
    const IRectangle place(IPoint(area.left() + free.width() / 2, bottom), size);
    const auto space = static_cast<SpaceHandle>(event.graphicContext().handle().value());
    const auto clear =
        button.transparent ? static_cast<int32_t>(button.transparent->asRGBLong()) : NO_COLOR;
    if (picture.isFromLibrary)
        drawLibraryPicture(space, place.asRECTL(), picture.bitmap);
    else
        drawStretched(space, place.asRECTL(), picture.bitmap, clear);
    return lower;
}

void IToolBarButtonDrawHandler::drawText(ICustomButtonDrawEvent& event)
{
    const auto& button = static_cast<const IToolBarButton&>(*event.customButton());
    const IRectangle all = event.itemRect();
    IRectangle area = all;
    // The lower edge of the band becomes the top of the text. Without a normal bitmap nothing is
    // drawn here, and the text has the whole area.
    if (button.isBitmapVisible() && button.normal.bitmap)
        area = {all.left(), all.bottom(), all.right(), drawBitmap(event, button)};
    if (!button.isTextVisible())
        return;
    if (button.isStandardSize()) {
        static constexpr long indent = 4;
        const long left = all.left() + indent;
        // A fixed width from a fixed indent makes the texts of all standard buttons begin alike;
        // the 8 pels that calcMinimumSize() adds to the text width leave room for the indent.
        const long width = IToolBarButton::standardTextWidth();
        area = {left, area.bottom(), left + width, area.top()};
    }
    if (!event.isUp()) // other buttons move their text then
        area.moveBy({0, 1});
    event.setItemRect(area);
    ICustomButtonDrawHandler::drawText(event);
    // The base class takes its area from the event, so the narrowed one is only lent to it and the
    // full one put back.
    event.setItemRect(all);
}
