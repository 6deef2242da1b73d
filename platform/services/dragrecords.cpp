// What source and target share about a drag, and how long it lives.
#include "platform/graphics/errors.h"
#include "platform/kernel/memory.h"
#include "platform/kernel/textbuffer.h"
#include "platform/services/drag.h"
#include "platform/window/messages/peers.h"
#include <algorithm>
#include <map>
#include <mutex>
#include <span>
#include <stddef.h>
#include <stdio.h>
#include <string>
#include <unistd.h>
#include <vector>

namespace {

// Whether an element starts at the address.
template <class Element>
bool isIn(std::span<Element> all, const void* address)
{
    // An address before the first element wraps around to a huge offset, so one comparison covers
    // both ends. The remainder rules out addresses inside an element.
    const auto offset =
        reinterpret_cast<uintptr_t>(address) - reinterpret_cast<uintptr_t>(all.data());
    return offset < all.size_bytes() && offset % sizeof(Element) == 0;
}

// What a drag information lies in: memory that all of the user's programs see at one address.
struct Shared
{
    // Tells a drag information in memory that this process has no record of. It is read only after
    // the size of that memory is known.
    static constexpr uint64_t OWN_MARK = 0x6761724464657246;

    uint64_t mark;
    uint32_t count;
    DragInfo info;
    DragItem items[];

    // Programs hold the address of info, not of the block. Going back by its offset is mere
    // arithmetic and proves nothing: the result may be read only for an address with a record or
    // one that findShared() accepts.
    static Shared* around(const DragInfo* info)
    {
        // Other programs may have sent any number as its address.
        return reinterpret_cast<Shared*>(reinterpret_cast<uintptr_t>(info) -
                                         offsetof(Shared, info));
    }
    static size_t sizeFor(size_t count) { return sizeof(Shared) + count * sizeof(DragItem); }
    std::span<const DragItem> allItems() const { return {items, count}; }
};

void* allocate(size_t size)
{
    constexpr uint32_t flags = MEMORY_READ | MEMORY_WRITE | MEMORY_COMMIT | MEMORY_GIVEABLE;
    void* memory = nullptr;
    return DosAllocSharedMem(&memory, nullptr, size, flags) == NO_ERROR ? memory : nullptr;
}

// This process's part in a drag information.
struct Record
{
    // Whoever allocates or first accesses the information has one use already, which
    // DrgFreeDraginfo() takes back.
    uint32_t uses = 1;
    bool isOwn = false;        // made here
    uint32_t drags = 0;        // that are not over
    // Where hasItem() found the last id, counted from 1. SIZE_MAX stands for no search so far and
    // is cut to the number of items.
    size_t unended = SIZE_MAX; // items, as far as is known

    // What is dropped together ends item by item, the last one first.
    bool hasItem(std::span<const DragItem> items, MessageWord id)
    {
        // Looks downward from the last find and, if that fails, once more from the end. With three
        // items ended as 3, 2, 1 the finds stay at 3, 2 and 1, so each search looks at two items
        // at most instead of at all before it. A search changes unended and therefore needs the
        // lock.
        for (const size_t count : {std::min(unended, items.size()), items.size()})
            for (unended = count; unended; --unended)
                if (items[unended - 1].id == id)
                    return true;
        return false;
    }
};

// One block from DrgAllocDragtransfer(). It is freed as a whole, never by the single transfer.
struct Transfers
{
    DragTransfer* first;
    uint32_t count;
};

// All that this process knows of drags, behind one lock. The methods don't take it themselves;
// their callers must hold it. It can't be taken twice by a thread, so functions that lock must not
// be called with it held.
struct Records
{
    std::mutex lock;
    std::map<const DragInfo*, Record> all;
    std::vector<Transfers> transfers;
    std::map<TextHandle, std::string> texts;
    TextHandle lastText = 0;
    uint64_t lastDrag = 0;

