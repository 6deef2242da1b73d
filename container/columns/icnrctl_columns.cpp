// The columns that a container has, and the bar between them.
#include "icnrcol.hpp"
#include "icnrctl.hpp"
#include "icnrinfo.hpp"
#include "iexcept.hpp"
#include "objectrecords.h"

// Callers dereference the column right behind this, so the call has to come first in each of them.
static void requireColumn(const IContainerColumn* column, const char* condition,
                          const ICaller& caller)
{
    if (!column)
        IException::assertParameter(condition, IExceptionLocation::in("icnrctl5", caller));
}

// The user word of a FieldInfo leads back to its column. Null stays null, which is how walks
// through the columns learn that they are at the end.
static IContainerColumn* columnOf(const FieldInfo* field)
{
    return field ? static_cast<IContainerColumn*>(field->user) : nullptr;
}

ICnrCtl& ICnrCtl::addColumn(const IContainerColumn* column, const IContainerColumn* afterColumn)
{
    const IExceptionLocation location = IExceptionLocation::in(
        "icnrctl5", "ICnrCtl::addColumn(const IContainerColumn*,const IContainerColumn*)");
    requireColumn(column, "column!=0", location.functionName());
    // Tested before enter(), so that a column which another container holds is left as it was.
    if (column->container())
        IException::assertParameter("column->container()==0", location);

    auto* newColumn = const_cast<IContainerColumn*>(column);
    newColumn->enter(*this);
    // The order word is the address of the FieldInfo to follow, or CONTAINER_END without an
    // afterColumn. Nothing is redrawn by the insertion itself; the CM_INVALIDATEDETAILFIELDINFO
    // below sees to that.
    const FieldInsertion how{.size = sizeof how,
                             .order = afterColumn
                                          ? reinterpret_cast<MessageWord>(afterColumn->fieldInfo())
                                          : MessageWord{CONTAINER_END},
                             .invalidate = false,
                             .count = 1};
    // If the window refuses, leave() undoes the enter() above, and columnChanges stays the same,
    // so that cursors remain valid.
    if (!sendEvent(CM_INSERTDETAILFIELDINFO, column->fieldInfo(), &how)) {
        newColumn->leave(*this);
        IException::throwGUIError("CM_INSERTDETAILFIELDINFO", location);
    }
    ++columnChanges;
    sendEvent(CM_INVALIDATEDETAILFIELDINFO);
    return *this;
}

ICnrCtl& ICnrCtl::removeColumn(const IContainerColumn* column)
{
    const char* const function = "ICnrCtl::removeColumn(const IContainerColumn*)";
    requireColumn(column, "column!=0", function);
    FieldInfo* const field = column->fieldInfo();
    // When the bar stands behind the column that goes, the column before it inherits the bar. With
    // A, B, C and the bar behind B, removing B puts it behind A; had it stood behind A, removing A
    // would leave no heir. The heir is sought now because column() asks the window from this very
    // column, which must still be there.
    FieldInfo* heir = splitField;
    if (heir == field) {
        const IContainerColumn* before = this->column(column, ORDER_PREVIOUS, false);
        heir = before ? before->fieldInfo() : nullptr;
    }
    // The message takes an array of FieldInfo addresses, here the single one in field. A failure
    // throws before the column or the container's own members have changed.
    if (sendEvent(CM_REMOVEDETAILFIELDINFO, &field,
                  countAndFlags(1, bitsIf(isShowing(), CHANGE_REDRAW))) == ~0ul)
        IException::throwGUIError("CM_REMOVEDETAILFIELDINFO",
                                  IExceptionLocation::in("icnrctl5", function));
    const_cast<IContainerColumn*>(column)->leave(*this);
    splitField = heir;
    if (!heir) // nothing is left of the bar
        splitPosition = -1;
    // Otherwise editedColumn() would go on answering a column that the container no longer has and
    // that its owner may delete.
    if (columnInEdit == column)
        columnInEdit = nullptr;
    ++columnChanges;
    return *this;
}

static void requireValid(const ICnrCtl::ColumnCursor& cursor, const ICaller& caller)
{
    if (!cursor.isValid())
        IException::assertState("cursor.isValid()", IExceptionLocation::in("icnrctl5", caller));
}

ICnrCtl& ICnrCtl::removeColumnAt(ColumnCursor& cursor)
{
    requireValid(cursor, "ICnrCtl::removeColumnAt(ColumnCursor&)");
    // Both neighbours are read before the removal, which raises columnChanges and so ends the
    // cursor's validity. setCurrent() then puts it on the next column; behind the last one it
    // stays invalid.
    const IContainerColumn* column = cursor.current();
    const IContainerColumn* next = cursor.next();
    removeColumn(column);
    if (next)
        cursor.setCurrent(next);
    return *this;
}

IContainerColumn* ICnrCtl::columnAt(const ColumnCursor& cursor) const
{
    requireValid(cursor, "ICnrCtl::columnAt(const ColumnCursor&) const");
    return cursor.current();
}

// Walks from the first column, counting hidden ones too. Of three columns, position 1 gives the
// second and position 3 gives null, as the loop also stops when the columns run out. cleanUp()
// relies on that null for position 0.
IContainerColumn* ICnrCtl::columnAt(unsigned long position) const
{
    ColumnCursor columns(*this);
    IContainerColumn* column = columns.first();
    for (; column && position; --position)
        column = columns.next();
    return column;
}

