/*
 * Draws custom buttons when their BN_PAINT notification arrives. The handler makes sure that the
 * window is an ICustomButton, wraps the message in a draw event and runs the drawing steps in a
 * fixed order. The steps hand on the item rectangle of the event: it starts as the whole window,
 * drawBorder() reduces it to the area inside the edge, and the background, the text and the veil
 * of a disabled button go there.
 */
#include "icustdrw.hpp"
#include "ibidiwin.h"
#include "icustbut.hpp"
#include "ifont.hpp"
#include "iglook.h"
#include "igshapes.hpp"
#include "igstring.hpp"
#include "platform/controls/button.h"
#include "platform/window/look.h"
#include <algorithm>

// ---- The event

static const UserButton& recordOf(const IEvent& event)
{
    // The second parameter is the address of the record. It is not tested here;
    // dispatchHandlerEvent() turns away a zero before it asks for the record.
    return *reinterpret_cast<const UserButton*>(event.parameter2().word());
}

ICustomButtonDrawEvent::ICustomButtonDrawEvent(const IEvent& event)
    : IControlEvent(event), context(IWindowHandle(recordOf(event).window))
{
    setControlHandle(recordOf(event).window); // two controls may have the same id
    // The window must be known by its handle, as its size is needed at once.
    // dispatchHandlerEvent() has tested that before it makes the event.
    area = IRectangle(controlWindow()->size());
}

ICustomButtonDrawEvent& ICustomButtonDrawEvent::setItemRect(const IRectangle& rectangle)
{
    area = rectangle;
    return *this;
}

ICustomButton* ICustomButtonDrawEvent::customButton() const
{
    // Needs no test of the type, because the handler makes an event only for a window that passed
    // the dynamic_cast.
    return static_cast<ICustomButton*>(controlWindow());
}

IBase::Boolean ICustomButtonDrawEvent::isEnabled() const
{
    return !(recordOf(*this).state & UBS_DISABLED);
}

ICustomButtonDrawEvent::ButtonState ICustomButtonDrawEvent::buttonState() const
{
    // Asked first, so a latched button that is highlighted counts as pressed and not as down.
    if (recordOf(*this).state & UBS_HIGHLIGHTED)
        return pressed;
    return customButton()->isLatched() ? down : up;
}

// ---- The handler

ICustomButtonDrawHandler& ICustomButtonDrawHandler::instance()
{
    static ICustomButtonDrawHandler& handler = *new ICustomButtonDrawHandler;
    return handler;
}

IBase::Boolean ICustomButtonDrawHandler::dispatchHandlerEvent(IEvent& event)
{
    if (event.eventId() != WM_CONTROL || event.parameter1().highHalf() != BN_PAINT)
        return false;
    // Another control with the same id may have sent it, with or without a record.
    if (!event.parameter2().word() ||
        !dynamic_cast<ICustomButton*>(IWindow::windowWithHandle(recordOf(event).window)))
        return false;
    ICustomButtonDrawEvent own(event);
    if (!draw(own))
        return false;
    event.setResult(true);
    return true;
}

// The order matters. The background fills the area that the border leaves and would cover a text
// drawn before it, and the veil has to lie over everything inside the edge.
IBase::Boolean ICustomButtonDrawHandler::draw(ICustomButtonDrawEvent& event)
{
    drawBorder(event);
    drawBackground(event);
    drawText(event);
    if (!event.isEnabled())
        drawDisabled(event);
    return true;
}

static const ISize& lineSize()
{
    static const ISize& size = *new ISize(WinQuerySysValue(WINDOW_DESKTOP, SV_CXBORDER),
                                          WinQuerySysValue(WINDOW_DESKTOP, SV_CYBORDER));
    return size;
}

static void use(IGraphicContext& context, const IColor& color,
                IGraphicBundle::DrawOperation operation = IGraphicBundle::fillAndFrame)
{
    // Pen and fill get the same colour, so a filled box has no outline of another one.
    context.setPenColor(color).setFillColor(color).setDrawOperation(operation);
}

