// Records in and out of containers.
#include "platform/controls/container/containerparts.h"
#include "platform/graphics/errors.h"
#include <algorithm>
#include <mutex>

using namespace container;

namespace {

// Carries out the messages that put records into a container, take them out, free them or change
// them, and keeps a list of all container windows behind a mutex. Requests are checked as a whole
// before the first change where a failure halfway would leave a list partly done. Most changes end
// by marking the layout as outdated or calling changeLayout. A record can sit in several
// containers, so freeRecords goes through the registry and has each window remove it before the
// storage goes. Filter and sort run program code, after which the window may no longer exist.
struct Registry
{
    std::mutex mutex;
    std::vector<WindowHandle> windows;
};

Registry& registry()
{
    // Never destroyed, so that windows which leave while the process ends still find it.
    static Registry& only = *new Registry;
    return only;
}

bool insertRecords(WindowHandle window, RecordCore* first, const RecordInsertion* how)
{
    RecordTree& records = containerOf(window).records;
    if (!first || !how || !how->count)
        return fail(WINERR_INVALID_PARAMETER);
    Node* parent = how->parent ? records.find(how->parent) : &records.root();
    // order holds either one of two constants or a pointer to the record to insert behind.
    const bool isBehind = how->order != CONTAINER_FIRST && how->order != CONTAINER_END;
    Node* sibling = isBehind ? records.find(reinterpret_cast<const void*>(how->order)) : nullptr;
    if (!parent || (isBehind && !sibling))
        return fail(WINERR_INVALID_PARAMETER);
    const RecordCore* record = first;
    // The whole chain is checked first: it must have count links, and none of its records may be
    // in this container yet. So a refusal leaves the tree as it was.
    for (uint32_t checked = 0; checked < how->count; ++checked, record = record->next)
        if (!record || records.find(record))
            return fail(WINERR_INVALID_PARAMETER);

    // The sibling decides the parent and overrules how->parent. With CONTAINER_FIRST the sibling
    // stays null and the records go to the front.
    if (sibling)
        parent = sibling->parent;
    else if (how->order == CONTAINER_END)
        sibling = parent->last;
    RecordCore* next = first;
    for (uint32_t inserted = 0; inserted < how->count; ++inserted, next = next->next) {
        forgetOthers(*next, window);
        // Each new node is the sibling of the next, which keeps the order of the chain: A, B, C
        // behind X become X, A, B, C.
        sibling = &records.insert(*next, *parent, sibling);
    }
    // Set even without invalidate, so that hasRoom does not trust old measures for the new
    // records.
    containerOf(window).isLaidOut = false;
    if (how->invalidate)
        changeLayout(window);
    return true;
}

bool isWithin(const Node* node, const Node& outer)
{
    // A node counts as within itself, and a null node is within nothing.
    while (node && node != &outer)
        node = node->parent;
    return node;
}

// The nearest sibling that no filter hides, the next ones first.
Node* neighbourInSight(const Node& node)
{
    // unhiddenFrom searches forward only, so the way back needs its own loop.
    if (Node* const next = unhiddenFrom(node.next))
        return next;
    Node* previous = node.previous;
    while (previous && previous->is(RECORD_HIDDEN))
        previous = previous->previous;
    return previous;
}

// A neighbour gets it, without a word: programs may be in the middle of their own clean-up.
void passCursorOn(Container& container, const Node& leaving)
{
    // The cursor may also be on a descendant, which leaves together with this record.
    if (!isWithin(container.records.find(container.cursor), leaving))
        return;
    Node* const neighbour = neighbourInSight(leaving);
    // Without a visible sibling the parent inherits; for an outermost record there is none, and
    // the cursor becomes null.
    Node* const heir = neighbour ? neighbour : container.records.parentOf(leaving);
    container.cursor = recordOf(heir);
    if (heir)
        heir->attributes |= RECORD_CURSORED;
}

// The next row comes to the top.
void passTopOn(Container& container, const Node& leaving)
{
    if (!isWithin(container.records.find(container.topRow), leaving))
        return;
    // Starts beyond the record and not just after it, because its children go with it and cannot
    // be the top row.
    const Node* next = container.records.beyond(&leaving);
    while (next && !isShown(*next))
        next = container.records.after(next);
    container.topRow = recordOf(next);
}

// Another record may get the memory of one that has left.
void forgetLeft(Container& container)
{
    for (const RecordCore** record : {&container.anchor, &container.pastCursor,
                                      &container.chosenAtRelease, &container.dropTarget})
        if (!container.records.find(*record))
            *record = nullptr;
    if (!container.records.find(container.clicked))
        container.clicked = nullptr;
}

intptr_t removeRecords(WindowHandle window, RecordCore* const* list, uint32_t count, uint32_t flags)
{
    Container& container = containerOf(window);
    RecordTree& records = container.records;
    std::vector<const RecordCore*> leaving;
    // Without a list everything leaves. The outermost records suffice, as their children go with
    // them. The pointers are copied because the tree changes during the removal.
    if (list)
        leaving.assign(list, list + count);
    else
        for (const Node* node = records.root().first; node; node = node->next)
            leaving.push_back(node->record);
    // All are looked up before the first is removed, so one unknown record leaves the container
    // untouched.
    for (const RecordCore* record : leaving)
        if (!records.find(record))
            return fail(WINERR_NOT_FOUND, -1);
    // Otherwise the cursor would be handed from neighbour to neighbour until the last had gone.
    if (!list)
        container.cursor = nullptr;
    // Looked up again each time: a record may have left with its parent or stand in the list
    // twice, and is then passed over.
    for (const RecordCore* record : leaving)
        if (Node* const node = records.find(record)) { // else it left with its parent
            // Cursor and top row move on while the node still has its links to siblings and
            // parent, thus before remove.
            passCursorOn(container, *node);
            passTopOn(container, *node);
            records.remove(*node, flags & CHANGE_FREE);
        }
    forgetLeft(container);
    if (!records.root().first)
        container.goToStart();
    container.isLaidOut = false;
    if (flags & CHANGE_REDRAW)
        changeLayout(window);
    // An edit is closed only when its own record has gone, be it directly or with a parent.
    if (container.edit.record && !records.find(container.edit.record))
        closeEdit(window);
    return 0;
}

intptr_t freeRecords(RecordCore* const* list, uint32_t count)
{
    for (uint32_t index = 0; index < count; ++index) {
        RecordCore* record = list[index];
        // A count of 1 in the low half and no flags in the high half: the containers let go of the
        // record but do not free it, so the storage is freed once, below. A container without this
        // record just answers with a failure.
        if (isHeld(record))
            for (const WindowHandle window : allContainers())
                WinSendMsg(window, CM_REMOVERECORD, reinterpret_cast<MessageWord>(&record), 1);
        freeStorage(record);
    }
    return 0;
}

bool queryRecordInfo(WindowHandle window, RecordCore* const* list, uint32_t count)
{
    for (uint32_t index = 0; index < count; ++index) {
        // Stops at the first unknown record; those before it have been told by then.
        const Node* const node = containerOf(window).records.find(list[index]);
        if (!node)
            return fail(WINERR_NOT_FOUND);
        tell(*list[index], window, node->attributes, node->position);
    }
    return true;
}

// Answers whether anything moves. An icon that does so lies on the others, as after a click.
bool takeOver(RecordTree& records, Node& node)
{
    // Only these attributes come from the program's record; all others in the node stay as they
    // are, such as the cursor and the selection.
    constexpr uint32_t taken = RECORD_INUSE | RECORD_HIDDEN | RECORD_DROPONABLE | RECORD_READONLY;
    const RecordCore& record = *node.record;
    const bool isElsewhere =
        node.position.x != record.position.x || node.position.y != record.position.y;
    if (isElsewhere)
        records.raise(node);
    // Compared before the node is overwritten, or the two would never differ. The exclusive or
    // leaves the hidden bit set only if exactly one side has it.
    const bool moves = isElsewhere || (node.attributes ^ record.attributes) & RECORD_HIDDEN;
    node.attributes = (node.attributes & ~taken) | (record.attributes & taken);
    if (!node.is(RECORD_HIDDEN))
        node.attributes &= ~RECORD_FILTERED;
    node.position = record.position;
    return moves;
}

bool invalidateRecords(WindowHandle window, RecordCore* const* list, uint32_t count, uint32_t flags)
{
    Container& container = containerOf(window);
    if (!list) {
        container.isSource = false;
        readAnew(window);
        return true;
    }
    // Checked in full beforehand, so that no record is taken over when another is unknown.
    for (uint32_t index = 0; index < count; ++index)
        if (!container.records.find(list[index]))
            return fail(WINERR_NOT_FOUND);
    for (uint32_t index = 0; index < count; ++index) {
        Node& node = *container.records.find(list[index]);
        // The order matters: hasRoom also drops the old measures, so it must run before the flags
        // are compared with CHANGE_CONTENT. Only CHANGE_IN_PLACE skips it and keeps them.
        const bool staysInPlace =
            flags == CHANGE_IN_PLACE || (hasRoom(window, node) && flags == CHANGE_CONTENT);
        // takeOver stands first because it has to run for every record; behind staysInPlace it
        // could be skipped.
        if (takeOver(container.records, node) || !staysInPlace)
            changeLayout(window);
        else
            redrawItem(window, node);
    }
    return true;
}

bool filterRecords(WindowHandle window, RecordFilter isWanted, void* storage)
{
    if (!isWanted)
        return fail(WINERR_INVALID_PARAMETER);
    const RecordTree& all = containerOf(window).records;
    // The records are gathered before the first call, since isWanted may change the tree that the
    // walk depends on.
    std::vector<RecordCore*> records;
    for (const Node* node = all.after(nullptr); node; node = all.after(node))
        records.push_back(node->record);
    for (RecordCore* record : records) {
        // An earlier call may have removed this record.
        if (!containerOf(window).records.find(record))
            continue;
        const bool isHidden = !isWanted(record, storage); // maybe the end of the program's object
        // If the window is gone, there is no container left to touch. The filter did its work, so
        // this is no failure.
        if (!WinIsWindow(0, window))
            return true;
        // Looked up after the call, as a node found before it might have been removed meanwhile.
        Node* const node = containerOf(window).records.find(record);
        if (node && node->is(RECORD_HIDDEN) != isHidden)
            node->attributes =
                isHidden ? node->attributes | RECORD_FILTERED : node->attributes & ~RECORD_FILTERED;
    }
    containerOf(window).hasNewOrder = true;
    changeLayout(window);
    return true;
}

bool sortRecords(WindowHandle window, RecordComparison compare, void* storage)
{
    if (!compare)
        return fail(WINERR_INVALID_PARAMETER);
    containerOf(window).records.sort(compare, storage);
    // The comparison is program code as well and may have ended the window.
    if (!WinIsWindow(0, window))
        return true;
    containerOf(window).hasNewOrder = true;
    changeLayout(window);
    return true;
}

bool setEmphasisOf(WindowHandle window, const RecordCore* record, MessageWord p2)
{
    Container& container = containerOf(window);
    // Without a record the source emphasis belongs to the container as a whole. The high half of
    // p2 names the attributes, the low half says on or off.
    if (!record && highHalf(p2) == RECORD_SOURCE) {
        container.isSource = lowHalf(p2);
        redraw(window);
        return true;
    }
    Node* const node = container.records.find(record);
    return node ? setEmphasis(window, *node, highHalf(p2), lowHalf(p2)) : fail(WINERR_NOT_FOUND);
}

bool expandOrCollapse(WindowHandle window, const RecordCore* record, bool isExpanded)
{
    Node* const node = containerOf(window).records.find(record);
    // A null record is allowed and reaches setExpanded as a null node; only a record that is given
    // but unknown fails.
    return record && !node ? fail(WINERR_NOT_FOUND) : setExpanded(window, node, isExpanded);
}

template <class Function>
Function functionIn(MessageWord word)
{
    return reinterpret_cast<Function>(word);
}

}