    Record* find(const DragInfo* info)
    {
        const auto found = all.find(info);
        return found == all.end() ? nullptr : &found->second;
    }
    template <class Predicate>
    bool hasOwn(Predicate&& isIt) const
    {
        return std::ranges::any_of(all, [&](const auto& entry) {
            return entry.second.isOwn && isIt(*Shared::around(entry.first));
        });
    }
    void deleteTexts(const DragInfo* info);
    void endUnused(const DragInfo* info);
};

// Other programs delete their own.
void Records::deleteTexts(const DragInfo* info)
{
    // Only texts of this process are in the map, so erase() finds nothing for another program's
    // handle and leaves that in the item. A handle whose text went is set to 0, since the items
    // may still be read by others.
    Shared& shared = *Shared::around(info);
    for (DragItem& item : std::span(shared.items, shared.count))
        for (TextHandle* text : {&item.types, &item.renderings, &item.containerName,
                                 &item.sourceName, &item.targetName})
            if (texts.erase(*text))
                *text = 0;
}

void Records::endUnused(const DragInfo* info)
{
    // Uses and drags both have to be at zero. Whichever goes last, a DrgFreeDraginfo() or a
    // DragUnderWay, does the work here; calls before that change nothing.
    const Record* record = find(info);
    if (!record || record->uses || record->drags)
        return;
    deleteTexts(info);
    Shared* const shared = Shared::around(info);
    // A block goes as soon as one of its transfers carries an item of this drag. This has to come
    // before the information is freed, because the items' addresses are compared with its range
    // and count.
    std::erase_if(transfers, [&](const Transfers& some) {
        const std::span all(some.first, some.count);
        if (std::ranges::none_of(
                all, [=](const auto& one) { return isIn(shared->allItems(), one.item); }))
            return false;
        for (const DragTransfer& transfer : all) {
            texts.erase(transfer.rendering);
            texts.erase(transfer.renderToName);
        }
        DosFreeMem(some.first);
        return true;
    });
    all.erase(info);
    DosFreeMem(shared);
}

Records& records()
{
    // Made with new and never deleted, so that threads and destructors that still run at the
    // program's exit find it.
    static Records& only = *new Records;
    return only;
}

// Null for what is none. Another program's lives as long as it says.
Shared* findShared(const DragInfo* info)
{
    Shared* const shared = Shared::around(info);
    if (records().find(info))
        return shared;
    // The order of the tests matters: the size must cover the header before mark and count are
    // read, and the count must fit the size before an item is. A null address has size 0 and fails
    // at the first.
    const size_t size = info ? sizeOfSharedMem(shared) : 0;
    return size >= sizeof(Shared) && shared->mark == Shared::OWN_MARK &&
                   Shared::sizeFor(shared->count) <= size
               ? shared
               : nullptr;
}

}

DragInfo* DrgAllocDraginfo(uint32_t count)
{
    if (!count)
        return fail<DragInfo*>(WINERR_INVALID_PARAMETER, nullptr);
    auto* const shared = static_cast<Shared*>(allocate(Shared::sizeFor(count)));
    if (!shared)
        return fail<DragInfo*>(WINERR_NO_MEMORY, nullptr);
    shared->mark = Shared::OWN_MARK;
    shared->count = count;
    shared->info.operation = DRAG_DEFAULT;
    std::lock_guard guard(records().lock);
    // The process id in the upper half keeps numbers of different processes apart: the first drag
    // of process 5 gets 0x500000001.
    shared->info.number = uint64_t(getpid()) << 32 | ++records().lastDrag;
    records().all[&shared->info] = {.isOwn = true};
    return &shared->info;
}

DragItem* DrgQueryDragitemPtr(DragInfo* info, uint32_t index)
{
    std::lock_guard guard(records().lock);
    Shared* const shared = findShared(info);
    // Null past the last item, which is how DragOffer's constructor finds the end. The lock is
    // gone on return; the item lives only as long as the drag information.
    return shared && index < shared->count ? &shared->items[index] : nullptr;
}

