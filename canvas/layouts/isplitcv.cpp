/*
 * Divides a canvas among its children in proportion to values kept by window handle, with room for
 * a bar between neighbours. A new value, thickness or orientation marks the layout as needed,
 * except through storeSplitWindowValue(), which leaves that to the caller. layout() then completes
 * the shares, divides the length that the bars leave, and moves the children. Only the relation of
 * the values to each other counts there, so they may be percentages or pels. A canvas is tied to
 * the one shared handler from its constructor to its destructor.
 */
#include "isplitcv.hpp"
#include "childsearch.h"
#include "controlconstructors.h"
#include "defaultstyle.h"
#include "iexcept.hpp"
#include "isplitch.hpp"
#include "librarymessages.h"
#include "platform/window/window.h"
#include "windowwatch.h"
#include <algorithm>
#include <numeric>

constinit const INotificationId ISplitCanvas::orientationId = "ISplitCanvas::orientation";

DEFAULT_STYLE(ISplitCanvas)

static constexpr unsigned long orientations =
    (ISplitCanvas::verticalSplit | ISplitCanvas::horizontalSplit).extendedBits();

// The edges are declared before the middle and so have their value when the middle is reckoned
// from them. With a border of 1 and a sizing border of 4, the middle gets 2 and the whole bar is 4
// thick again.
ISplitCanvas::ISplitCanvas(unsigned long id, IWindow* parent, IWindow* owner,
                           const IRectangle& initial, const Style& style)
    : edgeThickness(WinQuerySysValue(WINDOW_DESKTOP, SV_CXBORDER)),
      middleThickness(WinQuerySysValue(WINDOW_DESKTOP, SV_CXSIZEBORDER) - 2 * edgeThickness)
{
    const unsigned long chosen = style.extendedBits() & orientations;
    // Both orientations at once are refused before initialize() runs. With neither,
    // horizontalSplit is added to the style.
    if (chosen == orientations)
        IException::throwLibraryError(
            LibraryMessage::stylesExclude,
            IExceptionLocation::in("isplitcv", CONSTRUCTOR_OF(ISplitCanvas), 252),
            IException::invalidParameter);
    initialize(id, parent, owner, initial, chosen ? style : Style(style | horizontalSplit));
    ISplitCanvasHandler::instance().handleEventsFor(this);
}

ISplitCanvas::~ISplitCanvas() { ISplitCanvasHandler::instance().stopHandlingEventsFor(this); }

ISplitCanvas& ISplitCanvas::setOrientation(Orientation orientation)
{
    if (orientation == this->orientation())
        return *this;
    const Style& next = orientation == Orientation::verticalSplit ? verticalSplit : horizontalSplit;
    // Clearing both bits before setting one keeps the orientations exclusive; the other extended
    // bits stay as they are.
    setExtendedStyle((extendedStyle() & ~orientations) | next.extendedBits());
    // The canvas may be gone after the call that asks for the layout, so the watch is consulted
    // before the observers are told.
    const IWindowWatch self(*this);
    setLayoutChanged(layoutNeeded | layoutWhenVisible);
    if (!self.isGone())
        notifyObservers(
            INotificationEvent(orientationId, *this, true, static_cast<unsigned>(orientation)));
    return *this;
}
ISplitCanvas::Orientation ISplitCanvas::orientation() const
{
    return extendedStyle() & verticalSplit.extendedBits() ? Orientation::verticalSplit
                                                          : Orientation::horizontalSplit;
}

// Null for a child without a value. The pointer leads into the set, which is sorted by window, so
// callers may change value and percent but not the key.
ISplitCanvas::Share* ISplitCanvas::shareOf(const IWindow& child)
{
    decltype(shares)::Cursor cursor(shares);
    return shares.locateElementWithKey(child.handle(), cursor) ? &cursor.element() : nullptr;
}

void ISplitCanvas::setValue(const IWindow& child, unsigned long value)
{
    // The entry is replaced as a whole, so its percent is 0 until adjustShares() runs again.
    shares.addOrReplaceElementWithKey({child.handle(), value});
}

ISplitCanvas& ISplitCanvas::setSplitWindowPercentage(IWindow* child, unsigned long value)
{
    setValue(*child, value);
    return setLayoutChanged(layoutNeeded | layoutWhenVisible);
}