static IColor between(const IColor& one, const IColor& other)
{
    // The sum is made as int and narrowed only after halving: 255 and 204 give 229.
    const auto middle = [](int a, int b) { return static_cast<unsigned char>((a + b) / 2); };
    return {middle(one.red(), other.red()), middle(one.green(), other.green()),
            middle(one.blue(), other.blue())};
}

// The corners belong to what is drawn.
static void drawBox(IGraphicContext& context, long left, long bottom, long right, long top)
{
    context.draw(IGRectangle({left, bottom, right, top}));
}

static void drawBox(IGraphicContext& context, const IRectangle& area)
{
    // The right and top of a rectangle lie just outside it, but the corners of a box are drawn. An
    // area from 0 to 10 is therefore drawn from 0 to 9.
    drawBox(context, area.left(), area.bottom(), area.right() - 1, area.top() - 1);
}

// Paints the ring around the button in the parent's background, as nested frames one unit wide.
// The ring is one line wider than the margin, so that the parent's colour shows in the open
// corners of the outline, which is drawn over it later. A margin of 2 and lines of 1 make three
// frames.
static void drawSurroundings(ICustomButtonDrawEvent& event, const ISize& margin)
{
    const ISize width = margin + lineSize();
    const IWindow* parent = event.customButton()->parent();
    if (!parent)
        return;
    use(event.graphicContext(), parent->backgroundColor(), IGraphicBundle::frame);
    IRectangle area = event.itemRect();
    for (long rest = std::max(width.width(), width.height()); rest > 0; --rest) {
        drawBox(event.graphicContext(), area);
        area.shrinkBy(IPair(1));
    }
}

// An outline with open corners, which looks rounded. It tells where the focus is.
static void drawOutline(ICustomButtonDrawEvent& event, const IRectangle& r)
{
    IGraphicContext& context = event.graphicContext();
    const long x = lineSize().width(), y = lineSize().height();
    const bool hasFocus = event.customButton()->hasFocus();
    use(context, IGUIColor(hasFocus ? IColor::defaultButtonFrame : IColor::buttonDarkEdge));
    // Each side stops one line width before the corners. In a square from 0 to 10 with lines of 1,
    // the top side runs from 1 to 8.
    drawBox(context, r.left() + x, r.top() - y, r.right() - x - 1, r.top() - 1);
    drawBox(context, r.left() + x, r.bottom(), r.right() - x - 1, r.bottom() + y - 1);
    drawBox(context, r.left(), r.bottom() + y, r.left() + x - 1, r.top() - y - 1);
    drawBox(context, r.right() - x, r.bottom() + y, r.right() - 1, r.top() - y - 1);
}

// These answer the area inside the edge.
static IRectangle drawRaisedEdge(IGraphicContext& context, const IRectangle& r)
{
    // Light takes one line at the top and left, shadow two at the bottom and right. With lines of
    // 1, an area from (0, 0) to (20, 10) leaves (1, 2) to (18, 9) inside. The returned rectangle
    // must match these widths, or the background would cover the edge or leave a gap.
    const long x = lineSize().width(), y = lineSize().height();
    use(context, IGUIColor(IColor::buttonLightEdge));
    drawBox(context, r.left(), r.top() - y, r.right() - x - 1, r.top() - 1);
    drawBox(context, r.left(), r.bottom() + y, r.left() + x - 1, r.top() - y - 1);
    use(context, between(IGUIColor(IColor::buttonFace), IGUIColor(IColor::buttonDarkEdge)));
    drawBox(context, r.left(), r.bottom(), r.right() - 1, r.bottom() + y - 1);
    // The second shadow line starts further in, beside the light left edge and not over it.
    drawBox(context, r.left() + x, r.bottom() + y, r.right() - 1, r.bottom() + 2 * y - 1);
    drawBox(context, r.right() - x, r.bottom() + 2 * y, r.right() - 1, r.top() - 1);
    drawBox(context, r.right() - 2 * x, r.bottom() + 2 * y, r.right() - x - 1, r.top() - y - 1);
    return {r.left() + x, r.bottom() + 2 * y, r.right() - 2 * x, r.top() - y};
}

