/*
 * Keeps pending changes as records in a deque sorted by window handle, at most one per child. The
 * setters find or insert a child's record and mark in its flags which fields count; the queries
 * take a marked field from the record and otherwise ask for the present value. apply() mirrors the
 * places if wanted, strips from a copy of each record what already holds, and gives the rest to
 * WinSetMultWindowPos() as one array. That works without conversion because the records have the
 * memory layout of WindowPosition, and afterwards the buffer is empty.
 */
#include "iwposbuf.hpp"
#include "iexcept.hpp"
#include "ithread.hpp"
#include "mirroring.h"
#include "platform/window/window.h"
#include <algorithm>
#include <vector>

IWindowPosRecord& IWindowPosRecord::setSize(const ISize& size)
{
    cx = size.width();
    cy = size.height();
    return *this;
}

IWindowPosRecord& IWindowPosRecord::setPosition(const IPoint& position)
{
    x = position.x();
    y = position.y();
    return *this;
}

IWindowPosRecord& IWindowPosRecord::setInsertBehind(const IWindowHandle& sibling)
{
    behind = sibling;
    return *this;
}

IWindowPosRecord& IWindowPosRecord::set(std::uint32_t flag, Boolean on)
{
    flags = on ? flags | flag : flags & ~flag;
    return *this;
}

static WindowPosition* asPlatformRecords(IWindowPosRecord* records)
{
    // The cast needs the fields to agree one by one, but this compares just the total size.
    // Whoever reorders the members of IWindowPosRecord has to keep to the order of WindowPosition.
    static_assert(sizeof *records == sizeof(WindowPosition));
    return reinterpret_cast<WindowPosition*>(records);
}

static void require(const IWindow* window, const char* condition, const ICaller& caller)
{
    if (!window)
        IException::assertParameter(condition, IExceptionLocation::in("iwposbuf", caller));
}

static IWindowHandle handleOf(const IWindow* child, const ICaller& caller)
{
    require(child, "pwndChild != 0", caller);
    return child->handle();
}

IWindowPosBuffer::IWindowPosBuffer(IWindow* parent) : parent(parent)
{
    require(parent, "pwndParent != 0", "IWindowPosBuffer::IWindowPosBuffer(IWindow*)");
}

template <class Records>
static auto firstFrom(Records& records, const IWindowHandle& window)
{
    // Gives the first record whose handle is not below the window's, or the end. It depends on the
    // records being sorted, which changeOf() keeps up by where it inserts.
    return std::ranges::lower_bound(records, window.value(), {},
                                    [](const auto& record) { return record.window().value(); });
}

// The one of a child that has none yet changes nothing. Layouts come to the children in the order
// of their handles or against it, so that most are added at an end.
IWindowPosRecord& IWindowPosBuffer::changeOf(const IWindowHandle& child)
{
    // With handles 5 and 9 held, 12 goes to the end without a search, while 7 is looked up and put
    // before 9.
    const bool isLast = changes.empty() || changes.back().window().value() < child.value();
    auto place = isLast ? changes.end() : firstFrom(changes, child);
    // isLast has to be tested first, since place is then the end and must not be dereferenced.
    // Otherwise the last handle is at least as high as the child's, so the search has found a
    // record.
    if (isLast || place->window() != child)
        place = changes.emplace(place, child);
    return *place;
}

IWindowPosBuffer& IWindowPosBuffer::moveTo(IWindow* child, const IPoint& position)
{
    return moveTo(handleOf(child, "IWindowPosBuffer::moveTo(IWindow*,const IPoint&)"), position);
}

IWindowPosBuffer& IWindowPosBuffer::moveTo(const IWindowHandle& child, const IPoint& position)
{
    changeOf(child).setMove().setNoAdjust().setPosition(position);
    return *this;
}

IWindowPosBuffer& IWindowPosBuffer::sizeTo(IWindow* child, const ISize& size)
{
    changeOf(handleOf(child, "IWindowPosBuffer::sizeTo(IWindow*,const ISize&)"))
        .setSize()
        .setNoAdjust()
        .setSize(size);
    return *this;
}

IWindowPosBuffer& IWindowPosBuffer::moveSizeTo(IWindow* child, const IRectangle& rectangle)
{
    changeOf(handleOf(child, "IWindowPosBuffer::moveSizeTo(IWindow*,const IRectangle&)"))
        .setMove()
        .setSize()
        .setNoAdjust()
        .setPosition(rectangle.bottomLeft())
        .setSize(rectangle.size());
    return *this;
}

IWindowPosBuffer& IWindowPosBuffer::show(IWindow* child)
{
    // Each of show() and hide() clears the other's flag, so the last call wins.
    changeOf(handleOf(child, "IWindowPosBuffer::show(IWindow*)")).setShow().setHide(false);
    return *this;
}

IWindowPosBuffer& IWindowPosBuffer::hide(IWindow* child)
{
    changeOf(handleOf(child, "IWindowPosBuffer::hide(IWindow*)")).setHide().setShow(false);
    return *this;
}

