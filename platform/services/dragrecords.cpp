// What source and target share about a drag, and how long it lives.
#include "platform/services/drag.h"
#include "platform/window/errors.h"
#include <algorithm>
#include <map>
#include <memory>
#include <mutex>
#include <stdio.h>
#include <string>
#include <utility>
#include <vector>

namespace {

struct Record
{
    DragInfo info{};
    std::vector<DragItem> items;
    uint32_t uses = 1;
    bool isDragged = false;

    bool has(const DragItem* item) const
    {
        return item && item >= items.data() && item < items.data() + items.size();
    }
};

struct Records
{
    std::mutex lock;
    std::map<const DragInfo*, std::unique_ptr<Record>> all;
    std::vector<std::vector<DragTransfer>> transfers;
    std::map<TextHandle, std::string> texts;
    TextHandle lastText = 0;

    Record* find(const DragInfo* info)
    {
        const auto found = all.find(info);
        return found == all.end() ? nullptr : found->second.get();
    }
    void deleteTexts(Record& record);
    void endUnused(const DragInfo* info);
};

void Records::deleteTexts(Record& record)
{
    for (DragItem& item : record.items)
        for (TextHandle* text : {&item.types, &item.renderings, &item.containerName,
                                 &item.sourceName, &item.targetName})
            texts.erase(std::exchange(*text, 0));
}

void Records::endUnused(const DragInfo* info)
{
    Record* record = find(info);
    if (!record || record->uses || record->isDragged)
        return;
    deleteTexts(*record);
    const auto isPartOfIt = [=](const DragTransfer& transfer) {
        return record->has(transfer.item);
    };
    std::erase_if(transfers, [&](const std::vector<DragTransfer>& some) {
        if (std::ranges::none_of(some, isPartOfIt))
            return false;
        for (const DragTransfer& transfer : some) {
            texts.erase(transfer.rendering);
            texts.erase(transfer.renderToName);
        }
        return true;
    });
    all.erase(info);
}

Records& records()
{
    static Records& only = *new Records;
    return only;
}

}

DragInfo* DrgAllocDraginfo(uint32_t count)
{
    if (!count || count > 0xFFFF)
        return fail<DragInfo*>(WINERR_INVALID_PARAMETER, nullptr);
    auto record = std::make_unique<Record>();
    record->info.operation = DRAG_DEFAULT;
    record->items.resize(count);
    DragInfo* info = &record->info;
    std::lock_guard guard(records().lock);
    records().all[info] = std::move(record);
    return info;
}

DragItem* DrgQueryDragitemPtr(DragInfo* info, uint32_t index)
{
    std::lock_guard guard(records().lock);
    Record* record = records().find(info);
    return record && index < record->items.size() ? &record->items[index] : nullptr;
}

bool DrgSetDragitem(DragInfo* info, const DragItem* item, uint32_t length, uint32_t index)
{
    DragItem* place = DrgQueryDragitemPtr(info, index);
    if (!place || !item || length != sizeof *item)
        return fail(WINERR_INVALID_PARAMETER);
    *place = *item;
    return true;
}

bool DrgAccessDraginfo(DragInfo* info)
{
    std::lock_guard guard(records().lock);
    Record* record = records().find(info);
    if (!record)
        return fail(WINERR_NOT_FOUND);
    ++record->uses;
    return true;
}

bool DrgFreeDraginfo(DragInfo* info)
{
    std::lock_guard guard(records().lock);
    Record* record = records().find(info);
    if (!record)
        return fail(WINERR_NOT_FOUND);
    if (record->uses)
        --record->uses;
    records().endUnused(info);
    return true;
}

bool DrgDeleteDraginfoStrHandles(DragInfo* info)
{
    std::lock_guard guard(records().lock);
    Record* record = records().find(info);
    if (!record)
        return fail(WINERR_NOT_FOUND);
    records().deleteTexts(*record);
    return true;
}

DragUnderWay::DragUnderWay(const DragInfo* info) : info(info)
{
    std::lock_guard guard(records().lock);
    if (Record* record = records().find(info))
        isKnown = record->isDragged = true;
}

DragUnderWay::~DragUnderWay()
{
    std::lock_guard guard(records().lock);
    if (Record* record = records().find(info))
        record->isDragged = false;
    records().endUnused(info);
}

// ---- Texts

TextHandle DrgAddStrHandle(const char* text)
{
    if (!text)
        return fail(WINERR_INVALID_PARAMETER);
    std::lock_guard guard(records().lock);
    const TextHandle handle = ++records().lastText;
    records().texts[handle] = text;
    return handle;
}

uint32_t DrgQueryStrName(TextHandle handle, uint32_t size, char* buffer)
{
    if (!buffer || !size)
        return fail(WINERR_INVALID_PARAMETER);
    std::lock_guard guard(records().lock);
    const auto found = records().texts.find(handle);
    const char* text = found == records().texts.end() ? "" : found->second.c_str();
    return std::min<uint32_t>(snprintf(buffer, size, "%s", text), size - 1);
}

bool DrgDeleteStrHandle(TextHandle handle)
{
    std::lock_guard guard(records().lock);
    if (!handle || handle > records().lastText)
        return fail(WINERR_NOT_FOUND);
    records().texts.erase(handle);
    return true;
}

// ---- Transfers

DragTransfer* DrgAllocDragtransfer(uint32_t count)
{
    if (!count || count > 0xFFFF)
        return fail<DragTransfer*>(WINERR_INVALID_PARAMETER, nullptr);
    std::lock_guard guard(records().lock);
    return records().transfers.emplace_back(count).data();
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
    if (!WinIsWindow(0, window) || !transfer)
        return fail(WINERR_INVALID_PARAMETER);
    return WinSendMsg(window, message, reinterpret_cast<MessageWord>(transfer), p2);
}

bool DrgPostTransferMsg(WindowHandle window, uint32_t message, DragTransfer* transfer,
                        uint32_t flags, uint32_t, bool)
{
    return transfer ? WinPostMsg(window, message, reinterpret_cast<MessageWord>(transfer),
                                 lowHalf(flags))
                    : fail(WINERR_INVALID_PARAMETER);
}
