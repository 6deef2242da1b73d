/*
 * Draws a line of text in a balloon whose tail points at what it describes, in a window of its own
 * on the desktop. setText takes out line breaks and sizes the window; positionFor reads that size,
 * so it comes after. It also chooses the corner that carries the tail and keeps it in a member,
 * from which outline and shownParts derive the shape at each painting. The shared paint handler
 * has drawBalloon paint the shape first and then puts the text on it.
 */
#include "iflytext.hpp"
#include "icolor.hpp"
#include "icoordsy.hpp"
#include "ifont.hpp"
#include "igrafctx.hpp"
#include "igshapes.hpp"
#include "iptarray.hpp"
#include "ireslib.hpp"
#include "itrnsfrm.hpp"
#include "platform/controls/static.h"
#include "platform/window/dialogs.h"
#include "platform/window/window.h"
#include "smallfont.h"
#include "windowwatch.h"
#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

// From the window's edge to the balloon's, which has three lines, and on to the text.
static constexpr long margin = 5, lines = 3, gap = 3;
static constexpr long edge = margin + lines - 1;

IFlyTextPaintHandler& IFlyTextPaintHandler::instance()
{
    // Allocated and never deleted, so that a balloon destroyed while the program ends can still
    // remove the handler.
    static IFlyTextPaintHandler& handler = *new IFlyTextPaintHandler;
    return handler;
}

IBase::Boolean IFlyTextPaintHandler::dispatchHandlerEvent(IEvent& event)
{
    if (event.eventId() == showMessage)
        event.window()->positionOnSiblings().show();
    return IPaintHandler::dispatchHandlerEvent(event);
}

// Round corners fall between pels.
static constexpr int partsOfPel = 16;

// The middle one of the three lines. A corner of the box is drawn out into the tail, the others are
// round.
IPointArray IFlyText::outline() const
{
    static constexpr double radius = 4, tailLength = 4.5, tailWidth = 8;
    static constexpr double quarter = std::numbers::pi / 2;
    static constexpr int steps = 8; // of a round corner
    // One pel in from the outer line. In a window 100 wide the path runs from 6 to 93, and the
    // three lines take pels 5 to 7 and 92 to 94.
    const double first = margin + 1, right = size().width() - 1 - first,
                 top = size().height() - 1 - first;
    IPointArray points;
    const auto add = [&](double x, double y) {
        points.add(IPoint(std::lround(x * partsOfPel), std::lround(y * partsOfPel)));
    };
    const struct
    {
        Corner place;
        double x, y;
        int alongX, alongY; // the way there, against the clock
    } corners[] = {{upperRight, right, top, 0, 1},
                   {upperLeft, first, top, -1, 0},
                   {lowerLeft, first, first, 0, -1},
                   {lowerRight, right, first, 1, 0}};
    double angle = 0;
    for (const auto& [place, x, y, alongX, alongY] : corners) {
        // Points diagonally away from the box: at upperRight the way there is (0, 1), which gives
        // (1, 1).
        const int outwardX = alongX + alongY, outwardY = alongY - alongX;
        if (place == corner) {
            // The tail leaves the side 8 pels before the corner, has its tip 4.5 pels outside in
            // both directions, and returns 8 pels along the next side, which turns left from this
            // one.
            add(x - tailWidth * alongX, y - tailWidth * alongY);
            add(x + tailLength * outwardX, y + tailLength * outwardY);
            add(x - tailWidth * alongY, y + tailWidth * alongX);
        } else
            for (int step = 0; step <= steps; ++step) {
                const double turned = angle + quarter * step / steps;
                // The arc's centre lies 4 pels inside both sides. At upperRight the angle goes
                // from 0 to a quarter turn, so x goes from right to right - 4.
                add(x + radius * (std::cos(turned) - outwardX),
                    y + radius * (std::sin(turned) - outwardY));
            }
        // The corner with the tail counts too, or the round ones after it would start at the wrong
        // angle.
        angle += quarter;
    }
    return points;
}

// The balloon and its tail. What lies beside them stays in sight.
std::vector<PelRect> IFlyText::shownParts() const
{
    std::vector<PelRect> parts;
    const IRectangle box = IRectangle(size()).shrinkBy(IPair(margin));
    static constexpr long cut = 2; // of its corners
    // Three overlapping rectangles, cut by 2, 1 and 0 pels at the sides and by 0, 1 and 2 at top
    // and bottom, leave steps at the corners.
    for (long step = 0; step <= cut; ++step)
        parts.push_back(box.shrunkBy(IPair(cut - step, step)).asRECTL());

    const bool isRight = corner == upperRight || corner == lowerRight;
    const bool isUpper = corner == upperLeft || corner == upperRight;
    static constexpr long tailRows = 13, slope = 3;
    // Rows and pels are counted inwards from the tail's corner, so one wedge serves all four. Row
    // 0 covers pels 0 to 2; row 4 covers 1 to 12, as tailRows caps the 15; row 12 covers 4 to 12.
    for (long row = 0; row < tailRows; ++row) {
        const long from = row / slope, to = std::min((row + 1) * slope, tailRows);
        const IPoint place(isRight ? size().width() - to : from,
                           isUpper ? size().height() - 1 - row : row);
        parts.push_back(IRectangle(place, ISize(to - from, 1)).asRECTL());
    }
    return parts;
}

