/*
 * Offers a drag of our own windows to programs of other toolkits. The constructor reads each
 * item's rendering text once and notes its file path and how its text can be had; formats() and
 * data() go by these notes. Where a text isn't the item's name, data() fetches it by playing the
 * target: it prepares, gives shared memory and has the source render into it. After a drop, end()
 * tells each item's source how it went.
 */
#include "platform/services/dragoffer.h"
#include "platform/kernel/files.h"
#include "platform/services/clipboard.h"
#include "platform/services/clipboardformats.h"
#include "platform/services/dragcontents.h"
#include "platform/services/fileuris.h"
#include "platform/window/messages/delivery.h"
#include <algorithm>

static constexpr char fileList[] = "text/uri-list";

static std::string nameOf(TextHandle handle)
{
    char text[PATH_LIMIT];
    DrgQueryStrName(handle, sizeof text, text);
    return text;
}

// Takes the list between two brackets and what is in front of it off the text.
static std::string_view takeList(std::string_view& text)
{
    // The list keeps its opening bracket, by which canRender() tells the two forms apart, and the
    // closing one stays in the text. From "(m1,m2)x(f1,f2)" the first call gives "(m1,m2" and
    // leaves ")x(f1,f2)", the second gives "(f1,f2" and leaves ")". At least one character goes
    // with each call on a text that isn't empty, so the loop in canRender() ends.
    const size_t start = std::min(text.find_first_of("<("), text.size());
    const size_t end = std::min(text.find_first_of(">)", start), text.size());
    const std::string_view list = text.substr(start, end - start);
    text.remove_prefix(end);
    return list;
}

static bool isIn(std::string_view list, std::string_view word)
{
    const size_t at = list.find(word);
    // Without a find this wraps around, so npos has to be tested before the end is used as an
    // index. The word must be followed by a comma, a blank or the list's end: "DRF_TEXT" isn't
    // found in "<m,DRF_TEXTS".
    const size_t end = at + word.size();
    return at != list.npos && (end == list.size() || strchr(", ", list[end]));
}

// Pairs like "<mechanism,format>", and lists for all pairs of two: "(m1,m2)x(f1,f2)".
static bool canRender(std::string_view renderings, std::string_view mechanism,
                      std::string_view format)
{
    while (!renderings.empty()) {
        const std::string_view first = takeList(renderings);
        // A pair holds mechanism and format in one list, so both are looked for in the same one.
        // After a round bracket the formats stand in the next list, which has to be taken off here
        // too.
        const std::string_view formats = first.starts_with('(') ? takeList(renderings) : first;
        if (isIn(first, mechanism) && isIn(formats, format))
            return true;
    }
    return false;
}

DragOffer::DragOffer(DragInfo& info, std::shared_ptr<const DragUnderWay> underWay)
    : info(info), underWay(std::move(underWay))
{
    constexpr std::string_view library = "DRM_Pyra++UI";
    for (uint32_t index = 0; DragItem* item = DrgQueryDragitemPtr(&info, index); ++index) {
        const std::string renderings = nameOf(item->renderings);
        const bool isFile = canRender(renderings, "DRM_HALVEXFILE", "DRF_TEXT");
        // An empty path marks what is no file. For the text, the name comes before the contents
        // because it needs no talk with the source.
        things.push_back({item,
                          isFile ? nameOf(item->containerName) + nameOf(item->sourceName) : "",
                          canRender(renderings, library, "DRF_TEXT")        ? NAME
                          : canRender(renderings, library, "DRF_SHAREDMEM") ? CONTENTS
                                                                            : NOTHING});
    }
}

std::vector<std::string> DragOffer::formats() const
{
    std::vector<std::string> names;
    // One thing that is no file keeps the whole list back, since a target would otherwise miss it
    // without knowing. The same goes for texts below.
    if (std::ranges::none_of(things, [](const Thing& thing) { return thing.file.empty(); }))
        names.emplace_back(fileList);
    if (std::ranges::none_of(things, [](const Thing& thing) { return thing.text == NOTHING; }))
        std::ranges::move(travelNames(CLIPBOARD_TEXT, CLIPBOARD_MEMORY), std::back_inserter(names));
    return names;
}

bool DragOffer::allows(uint16_t operation) const
{
    const uint16_t needed = operation == DRAG_COPY ? 1 : operation == DRAG_MOVE ? 2 : 4;
    return std::ranges::all_of(things,
                               [=](const Thing& thing) { return thing.item->operations & needed; });
}

uint16_t DragOffer::operationFor(uint16_t wanted) const
{
    // The order decides only for DRAG_DEFAULT. With operations of 5 for all items, move needs bit
    // 2 and fails, copy needs bit 1 and is the answer.
    for (const uint16_t operation : {DRAG_MOVE, DRAG_COPY, DRAG_LINK})
        if ((wanted == operation || wanted == DRAG_DEFAULT) && allows(operation))
            return operation;
    return 0;
}

std::optional<std::string> DragOffer::data(const std::string& format) const
{
    const std::vector<std::string> offered = formats();
    if (!std::ranges::count(offered, format))
        return {};
    if (format == fileList) {
        std::vector<std::string> files;
        for (const Thing& thing : things)
            files.push_back(thing.file);
        return uriListOf(files);
    }
    std::string text;
    for (const Thing& thing : things)
        text += (text.empty() ? "" : "\n") + textOf(thing);
    return packed(CLIPBOARD_TEXT, format, reinterpret_cast<MessageWord>(text.c_str()));
}

// As a target of ours does it.
std::string DragOffer::textOf(const Thing& thing) const
{
    if (thing.text == NAME)
        return nameOf(thing.item->sourceName);
    // Not freed here: the transfer goes with the drag information, as its item lies there.
    DragTransfer* const transfer = DrgAllocDragtransfer(1);
    if (!transfer)
        return {};
    *transfer = {.length = sizeof *transfer,
                 .client = info.source,
                 .item = thing.item,
                 .rendering = DrgAddStrHandle("<DRM_Pyra++UI,DRF_SHAREDMEM>"),
                 .operation = info.operation};
    DrgSendTransferMsg(thing.item->source, WM_RENDERPREPARE, transfer, 0);
    const size_t size = transfer->targetInfo + sizeof(SharedContents);
    void* memory = nullptr;
    if (DosAllocSharedMem(&memory, nullptr, size,
                          MEMORY_READ | MEMORY_WRITE | MEMORY_COMMIT | MEMORY_GIVEABLE))
        return {};
    auto* const contents = static_cast<SharedContents*>(memory);
    contents->size = static_cast<uint32_t>(size);
    transfer->targetInfo = reinterpret_cast<MessageWord>(contents);
    // DragVisit::handle() frees the memory once it has filled it. This second use keeps it
    // readable for read() until the DosFreeMem below.
    DosGetSharedMem(contents, MEMORY_READ | MEMORY_WRITE); // the source gives up a use
    std::string text;
    if (DrgSendTransferMsg(thing.item->source, WM_RENDER, transfer, 0))
        text = contents->read();
    DosFreeMem(contents);
    return text;
}

void DragOffer::end(uint16_t operation)
{
    enum : MessageWord { SUCCESSFUL = 1, FAILED };
    if (operation)
        info.operation = operation;
    // No answer is awaited. While a copy of underWay lives, the drag's record stays, and with it
    // the items that the messages are about.
    for (const Thing& thing : things)
        if (thing.item->id)
            sendAndGoOn(thing.item->source, WM_ENDCONVERSATION, thing.item->id,
                        operation ? SUCCESSFUL : FAILED, underWay);
}
