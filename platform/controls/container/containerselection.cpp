// The cursor and the selection of a container, and what keys do.
#include "platform/controls/container/containerparts.h"
#include "platform/controls/text/editing.h"
#include "platform/graphics/letters.h"
#include <algorithm>
#include <utility>

namespace container {

namespace {

// Several records change before the owner hears of the first, and what was lost comes first.
class EmphasisChanges
{
public:
    explicit EmphasisChanges(WindowHandle window) : window(window) {}

    void set(Node& node, uint32_t attributes, bool on)
    {
        // Only flags that really differ go on: asking to select and cursor an item already
        // selected leaves just the cursor flag. So repeated calls cause neither redrawing nor
        // notifications.
        const uint32_t changed = (on ? ~node.attributes : node.attributes) & attributes;
        if (!changed)
            return;
        // The selected flag is left to the records' own select, which must see the change to keep
        // its count and order of work right.
        node.attributes ^= changed & ~RECORD_SELECTED;
        if (changed & RECORD_SELECTED)
            containerOf(window).records.select(node, on);
        if (changed & RECORD_CURSORED)
            containerOf(window).cursor = on ? node.record : nullptr;
        redrawItem(window, node);
        if (changed & RECORD_SELECTED)
            redrawCursor();
        auto& changes = on ? gained : lost;
        // Only the first entry is compared. That suffices because callers move the cursor before
        // they change the selection, so a record that gets both is told of once, with both flags.
        if (!changes.empty() && changes.front().record == node.record) // the cursor's, too
            changes.front().changed |= changed;
        else
            changes.push_back({window, node.record, changed});
    }

    void report() const
    {
        // Each notification may remove records or destroy the window, so both are looked up again
        // before the next one.
        for (const auto* changes : {&lost, &gained})
            for (const EmphasisChanged& change : *changes)
                if (WinIsWindow(0, window) && containerOf(window).records.find(change.record))
                    notify(window, CNN_EMPHASIS, change);
    }

private:
    // It shows on a selected item only while others are selected, too.
    void redrawCursor() const
    {
        Container& container = containerOf(window);
        // One change at a time takes the count between 1 and 2, where the cursor's look changes,
        // and leaves it at 1 or 2. Above that nothing changes for it.
        if (container.records.selectedCount() > 2)
            return;
        if (const Node* const cursor = container.records.find(container.cursor))
            redrawItem(window, *cursor);
    }

