// What the files of the container share.
#pragma once
#include "platform/controls/common/scrolling.h"
#include "platform/controls/common/typedname.h"
#include "platform/controls/container/recordtree.h"
#include <algorithm>
#include <array>
#include <optional>

namespace container {

// What gives a column without a set width its own: a cell, or the heading when there is no record.
struct Widest
{
    int32_t width;
    const RecordCore* record;
};

// A visible column in the workspace of its half. Where it ends the next one begins.
struct Column
{
    FieldInfo* field;
    bool isRight; // of the split
    int32_t left, right;
    int32_t content; // where the cells' content begins
    Widest widest;

    int32_t width() const { return widest.width; } // of the content
};

// Where everything is. Rows begin at the workspace's zero and go down from there. Icons are where
// programs or users put them, seen from the lower left corner of the first view.
struct Layout
{
    PelRect title{}, headings{}, data{}; // in the window
    PelRect areas[2]{};                  // of the data, at both sides of the split; in the window
    PelRect extent{};                    // of the workspace
    int32_t widths[2]{};                 // of the contents
    std::vector<Node*> items;            // in sight or to be scrolled to
    PelSize cell{};                      // of an item
    int32_t rows = 1;                    // in one column
    int32_t lineHeight = 0, characterWidth = 0;
    PelSize icon{};
    std::vector<Column> columns;
};

// A text that is being edited: a record's, a cell, a heading or the title.
struct Edit
{
    WindowHandle window = 0; // the edit field
    RecordCore* record = nullptr;
    FieldInfo* field = nullptr;
    uint32_t part = 0;
    bool isDiscarded = false;
    PelRect lines{}; // where the text was when the field was put over it
};

// The title, or a heading. Without a part it is nothing.
struct Label
{
    FieldInfo* field = nullptr;
    uint32_t part = 0;
    bool operator==(const Label&) const = default;
};

// What the mouse moves between a press and its release.
enum class Gesture { none, band, split };

struct Container : ControlData
{
    WindowHandle window = 0;
    RecordTree records;
    std::vector<FieldInfo*> fields;
    ContainerInfo info{.size = sizeof(ContainerInfo),
                       .attributes = VIEW_ICON,
                       .treeIndent = -1,
                       .treeLine = -1,
                       .split = -1};
    WindowHandle title = 0, headings[2]{}, vertical = 0, horizontal[2]{};

    Layout layout;
    bool isLaidOut = false;
    PelSize laidOutFor{};     // the window's size: handlers of a program hear of a new one first
    bool hasNewTexts = false; // which the next layout reads
    bool hasNewOrder = false; // by a sort, or because a filter hides others
    // The workspace's point at the left upper corner; the layout keeps it within the contents.
    int32_t top = INT32_MAX;
    int32_t lefts[2]{INT32_MIN, INT32_MIN}; // of both halves
    // The first whole one in sight; at the list's start only while that is held.
    const RecordCore* topRow = nullptr;
    bool holdsStart = false;
    std::optional<uint32_t> boxAt; // where the view has followed the scroll bar's box to
    int32_t ceiling = 0;           // where icons begin: the height of the first view of them
    int32_t iconTextWidth = 0;     // that a cell of the icons has room for

    const RecordCore* cursor = nullptr;
    const RecordCore* anchor = nullptr; // where a range begins
    // The cursor that a filter hid before the user came from a field beside: he begins anew.
    const RecordCore* pastCursor = nullptr;
    TypedName typed;
    Edit edit;
    const RecordCore* dropTarget = nullptr;
    MessageWord dropAfter = 0; // a record or CONTAINER_FIRST: the line for a drop is behind it
    Gesture gesture = Gesture::none;
    PelPoint bandStart{}, bandEnd{};               // in the workspace
    std::optional<PelPoint> pressedAt;             // the pointer, until it goes on to make a band
    std::vector<const RecordCore*> selectedBefore; // the band, which adds to them
    const RecordCore* chosenAtRelease = nullptr;   // unless it is dragged with the others
    RecordCore* clicked = nullptr;                 // its text; edited when no second click follows
    FieldInfo* clickedField = nullptr;
    Label clickedLabel;                // the same for these
    Label chosenLabel;                 // by the last click
    std::optional<PelPoint> enteredAt; // the pointer when the focus came, until the next click
    bool isAskedForMenu = false;       // by the mouse, which brings the focus along
    bool isSource = false;             // of a drag, as a whole
    bool isEnding = false;

    ~Container() override;

    // For what comes next. The columns of a table are still there, and stay where they are.
    void goToStart()
    {
        top = INT32_MAX;
        topRow = nullptr;
        if (!isDetails())
            lefts[0] = INT32_MIN;
    }