ISplitCanvas& ISplitCanvas::storeSplitWindowValue(IWindow* child, unsigned long value)
{
    // Changed in place, this keeps the old percent and asks for no layout. A child without an
    // entry is passed over.
    if (Share* share = shareOf(*child))
        share->value = value;
    return *this;
}

unsigned long ISplitCanvas::splitWindowPercentage(IWindow* child) const
{
    // The cast only serves the lookup, nothing is changed. A result of 0 means either no value or
    // a value of 0.
    const Share* share = const_cast<ISplitCanvas*>(this)->shareOf(*child);
    return share ? share->value : 0;
}

unsigned long ISplitCanvas::adjustedSplitWindowPercentage(IWindow* child)
{
    // Percentages are brought up to date only here and in layout(). This can also give a first
    // value to children that had none.
    adjustShares();
    const Share* share = shareOf(*child);
    return share ? share->percent : 0;
}

ISplitCanvas::Children ISplitCanvas::children() const
{
    Children children;
    forEachChild(*this, [&](const IWindowHandle& child) {
        if (IWindow* object = windowWithHandle(child))
            children.push_back(object);
    });
    // Unless the canvas keeps its children in order, the walk meets them in the opposite order to
    // their creation.
    if (!areChildrenOrdered())
        std::ranges::reverse(children);
    return children;
}

// Gives every child a value, and percentages that add up to 100.
void ISplitCanvas::adjustShares()
{
    static constexpr unsigned long usualValue = 10;
    // Entries of windows that are gone must not stay behind under their old handles.
    shares.removeAll([](const Share& share) { return !IWindowHandle(share.window).isValid(); });
    const Children children = this->children();
    unsigned long sum = 0, count = 0;
    for (const IWindow* child : children)
        if (const Share* share = shareOf(*child)) {
            sum += share->value;
            ++count;
        }
    for (const IWindow* child : children)
        if (!shareOf(*child)) {
            // Beside 30 and 70 a new child gets 100 / 2 = 50, and a second one 150 / 3 = 50 as
            // well. When the sum is 0, there is no average to go by and the usual value is taken.
            const unsigned long value = sum ? sum / count : usualValue;
            setValue(*child, value);
            sum += value;
            ++count;
        }

    unsigned long rest = 100;
    Share* last = nullptr;
    for (const IWindow* child : children) {
        Share& share = *shareOf(*child);
        // Three values of 10 give 33 each, and the 1 that is left makes the last one 34. A child
        // at 0 percent is never chosen for the rest, so it stays without room.
        share.percent = sum ? share.value * 100 / sum : 0;
        rest -= share.percent;
        if (share.percent)
            last = &share;
    }
    if (last)
        last->percent += rest;
}

ISplitCanvas& ISplitCanvas::setSplitBarThickness(SplitBarArea area, unsigned long thickness)
{
    if (std::exchange(area ? middleThickness : edgeThickness, thickness) != thickness)
        setLayoutChanged(layoutNeeded | layoutWhenVisible);
    return *this;
}

long ISplitCanvas::barThickness() const
{
    // Layout must reckon with 0 here when the style hides the bars, whatever thickness is stored.
    return extendedStyle() & noSplitBars.extendedBits() ? 0 : 2 * edgeThickness + middleThickness;
}

ISplitCanvas& ISplitCanvas::setSplitBarEdgeColor(const IColor& color)
{
    edgeColor = color;
    refresh();
    return *this;
}
ISplitCanvas& ISplitCanvas::setSplitBarMiddleColor(const IColor& color)
{
    middleColor = color;
    refresh();
    return *this;
}
ISplitCanvas& ISplitCanvas::resetSplitBarEdgeColor()
{
    return setSplitBarEdgeColor(IColor::darkGray);
}
ISplitCanvas& ISplitCanvas::resetSplitBarMiddleColor()
{
    return setSplitBarMiddleColor(IColor::paleGray);
}

static void requireArea(ISplitCanvas::SplitBarArea area, const ICaller& caller)
{
    // The callers only ask whether the area is 0, so any other number would pass for the middle
    // without this check.
    if (area != ISplitCanvas::edge && area != ISplitCanvas::middle)
        IException::throwLibraryError(LibraryMessage::notPossible,
                                      IExceptionLocation::in("ibctlobs", caller),
                                      IException::invalidParameter);
}

