/*
 * Gets a chain of records from the window system in one request and hands them out one by one.
 * Records from first up to next have been taken for objects, and taken counts them; those from
 * next on are still free.
 */
#include "icnrallo.hpp"
#include "icnrctl.hpp"
#include "iexcept.hpp"
#include "librarymessages.h"
#include "objectrecords.h"

ICnrAllocator::ICnrAllocator(unsigned long numberOfObjects, unsigned long objectSize)
{
    const IExceptionLocation location = IExceptionLocation::in(
        "icnrobjn", "ICnrAllocator::ICnrAllocator(unsigned long,unsigned long)");
    if (!numberOfObjects)
        IException::throwLibraryError(LibraryMessage::allocationOfNothing, location);
    const unsigned long records =
        ICnrCtl::allocationHandle().sendEvent(CM_ALLOCRECORD, objectSize, numberOfObjects);
    if (!records)
        IException::throwGUIError("CM_ALLOCRECORD", location, IException::outOfMemory);
    first = next = reinterpret_cast<RecordCore*>(records);
}

ICnrAllocator::~ICnrAllocator()
{
    while (next) {
        RecordCore* record = next;
        // The link has to be read before the record is freed.
        next = record->next;
        ICnrCtl::allocationHandle().sendEvent(CM_FREERECORD, &record, 1ul);
    }
}

RecordCore* ICnrAllocator::takeRecord(const IExceptionLocation& location)
{
    if (!next)
        IException::throwLibraryError(LibraryMessage::allocationUsedUp, location);
    RecordCore* record = next;
    next = record->next;
    ++taken;
    return record;
}

// When its object couldn't be made. Others may have been made meanwhile.
void ICnrAllocator::discard(RecordCore* record)
{
    // With A, B and C taken, discarding B links A to C and leaves taken at 2. The record has to be
    // in the chain from first on, or the search finds no end.
    RecordCore** link = &first;
    while (*link != record)
        link = &(*link)->next;
    *link = record->next;
    --taken;
    ICnrCtl::allocationHandle().sendEvent(CM_FREERECORD, &record, 1ul);
}

void ICnrAllocator::startBatch()
{
    // The records before next belong to the container now; the next batch starts with the first
    // free one.
    first = next;
    taken = 0;
}