bool DrgSetDragitem(DragInfo* info, const DragItem* item, uint32_t length, uint32_t index)
{
    // Takes the lock itself, so it can't be held here.
    DragItem* place = DrgQueryDragitemPtr(info, index);
    if (!place || !item || length != sizeof *item)
        return fail(WINERR_INVALID_PARAMETER);
    *place = *item;
    return true;
}

bool DrgAccessDraginfo(DragInfo* info)
{
    std::lock_guard guard(records().lock);
    // For a known one a use is counted and no memory is fetched again. Another program's gets a
    // record with one use that isn't own, so isAboutLivingItem() doesn't look at its items.
    if (Record* const record = records().find(info)) {
        ++record->uses;
        return true;
    }
    if (!findShared(info) || DosGetSharedMem(Shared::around(info), MEMORY_READ | MEMORY_WRITE))
        return fail(WINERR_NOT_FOUND);
    records().all[info] = {};
    return true;
}

bool DrgFreeDraginfo(DragInfo* info)
{
    std::lock_guard guard(records().lock);
    Record* record = records().find(info);
    if (!record)
        return fail(WINERR_NOT_FOUND);
    // A drag under way can keep the record after its last use is gone. A further call then must
    // not wrap the count around.
    if (record->uses)
        --record->uses;
    records().endUnused(info);
    return true;
}

bool DrgDeleteDraginfoStrHandles(DragInfo* info)
{
    std::lock_guard guard(records().lock);
    if (!findShared(info))
        return fail(WINERR_NOT_FOUND);
    records().deleteTexts(info);
    return true;
}

// Null for an address where there can't be a transfer.
static const DragItem* itemOfTransfer(MessageWord address)
{
    const auto* start = reinterpret_cast<const char*>(address);
    // The address comes out of a message and may be any number. Both ends are tried, as a transfer
    // may reach over into a page that isn't readable.
    const bool isThere = address % alignof(DragTransfer) == 0 && isReadable(start) &&
                         isReadable(start + sizeof(DragTransfer) - 1);
    return isThere ? reinterpret_cast<const DragTransfer*>(address)->item : nullptr;
}

bool isAboutLivingItem(uint32_t message, MessageWord p1)
{
    const auto* const told = reinterpret_cast<const void*>(p1);
    std::lock_guard guard(records().lock);
    // Only drags made by this process count, since only their sources are here to answer.
    const auto isOffered = [](const void* item) {
        return records().hasOwn([=](const Shared& drag) { return isIn(drag.allItems(), item); });
    };
    // Tells whether what a message's first parameter points to or names still exists, so that a
    // late or foreign message doesn't lead to freed memory. Messages not listed pass.
    switch (message) {
    case WM_DISCARDOBJECT:
        return records().hasOwn([=](const Shared& drag) { return &drag.info == told; });
    case WM_PRINTOBJECT:
        return isOffered(told);
    case WM_RENDERPREPARE:
    case WM_RENDER:
        return isOffered(itemOfTransfer(p1));
    case WM_RENDERCOMPLETE: // comes back to who has made the transfer
        return std::ranges::any_of(records().transfers, [=](const Transfers& some) {
            return isIn(std::span(some.first, some.count), told);
        });
    case WM_ENDCONVERSATION:
        // Zero is no item's id, even if an item carries it.
        return p1 && std::ranges::any_of(records().all, [=](auto& entry) {
                   auto& [info, record] = entry;
                   return record.isOwn && record.hasItem(Shared::around(info)->allItems(), p1);
               });
    default:
        return true;
    }
}

DragUnderWay::DragUnderWay(const DragInfo* info) : info(info)
{
    std::lock_guard guard(records().lock);
    if (Record* record = records().find(info))
        isKnown = ++record->drags;
}

