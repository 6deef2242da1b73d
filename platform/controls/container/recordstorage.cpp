#include "platform/controls/container/recordstorage.h"
#include <atomic>
#include <stdlib.h>

namespace container {

namespace {

// In front of what programs see.
struct alignas(16) Head
{
    std::atomic<uint32_t> holders;
};

Head& headOf(const void* storage)
{
    return const_cast<Head*>(static_cast<const Head*>(storage))[-1];
}

void* allocate(size_t size)
{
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

void hold(const void* storage) { ++headOf(storage).holders; }
bool letGo(const void* storage) { return --headOf(storage).holders > 0; }
bool isHeld(const void* storage) { return headOf(storage).holders > 0; }

}
