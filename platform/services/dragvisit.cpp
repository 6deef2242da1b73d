/*
 * Acts as the source of a drag that comes from outside, so that our windows can take it like one
 * of their own. The constructor turns files, or else a text, into items of a drag information with
 * a hidden window as their source. moveTo() then asks the window under the pointer and keeps what
 * was agreed, and drop() sends the drop and waits for the answer. What the target asks meanwhile
 * reaches handle(), which hands over texts and counts the items taken.
 */
#include "platform/services/dragvisit.h"
#include "platform/kernel/characters.h"
#include "platform/services/dragcontents.h"
#include "platform/services/fileuris.h"
#include "platform/window/messages/delivery.h"
#include "platform/window/messages/input.h"
#include <algorithm>
#include <string.h>

// A window that is busy hears late. It has to hear of the last visit's end before the next one.
static constinit std::mutex oneByOne;

static bool isPicture(const std::string& name)
{
    static constexpr const char* endings[] = {".bmp", ".gif", ".iff",  ".pcx",
                                              ".tga", ".tif", ".tiff", ".xbm"};
    // Compared from the last dot to the end and without regard to case, so ".tif" doesn't cover
    // ".tiff" and both are listed.
    const size_t dot = name.rfind('.');
    return dot != name.npos && std::ranges::any_of(endings, [&](const char* ending) {
               return strcasecmp(&name[dot], ending) == 0;
           });
}

DragVisit::DragVisit(const std::string& uriList, const std::string& text)
{
    addFiles(filesOf(uriList));
    // The text also steps in when addFiles() gave up on a name that is too long. With neither,
    // there is no course and moveTo() refuses everywhere.
    if (things.empty())
        addText(text);
    if (!things.empty())
        offer();
}

DragVisit::~DragVisit()
{
    // The target hears of the end while the information still exists. The window goes last, as the
    // information names it as source.
    if (course)
        course->leave();
    course.reset();
    DrgFreeDraginfo(info);
    WinDestroyWindow(source);
}

// A single one may also go into a text, as its path.
void DragVisit::addFiles(const std::vector<std::string>& files)
{
    const char* const renderings = files.size() == 1
                                       ? "<DRM_HALVEXFILE,DRF_TEXT>,<DRM_Pyra++UI,DRF_SHAREDMEM>"
                                       : "<DRM_HALVEXFILE,DRF_TEXT>";
    // "/home/docs/" ends after "docs" and splits into "/home/" and "docs". For "/" alone no other
    // character is found, and the minimum of 1 keeps the slash.
    for (const std::string& file : files) {
        // Folders may come with a slash.
        const size_t end = std::max<size_t>(file.find_last_not_of('/') + 1, 1);
        const size_t name = startOfFileName(std::string_view(file).substr(0, end));
        if (end - name > LONGEST_DRAG_TEXT) {
            things.clear(); // rather than name another file
            return;
        }
        things.push_back({isPicture(file) ? "Bitmap,File" : "Plain Text,File", renderings,
                          file.substr(0, name), file.substr(name, end - name), file});
    }
}

void DragVisit::addText(const std::string& text)
{
    const std::string plain = inProcessCodePage(text.c_str());
    if (plain.empty())
        return;
    // A short text travels as the item's name and needs no rendering. A longer one leaves the name
    // empty, by which offer() knows that the target has to send WM_RENDERPREPARE first.
    if (plain.size() <= LONGEST_DRAG_TEXT)
        things.push_back({"Text", "<DRM_Pyra++UI,DRF_TEXT>", "", plain, plain});
    else
        things.push_back({"Text", "<DRM_Pyra++UI,DRF_SHAREDMEM>", "", "", plain});
}

// Our own sources have their items' addresses as ids, which are even.
static MessageWord idOf(size_t index) { return 2 * index + 1; }

