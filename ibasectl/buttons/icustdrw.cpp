/*
 * Paints custom buttons when the platform sends BN_PAINT. The dispatcher checks that the sender is
 * a custom button, wraps the message in a draw event and calls draw, which runs the border,
 * background, text and disabled steps in that order. The steps share the event's item rectangle:
 * the border step narrows it and the later ones stay inside. Colours come from the button's state
 * and its surroundings, and y grows upwards throughout.
 */
#include "icustdrw.hpp"
#include "graphiclook.h"
#include "icustbut.hpp"
#include "ifont.hpp"
#include "igshapes.hpp"
#include "igstring.hpp"
#include "mirroring.h"
#include "platform/controls/button.h"
#include "platform/window/drawing.h"
#include "windowwatch.h"
#include <algorithm>

// ---- The event

static const UserButton& recordOf(const IEvent& event)
{
    // The record is not copied. State queries read it through the event again, so a draw event is
    // usable only as long as the sender's record exists.
    return *reinterpret_cast<const UserButton*>(event.parameter2().word());
}

ICustomButtonDrawEvent::ICustomButtonDrawEvent(const IEvent& event)
    : IControlEvent(event), context(IWindowHandle(recordOf(event).window))
{
    setControlHandle(recordOf(event).window); // two controls may have the same id
    area = IRectangle(controlWindow()->size());
}

ICustomButtonDrawEvent& ICustomButtonDrawEvent::setItemRect(const IRectangle& rectangle)
{
    area = rectangle;
    return *this;
}

ICustomButton* ICustomButtonDrawEvent::customButton() const
{
    // The unchecked cast relies on the dispatcher, which has tested the type before it makes the
    // event.
    return static_cast<ICustomButton*>(controlWindow());
}

IBase::Boolean ICustomButtonDrawEvent::isEnabled() const
{
    return !(recordOf(*this).state & UBS_DISABLED);
}

ICustomButtonDrawEvent::ButtonState ICustomButtonDrawEvent::buttonState() const
{
    // Highlighting goes first, so a latched button shows as pressed, not down, while the mouse
    // holds it.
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
    // A derived handler that returns false here leaves the message to others, without a result.
    if (!draw(own))
        return false;
    event.setResult(true);
    return true;
}

IBase::Boolean ICustomButtonDrawHandler::draw(ICustomButtonDrawEvent& event)
{
    drawBorder(event);
    drawBackground(event);
    const IWindowWatch button(*event.customButton());
    drawText(event); // who is asked for the text may delete the button
    if (!button.isGone() && !event.isEnabled())
        drawDisabled(event);
    return true;
}

static const ISize& lineSize()
{
    // Measured at the first use and kept, so a later change of the system's border width has no
    // effect here.
    static const ISize& size = *new ISize(WinQuerySysValue(WINDOW_DESKTOP, SV_CXBORDER),
                                          WinQuerySysValue(WINDOW_DESKTOP, SV_CYBORDER));
    return size;
}

static SpaceHandle spaceOf(ICustomButtonDrawEvent& event)
{
    return static_cast<SpaceHandle>(event.graphicContext().handle().value());
}

static int32_t rgbOf(const IColor& color) { return static_cast<int32_t>(color.asRGBLong()); }

static int32_t colorAround(const ICustomButton& button)
{
    const IWindow* const parent = button.parent();
    return rgbOf(parent ? parent->backgroundColor() : button.backgroundColor());
}

static bool isUnderPointer(const ICustomButtonDrawEvent& event) { return recordOf(event).isHot; }

// What the button's state makes of its colour.
static int32_t faceColor(const ICustomButtonDrawEvent& event, int32_t usual)
{
    const ICustomButton& button = *event.customButton();
    if (event.isDown()) {
        const int32_t latched = rgbOf(button.latchedBackgroundColor());
        const bool hasLightText =
            lightnessOf(rgbOf(button.latchedForegroundColor())) > lightnessOf(latched);
        // Light text gets less white behind it, as it would fade on a pale ground. A colour
        // channel of 55 becomes about 95 at 20 percent and about 155 at 50.
        const int percent = !button.isLatchedHalftone() ? 0 : hasLightText ? 20 : 50;
        return mixColors(latched, rgbOf(IColor::white), percent);
    }
    const int percent = event.isPressed() ? 14 : isUnderPointer(event) ? 5 : 0;
    return mixColors(usual, rgbOf(button.foregroundColor()), percent);
}

static int32_t accentFor(int32_t ground)
{
    return accentOn(ground, rgbOf(IGUIColor(IColor::defaultButtonFrame)));
}

static int32_t frameColor(const ICustomButtonDrawEvent& event)
{
    const ICustomButton& button = *event.customButton();
    const int32_t around = colorAround(button), accent = accentFor(around);
    const int32_t usual = rgbOf(button.color(PP_BORDER, IGUIColor(IColor::buttonDarkEdge)));
    // The focus takes the full accent, a latched button without it half of it. A disabled button
    // then fades halfway into its surroundings.
    const int32_t color =
        button.hasFocus() ? accent : mixColors(usual, accent, event.isDown() ? 50 : 0);
    return mixColors(color, around, event.isEnabled() ? 0 : 50);
}

