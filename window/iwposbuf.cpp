/*
 * Keeps one pending entry per child in a set sorted by window handle, where repeated calls for a
 * child add up. Flags tell which fields of an entry count: the setters raise them, find() tests
 * them, and position() and size() turn to the child itself where the flag is missing. apply()
 * compares the entries with the present state of the windows, passes the differences on in a
 * single WinSetMultWindowPos() and empties the set. The record array at the end is separate and
 * searches records that it was given from outside.
 */
#include "iwposbuf.hpp"
#include "ibidiset.hpp"
#include "iexcept.hpp"
#include "ithread.hpp"
#include "platform/window/window.h"
#include <vector>

static void require(const IWindow* window, const char* condition, const char* function)
{
    if (!window)
        IException::assertParameter(condition, {"iwposbuf", function, __LINE__});
}

static IWindowHandle handleOf(const IWindow* child, const char* function)
{
    // The next line dereferences child, so this relies on assertParameter() not returning for a
    // null pointer.
    require(child, "pwndChild != 0", function);
    return child->handle();
}

IWindowPosBuffer::IWindowPosBuffer(IWindow* parent) : parent(parent)
{
    require(parent, "pwndParent != 0", "IWindowPosBuffer::IWindowPosBuffer(IWindow*)");
}

IWindowPosBuffer::Change& IWindowPosBuffer::changeOf(const IWindowHandle& child)
{
    decltype(changes)::Cursor cursor(changes);
    // This counts on add() leaving the cursor at the entry with this handle even if it was there
    // before; that way moveTo() followed by sizeTo() fills one entry instead of two.
    changes.add({child}, cursor);
    return cursor.element();
}

IWindowPosBuffer& IWindowPosBuffer::moveTo(IWindow* child, const IPoint& position)
{
    return moveTo(handleOf(child, "IWindowPosBuffer::moveTo(IWindow*,const IPoint&)"), position);
}

IWindowPosBuffer& IWindowPosBuffer::moveTo(const IWindowHandle& child, const IPoint& position)
{
    Change& change = changeOf(child);
    change.flags |= POS_MOVE | POS_NOADJUST;
    change.position = position;
    return *this;
}

IWindowPosBuffer& IWindowPosBuffer::sizeTo(IWindow* child, const ISize& size)
{
    Change& change = changeOf(handleOf(child, "IWindowPosBuffer::sizeTo(IWindow*,const ISize&)"));
    change.flags |= POS_SIZE | POS_NOADJUST;
    change.size = size;
    return *this;
}

IWindowPosBuffer& IWindowPosBuffer::moveSizeTo(IWindow* child, const IRectangle& rectangle)
{
    return moveTo(child, rectangle.bottomLeft()).sizeTo(child, rectangle.size());
}

IWindowPosBuffer& IWindowPosBuffer::show(IWindow* child)
{
    std::uint32_t& flags = changeOf(handleOf(child, "IWindowPosBuffer::show(IWindow*)")).flags;
    // Show and hide exclude each other and the last call wins: after hide() and then show() just
    // POS_SHOW is left.
    flags = (flags & ~POS_HIDE) | POS_SHOW;
    return *this;
}

IWindowPosBuffer& IWindowPosBuffer::hide(IWindow* child)
{
    std::uint32_t& flags = changeOf(handleOf(child, "IWindowPosBuffer::hide(IWindow*)")).flags;
    flags = (flags & ~POS_SHOW) | POS_HIDE;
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
    Change& change = changeOf(child);
    change.flags |= POS_ORDER;
    change.behind = sibling;
    return *this;
}

const IWindowPosBuffer::Change* IWindowPosBuffer::find(const IWindow* child,
                                                       std::uint32_t flag) const
{
    decltype(changes)::Cursor cursor(changes);
    const IWindowHandle handle = handleOf(child, "IWindowPosBuffer::rect(const IWindow*) const");
    // A child with an entry for something else, say show() alone, gives null as well, so that the
    // default position or size in the entry is not taken for a real one.
    return changes.locateElementWithKey(handle, cursor) && cursor.element().flags & flag
               ? &cursor.element()
               : nullptr;
}

IPoint IWindowPosBuffer::position(const IWindow* child) const
{
    const Change* change = find(child, POS_MOVE);
    return change ? change->position : child->position();
}

ISize IWindowPosBuffer::size(const IWindow* child) const
{
    const Change* change = find(child, POS_SIZE);
    return change ? change->size : child->size();
}

IRectangle IWindowPosBuffer::rect(const IWindow* child) const
{
    return {position(child), size(child)};
}

// Children stand from right to left where the parent's text runs so.
static bool isMirrored(const IWindow& parent)
{
    return IBidiSettings::isBidiSupported() && IBidiSettings(parent).shapeOption();
}

void IWindowPosBuffer::apply(IBase::Boolean mayMirror)
{
    const bool mirrors = mayMirror && isMirrored(*parent);
    const long width = parent->size().width();
    std::vector<WindowPosition> positions;
    for (const Change& change : changes) {
        WindowPosition now{};
        WinQueryWindowPos(change.window, &now);
        std::uint32_t flags = change.flags & POS_NOADJUST;
        WindowPosition next = now;
        if (change.flags & POS_SIZE && change.size != ISize(now.cx, now.cy)) {
            flags |= POS_SIZE;
            next.cx = change.size.width();
            next.cy = change.size.height();
        }
        IPoint position = change.position;
        // Mirroring needs the width that the child will have, so it follows the size. With a
        // parent 400 wide, a child 100 wide meant for x 10 goes to 400 - 10 - 100 = 290. It also
        // has to come before the comparison below, as now.x tells where the window really stands.
        if (mirrors)
            position.setX(width - position.x() - next.cx);
        if (change.flags & POS_MOVE && position != IPoint(now.x, now.y)) {
            flags |= POS_MOVE;
            next.x = position.x();
            next.y = position.y();
        }
        if (change.flags & POS_ORDER && change.behind != now.behind) {
            flags |= POS_ORDER;
            next.behind = change.behind;
        }
        // A window is either shown or hidden now.
        flags |= change.flags & (now.flags & POS_HIDE ? POS_SHOW : POS_HIDE);
        next.flags = flags;
        // POS_NOADJUST says how to change, not what; alone it is no reason to pass the window on.
        if (flags & ~POS_NOADJUST)
            positions.push_back(next);
    }
    if (!positions.empty() &&
        !WinSetMultWindowPos(IThread::current().anchorBlock(), positions.data(), positions.size()))
        IException::throwGUIError("WinSetMultWindowPos",
                                  {"iwposbuf", "IWindowPosBuffer::apply(IBase::Boolean)", __LINE__},
                                  IException::invalidParameter, IException::unrecoverable);
    // Reached only when the call succeeded or there was nothing to do; an exception leaves the
    // changes in the buffer.
    removeAll();
}

WindowPosition& IWindowPosRecordArray::operator[](unsigned long index) const
{
    return first[index];
}

unsigned long IWindowPosRecordArray::indexOfId(unsigned long id) const
{
    // The bound is tested before the record is read, so an empty array gives 0, which equals
    // count(). A result has to be compared with count() before it goes to operator[], which checks
    // nothing.
    unsigned long index = 0;
    while (index < number && WinQueryWindowUShort(first[index].window, QWS_ID) != id)
        ++index;
    return index;
}