    bool has(uint32_t attributes) const { return info.attributes & attributes; }
    bool isDetails() const { return has(VIEW_DETAILS); }
    bool isTree() const { return has(VIEW_TREE) && !isDetails(); }
    bool hasFreeIcons() const { return has(VIEW_ICON) && !isTree() && !isDetails(); }
    bool isFlowed() const
    {
        return has(VIEW_FLOWED) && !isTree() && !hasFreeIcons() && !isDetails();
    }
    bool isSplit() const { return isDetails() && info.split >= 0; }
    // Set by the program, also for icons that are smaller; zero: as usual.
    PelSize iconSize() const { return isTree() ? info.treeIconSize : info.iconSize; }
    FieldAttribute titleAlignment() const
    {
        return has(VIEW_TITLERIGHT)    ? FIELD_RIGHT
               : has(VIEW_TITLECENTER) ? FIELD_CENTER
                                       : FIELD_LEFT;
    }
};

inline bool hasField(const Container& container, const FieldInfo* field)
{
    return std::ranges::find(container.fields, field) != container.fields.end();
}

inline Container& containerOf(WindowHandle window) { return dataOf<Container>(window); }

// The layout is made when somebody needs it after a change.
const Layout& layoutOf(WindowHandle window);
void changeLayout(WindowHandle window);
// The same when texts may have changed.
void readAnew(WindowHandle window);
// The same when the font may have changed.
void measureAnew(WindowHandle window);
// Measures the text only when it is another one than at the last time.
int32_t widthOf(SpaceHandle space, const char* text, TextWidth& last);
int32_t cellWidth(const Container& container, SpaceHandle space, Node& node,
                  const FieldInfo& field);
// Gives the parts with windows their places, which programs ask them for.
void placeStrips(WindowHandle window);
// After each scrolling: what is at the top now.
void noteTopRow(Container& container);
// Where an icon that stands free lies, from the left upper corner of its cell.
PelPoint iconInCell(const Container& container);
// Moves all icons so after they got another size: one may lie at the edge.
void keepInCells(Container& container, PelPoint before);

struct ItemPlaces
{
    PelRect whole, icon, text, expander; // in the workspace; empty: there is none
};
// The text below an icon has two lines before it is cut.
struct IconText
{
    std::string lines[2];
    int32_t width = 0;
    int32_t count() const { return lines[1].empty() ? 1 : 2; }

