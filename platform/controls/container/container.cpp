#include "platform/controls/container.h"
#include "platform/controls/container/containerparts.h"
#include "platform/graphics/errors.h"
#include "platform/graphics/pels/area.h"
#include <algorithm>
#include <string.h>

using namespace container;

constexpr uint32_t CLASS_CONTAINERSTRIP = 0xFFFFFFF3;

Container::~Container()
{
    leaveRegistry(window);
    for (FieldInfo* field : fields)
        letGo(field);
}

MessageWord container::notify(WindowHandle window, uint32_t code, MessageWord p2)
{
    return containerOf(window).isEnding ? 0 : notifyOwner(window, code, p2);
}

namespace {

// ---- What holds for the whole container

bool queryInfo(WindowHandle window, ContainerInfo* info, size_t size)
{
    const Container& container = containerOf(window);
    if (!info)
        return fail(WINERR_INVALID_PARAMETER);
    ContainerInfo filled = container.info;
    filled.firstField = container.fields.empty() ? nullptr : container.fields.front();
    filled.fieldCount = static_cast<uint32_t>(container.fields.size());
    filled.recordCount = static_cast<uint32_t>(container.records.count());
    if (container.isLaidOut) // programs ask often, also between changes
        filled.origin = {container.lefts[0], container.top};
    memcpy(info, &filled, std::min(size, sizeof filled));
    return true;
}

bool setInfo(WindowHandle window, const ContainerInfo* from, MessageWord parts)
{
    if (!from)
        return fail(WINERR_INVALID_PARAMETER);
    // A title that counts the records leaves whoever edits one of them alone.
    if (parts != INFO_TITLE || containerOf(window).edit.part == CID_TITLE)
        closeEdit(window);
    if (!WinIsWindow(0, window))
        return false;
    Container& container = containerOf(window);
    const uint32_t before = container.info.attributes;
    const PelPoint inCell = iconInCell(container);
    const auto take = [&](uint32_t part, auto ContainerInfo::*member) {
        if (parts & part)
            container.info.*member = from->*member;
    };
    take(INFO_TITLE, &ContainerInfo::title);
    take(INFO_DELTA, &ContainerInfo::delta);
    take(INFO_ATTRIBUTES, &ContainerInfo::attributes);
    take(INFO_LINESPACING, &ContainerInfo::lineSpacing);
    take(INFO_LASTLEFT, &ContainerInfo::lastLeft);
    take(INFO_ICONSIZE, &ContainerInfo::iconSize);
    take(INFO_SPLIT, &ContainerInfo::split);
    take(INFO_TREEICONS, &ContainerInfo::expandIcon);
    take(INFO_TREEICONS, &ContainerInfo::collapseIcon);
    take(INFO_TREEINDENT, &ContainerInfo::treeIndent);
    take(INFO_TREELINE, &ContainerInfo::treeLine);
    take(INFO_TREEICONSIZE, &ContainerInfo::treeIconSize);
    keepInCells(container, inCell);

    constexpr uint32_t view =
        VIEW_TEXT | VIEW_NAME | VIEW_ICON | VIEW_DETAILS | VIEW_FLOWED | VIEW_TREE;
    readAnew(window); // icons, too
    if ((before ^ container.info.attributes) & view) {
        container.top = INT32_MAX;
        container.topRow = nullptr;
        container.lefts[0] = container.lefts[1] = INT32_MIN;
        if (const Node* const cursor = container.records.find(container.cursor))
            showItem(window, *cursor);
    }
    placeStrips(window);
    return true;
}

bool arrangeIcons(WindowHandle window)
{
    for (Node* node = containerOf(window).records.root().first; node; node = node->next)
        node->position = {NOT_PLACED, NOT_PLACED};
    changeLayout(window);
    return true;
}

bool queryViewport(WindowHandle window, PelRect* rectangle, uint32_t which, bool isRight)
{
    if (!rectangle)
        return fail(WINERR_INVALID_PARAMETER);
    *rectangle = layoutOf(window).areas[isRight];
    if (isRight && !containerOf(window).isSplit())
        *rectangle = {};
    if (which == VIEWPORT_WORKSPACE)
        *rectangle = inWorkspace(window, *rectangle, isRight);
    return true;
}

// The window's own handlers see every scrolling first.
void hearBar(WindowHandle window, WindowHandle bar, uint32_t code, int32_t position)
{
    const bool isVertical = bar == containerOf(window).vertical;
    WinSendMsg(window, isVertical ? WM_VSCROLL : WM_HSCROLL, WinQueryWindowUShort(bar, QWS_ID),
               halves(static_cast<uint32_t>(position), code));
}

// ---- Other events

// From the pointer to the record's picture. That of a row comes close when the user holds the row
// far from it: it would be dropped out of sight.
PelPoint gripOf(WindowHandle window, const Node& node, PelPoint point)
{
    const ItemPlaces places = placesOf(window, WindowSpace(window), node);
    const bool hasIcon = places.icon.left < places.icon.right;
    const PelRect picture = inWindow(window, hasIcon ? places.icon : places.whole);
    const PelPoint grip{picture.left - point.x, picture.bottom - point.y};
    if (containerOf(window).hasFreeIcons())
        return grip;
    return {std::max(grip.x, -heightOf(picture)), grip.y};
}

// Drags and menus are about what the user has typed, too. Answers the record that he saw there,
// wherever a program that sorts has put it, or nothing when the container went with the edit.
std::optional<RecordCore*> acceptEdit(WindowHandle window, const Node* seen)
{
    const RecordCore* const record = recordOf(seen);
    closeEdit(window);
    if (!WinIsWindow(0, window))
        return {};
    return recordOf(containerOf(window).records.find(record));
}

// Non-zero when the owner dealt with it. The press is then no click, nor the start of a band.
MessageWord beginDrag(WindowHandle window, PelPoint point, MessageWord keys)
{
    endExpectedEdit(window, false);
    if (containerOf(window).gesture != Gesture::none) // the same button draws a band
        return true;
    containerOf(window).chosenAtRelease = nullptr;
    const Node* const node = itemAt(window, point);
    const PelPoint offset = node ? gripOf(window, *node, point) : PelPoint{};
    const auto record = acceptEdit(window, node);
    if (!record)
        return true;
    const MessageWord answer =
        notify(window, CNN_INITDRAG, RecordDragged{window, *record, point, offset});
    if (!WinIsWindow(0, window))
        return answer;
    if (answer)
        release(window);
    else if (*record)
        selectInsteadOfDrag(window, point, keys);
    return answer;
}

MessageWord askForMenu(WindowHandle window, MessageWord p1, MessageWord p2)
{
    const bool isByKey = highHalf(p2);
    const Node* const node = isByKey ? shownCursor(window) : itemAt(window, pointOf(p1));
    const auto record = acceptEdit(window, node);
    if (!record)
        return 1;
    containerOf(window).isAskedForMenu = true;
    if (!comeForMenu(window, p2))
        return 1;
    containerOf(window).isAskedForMenu = false;
    return notify(window, CNN_MENU, answer(containerOf(window).records.find(*record)));
}

bool queryMenuPlace(WindowHandle window, PelRect& place)
{
    const Node* const node = shownCursor(window);
    if (!node)
        return false;
    const Sight before(window);
    showItem(window, *node); // the user may have scrolled away from it
    const ItemPlaces places = placesOf(window, WindowSpace(window), *node);
    const bool isRow = !isEmpty(places.text) && !containerOf(window).hasFreeIcons();
    // A row is as wide as the widest one, far beyond a short name.
    place = intersect(inWindow(window, isRow ? places.text : places.whole), placeOf(window));
    before.reportChange();
    return !isEmpty(place);
}

// The messages of the class that concern neither single records nor columns.
std::optional<MessageWord> useInfoMessage(WindowHandle window, uint32_t message, MessageWord p1,
                                          MessageWord p2)
{
    switch (message) {
    case CM_ARRANGE:
        return arrangeIcons(window);
    case CM_QUERYCNRINFO:
        return queryInfo(window, reinterpret_cast<ContainerInfo*>(p1), p2);
    case CM_SETCNRINFO:
        return setInfo(window, reinterpret_cast<const ContainerInfo*>(p1), p2);
    case CM_QUERYVIEWPORTRECT:
        return queryViewport(window, reinterpret_cast<PelRect*>(p1), lowHalf(p2), highHalf(p2));
    case CM_PAINTBACKGROUND:
        return WinSendMsg(WinQueryWindow(window, QW_OWNER), message, p1, p2);
    }
    return {};
}

WindowHandle makeStrip(WindowHandle window, uint32_t id)
{
    return WinCreateWindow(window, className(ClassNumber{CLASS_CONTAINERSTRIP}), "",
                           WS_CLIPSIBLINGS, 0, 0, 0, 0, window, WINDOW_TOP, id, nullptr, nullptr);
}

// Windows that only serve to allocate records have no parts.
void create(WindowHandle window)
{
    Container& container = containerOf(window);
    container.window = window;
    joinRegistry(window);
    if (WinQueryWindow(window, QW_PARENT) == WINDOW_OBJECT)
        return;
    container.title = makeStrip(window, CID_TITLE);
    container.headings[0] = makeStrip(window, CID_LEFTHEADINGS);
    container.headings[1] = makeStrip(window, CID_RIGHTHEADINGS);
    container.vertical = makeScrollBar(window, true, hearBar);
    for (WindowHandle& bar : container.horizontal)
        bar = makeScrollBar(window, false, hearBar);
    WinSetWindowUShort(container.horizontal[1], QWS_ID, RIGHT_BAR);
}

// The click brings the cursor there itself.
bool isClickOnItem(WindowHandle window)
{
    constexpr uint16_t isDown = 0x8000;
    PelPoint pointer{};
    WinQueryMsgPos(0, &pointer);
    WinMapWindowPoints(WINDOW_DESKTOP, window, &pointer, 1);
    return WinGetKeyState(WINDOW_DESKTOP, VK_BUTTON1) & isDown && itemAt(window, pointer);
}

const RecordCore* hiddenCursor(Container& container)
{
    const Node* const cursor = container.records.find(container.cursor);
    return cursor && cursor->is(RECORD_HIDDEN) ? cursor->record : nullptr;
}

// The first time, the first record gets the cursor, unless a menu for another one is to come up.
void changeFocus(WindowHandle window, WindowHandle other, bool isGaining)
{
    containerOf(window).typed.end();
    const bool isEntering = isGaining && !WinIsChild(other, window);
    if (PelPoint pointer; isEntering && WinQueryPointerPos(WINDOW_DESKTOP, &pointer))
        containerOf(window).enteredAt = pointer;
    if (isEntering && frameOf(other) == frameOf(window))
        containerOf(window).pastCursor = hiddenCursor(containerOf(window));
    redraw(window);
    notify(window, isGaining ? CNN_SETFOCUS : CNN_KILLFOCUS);
    if (!isGaining || !WinIsWindow(0, window) || containerOf(window).cursor ||
        containerOf(window).isAskedForMenu || isClickOnItem(window))
        return;
    const auto& items = layoutOf(window).items;
    if (!items.empty())
        setEmphasis(window, *items.front(), RECORD_CURSORED, true);
    if (WinIsWindow(0, window))
        containerOf(window).anchor = nullptr; // nobody chose it
}

}