IColor ISplitCanvas::color(SplitBarArea area) const
{
    requireArea(area, "ISplitCanvas::color(SplitBarArea) const");
    // Going through the virtual functions lets a derived class that overrides them decide here
    // too.
    return area ? splitBarMiddleColor() : splitBarEdgeColor();
}

ISplitCanvas& ISplitCanvas::setColor(SplitBarArea area, const IColor& color)
{
    requireArea(area, "ISplitCanvas::setColor(SplitBarArea,const IColor&)");
    return area ? setSplitBarMiddleColor(color) : setSplitBarEdgeColor(color);
}

ISplitCanvas& ISplitCanvas::setLayoutChanged(unsigned long flags, unsigned long flagsToClear)
{
    ICanvas::setLayoutChanged(withLayoutForNewChild(flags), flagsToClear);
    return *this;
}

// What rounding leaves is shared out once more when it is much; then the last child with a value
// gets the rest. Without any value all get the same.
std::vector<long> ISplitCanvas::divide(long length, const Children& children) const
{
    std::vector<unsigned long> values;
    for (IWindow* child : children)
        values.push_back(splitWindowPercentage(child));
    // Equal values of 1 also keep the total from being 0, by which the lambda below divides.
    if (std::ranges::all_of(values, [](unsigned long value) { return value == 0; }))
        std::ranges::fill(values, 1);
    const unsigned long total = std::accumulate(values.begin(), values.end(), 0ul);

    static constexpr long little = 4;
    std::vector<long> lengths(values.size());
    long rest = length;
    const auto share = [&] {
        // The whole is fixed for one pass, because rest shrinks while the parts are taken from it.
        const long whole = rest;
        for (unsigned long index = 0; index < values.size(); ++index) {
            const long part = whole * values[index] / total;
            lengths[index] += part;
            rest -= part;
        }
    };
    share();
    // With a length of 69, one value of 60 and ten of 1, the first pass gives 59 and ten times 0,
    // which leaves 10. The second adds 8 to the first child, and the last one gets the remaining
    // 2.
    if (rest > little)
        share();
    // There must be at least one child, or nothing is found and the index below is out of range;
    // layout() sees to that. For the values 5 and 0 the index comes out as 0, so the child without
    // a share gets nothing.
    const auto last = std::find_if(values.rbegin(), values.rend(),
                                   [](unsigned long value) { return value != 0; });
    lengths[values.rend() - last - 1] += rest;
    return lengths;
}

ISplitCanvas& ISplitCanvas::layout()
{
    const ISize now = size();
    Children children = this->children();
    // A canvas without extent or children returns with layoutNeeded still set, so the layout is
    // made up for later. Past this point there is a child, and size() - 1 can't wrap around.
    if (!isLayoutChanged(layoutNeeded) || now.width() == 0 || now.height() == 0 || children.empty())
        return *this;
    adjustShares();
    const bool isSideBySide = orientation() == Orientation::verticalSplit;
    if (!isSideBySide)
        std::ranges::reverse(children); // upwards
    const long bar = barThickness(), bars = bar * (children.size() - 1);
    // Bars can need more than there is. A negative length would become a huge number in divide(),
    // where it is multiplied by an unsigned value.
    const std::vector<long> lengths =
        divide(std::max(0L, (isSideBySide ? now.width() : now.height()) - bars), children);

    const RunningLayout running(*this);
    IWindowPosBuffer places = prepareChildrenForLayout();
    // Preparing the children can end the layout, and then nothing more may be moved.
    if (running.isOver())
        return *this;
    long start = 0;
    for (unsigned long index = 0; index < children.size(); ++index) {
        const long end = start + lengths[index];
        if (isWindowObject(children[index])) // it may go when it is asked for its kind
            places.moveSizeTo(children[index], isSideBySide
                                                   ? IRectangle(start, 0, end, now.height())
                                                   : IRectangle(0, start, now.width(), end));
        // Two equal children in 204 pels with a bar of 4 lie at 0 to 100 and 104 to 204. The start
        // moves on for a child that is gone too, so the others keep their places.
        start = end + bar;
    }
    places.apply(true);
    // The flag is cleared only after the children have been moved, and not at all when the layout
    // was ended meanwhile.
    if (!running.isOver())
        setLayoutChanged(0, layoutNeeded);
    return *this;
}
