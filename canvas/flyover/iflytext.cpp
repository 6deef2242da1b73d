#include "iflytext.hpp"
#include "icolor.hpp"
#include "icoordsy.hpp"
#include "ifont.hpp"
#include "igrafctx.hpp"
#include "igshapes.hpp"
#include "ireslib.hpp"
#include "platform/controls/static.h"
#include "platform/window/dialogs.h"
#include "platform/window/window.h"
#include "smallfont.h"
#include "windowwatch.h"
#include <vector>

// From the window's edge to the balloon's, which has three lines, and on to the text.
static constexpr long margin = 5, lines = 3, gap = 3;
static constexpr long edge = margin + lines - 1;

// The tail lies in a square at a corner of the window, drawn here for the upper left one. Its lines
// go on as those of the balloon.
static constexpr long tailSize = 13;
static constexpr IPoint outerLine[] = {{5, 0},   {5, 2},   {4, 3}, {1, 0},  {0, 0}, {0, 12},
                                       {12, 12}, {12, 11}, {9, 8}, {10, 7}, {12, 7}};
static constexpr IPoint middleLine[] = {{6, 0},   {6, 2}, {4, 4},  {1, 1}, {1, 11},
                                        {11, 11}, {8, 8}, {10, 6}, {12, 6}};
static constexpr IPoint innerLine[] = {{7, 0},  {7, 2}, {4, 5}, {2, 4}, {2, 10},
                                       {9, 10}, {7, 8}, {9, 5}, {12, 5}};
static constexpr IPoint inside[] = {{8, 0}, {8, 2}, {4, 6}, {3, 5},  {3, 9},
                                    {7, 9}, {6, 8}, {9, 4}, {12, 4}, {12, 0}};

IFlyTextPaintHandler& IFlyTextPaintHandler::instance()
{
    static IFlyTextPaintHandler& handler = *new IFlyTextPaintHandler;
    return handler;
}

IBase::Boolean IFlyTextPaintHandler::dispatchHandlerEvent(IEvent& event)
{
    if (event.eventId() == showMessage)
        event.window()->positionOnSiblings().show();
    return IPaintHandler::dispatchHandlerEvent(event);
}

// The points where the tail lies now.
IPointArray IFlyText::tailPoints(std::span<const IPoint> points) const
{
    static constexpr long last = tailSize - 1;
    const ISize far = size() - ISize(tailSize, tailSize);
    IPointArray turned(points.size(), points.data());
    for (unsigned long index = 0; index < points.size(); ++index) {
        const auto [x, y] = std::pair(points[index].x(), points[index].y());
        turned[index] = corner == upperLeft    ? IPoint(x, far.height() + y)
                        : corner == upperRight ? IPoint(far.width() + y, far.height() + last - x)
                        : corner == lowerRight ? IPoint(far.width() + last - x, last - y)
                                               : IPoint(last - y, x);
    }
    return turned;
}

void IFlyText::drawBalloon(IGraphicContext& context) const
{
    const IColor shadow = shadowColor(), border = borderColor(), background = backgroundColor();
    const auto box = [&](long distance) {
        return IGRectangle(IRectangle(IPoint(), size() - ISize(1, 1)).shrinkBy(IPair(distance)));
    };
    context.setPenColor(background).setFillColor(background);
    context.draw(box(edge));
    context.setDrawOperation(IGraphicBundle::frame);
    long distance = margin;
    for (const IColor& color : {shadow, border, shadow})
        context.setPenColor(color).draw(box(distance++));
    context.setFillColor(shadow).setDrawOperation(IGraphicBundle::fillAndFrame);
    context.draw(IGPolygon(tailPoints(outerLine)));
    context.setPenColor(border).draw(IGPolyline(tailPoints(middleLine)));
    context.setPenColor(shadow).draw(IGPolyline(tailPoints(innerLine)));
    context.setPenColor(background).setFillColor(background);
    context.draw(IGPolygon(tailPoints(inside)));
}

// What lies beside the balloon and its tail stays in sight.
void IFlyText::cutOut() const
{
    static constexpr long rowLengths[tailSize] = {2, 3, 4, 5, 5, 5, 5, 5, 10, 11, 12, 13, 13};
    std::vector<PelRect> parts{IRectangle(size()).shrinkBy(IPair(margin)).asRECTL()};
    for (long y = 0; y < tailSize; ++y) {
        const IPoint row[] = {{0, y}, {rowLengths[y] - 1, y}};
        const IPointArray ends = tailPoints(row);
        PelRect part = IRectangle(ends[0], ends[1]).asRECTL(); // without its last pels
        ++part.right, ++part.top;
        parts.push_back(part);
    }
    WinShowWindowParts(handle(), static_cast<uint32_t>(parts.size()), parts.data());
}

IBase::Boolean IFlyTextPaintHandler::paintWindow(IPaintEvent& event)
{
    const auto& text = static_cast<const IFlyText&>(*event.window());
    IGraphicContext context(event.presSpaceHandle());
    text.cutOut();
    text.drawBalloon(context);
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
    best.moveTo(best.bottomLeft().minimum(farthest).maximum(monitor.bottomLeft()));
    moveSizeTo(ICoordinateOrigin::toApplication(best, desktop));
    return *this;
}