std::vector<WindowHandle> container::allContainers()
{
    const std::lock_guard lock(registry().mutex);
    // Gives a copy, so the lock is not held while freeRecords sends messages; a window that joined
    // or left meanwhile would wait on it.
    return registry().windows;
}

void container::joinRegistry(WindowHandle window)
{
    const std::lock_guard lock(registry().mutex);
    registry().windows.push_back(window);
}

void container::leaveRegistry(WindowHandle window)
{
    const std::lock_guard lock(registry().mutex);
    std::erase(registry().windows, window);
}

std::optional<MessageWord> container::useRecordMessage(WindowHandle window, uint32_t message,
                                                       MessageWord p1, MessageWord p2)
{
    // The same word is a record, a list of records or a function, depending on the message. Only
    // the reading that fits the message may be used.
    auto* const record = reinterpret_cast<RecordCore*>(p1);
    auto* const records = reinterpret_cast<RecordCore**>(p1);
    auto* const storage = reinterpret_cast<void*>(p2);
    switch (message) {
    case CM_ALLOCRECORD:
        return reinterpret_cast<MessageWord>(allocateRecords(p1, p2));
    case CM_FREERECORD:
        // A missing list is an error here, while for removing and invalidating it means all
        // records.
        return signedWord(records ? freeRecords(records, lowHalf(p2)) : -1);
    case CM_INSERTRECORD:
        return insertRecords(window, record, static_cast<const RecordInsertion*>(storage));
    case CM_REMOVERECORD:
        return signedWord(removeRecords(window, records, lowHalf(p2), highHalf(p2)));
    case CM_QUERYRECORDINFO:
        return records && queryRecordInfo(window, records, lowHalf(p2));
    case CM_INVALIDATERECORD:
        return invalidateRecords(window, records, lowHalf(p2), highHalf(p2));
    case CM_ERASERECORD: // the next paint shows it where it then is
        return containerOf(window).records.find(record) || fail(WINERR_NOT_FOUND);
    case CM_FILTER:
        return filterRecords(window, functionIn<RecordFilter>(p1), storage);
    case CM_SORTRECORD:
        return sortRecords(window, functionIn<RecordComparison>(p1), storage);
    case CM_EXPANDTREE:
    case CM_COLLAPSETREE:
        return expandOrCollapse(window, record, message == CM_EXPANDTREE);
    case CM_SETRECORDEMPHASIS:
        return setEmphasisOf(window, record, p2);
    }
    // No value tells the caller that the message is not one of these.
    return {};
}
