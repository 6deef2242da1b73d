/*
 * Puts a zeroed header in front of each block of storage and finds it again by stepping back from
 * the pointer that callers hold. The header counts holders and notes which container last wrote
 * into the core and with what position. tell writes that note, and forgetOthers uses it when a
 * container takes a record in. Letting go frees nothing: the caller passes the storage to
 * freeStorage once letGo answers false.
 */
#include "platform/controls/container/recordstorage.h"
#include <atomic>
#include <stdlib.h>

namespace container {

namespace {

// In front of what programs see.
struct alignas(16) Head
{
    std::atomic<uint32_t> holders;
    WindowHandle teller; // the latest container that wrote into the core
    PelPoint toldPosition;
};

Head& headOf(const void* storage)
{
    return const_cast<Head*>(static_cast<const Head*>(storage))[-1];
}

void* allocate(size_t size)
{
    // Keeps the sum below from wrapping round to a small size.
    if (size > PTRDIFF_MAX)
        return nullptr;
    void* head = calloc(1, sizeof(Head) + size);
    return head ? static_cast<Head*>(head) + 1 : nullptr;
}

}

RecordCore* allocateRecords(size_t extra, size_t count)
{
    RecordCore* first = nullptr;
    if (extra > PTRDIFF_MAX)
        return nullptr;
    for (size_t made = 0; made < count; ++made) {
        auto* record = static_cast<RecordCore*>(allocate(sizeof(RecordCore) + extra));
        if (!record) {
            // All or nothing: what was made so far is freed again.
            while (RecordCore* last = first) {
                first = last->next;
                freeStorage(last);
            }
            return nullptr;
        }
        record->next = first;
        first = record;
    }
    return first;
}

FieldInfo* allocateField() { return static_cast<FieldInfo*>(allocate(sizeof(FieldInfo))); }

void freeStorage(void* storage) { free(&headOf(storage)); }

void tell(RecordCore& record, WindowHandle container, uint32_t attributes, PelPoint position)
{
    record.attributes = attributes;
    record.position = position;
    Head& head = headOf(&record);
    head.teller = container;
    head.toldPosition = position;
}

void forgetOthers(RecordCore& record, WindowHandle container)
{
    const Head& head = headOf(&record);
    if (head.teller == container)
        return;
    const bool isKept = head.teller && isHeld(&record);
    // When nobody keeps the record, RECORD_HIDDEN without the second bit is the program's own wish
    // and stays.
    if (isKept || (record.attributes & RECORD_FILTERED) == RECORD_FILTERED)
        record.attributes &= ~RECORD_FILTERED;
    if (isKept && record.position == head.toldPosition) // else the program has chosen it
        record.position = {};
}

void hold(const void* storage) { ++headOf(storage).holders; }
// Tests the result of the decrement itself, so of two threads that let go together just one gets
// false.
bool letGo(const void* storage) { return --headOf(storage).holders > 0; }
bool isHeld(const void* storage) { return headOf(storage).holders > 0; }

}