static MessageWord containerProcedure(WindowHandle window, uint32_t message, MessageWord p1,
                                      MessageWord p2)
{
    for (const auto use : {useRecordMessage, useRecordQuery, useColumnMessage, useInfoMessage,
                           useScrollMessage, useEditMessage, useDragMessage})
        if (const auto answer = use(window, message, p1, p2))
            return *answer;
    switch (message) {
    case WM_CREATE:
        create(window);
        return 0;
    case WM_DESTROY:
        containerOf(window).isEnding = true;
        return 0;
    case WM_PAINT:
        paint(window);
        return 0;
    case WM_SIZE:
    case WM_SYSCOLORCHANGE:
        placeStrips(window);
        changeLayout(window);
        break;
    case WM_PRESPARAMCHANGED: // maybe the font
        placeStrips(window);
        measureAnew(window);
        break;
    case WM_SETFOCUS:
        changeFocus(window, p1, lowHalf(p2));
        return 0;

    case WM_BUTTON1DOWN:
    case WM_BUTTON1DBLCLK:
        press(window, pointOf(p1), highHalf(p2), message == WM_BUTTON1DBLCLK);
        return 1;
    case WM_BUTTON1UP:
        release(window);
        return 1;
    case WM_MOUSEMOVE:
        if (drag(window, pointOf(p1)))
            return 1;
        break;
    case WM_CHAR:
        if (useKey(window, p1, p2))
            return keyUsed(window);
        break;
    case WM_VSCROLL:
    case WM_HSCROLL:
        scrollByUser(window, message == WM_VSCROLL, p1 == RIGHT_BAR, p2);
        return 0;
    case WM_TIMER:
        if (p1 == EDIT_TIMER)
            endExpectedEdit(window, true);
        else if (p1 == DRAG_TIMER)
            drag(window, pointerIn(window));
        return 0;
    case WM_BEGINDRAG:
        return beginDrag(window, pointOf(p1), highHalf(p2));
    case WM_CONTEXTMENU:
        if (askForMenu(window, p1, p2))
            return 1;
        break;
    case WM_QUERYMENUPLACE:
        return p1 && queryMenuPlace(window, *reinterpret_cast<PelRect*>(p1));
    case WM_HELP:
        if (notify(window, CNN_HELP, answer(shownCursor(window))))
            return 1;
        break;
    }
    return controlProcedure(window, message, p1, p2);
}

static constinit WindowClass containerClass{.number = CLASS_CONTAINER,
                                            .procedure = containerProcedure,
                                            .addedStyle = WS_CLIPCHILDREN,
                                            .makeData = makeData<Container>};
ADD_WINDOW_CLASS(containerClass)

// The title and the headings. Whatever the mouse does there is the container's.
static MessageWord stripProcedure(WindowHandle window, uint32_t message, MessageWord p1,
                                  MessageWord p2)
{
    switch (message) {
    case WM_PAINT:
        paintStrip(window);
        return 0;
    case WM_HITTEST:
        return signedWord(HIT_TRANSPARENT);
    }
    return WinDefWindowProc(window, message, p1, p2);
}

static constinit WindowClass stripClass{.number = CLASS_CONTAINERSTRIP,
                                        .procedure = stripProcedure};
ADD_WINDOW_CLASS(stripClass)