void DragVisit::offer()
{
    constexpr uint16_t prepare = 0x10, copyMoveAndLink = 7;
    // Registered once for all visits. The window's extra room holds the pointer to its visit.
    static const bool isRegistered =
        WinRegisterClass(0, "DragVisit", procedure, 0, sizeof(DragVisit*));
    if (isRegistered)
        source = WinCreateWindow(WINDOW_OBJECT, "DragVisit", "", 0, 0, 0, 0, 0, 0, WINDOW_TOP, 0,
                                 nullptr, nullptr);
    info = source ? DrgAllocDraginfo(static_cast<uint32_t>(things.size())) : nullptr;
    if (!info)
        return;
    // Until here procedure() finds no visit and leaves the messages of the window's creation to
    // the default.
    WinSetWindowPtr(source, 0, this);
    info->source = source;
    course.emplace(*info, std::make_shared<DragUnderWay>(info));
    const auto textFor = [](const std::string& text) {
        return text.empty() ? 0 : DrgAddStrHandle(text.c_str());
    };
    for (size_t i = 0; i < things.size(); ++i) {
        const Thing& thing = things[i];
        // Without a slash rfind() gives npos, and adding 1 makes it 0, so the whole name stays.
        const std::string ownName = thing.name.substr(thing.name.rfind('/') + 1);
        const DragItem item{.source = source,
                            .id = idOf(i),
                            .types = textFor(thing.types),
                            .renderings = textFor(thing.renderings),
                            .containerName = textFor(thing.folder),
                            .sourceName = textFor(thing.name),
                            .targetName = thing.folder.empty() ? 0 : textFor(ownName),
                            .imageX = 0,
                            .imageY = 0,
                            .attributes = thing.name.empty() ? prepare : uint16_t{0},
                            .operations = copyMoveAndLink};
        DrgSetDragitem(info, &item, sizeof item, static_cast<uint32_t>(i));
    }
}

uint16_t DragVisit::moveTo(WindowHandle topLevel, PelPoint pointer, uint16_t wanted)
{
    agreed = 0;
    if (!course)
        return 0;
    // Kept from the first move until the drop is sent or the visit ends, so that visits don't mix.
    if (!turn)
        turn = std::unique_lock(oneByOne);
    info->position = pointer;
    course->moveTo(topLevel ? targetAt(topLevel, pointer) : 0);
    course->ask(wanted);
    // The target refused this operation but perhaps not others, so a copy is tried before giving
    // up.
    if (course->said() == DROP_NOT_SO && wanted != DRAG_COPY)
        course->ask(DRAG_COPY);
    const uint16_t said = course->agreed();
    // An answer other than the wish becomes a copy: a wished move answered with a link gives
    // DRAG_COPY.
    agreed = said && said != wanted ? uint16_t{DRAG_COPY} : said;
    return agreed;
}

uint16_t DragVisit::drop()
{
    if (!agreed)
        return 0;
    info->operation = agreed;
    const auto dropped =
        sendAndGoOn(course->end(), WM_DROP, reinterpret_cast<MessageWord>(info), 0, nullptr);
    // Given back before the wait, so that a target slow to answer doesn't hold up the next visit.
    turn.unlock();
    awaitAnswer(*dropped);
    // All or nothing: with two of three items taken the result is 0, as for a refused drop.
    if (taken != things.size())
        return 0;
    // A target that took a file's path as text hasn't got the file. Reporting a move could make
    // the other side delete it.
    return isNamed ? uint16_t{DRAG_COPY} : agreed;
}

// ---- What the target asks the source

MessageWord DragVisit::procedure(WindowHandle window, uint32_t message, MessageWord p1,
                                 MessageWord p2)
{
    auto* const self = static_cast<DragVisit*>(WinQueryWindowPtr(window, 0));
    return self ? self->handle(message, p1, p2) : WinDefWindowProc(window, message, p1, p2);
}

DragVisit::Thing* DragVisit::find(MessageWord id)
{
    // Ids are 1, 3, 5 and so on. For 4 the index would be 2, but its id is 5, so nothing is found.
    return id / 2 < things.size() && id == idOf(id / 2) ? &things[id / 2] : nullptr;
}

MessageWord DragVisit::handle(uint32_t message, MessageWord p1, MessageWord p2)
{
    constexpr MessageWord successful = 1;
    switch (message) {
    case WM_RENDERPREPARE:
    case WM_RENDER: {
        auto* const transfer = reinterpret_cast<DragTransfer*>(p1);
        const Thing* const thing = find(transfer->item->id);
        if (!thing)
            return false;
        if (message == WM_RENDERPREPARE) {
            transfer->targetInfo = SharedContents::roomFor(thing->text.size());
            return true;
        }
        // Between the two messages targetInfo changes its meaning: first the room needed, now the
        // address of the memory that the target got for it.
        auto* const contents = reinterpret_cast<SharedContents*>(transfer->targetInfo);
        contents->fill(thing->text);
        isNamed |= !thing->folder.empty();
        // Gives up the use that the target took for the source; the target's own stays.
        return DosFreeMem(contents) == NO_ERROR;
    }
    case WM_ENDCONVERSATION:
        taken += find(p1) && p2 == successful;
        return 0;
    default:
        return WinDefWindowProc(source, message, p1, p2);
    }
}