void IFlyText::drawBalloon(IGraphicContext& context) const
{
    const std::vector<PelRect> parts = shownParts();
    WinShowWindowParts(handle(), static_cast<uint32_t>(parts.size()), parts.data());
    // The parts are coarser than the outline, so pels that the polygon doesn't reach get the
    // shadow colour here.
    for (const PelRect& part : parts)
        WinFillRect(context.handle(), &part, shadowColor().asRGBLong());

    const IGPolygon balloon(outline());
    context.setWorldTransformMatrix(ITransformMatrix().scaleBy(1.0 / partsOfPel, 1.0 / partsOfPel));
    context.setPenColor(shadowColor()).setFillColor(backgroundColor());
    // The matrix turns these 48 units into 3 pels. The border colour then goes over the middle
    // line, with shadow left on either side.
    context.setPenWidth(lines * partsOfPel).draw(balloon);
    context.setPenColor(borderColor()).setPenWidth(1).setDrawOperation(IGraphicBundle::frame);
    context.draw(balloon);
    // The context works on the event's presentation space, so the scaling is taken off before
    // paintWindow draws the text.
    context.setWorldTransformMatrix({});
}

IBase::Boolean IFlyTextPaintHandler::paintWindow(IPaintEvent& event)
{
    const auto& text = static_cast<const IFlyText&>(*event.window());
    IGraphicContext context(event.presSpaceHandle());
    text.drawBalloon(context);
    // The text is placed by its base line: with a descender of 3 it lies at 13, and the lowest
    // pels of the letters stay above the gap.
    const long start = edge + gap, baseLine = start + text.font().maxDescender();
    event.drawText(text.text(), {start, baseLine}, text.foregroundColor());
    return true;
}

IFlyText::IFlyText(unsigned long id, IWindow* owner)
{
    startHandlingEventsFor(create(id, nullptr, saveBits.windowBits() | SS_TEXT,
                                  className(CLASS_STATIC), desktopWindow()->handle(),
                                  owner ? owner->handle() : IWindowHandle(), {}));
    addHandler(&IFlyTextPaintHandler::instance());
    useSmallFont(*this);
    setBorderColor(IColor::black)
        .setShadowColor(IColor::white)
        .setBackgroundColor(IColor::white)
        .setForegroundColor(IColor::black);
}

IFlyText::~IFlyText() { removeHandler(&IFlyTextPaintHandler::instance()); }

IFlyText& IFlyText::setText(const char* text)
{
    const IString line = IString::change(IString(text), "\n", "");
    // Set up before the text changes, so that it can tell afterwards whether the window went
    // meanwhile; a window that is gone isn't sized.
    const IWindowWatch self(*this);
    ITextControl::setText(line);
    static constexpr ISize surroundings(16, 16);
    if (!self.isGone())
        sizeTo(displaySize(line) + surroundings);
    return *this;
}
IFlyText& IFlyText::setText(const IResourceId& text)
{
    return setText(text.resourceLibrary().loadString(text));
}

// In the window system's coordinates. The tail lies on the target's corner. The first place with
// room for the whole balloon is taken, else the one with most room; from there it comes into sight,
// a long text with its start.
IFlyText& IFlyText::positionFor(const IRectangle& newTarget)
{
    static constexpr long across = 5, along = 4;
    target = newTarget;
    const ISize desktop = desktopWindow()->size(), balloon = size();
    const IRectangle around = ICoordinateOrigin::toNative(target, desktop);
    const IRectangle monitor(workAreaAt(around.asRECTL()));
    // The balloon overlaps the target's corner by 5 pels across and 4 along. For a target from
    // (100, 300) to (200, 400) and a balloon of 80 by 30, right is 195 and below is 274, so its
    // top is at 304.
    const long right = around.right() - across, left = around.left() - balloon.width() + across;
    const long below = around.bottom() - balloon.height() + along, above = around.top() - along;
    const struct
    {
        Corner corner;
        IPoint position;
    } places[] = {{upperLeft, {right, below}},
                  {upperRight, {left, below}},
                  {lowerRight, {left, above}},
                  {lowerLeft, {right, above}}};
    IRectangle best;
    long mostSeen = -1;
    for (const auto& [tailCorner, position] : places) {
        const IRectangle place(position, balloon);
        const long seen = (place & monitor).area();
        if (seen > mostSeen) {
            mostSeen = seen;
            best = place;
            corner = tailCorner;
        }
    }
    const IPoint farthest = monitor.topRight() - IPoint(balloon);
    // The lower left limit is applied last and wins when the balloon is larger than the monitor:
    // 1200 wide on 0 to 1000, it would go to -200 but ends at 0.
    best.moveTo(best.bottomLeft().minimum(farthest).maximum(monitor.bottomLeft()));
    moveSizeTo(ICoordinateOrigin::toApplication(best, desktop));
    return *this;
}