IWindowPosBuffer& IWindowPosBuffer::orderAsFirst(IWindow* child)
{
    return orderAsFirst(handleOf(child, "IWindowPosBuffer::orderAsFirst(IWindow*)"));
}
IWindowPosBuffer& IWindowPosBuffer::orderAsFirst(const IWindowHandle& child)
{
    return orderAfter(child, WINDOW_TOP);
}
IWindowPosBuffer& IWindowPosBuffer::orderAsLast(IWindow* child)
{
    return orderAfter(handleOf(child, "IWindowPosBuffer::orderAsLast(IWindow*)"), WINDOW_BOTTOM);
}

IWindowPosBuffer& IWindowPosBuffer::orderAfter(IWindow* child, IWindow* sibling)
{
    static const char function[] = "IWindowPosBuffer::orderAfter(IWindow*,IWindow*)";
    require(sibling, "pwndSibling != 0", function);
    return orderAfter(handleOf(child, function), sibling->handle());
}

IWindowPosBuffer& IWindowPosBuffer::orderAfter(const IWindowHandle& child,
                                               const IWindowHandle& sibling)
{
    changeOf(child).setZOrder().setInsertBehind(sibling);
    return *this;
}

IWindowPosRecord IWindowPosBuffer::changeOf(const IWindow* child) const
{
    const IWindowHandle handle = handleOf(child, "IWindowPosBuffer::rect(const IWindow*) const");
    const auto place = firstFrom(changes, handle);
    // A child without a record gets an empty one with no flags, which sends position() and size()
    // to the window's present values; nothing is added to the buffer.
    return place != changes.end() && place->window() == handle ? *place : IWindowPosRecord();
}

static IWindowPosRecord placeOf(const IWindowHandle& window)
{
    IWindowPosRecord place;
    WinQueryWindowPos(window, asPlatformRecords(&place));
    return place;
}

IPoint IWindowPosBuffer::position(const IWindow* child) const
{
    const IWindowPosRecord change = changeOf(child);
    return change.isMove() ? change.position() : placeOf(child->handle()).position();
}

ISize IWindowPosBuffer::size(const IWindow* child) const
{
    const IWindowPosRecord change = changeOf(child);
    return change.isSize() ? change.size() : child->size();
}

IRectangle IWindowPosBuffer::rect(const IWindow* child) const
{
    return {position(child), size(child)};
}

// Without what is so already.
static IWindowPosRecord remaining(const IWindowPosRecord& change, const IWindowPosRecord& now)
{
    IWindowPosRecord next = change;
    // Dropped fields take the present values, so that the record still describes the whole place.
    if (!change.isSize() || change.size() == now.size())
        next.setSize(false).setSize(now.size());
    if (!change.isMove() || change.position() == now.position())
        next.setMove(false).setPosition(now.position());
    if (!change.isZOrder() || change.insertBehind() == now.insertBehind())
        next.setZOrder(false);
    return next.setShow(change.isShow() && now.isHide()).setHide(change.isHide() && now.isShow());
}

static bool changesSomething(const IWindowPosRecord& record)
{
    return record.isSize() || record.isMove() || record.isZOrder() || record.isShow() ||
           record.isHide();
}

void IWindowPosBuffer::apply(IBase::Boolean mayMirror)
{
    const bool mirrors = mayMirror && isMirrored(*parent);
    const long width = parent->size().width();
    std::vector<IWindowPosRecord> places;
    places.reserve(changes.size());
    // Each change is a copy, so mirroring leaves the buffer as it was; if the call below throws, a
    // second apply() does not mirror twice.
    for (IWindowPosRecord change : changes) {
        const IWindowPosRecord now = placeOf(change.window());
        if (mirrors) {
            const ISize size = change.isSize() ? change.size() : now.size();
            const IPoint position = change.position();
            // In a parent 400 wide, a child 100 wide at x 10 goes to 290. This has to precede
            // remaining(), because now tells where the window really stands. For a change without
            // a move, remaining() replaces the result by the present position.
            change.setPosition({width - position.x() - size.width(), position.y()});
        }
        const IWindowPosRecord next = remaining(change, now);
        if (changesSomething(next))
            places.push_back(next);
    }
    if (!places.empty() && !WinSetMultWindowPos(IThread::current().anchorBlock(),
                                                asPlatformRecords(places.data()), places.size()))
        IException::throwGUIError(
            "WinSetMultWindowPos",
            IExceptionLocation::in("iwposbuf", "IWindowPosBuffer::apply(IBase::Boolean)"),
            IException::invalidParameter, IException::unrecoverable);
    removeAll();
}

unsigned long IWindowPosRecordArray::indexOfId(unsigned long id) const
{
    unsigned long index = 0;
    // The bound comes first, so no record past the end is read; of several with the same id the
    // first is found.
    while (index < number && WinQueryWindowUShort(first[index].window(), QWS_ID) != id)
        ++index;
    return index;
}