    IconText(SpaceHandle space, const char* text, int32_t room);
};
int32_t roomForIconText(const Layout& layout);
// From the left edge, where the expanders of a tree's level are.
int32_t indentOfLevel(const Container& container, int32_t level);
int32_t levelOf(const Node& node);
ItemPlaces placesOf(WindowHandle window, SpaceHandle space, const Node& node);
// How much of the spare room is at the left of what is aligned by FIELD_ bits.
inline int32_t roomAtLeft(int32_t spare, uint32_t attributes)
{
    return attributes & FIELD_RIGHT ? spare : attributes & FIELD_CENTER ? spare / 2 : 0;
}
// Of something in a cell, by its FIELD_ bits. It is no larger than the cell.
PelRect aligned(const PelRect& cell, PelSize size, uint32_t attributes);
PelRect titleTextOf(WindowHandle window);
// False for one that the view doesn't show.
bool isShown(const Node& node);
// What a key means. Null where nothing has the cursor, or a filter hides what has it.
Node* shownCursor(WindowHandle window);
// The node, or the next of its siblings that no filter hides.
inline Node* unhiddenFrom(Node* node)
{
    while (node && node->is(RECORD_HIDDEN))
        node = node->next;
    return node;
}
// Whether it can be opened or closed: an open branch can't while a filter hides all that it holds.
inline bool hasExpander(const Node& node)
{
    return node.first && (node.is(RECORD_COLLAPSED) || unhiddenFrom(node.first));
}
// All that it may take, without measuring its text; in the workspace.
PelRect cellOf(WindowHandle window, const Node& node);
// The same of an icon that stands free, while the layout is made. Empty before it has a place.
PelRect iconCell(const Layout& layout, const Node& node);
// The width that an item needs where each has a line of its own.
int32_t contentWidth(const Container& container, SpaceHandle space, Node& node);
// Whether a changed text fits into the layout as it is.
bool hasRoom(WindowHandle window, Node& node);
PelRect inWindow(WindowHandle window, const PelRect& place, bool isRight = false);
PelPoint inWorkspace(WindowHandle window, PelPoint point, bool isRight = false);
PelRect inWorkspace(WindowHandle window, const PelRect& place, bool isRight = false);
// Those that may touch the place in the workspace, the topmost last.
std::vector<Node*> itemsIn(WindowHandle window, const PelRect& place);
// Whether a click beside an item means it, too. Else a band can begin there.
bool hasWholeRows(WindowHandle window);
Node* itemAt(WindowHandle window, PelPoint point);
inline int32_t gap() { return scaled(4); } // between an item's parts, and around them

void paint(WindowHandle window);
void paintStrip(WindowHandle strip); // the title or headings
void redrawItem(WindowHandle window, const Node& node);
std::string cellText(const RecordCore& record, const FieldInfo& field);

// The messages of the class, by what they are about; nothing for all others.
std::optional<MessageWord> useRecordMessage(WindowHandle window, uint32_t message, MessageWord p1,
                                            MessageWord p2);
std::optional<MessageWord> useRecordQuery(WindowHandle window, uint32_t message, MessageWord p1,
                                          MessageWord p2);
std::optional<MessageWord> useColumnMessage(WindowHandle window, uint32_t message, MessageWord p1,
                                            MessageWord p2);
std::optional<MessageWord> useScrollMessage(WindowHandle window, uint32_t message, MessageWord p1,
                                            MessageWord p2);
std::optional<MessageWord> useEditMessage(WindowHandle window, uint32_t message, MessageWord p1,
                                          MessageWord p2);
std::optional<MessageWord> useDragMessage(WindowHandle window, uint32_t message, MessageWord p1,
                                          MessageWord p2);

// All containers of the process: somebody may free what is still in one.
void joinRegistry(WindowHandle window);
void leaveRegistry(WindowHandle window);
std::vector<WindowHandle> allContainers();

inline RecordCore* recordOf(const Node* node) { return node ? node->record : nullptr; }
inline MessageWord answer(const Node* node)
{
    return reinterpret_cast<MessageWord>(recordOf(node));
}

inline const char* labelOf(const RecordCore& record) { return record.text ? record.text : ""; }

// Tells the owner, unless the window is about to end.
MessageWord notify(WindowHandle window, uint32_t code, MessageWord p2 = 0);
template <class Record>
MessageWord notify(WindowHandle window, uint32_t code, const Record& record)
{
    return notify(window, code, reinterpret_cast<MessageWord>(&record));
}

// Selection, cursor and keys. A tree has one selected record, whatever the style.
enum class SelectionMode { single, multiple, extended };
SelectionMode modeOf(WindowHandle window);
// By a click, or by a key that moves the cursor.
void choose(WindowHandle window, Node& node, MessageWord keys, bool isClick);
void selectOnly(WindowHandle window, const std::vector<Node*>& wanted); // sorted by address
bool setEmphasis(WindowHandle window, Node& node, uint32_t attributes, bool on);
bool useKey(WindowHandle window, MessageWord flags, MessageWord p2);
// Without a node: all of them.
bool setExpanded(WindowHandle window, Node* node, bool isExpanded);

// The mouse.
void press(WindowHandle window, PelPoint point, MessageWord keys, bool isSecond);
// Where the user drags with button 1, and the program doesn't want that.
void selectInsteadOfDrag(WindowHandle window, PelPoint point, MessageWord keys);
bool drag(WindowHandle window, PelPoint point); // true: the pointer's shape is set
void release(WindowHandle window);
PelRect bandOf(const Container& container); // in the workspace

// Editing.
bool editRecord(WindowHandle window, RecordCore* record, FieldInfo* field = nullptr);
bool editLabel(WindowHandle window, const Label& label);
void closeEdit(WindowHandle window); // and accepts the text
// After a change of the layout. Without a place for the text the edit ends.
void followEditedText(WindowHandle window);
constexpr uint32_t EDIT_TIMER = 1;
// After the pause that shows that no second click comes, or when something else came.
void endExpectedEdit(WindowHandle window, bool begins);

// Scrolling.
constexpr uint32_t RIGHT_BAR = 3; // the id of the right half's; the other bars have 1 and 2
Scrolling verticalScrolling(WindowHandle window);
Scrolling sidewaysScrolling(WindowHandle window, bool isRight);
void showItem(WindowHandle window, const Node& node);
// Where a key leads. On the way down the first row in sight is a whole one, except at the end.
void showNextItem(WindowHandle window, const Node& node);
void showColumn(WindowHandle window, const Column& column);
void scrollTo(WindowHandle window, int32_t position);
void scrollSidewaysTo(WindowHandle window, bool isRight, int32_t position);
void scrollByUser(WindowHandle window, bool isVertical, bool isRight, MessageWord p2);
// By the user: SCROLL_VERTICAL, or SCROLL_HORIZONTAL with a half.
void reportScrolling(WindowHandle window, uint32_t direction, const Scrolling& before);

// What is in sight before something else than scrolling may change it.
class Sight
{
public:
    explicit Sight(WindowHandle window);
    void reportChange() const;

private:
    const WindowHandle window;
    const Scrolling down, sideways[2];
};
}