DragUnderWay::~DragUnderWay()
{
    std::lock_guard guard(records().lock);
    // The information may have lost its last use meanwhile, so the end is tried after each drag.
    if (Record* record = isKnown ? records().find(info) : nullptr)
        --record->drags;
    records().endUnused(info);
}

// ---- Texts

// Handles tell whose text it is, so that other programs can ask for it.
static constexpr int PROGRAM_SHIFT = 56;

static bool isOwnText(TextHandle handle) { return handle >> PROGRAM_SHIFT == windowProgram; }

TextHandle DrgAddStrHandle(const char* text)
{
    if (!text)
        return fail(WINERR_INVALID_PARAMETER);
    std::lock_guard guard(records().lock);
    // The program stands in the top byte, a running number below it: the first text of program 3
    // gets 0x0300000000000001. Numbers aren't used again after a deletion.
    const TextHandle handle = TextHandle{windowProgram} << PROGRAM_SHIFT | ++records().lastText;
    records().texts[handle] = text;
    return handle;
}

static std::string textOf(TextHandle handle)
{
    // Asked before the lock is taken, so that no other thread here waits on another program's
    // answer. Handle 0 goes on to the map, where it isn't found, and gives an empty text.
    if (handle && !isOwnText(handle))
        return peerText(static_cast<uint32_t>(handle >> PROGRAM_SHIFT), handle);
    std::lock_guard guard(records().lock);
    const auto found = records().texts.find(handle);
    return found == records().texts.end() ? "" : found->second;
}

uint32_t DrgQueryStrName(TextHandle handle, uint32_t size, char* buffer)
{
    if (!buffer || !size)
        return fail(WINERR_INVALID_PARAMETER);
    return static_cast<uint32_t>(copyText(textOf(handle), buffer, size));
}

bool DrgDeleteStrHandle(TextHandle handle)
{
    std::lock_guard guard(records().lock);
    // The shifts drop the program's byte. A number above the last one given out never was a text
    // and fails; one already deleted succeeds again, and another program's is accepted without
    // effect.
    if (!handle || (isOwnText(handle) && handle << 8 >> 8 > records().lastText))
        return fail(WINERR_NOT_FOUND);
    records().texts.erase(handle);
    return true;
}

// ---- Transfers

DragTransfer* DrgAllocDragtransfer(uint32_t count)
{
    if (!count)
        return fail<DragTransfer*>(WINERR_INVALID_PARAMETER, nullptr);
    auto* const transfers = static_cast<DragTransfer*>(allocate(count * sizeof(DragTransfer)));
    if (!transfers)
        return fail<DragTransfer*>(WINERR_NO_MEMORY, nullptr);
    std::lock_guard guard(records().lock);
    // Noted for two reasons: endUnused() frees the block from here, and WM_RENDERCOMPLETE is let
    // through only for transfers found here.
    records().transfers.push_back({transfers, count});
    return transfers;
}

// Nothing goes here: source and target may both still have to give it up, and it is part of an
// array. All transfers go with the drag information whose items they carry.
bool DrgFreeDragtransfer(DragTransfer* transfer)
{
    return transfer || fail(WINERR_INVALID_PARAMETER);
}

MessageWord DrgSendTransferMsg(WindowHandle window, uint32_t message, DragTransfer* transfer,
                               MessageWord p2)
{
    if (!transfer)
        return fail(WINERR_INVALID_PARAMETER);
    return WinSendMsg(window, message, reinterpret_cast<MessageWord>(transfer), p2);
}

bool DrgPostTransferMsg(WindowHandle window, uint32_t message, DragTransfer* transfer,
                        uint32_t flags, uint32_t, bool)
{
    // The message is handled after this returns. The transfer is still there then as long as the
    // drag information of its item is.
    return transfer ? WinPostMsg(window, message, reinterpret_cast<MessageWord>(transfer),
                                 lowHalf(flags))
                    : fail(WINERR_INVALID_PARAMETER);
}