static IRectangle drawSunkenEdge(IGraphicContext& context, const IRectangle& r)
{
    // Only the top and left get a line, so the area inside reaches the bottom and right: from (0,
    // 0) to (20, 10), with lines of 1, it is (1, 0) to (20, 9).
    const long x = lineSize().width(), y = lineSize().height();
    use(context, IGUIColor(IColor::buttonDarkEdge));
    drawBox(context, r.left(), r.top() - y, r.right() - 1, r.top() - 1);
    drawBox(context, r.left(), r.bottom(), r.left() + x - 1, r.top() - y - 1);
    return {r.left() + x, r.bottom(), r.right(), r.top() - y};
}

void ICustomButtonDrawHandler::drawBorder(ICustomButtonDrawEvent& event, ISize margin)
{
    IGraphicContext& context = event.graphicContext();
    const IGraphicLook kept(context);
    drawSurroundings(event, margin);
    // From outside to inside come the margin, the outline of one line and the edge, whose inner
    // area is what the next steps get.
    const IRectangle outline = event.itemRect().shrunkBy(margin);
    drawOutline(event, outline);
    const IRectangle edge = outline.shrunkBy(lineSize());
    event.setItemRect(event.isUp() ? drawRaisedEdge(context, edge) : drawSunkenEdge(context, edge));
}

void ICustomButtonDrawHandler::drawBackground(ICustomButtonDrawEvent& event)
{
    const ICustomButton& button = *event.customButton();
    IGraphicContext& context = event.graphicContext();
    const IGraphicLook kept(context);
    IColor color = event.isDown() ? button.latchedBackgroundColor() : button.backgroundColor();
    // A halftone is made by mixing the latched colour with white: a part of 100 becomes 177.
    if (event.isDown() && button.isLatchedHalftone())
        color = between(color, IColor::white);
    use(context, color);
    drawBox(context, event.itemRect());
}

void ICustomButtonDrawHandler::drawText(ICustomButtonDrawEvent& event)
{
    const ICustomButton& button = *event.customButton();
    const IRectangle area = event.itemRect();
    IGraphicContext& context = event.graphicContext();
    const IGraphicLook kept(context);
    context.setPenColor(event.isDown() ? button.latchedForegroundColor()
                                       : button.foregroundColor());

    const IFont font(context.handle());
    const bool beginsRight = isMirrored(button);
    // The base line of the first line of text. With a top of 30, a border line of 1 and an
    // ascender of 12 it is 17, or 16 when the button is not up, so that the text moves down with
    // it.
    long y = area.top() - lineSize().height() - static_cast<long>(font.maxAscender()) -
             (event.isUp() ? 0 : 1);
    for (const IString& line : button.textLines()) {
        const long free = area.width() - button.widthOfLine(line);
        // A line that fits is centred. One that is too wide keeps its beginning in view: with 50
        // of room for 70, a mirrored button starts it at -20, so that its right end meets the
        // right edge, and any other starts it at 0.
        const long indent = free >= 0 ? free / 2 : beginsRight ? free : 0;
        IGString text(line, {area.left() + indent, y});
        // The clipping keeps lines that are too wide or too many from running over the edge.
        context.draw(text.setClippingRect(area));
        y -= static_cast<long>(font.maxCharHeight()) - 1;
    }
}

void ICustomButtonDrawHandler::drawDisabled(ICustomButtonDrawEvent& event)
{
    const ICustomButton& button = *event.customButton();
    // Covers the item rectangle as the event holds it now, so a step that changes the rectangle
    // for its own use has to restore it first.
    drawVeil(static_cast<SpaceHandle>(event.graphicContext().handle().value()),
             event.itemRect().asRECTL(),
             static_cast<int32_t>(button.backgroundColor().asRGBLong()));
}
