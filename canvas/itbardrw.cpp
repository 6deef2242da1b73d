/*
 * Draws the buttons of a tool bar and answers the messages by which the bar sets their view and
 * allows dragging. Drawing hands the item rectangle on: drawBorder() fills it, paints the plate
 * and narrows it to the inside, and drawText() splits what is left between bitmap and text before
 * the inherited code writes the text. Messages and windows it does not know go to the inherited
 * handler.
 */
#include "itbardrw.h"
#include "idmhndlr.hpp"
#include "itbarbut.hpp"
#include "itbarmsg.h"
#include "platform/controls/button.h"
#include "platform/window/look.h"

IToolBarButtonDrawHandler& IToolBarButtonDrawHandler::instance()
{
    // Never deleted, so it can still be used while static objects are being destroyed at the end
    // of the program.
    static IToolBarButtonDrawHandler& handler = *new IToolBarButtonDrawHandler;
    return handler;
}

IBase::Boolean IToolBarButtonDrawHandler::dispatchHandlerEvent(IEvent& event)
{
    auto* const button = dynamic_cast<IToolBarButton*>(event.dispatchingWindow());
    if (!button)
        return ICustomButtonDrawHandler::dispatchHandlerEvent(event);
    switch (event.eventId()) {
    case TBM_SHOWBITMAP:
    case TBM_SHOWTEXT:
    case TBM_SHOWBOTH:
        // Undoes messageFor() of the tool bar, so the three message numbers must stay consecutive
        // and in the order of ButtonView.
        button->setView(static_cast<IToolBar::ButtonView>(event.eventId() - TBM_SHOWBITMAP));
        return true;
    case TBM_QUERYBITMAP:
        event.setResult(button->isBitmapVisible());
        return true;
    case TBM_QUERYTEXT:
        event.setResult(button->isTextVisible());
        return true;
    case TBM_REQUEST:
        // The bar sends this when a window is added and again when dragging is enabled, so a
        // button that already has a provider is left as it is.
        if (event.parameter1() == TBR_ALLOWDRAG && !IDMItemProvider::providerFor(button))
            IDMHandler::enableDragDropFor(button);
        if (event.parameter1() == TBR_ISMEMBER)
            event.setResult(true);
        return true;
    default:
        return ICustomButtonDrawHandler::dispatchHandlerEvent(event);
    }
}

static SpaceHandle spaceOf(ICustomButtonDrawEvent& event)
{
    return static_cast<SpaceHandle>(event.graphicContext().handle().value());
}

static bool isUnderPointer(const ICustomButtonDrawEvent& event)
{
    return reinterpret_cast<const UserButton*>(event.parameter2().word())->isHot;
}

static int32_t rgbOf(const IColor& color) { return static_cast<int32_t>(color.asRGBLong()); }

// Neighbours share their outermost pels, so the frame lies inside them. A button without a colour
// of its own is as what is around it.
void IToolBarButtonDrawHandler::drawBorder(ICustomButtonDrawEvent& event, ISize margin)
{
    static const ISize& line = *new ISize(WinQuerySysValue(WINDOW_DESKTOP, SV_CXBORDER),
                                          WinQuerySysValue(WINDOW_DESKTOP, SV_CYBORDER));
    const ICustomButton& button = *event.customButton();
    // A background in the usual button colour counts as no colour of its own, even if it was set
    // on purpose, and gives way to that of the parent.
    const IColor usual = IGUIColor(IColor::buttonFace), own = button.backgroundColor();
    const int32_t around = rgbOf(button.parent() ? button.parent()->backgroundColor() : own);
    const int32_t ground = own == usual ? around : rgbOf(own);
    const int32_t text = rgbOf(button.foregroundColor());
    const int32_t edge = rgbOf(IGUIColor(IColor::buttonDarkEdge));
    const int32_t accent = rgbOf(IGUIColor(IColor::defaultButtonFrame));

    // The states are tried in this order: latched, pressed, under the pointer. Focus comes last
    // and changes only the frame, so the face still shows the state.
    int32_t face = ground, frame = NO_COLOR;
    if (event.isDown()) {
        face = rgbOf(button.latchedBackgroundColor());
        if (button.isLatchedHalftone())
            face = mixColors(face, rgbOf(IColor::white), 50);
        frame = mixColors(edge, accent, 50);
    } else if (event.isPressed()) {
        face = mixColors(ground, text, 14);
        frame = edge;
    } else if (isUnderPointer(event)) {
        face = mixColors(ground, text, 4);
        frame = edge;
    }
    if (button.hasFocus())
        frame = accent;

    const PelRect all = event.itemRect().asRECTL();
    const IRectangle plate = event.itemRect().shrunkBy(margin + line);
    WinFillRect(spaceOf(event), &all, around);
    drawPlate(spaceOf(event), plate.asRECTL(), 3 * line.width(), face, frame);
    event.setItemRect(plate.shrunkBy(line));
}

// Nothing is left to do here, as drawBorder() has filled the face already.
void IToolBarButtonDrawHandler::drawBackground(ICustomButtonDrawEvent&) {}

// Above a text, the bitmaps of buttons of standard size lie in a band of the same height.
long IToolBarButtonDrawHandler::drawBitmap(ICustomButtonDrawEvent& event,
                                           const IToolBarButton& button)
{
    const IToolBarButton::Picture& picture =
        event.isDown() && button.latched.bitmap ? button.latched : button.normal;
    const IRectangle area = event.itemRect();
    const ISize size = button.shownSize(picture), free = area.size() - size;
    // Heights count upwards. With a top of 60 and a band of 20, lower is 39, and a bitmap 16 high
    // lies from 41 to 57; the text gets what is below 39. Without text the bitmap is centred in
    // the whole area.
    const long band =
        button.isStandardSize() ? IToolBarButton::standardBitmapSize().height() : size.height();
    const long lower = area.top() - band - 1;
    const long bottom = button.isTextVisible() ? lower + (band - size.height()) / 2
                                               : area.bottom() + free.height() / 2;
    const IRectangle place(IPoint(area.left() + free.width() / 2, bottom), size);
    drawStretched(spaceOf(event), place.asRECTL(), picture.bitmap,
                  button.transparent ? rgbOf(*button.transparent) : NO_COLOR);
    return lower;
}

void IToolBarButtonDrawHandler::drawText(ICustomButtonDrawEvent& event)
{
    const auto& button = static_cast<const IToolBarButton&>(*event.customButton());
    const IRectangle all = event.itemRect();
    IRectangle area = all;
    if (button.isBitmapVisible() && button.normal.bitmap)
        area = {all.left(), all.bottom(), all.right(), drawBitmap(event, button)};
    if (!button.isTextVisible())
        return;
    // A fixed left edge and width make the texts of buttons below one another begin in line.
    if (button.isStandardSize()) {
        static constexpr long indent = 4;
        const long left = all.left() + indent;
        const long width = IToolBarButton::standardTextWidth();
        area = {left, area.bottom(), left + width, area.top()};
    }
    if (!event.isUp()) // other buttons move their text then
        area.moveBy({0, 1});
    // Lent to the inherited code, which takes its area from the event; the full rectangle is put
    // back for whatever is drawn next.
    event.setItemRect(area);
    ICustomButtonDrawHandler::drawText(event);
    event.setItemRect(all);
}