void ICustomButtonDrawHandler::drawFace(ICustomButtonDrawEvent& event, const IRectangle& place,
                                        bool isFlat)
{
    const ICustomButton& button = *event.customButton();
    const int32_t around = colorAround(button), own = rgbOf(button.backgroundColor());
    // The test compares colours, so a flat button that was explicitly given the usual face colour
    // also blends into its surroundings.
    const bool hasOwn = !isFlat || own != rgbOf(IGUIColor(IColor::buttonFace));
    const bool hasFrame = !isFlat || !event.isUp() || isUnderPointer(event) || button.hasFocus();
    const PelRect all = event.itemRect().asRECTL();
    const int32_t face = faceColor(event, hasOwn ? own : around);
    const auto line = static_cast<int32_t>(lineSize().width());
    // The plate may be smaller than the item rectangle because of the margin, so what lies outside
    // it is painted first.
    WinFillRect(spaceOf(event), &all, around);
    drawPlate(spaceOf(event), place.asRECTL(), 4 * line, face,
              hasFrame ? frameColor(event) : NO_COLOR);
    if (isFlat || !button.hasFocus())
        return;
    // A pale ring, since the face may have the colour of the frame. Default push buttons have none.
    const IRectangle ring = place.shrunkBy(lineSize());
    // The second plate covers the first but for one line at each side, and that line is the
    // visible ring.
    drawPlate(spaceOf(event), ring.asRECTL(), 3 * line, mixColors(around, accentFor(around), 60));
    drawPlate(spaceOf(event), ring.shrunkBy(lineSize()).asRECTL(), 2 * line, face);
}

// The content of a button that is not up moves with it.
void ICustomButtonDrawHandler::drawBorder(ICustomButtonDrawEvent& event, ISize margin)
{
    const IRectangle plate = event.itemRect().shrunkBy(margin);
    drawFace(event, plate, false);
    const IRectangle r = plate.shrunkBy(lineSize());
    const long x = lineSize().width(), y = lineSize().height();
    // For a button of 100 by 30 with lines of 1 and no margin, r is 1, 1, 99, 29 (left, bottom,
    // right, top). Up gives 2, 3, 97, 28 and otherwise 2, 1, 99, 28, so the centre moves one right
    // and one down.
    if (event.isUp())
        event.setItemRect({r.left() + x, r.bottom() + 2 * y, r.right() - 2 * x, r.top() - y});
    else
        event.setItemRect({r.left() + x, r.bottom(), r.right(), r.top() - y});
}

// A button that is down has a bar below, unless it has a colour that tells it as well.
void ICustomButtonDrawHandler::drawBackground(ICustomButtonDrawEvent& event)
{
    const ICustomButton& button = *event.customButton();
    PelRect area = event.itemRect().asRECTL();
    const auto line = static_cast<int32_t>(lineSize().width());
    // Without the up state the area reaches the right and bottom lines of the ring. In the example
    // of drawBorder it shrinks to 2, 2, 98, 28, just inside the ring.
    if (!event.isUp() && button.hasFocus()) { // the ring of the focus stays
        area.right -= line;
        area.bottom += line;
    }
    drawPlate(spaceOf(event), area, 3 * line, faceColor(event, rgbOf(button.backgroundColor())));
    if (!event.isDown() || button.latchedBackgroundColor() != button.backgroundColor())
        return;
    const PelRect bar{area.left + 2 * line, area.bottom, area.right - 2 * line,
                      area.bottom + 2 * line};
    WinFillRect(spaceOf(event), &bar, accentFor(rgbOf(button.latchedBackgroundColor())));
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
    // Asking for the text may delete the button, so whatever is read from it afterwards has to
    // wait for this check.
    const IWindowWatch watch(button);
    const std::vector<IString> lines = button.textLines();
    if (watch.isGone())
        return;
    // In a button that is higher than its text needs, it stands in the middle, but with a picture
    // over it below that.
    const long lineHeight = static_cast<long>(font.maxCharHeight()) - 1, gap = 4;
    const long moved = event.isUp() ? 0 : 1, needed = lines.size() * lineHeight + gap;
    // The area is two lines higher when the button is not up, which is taken off again. With a
    // line height of 15 and one line of text, 25 - 19 and 27 - 2 - 19 both leave 6, so the text
    // drops by exactly moved.
    const long free = area.height() - 2 * moved * lineSize().height() - needed;
    // A derived step that lowers the top of the item rectangle to make room for a picture leaves
    // clearly more space above the area than below it.
    const bool hasPicture = button.size().height() - area.top() > area.bottom() + lineHeight / 2;
    const long above = hasPicture ? 0 : std::max(0L, free) / 2;
    long y =
        area.top() - above - lineSize().height() - static_cast<long>(font.maxAscender()) - moved;
    for (const IString& line : lines) {
        const long beside = area.width() - button.widthOfLine(line);
        // A line that is too wide keeps its beginning visible. With 95 for a line of 105, beside
        // is -10: the indent is 0 and the right end is clipped, or -10 in a mirrored button, where
        // the left end is.
        const long indent = beside >= 0 ? beside / 2 : beginsRight ? beside : 0;
        IGString text(line, {area.left() + indent, y});
        context.draw(text.setClippingRect(area));
        y -= lineHeight;
    }
}

void ICustomButtonDrawHandler::drawDisabled(ICustomButtonDrawEvent& event)
{
    const ICustomButton& button = *event.customButton();
    // Runs after the text, so that the veil dims the text along with the face.
    drawVeil(spaceOf(event), event.itemRect().asRECTL(), rgbOf(button.backgroundColor()));
}
