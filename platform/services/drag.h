// Drag and drop. The source describes what it offers in a drag information and starts the drag; the
// window under the pointer hears of it, and takes the data when the user lets go there.
//
// The records lie in memory that all of the user's programs see at one address, so a drag may end in
// another program. Texts stay where they were made; their handles lead there.
#pragma once
#include "platform/window/window.h"
#include <string_view>

enum DragOperation : uint16_t {
    DRAG_COPY = 0x10,
    DRAG_LINK = 0x18,
    DRAG_MOVE = 0x20,
    DRAG_DEFAULT = 0xBFFE, // the user holds no key that says which
    DRAG_UNKNOWN = 0xBFFF,
};

enum DropAnswer : uint16_t {
    DROP_NOT_HERE,
    DROP_ALLOWED,
    DROP_NOT_SO, // not with this operation
    DROP_NEVER,  // nowhere in the window
};

enum DiscardAnswer : uint16_t { DISCARD_DONE = 1, DISCARD_BY_TARGET, DISCARD_ABORT };

enum RenderResult : uint16_t { RENDER_RETRY = 0x8, RENDER_OK = 0x10, RENDER_FAILED = 0x20 };

// Stands for a text. 0 is the empty one.
using TextHandle = MessageWord;

struct DragInfo
{
    WindowHandle source;
    uint16_t operation;
    PelPoint position; // of the pointer, on the desktop
    uint64_t number;   // no other drag has it, although it may lie at the same address
};

struct DragItem
{
    WindowHandle source;
    MessageWord id; // the source's own; 0: the target has ended the conversation about it
    TextHandle types;
    TextHandle renderings; // pairs of mechanism and format
    TextHandle containerName, sourceName, targetName;
    int16_t imageX, imageY; // from the pointer
    uint16_t attributes;
    uint16_t operations; // that are possible
};

enum DragImageFlag : uint32_t {
    DRAGIMAGE_ICON = 0x1,
    DRAGIMAGE_BITMAP = 0x2,
    DRAGIMAGE_POLYGON = 0x4,
    DRAGIMAGE_STRETCH = 0x8,
    DRAGIMAGE_TRANSPARENT = 0x10,
    DRAGIMAGE_CLOSED = 0x20, // of a polygon
};

struct DragImage
{
    uint16_t length;
    uint16_t pointCount;
    MessageWord image; // pointer, else bitmap, else the address of the polygon's points
    PelSize size;      // with DRAGIMAGE_STRETCH
    uint32_t flags;
    int16_t x, y; // of its lower left corner, from the pointer
};

// One item on its way from the source to the target.
struct DragTransfer
{
    uint32_t length;
    WindowHandle client;
    DragItem* item;
    TextHandle rendering; // the pair that the target has chosen
    TextHandle renderToName;
    MessageWord targetInfo;
    uint16_t operation;
    uint16_t reply;
};

LAYER_CALLS_BEGIN

// Items of zeros, and one use. Null for no items.
DragInfo* DrgAllocDraginfo(uint32_t count);
bool DrgSetDragitem(DragInfo* info, const DragItem* item, uint32_t length, uint32_t index);
DragItem* DrgQueryDragitemPtr(DragInfo* info, uint32_t index); // null past the last
// Adds a use. The information goes with the last one, but not before its drag is over, and takes
// its texts and transfers along.
bool DrgAccessDraginfo(DragInfo* info);
bool DrgFreeDraginfo(DragInfo* info);
bool DrgDeleteDraginfoStrHandles(DragInfo* info);

// Returns when the user has let go: the window that takes the drop, the desktop for a program of
// another toolkit, 0 when there is none. Nobody waits for the target, which may ask the user
// something first. The information stays until then.
WindowHandle DrgDrag(WindowHandle source, DragInfo* info, const DragImage* images, uint32_t count,
                     int32_t endKey, void* reserved);

TextHandle DrgAddStrHandle(const char* text);
// Cuts the text to the buffer.
uint32_t DrgQueryStrName(TextHandle handle, uint32_t size, char* buffer);
bool DrgDeleteStrHandle(TextHandle handle); // also true for one that went with its information

DragTransfer* DrgAllocDragtransfer(uint32_t count);
bool DrgFreeDragtransfer(DragTransfer* transfer);
MessageWord DrgSendTransferMsg(WindowHandle window, uint32_t message, DragTransfer* transfer,
                               MessageWord p2);
bool DrgPostTransferMsg(WindowHandle window, uint32_t message, DragTransfer* transfer,
                        uint32_t flags, uint32_t reserved, bool retry);

// Where a target may draw its emphasis while something is dragged over it.
SpaceHandle DrgGetPS(WindowHandle window);
bool DrgReleasePS(SpaceHandle space);

LAYER_CALLS_END

// Sources take the ids of items for addresses of their own. So what is said about an item reaches a
// window only while the item belongs to a drag information that this process has made.
bool isAboutLivingItem(uint32_t message, MessageWord p1);

// Before a window hears what another program sends. False: the program has ended and taken along
// what the message is about.
struct SentMessage;
bool watchDrag(SentMessage& message);

// From DrgDrag until the user lets go. What a control does while a button is held waits meanwhile.
bool isUserDragging();
// Button 1 selects. Where the user drags with it, too, it takes hold of what is selected, which
// stays so unless he lets go without a drag. A press that selects text begins none.
bool isPressToDrag();
void selectByPress();

// Targets read this much of a text.
constexpr size_t LONGEST_DRAG_TEXT = 255;
// Where the name of an item begins that is a file. Of one far down it takes the lower folders
// along, so that both parts of the path can be read whole.
inline size_t startOfFileName(std::string_view path)
{
    const size_t start = path.rfind('/') + 1;
    return start <= LONGEST_DRAG_TEXT ? start : path.rfind('/', LONGEST_DRAG_TEXT - 1) + 1;
}

// For the drag itself and its drop.
class DragUnderWay
{
public:
    explicit DragUnderWay(const DragInfo* info);
    ~DragUnderWay();
    DragUnderWay(const DragUnderWay&) = delete;
    bool isKnown = false;

private:
    const DragInfo* const info;
};