unsigned long ICnrCtl::columnCount() const { return containerInfo()->fieldCount; }

// ---- The split bar

void ICnrCtl::setSplit(FieldInfo* lastLeft, long position)
{
    // Column and position go to the window in one call; null with -1 takes the bar away. The
    // members splitField and splitPosition are left to the callers.
    ICnrInfo info;
    info->lastLeft = lastLeft;
    info->split = IPair::nearest(position);
    setContainerInfo(info, INFO_LASTLEFT | INFO_SPLIT);
}

ICnrCtl& ICnrCtl::setDetailsViewSplit(const IContainerColumn* lastColumnBeforeSplit,
                                      unsigned long position)
{
    requireColumn(lastColumnBeforeSplit, "lastColumnBeforeSplit!=0",
                  "ICnrCtl::setDetailsViewSplit(const IContainerColumn*,unsigned long)");
    // Kept in the members as well, so that showDetailsViewSplit() can bring the bar back after it
    // was hidden.
    splitField = lastColumnBeforeSplit->fieldInfo();
    splitPosition = static_cast<long>(position);
    setSplit(splitField, splitPosition);
    return *this;
}

ICnrCtl& ICnrCtl::showDetailsViewSplit(Boolean show)
{
    if (!show)
        return hideDetailsViewSplit();
    // If no bar was ever set, this sends null and -1, and none appears.
    setSplit(splitField, splitPosition);
    return *this;
}

ICnrCtl& ICnrCtl::hideDetailsViewSplit()
{
    // A negative position means that the bar is hidden already. The remembered one is kept then,
    // so hiding twice doesn't lose the place.
    if (const long position = containerInfo()->split; position >= 0) // the user may have moved it
        splitPosition = position;
    setSplit(nullptr, -1);
    return *this;
}

// The bar may stand behind a column that is not here yet, and may be gone before it ever is.
IContainerColumn* ICnrCtl::detailsViewSplitColumn() const
{
    // This address is only compared with those of the columns present and not followed, since its
    // column may not exist any more.
    const FieldInfo* const lastLeft = containerInfo()->lastLeft;
    ColumnCursor columns(*this);
    IContainerColumn* column = lastLeft ? columns.first() : nullptr;
    while (column && column->fieldInfo() != lastLeft)
        column = columns.next();
    return column;
}

unsigned long ICnrCtl::detailsViewSplitPosition() const
{
    const long position = containerInfo()->split;
    // Without a bar the window has a negative position, which becomes 0 here. Who must tell the
    // two apart asks detailsViewSplitColumn().
    return position < 0 ? 0 : position;
}

IBase::Boolean ICnrCtl::isColumnRight(const IContainerColumn* column) const
{
    requireColumn(column, "column!=0", "ICnrCtl::isColumnRight(const IContainerColumn*) const");
    const IContainerColumn* lastLeft = detailsViewSplitColumn();
    if (!lastLeft)
        return false;
    // Starts on the last left column and looks at those behind it. With A, B, C, D and the bar
    // behind B, the answer is true for C and D, false for A and B.
    ColumnCursor columns(*this);
    columns.setCurrent(lastLeft);
    while (const IContainerColumn* right = columns.next())
        if (right == column)
            return true;
    return false;
}

// ---- Walking through them

IContainerColumn* ICnrCtl::column(const IContainerColumn* from, unsigned long command,
                                  Boolean visibleOnly) const
{
    // The given command serves for the first query only. If that meets a hidden column which is to
    // be skipped, the walk goes on from there: ORDER_FIRST turns into ORDER_NEXT, ORDER_LAST into
    // ORDER_PREVIOUS. Repeating ORDER_FIRST would find the same column for ever.
    const bool isForward = command == ORDER_FIRST || command == ORDER_NEXT;
    for (const FieldInfo* field = from ? from->fieldInfo() : nullptr;;
         command = isForward ? ORDER_NEXT : ORDER_PREVIOUS) {
        const IEventResult answer = sendEvent(CM_QUERYDETAILFIELDINFO, field, command);
        if (answer == ~0ul)
            IException::throwGUIError(
                "CM_QUERYDETAILFILEDINFO",
                IExceptionLocation::in(
                    "icnrctl5", "ICnrCtl::column(IContainerColumn*,unsigned long,IBase::Boolean)"));
        field = reinterpret_cast<const FieldInfo*>(answer.word());
        if (!field || !visibleOnly || !(field->data & FIELD_INVISIBLE))
            return columnOf(field);
    }
}

using Cursor = ICnrCtl::ColumnCursor;

Cursor::ColumnCursor(const ICnrCtl& container, Boolean visibleOnly)
    : ICnrCursor(container.columnChanges), container(&container), visibleOnly(visibleOnly)
{}
IBase::Boolean Cursor::setToFirst()
{
    return startAt(container->column(nullptr, ORDER_FIRST, visibleOnly));
}
IBase::Boolean Cursor::setToLast()
{
    return startAt(container->column(nullptr, ORDER_LAST, visibleOnly));
}
IBase::Boolean Cursor::setToNext()
{
    // Without a current column, next means the first, and in setToPrevious() the last.
    return moveTo(container->column(current(), current() ? ORDER_NEXT : ORDER_FIRST, visibleOnly));
}
IBase::Boolean Cursor::setToPrevious()
{
    return moveTo(
        container->column(current(), current() ? ORDER_PREVIOUS : ORDER_LAST, visibleOnly));
}