    const WindowHandle window;
    std::vector<EmphasisChanged> lost, gained;
};

void moveCursor(WindowHandle window, EmphasisChanges& changes, Node& to)
{
    Container& container = containerOf(window);
    Node* const before = container.records.find(container.cursor);
    if (before == &to)
        return;
    // The old cursor must go first: clearing the flag also sets the container's cursor to null,
    // which would wipe out the new one in the other order.
    if (before)
        changes.set(*before, RECORD_CURSORED, false);
    changes.set(to, RECORD_CURSORED, true);
}

// Goes through the records in their order, those out of sight included, and clears the selection
// where the test fails. The count is taken at the start, since clearing lowers the container's
// own; it lets the walk stop at the last selected record instead of the last of all.
template <class Test>
void deselectUnless(WindowHandle window, EmphasisChanges& changes, Test&& isKept)
{
    RecordTree& records = containerOf(window).records;
    size_t left = records.selectedCount();
    for (Node* node = records.firstSelected(); node && left; node = records.after(node))
        if (node->is(RECORD_SELECTED)) {
            --left;
            if (!isKept(*node))
                changes.set(*node, RECORD_SELECTED, false);
        }
}

void selectOnly(WindowHandle window, EmphasisChanges& changes, Node& only)
{
    // An item that is already the only one selected stays untouched, so nothing is reported for
    // it.
    deselectUnless(window, changes, [&](const Node& node) { return &node == &only; });
    changes.set(only, RECORD_SELECTED, true);
}

void selectRange(WindowHandle window, EmphasisChanges& changes, const Node& to)
{
    const std::vector<Node*>& items = layoutOf(window).items;
    const Node* const anchor = containerOf(window).records.find(containerOf(window).anchor);
    // Without an anchor in sight the range shrinks to the one item. The target itself must be
    // shown, as its index leads into the laid out items.
    const int32_t from = anchor && isShown(*anchor) ? anchor->index : to.index;
    const int32_t first = std::min(from, to.index), last = std::max(from, to.index);
    // With the anchor at 2 and the target at 5, items 2 to 5 end up selected; an earlier range up
    // to 8 loses 6 to 8.
    deselectUnless(window, changes,
                   [&](const Node& node) { return node.index >= first && node.index <= last; });
    for (int32_t index = first; index <= last; ++index)
        changes.set(*items[static_cast<size_t>(index)], RECORD_SELECTED, true);
}

// ---- Keys

// The nearest icon in a direction; those beside the way there count as farther.
Node* neighbour(WindowHandle window, const Node& from, PelSize direction)
{
    Node* best = nullptr;
    int64_t least = INT64_MAX;
    for (Node* node : layoutOf(window).items) {
        const int64_t x = int64_t{node->position.x} - from.position.x;
        const int64_t y = int64_t{node->position.y} - from.position.y;
        // Distance in the wanted direction, and below it the distance across. For the right key
        // these are x and the absolute y; the starting icon has 0 along and drops out.
        const int64_t along = x * direction.cx + y * direction.cy;
        const int64_t beside = std::abs(x * direction.cy) + std::abs(y * direction.cx);
        // Icons more than twice as far aside as ahead are left out. Among the others, one 100
        // ahead and 20 aside costs 160 and loses to one 150 straight ahead. On a tie the earlier
        // item stays.
        if (along > 0 && beside <= 2 * along && along + 3 * beside < least) {
            least = along + 3 * beside;
            best = node;
        }
    }
    return best;
}

int32_t pageOf(WindowHandle window)
{
    const Layout& layout = layoutOf(window);
    const int32_t rows = heightOf(layout.areas[0]) / layout.cell.cy;
    const int32_t columns =
        containerOf(window).hasFreeIcons() ? widthOf(layout.areas[0]) / layout.cell.cx : 1;
    // One row less than fits, so that a row seen before remains as a guide, but at least one. With
    // 10 rows it is 9 items; with free icons in 4 columns it is 36.
    return std::max(rows - 1, 1) * std::max(columns, 1);
}

// How far a key leads in the order of items; 0 when it leads nowhere.
int32_t distanceOf(WindowHandle window, uint16_t key)
{
    const Layout& layout = layoutOf(window);
    const bool isFlowed = containerOf(window).isFlowed();
    const auto count = static_cast<int32_t>(layout.items.size());
    switch (key) {
    case VK_UP:
        return -1;
    case VK_DOWN:
        return 1;
    case VK_LEFT:
        // In flowed columns the item beside is a whole column of rows away in the order.
        return isFlowed ? -layout.rows : 0;
    case VK_RIGHT:
        return isFlowed ? layout.rows : 0;
    case VK_PAGEUP:
        return -pageOf(window);
    case VK_PAGEDOWN:
        return pageOf(window);
    case VK_HOME:
        // Goes past the start on purpose; the callers limit the target to the items there are.
        return -count;
    case VK_END:
        return count;
    }
    return 0;
}

Node* targetOf(WindowHandle window, const Node& cursor, uint16_t key)
{
    if (containerOf(window).hasFreeIcons()) {
        // Heights grow upwards, so up is the positive direction. Page, home and end have no
        // direction and go on by the order of items.
        const PelSize direction = key == VK_LEFT    ? PelSize{-1, 0}
                                  : key == VK_RIGHT ? PelSize{1, 0}
                                  : key == VK_UP    ? PelSize{0, 1}
                                  : key == VK_DOWN  ? PelSize{0, -1}
                                                    : PelSize{0, 0};
        if (direction.cx || direction.cy)
            return neighbour(window, cursor, direction);
    }
    const std::vector<Node*>& items = layoutOf(window).items;
    const int32_t distance = distanceOf(window, key);
    const int32_t last = static_cast<int32_t>(items.size()) - 1;
    // Sideways there is no limiting to the last item: with 25 items in columns of 10, right from
    // item 18 would lead to 28, so the cursor stays. Down from the last item is limited instead.
    if (containerOf(window).isFlowed() && (key == VK_LEFT || key == VK_RIGHT) &&
        (cursor.index + distance < 0 || cursor.index + distance > last))
        return nullptr;
    return distance ? items[static_cast<size_t>(std::clamp(cursor.index + distance, 0, last))]
                    : nullptr;
}

// Right opens a branch, then goes into it; left closes it, then leads out of it.
void useTreeKey(WindowHandle window, Node& cursor, bool isRight)
{
    // True only when the key would change something: right on a closed branch, left on an open
    // one. Otherwise the key moves the cursor.
    if (hasExpander(cursor) && cursor.is(RECORD_EXPANDED) != isRight) {
        setExpanded(window, &cursor, isRight);
        return;
    }
    Node* const target =
        isRight ? unhiddenFrom(cursor.first) : containerOf(window).records.parentOf(cursor);
    // The keys are passed on as 0, so Shift and Ctrl make no difference here.
    if (target && isShown(*target))
        choose(window, *target, 0, false);
}

// To the end of the left half and on through the right one; back the other way round.
void scrollByKey(WindowHandle window, bool isForth)
{
    // Forth looks at the left half, back at the right one, as that half has to be finished first.
    const Scrolling first = sidewaysScrolling(window, !isForth);
    const bool isThrough = first.position == (isForth ? first.last : 0);
    // Forth takes the right half once the left is at its end; back takes it until it is at its
    // start. Without a split it is always the left.
    const bool isRight = containerOf(window).isSplit() && isForth == isThrough;
    // Sent as a message, so that the key is handled like a click on the bar's arrow.
    WinSendMsg(window, WM_HSCROLL, isRight * RIGHT_BAR,
               halves(0, isForth ? SCROLL_LINEDOWN : SCROLL_LINEUP));
}

// Where a key leads while no cursor is seen. When a filter has taken it away under the user's
// hands, as with a task that is done, he goes on from its place.
Node& entryByKey(WindowHandle window, const Node* cursor, uint16_t key)
{
    Container& container = containerOf(window);
    const std::vector<Node*>& items = layoutOf(window).items;
    // Needs at least one item, which moveByKey makes sure of.
    if (!cursor || container.cursor == container.pastCursor)
        return key == VK_END ? *items.back() : *items.front();
    const auto count = static_cast<int32_t>(items.size());
    // The next record still shown marks the place of the hidden cursor.
    const Node* next = container.records.after(cursor);
    while (next && !isShown(*next))
        next = container.records.after(next);
    const int32_t distance = distanceOf(window, key);
    // Forward, the next item itself is the first step, hence one less. With the cursor gone
    // between items 4 and 5, down leads to 5 and up to 4. With nothing after it, the count stands
    // in and the result is limited to the last item.
    const int32_t target = (next ? next->index : count) + distance - (distance > 0);
    return *items[static_cast<size_t>(std::clamp(target, 0, count - 1))];
}

void moveByKey(WindowHandle window, uint16_t key, MessageWord flags)
{
    const Container& container = containerOf(window);
    const Layout& layout = layoutOf(window);
    Node* cursor = containerOf(window).records.find(container.cursor);
    if (layout.items.empty())
        return;
    // Without a visible cursor the key only finds an entry; branches aren't opened and nothing is
    // scrolled sideways by it.
    if (!cursor || !isShown(*cursor))
        return choose(window, entryByKey(window, cursor, key), flags, false);
    const bool isSideways = key == VK_LEFT || key == VK_RIGHT;
    if (container.isTree() && isSideways)
        return useTreeKey(window, *cursor, key == VK_RIGHT);
    if (Node* const target = targetOf(window, *cursor, key))
        choose(window, *target, flags, false);
    else if (isSideways && !container.hasFreeIcons() && !container.isFlowed())
        scrollByKey(window, key == VK_RIGHT);
}

// Where a letter is looked for: in a table in the first column of texts. Null: in the records' own.
const FieldInfo* searchedColumn(const Container& container)
{
    // Both flags are tested at once: the text flag must be set and the invisible one clear.
    const auto field = std::ranges::find_if(container.fields, [](const FieldInfo* each) {
        return (each->data & (FIELD_TEXT | FIELD_INVISIBLE)) == FIELD_TEXT;
    });
    return container.isDetails() && field != container.fields.end() ? *field : nullptr;
}

bool goToCharacter(WindowHandle window, char32_t character)
{
    const std::vector<Node*>& items = layoutOf(window).items;
    Container& container = containerOf(window);
    const Node* const cursor = container.records.find(container.cursor);
    const bool hasCursor = cursor && isShown(*cursor);
    const FieldInfo* const column = searchedColumn(container);
    const auto nameOf = [&](int32_t index) -> std::string {
        const RecordCore& record = *items[static_cast<size_t>(index)]->record;
        return column ? cellText(record, *column) : labelOf(record);
    };
    // The search goes by index and asks for names through the function; -1 stands for no cursor to
    // start from. A negative result leaves the cursor where it is.
    const int32_t found = container.typed.itemWith(character, static_cast<int32_t>(items.size()),
                                                   hasCursor ? cursor->index : -1, nameOf);
    if (found >= 0)
        choose(window, *items[static_cast<size_t>(found)], 0, false);
    return found >= 0;
}

// What a filter hides was selected before it, and nobody means it any more, as with a click. Where
// items are selected one by one, it stays so.
void selectAll(WindowHandle window)
{
    EmphasisChanges changes(window);
    const std::vector<Node*>& items = layoutOf(window).items;
    if (modeOf(window) == SelectionMode::extended)
        deselectUnless(window, changes, isShown);
    for (Node* node : items)
        changes.set(*node, RECORD_SELECTED, true);
    changes.report();
}

constexpr uint16_t F2 = VK_F1 + 1;
// Relies on the movement keys having consecutive codes from page up to down.
bool isMove(uint16_t key) { return key >= VK_PAGEUP && key <= VK_DOWN; }

}

// A tree takes single selection whatever its style says, and extended wins when both styles are
// set.
SelectionMode modeOf(WindowHandle window)
{
    if (containerOf(window).isTree())
        return SelectionMode::single;
    return hasStyle(window, CNS_EXTENDEDSEL)   ? SelectionMode::extended
           : hasStyle(window, CNS_MULTIPLESEL) ? SelectionMode::multiple
                                               : SelectionMode::single;
}

void choose(WindowHandle window, Node& node, MessageWord keys, bool isClick)
{
    Container& container = containerOf(window);
    const SelectionMode mode = modeOf(window);
    const Node* const anchor = container.records.find(container.anchor);
    // Must happen before the cursor moves, so that a range with Shift starts at the old place and
    // not at the new one.
    if (!anchor || !isShown(*anchor))
        container.anchor = container.cursor; // as after the removal of what was chosen
    EmphasisChanges changes(window);
    // First of all changes, so that EmphasisChanges can join the cursor's and the selection's
    // flags for one record.
    moveCursor(window, changes, node);
    // The anchor stays here, so further keys with Shift widen or narrow the same range. Any other
    // choice moves it.
    if (mode == SelectionMode::extended && keys & KEY_SHIFT) {
        selectRange(window, changes, node);
    } else {
        container.anchor = node.record;
        const bool isKept =
            mode == SelectionMode::multiple || (mode == SelectionMode::extended && keys & KEY_CTRL);
        // Ctrl with an arrow in extended mode moves only the cursor; a click with Ctrl toggles the
        // item. In multiple mode both go without Ctrl.
        if (!isKept)
            selectOnly(window, changes, node);
        else if (isClick)
            changes.set(node, RECORD_SELECTED, !node.is(RECORD_SELECTED));
    }
    // Taken before the item is scrolled into sight, but reported after the emphasis. The node
    // isn't used after the first report, as the owner may remove it then.
    const Sight before(window);
    if (!isClick)
        showNextItem(window, node);
    changes.report();
    if (!isClick)
        before.reportChange();
}

void selectOnly(WindowHandle window, const std::vector<Node*>& wanted)
{
    EmphasisChanges changes(window);
    // The list must be sorted by the nodes' addresses, or the binary search misses some and
    // deselects them for a moment, with needless reports. The cursor isn't moved.
    deselectUnless(window, changes,
                   [&](const Node& node) { return std::ranges::binary_search(wanted, &node); });
    for (Node* node : wanted)
        changes.set(*node, RECORD_SELECTED, true);
    changes.report();
}

bool setEmphasis(WindowHandle window, Node& node, uint32_t attributes, bool on)
{
    constexpr uint32_t known = RECORD_SELECTED | RECORD_CURSORED | RECORD_INUSE | RECORD_SOURCE;
    // One unknown flag rejects the whole request before anything has changed.
    if (attributes & ~known)
        return false;
    EmphasisChanges changes(window);
    const bool isSingle = modeOf(window) == SelectionMode::single;
    // In single mode cursor and selection go together, so setting either one moves both. In other
    // modes selecting leaves the cursor alone.
    if (on && attributes & (isSingle ? RECORD_SELECTED | RECORD_CURSORED : RECORD_CURSORED)) {
        if (containerOf(window).cursor != node.record)
            containerOf(window).anchor = node.record;
        moveCursor(window, changes, node);
        if (isSingle)
            selectOnly(window, changes, node);
    }
    // What was set above no longer differs and drops out; this leaves flags such as in use, and
    // everything that is turned off.
    changes.set(node, attributes, on);
    changes.report();
    return true;
}

bool useKey(WindowHandle window, MessageWord flags, MessageWord p2)
{
    if (flags & (KEY_UP | KEY_ALT))
        return false;
    endExpectedEdit(window, false);
    const uint16_t key = virtualKeyOf(flags, p2);
    if (turnsPages(flags, key))
        return false;
    // Movement keys count as used even when they lead nowhere, and they end the text typed so far.
    if (isMove(key)) {
        containerOf(window).typed.end();
        moveByKey(window, key, flags);
        return true;
    }
    if (modeOf(window) != SelectionMode::single && KeyStroke(flags, p2).key == EditKey::all) {
        selectAll(window);
        return true;
    }
    Node* const cursor = shownCursor(window);
    Container& container = containerOf(window);
    const bool isText = flags & KEY_CHARACTER && !(flags & KEY_CTRL);
    switch (key) {
    case F2:
        return cursor && editRecord(window, cursor->record);
    case VK_SPACE:
        // Once a name is being typed, a space belongs to it. In multiple mode it always toggles,
        // since that is how items are selected there by key.
        if (isText && container.typed.isBegun() && modeOf(window) != SelectionMode::multiple &&
            goToCharacter(window, ' '))
            return true;
        if (cursor) {
            const Sight before(window);
            showItem(window, *cursor); // the user may have scrolled away from it
            // Passed as a click, so that it can toggle; choose then neither scrolls nor reports
            // scrolling, which is why both are done here.
            choose(window, *cursor, flags, true);
            before.reportChange();
        }
        return cursor != nullptr;
    case VK_ENTER:
    case VK_NEWLINE:
        container.typed.end();
        if (cursor)
            notify(window, CNN_ENTER, RecordEntered{window, true, cursor->record});
        return cursor != nullptr;
    }
    const char32_t character = characterOf(p2);
    // Control characters and the space are left out, the latter having been dealt with above.
    return isText && character > ' ' && goToCharacter(window, character);
}

// ---- The tree

// The cursor doesn't stay behind in a closed branch.
static void leaveClosedBranches(WindowHandle window)
{
    RecordTree& records = containerOf(window).records;
    Node* const cursor = records.find(containerOf(window).cursor);
    Node* closed = nullptr;
    // Runs up to the root, so the last match is the outermost closed branch, the only one of them
    // that can still be in sight. The cursor's own state doesn't matter.
    for (Node* outer = cursor; outer; outer = records.parentOf(*outer))
        if (outer != cursor && outer->is(RECORD_COLLAPSED))
            closed = outer;
    if (closed && containerOf(window).isTree())
        setEmphasis(window, *closed, RECORD_CURSORED, true);
}

bool setExpanded(WindowHandle window, Node* node, bool isExpanded)
{
    RecordTree& records = containerOf(window).records;
    std::vector<RecordCore*> changed;
    // A null node means all records; with a node given the loop ends after one round.
    for (Node* each = node ? node : records.after(nullptr); each; each = records.after(each)) {
        // A record without children has no branch to change, so only opens is set. Expanding
        // everything leaves it alone for such records, closing everything doesn't.
        if (!each->first && (node || !isExpanded))
            each->opens = isExpanded;
        if (each->first && each->is(RECORD_EXPANDED) != isExpanded) {
            // Both flags flip together, which keeps exactly one set as long as that was so before.
            each->attributes ^= RECORD_EXPANDED | RECORD_COLLAPSED;
            changed.push_back(each->record);
        }
        if (node)
            break;
    }
    if (!changed.empty()) {
        containerOf(window).topRow = nullptr; // what a branch at the top holds comes below it
        changeLayout(window);
        if (!isExpanded)
            leaveClosedBranches(window);
    }
    // The owner hears of it only when all branches are changed and laid out. It may remove records
    // meanwhile, so each is looked up again.
    for (const RecordCore* record : changed)
        if (WinIsWindow(0, window) && containerOf(window).records.find(record))
            notify(window, isExpanded ? CNN_EXPAND : CNN_COLLAPSE, *record);
    return true;
}

}
