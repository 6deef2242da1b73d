// What programs ask a container about its records.
#include "platform/controls/container/containerparts.h"
#include "platform/graphics/errors.h"
#include "platform/graphics/letters.h"
#include <algorithm>

using namespace container;

namespace {

// Answers what programs ask by message: a record's neighbours, the next one with an emphasis, in a
// rectangle or with a text, and a record's own rectangle. useRecordQuery unpacks the message and
// hands it to one function. The three searches share findStart and go on behind the record they
// are given, so a program walks through all results by passing each answer back in. No position is
// kept between calls; each question is worked out anew from the container's present state.
const Node* inOrderOfDepth(const RecordTree& records, const Node* node, uint32_t command)
{
    switch (command) {
    case ORDER_FIRST:
        return records.topmost();
    case ORDER_LAST:
        return records.lowest();
    case ORDER_PREVIOUS:
        return node->above;
    case ORDER_NEXT:
        return node->below;
    }
    return nullptr;
}

MessageWord queryRecord(WindowHandle window, const RecordCore* record, uint32_t command,
                        uint32_t order)
{
    RecordTree& records = containerOf(window).records;
    // Here the record argument is a number and no pointer, so this comes before anything looks it
    // up.
    if (command == ORDER_POSITION)
        return answer(records.at(reinterpret_cast<size_t>(record)));
    const Node* const node = records.find(record);
    // The two ends belong to the container and need no record; for every other command node is not
    // null from here on.
    const bool isAboutEnds = command == ORDER_FIRST || command == ORDER_LAST;
    if (!node && !isAboutEnds)
        return fail(WINERR_NOT_FOUND, signedWord(-1));
    // Depth is asked only of outermost records. For a child the flag is ignored and the order
    // among its siblings answers below. parentOf is reached only with a node, as the ends are
    // tested first.
    if (order & ORDER_OF_DEPTH && (isAboutEnds || !records.parentOf(*node)))
        if (command & (ORDER_FIRST | ORDER_LAST | ORDER_PREVIOUS | ORDER_NEXT))
            return answer(inOrderOfDepth(records, node, command));
    switch (command) {
    case ORDER_PARENT:
        return answer(records.parentOf(*node));
    case ORDER_FIRSTCHILD:
        return answer(node->first);
    case ORDER_LASTCHILD:
        return answer(node->last);
    case ORDER_FIRST:
        // The ends of the outermost level, whatever record was passed.
        return answer(records.root().first);
    case ORDER_LAST:
        return answer(records.root().last);
    case ORDER_PREVIOUS:
        return answer(node->previous);
    case ORDER_NEXT:
        return answer(node->next);
    }
    return fail(WINERR_INVALID_PARAMETER, signedWord(-1));
}

// Where a question begins that goes on from a record. False: not in this container.
bool findStart(WindowHandle window, MessageWord from, const Node*& node)
{
    // A null node with a true result means from the start, and records.after(nullptr) then gives
    // the first record. So callers must look at the result and not at the node.
    node = from == CONTAINER_FIRST
               ? nullptr
               : containerOf(window).records.find(reinterpret_cast<const void*>(from));
    return node || from == CONTAINER_FIRST || fail(WINERR_NOT_FOUND);
}

MessageWord queryEmphasis(WindowHandle window, MessageWord from, uint32_t attributes)
{
    RecordTree& records = containerOf(window).records;
    const Node* node;
    if (!findStart(window, from, node))
        return 0;
    // These shortcuts hold only for exactly one attribute and only at the start; combinations and
    // later questions walk the records below.
    if (!node && attributes == RECORD_SELECTED)
        return answer(records.firstSelected());
    if (!node && attributes == RECORD_CURSORED)
        return answer(records.find(containerOf(window).cursor));
    // Steps before it tests, so the record that was passed is never its own answer.
    do
        node = records.after(node);
    while (node && !node->is(attributes));
    return answer(node);
}

MessageWord queryInRect(WindowHandle window, MessageWord from, const RecordsInRect* search)
{
    const Node* after;
    if (!search || !findStart(window, from, after))
        return 0;
    const Layout& layout = layoutOf(window);
    PelRect place = search->rectangle;
    if (containerOf(window).isDetails()) { // seen from above a scroll bar, shown or not
        const int32_t bar = lookMetric(SV_CYHSCROLL);
        place.bottom += bar;
        place.top += bar;
    }
    const WindowSpace space(window);
    // The left edge alone picks the half; the intersection then cuts off what reaches into the
    // other.
    const bool isRight = place.left >= layout.areas[1].left && containerOf(window).isSplit();
    place = intersect(place, layout.areas[isRight]); // rows go on behind headings and bars
    if (isEmpty(place))
        return 0;
    const PelRect wanted = inWorkspace(window, place, isRight);
    auto items = itemsIn(window, wanted);
    // itemsIn goes by cells, which can be larger than what is drawn in them. In details the whole
    // row counts, so nothing is dropped there.
    std::erase_if(items, [&](const Node* node) {
        return !containerOf(window).isDetails() &&
               !touches(placesOf(window, space, *node).whole, wanted);
    });
    std::ranges::reverse(items); // the topmost first
    auto next = after ? std::ranges::find(items, after) : items.begin();
    // The list is built anew for each question. If the given record is no longer in the rectangle,
    // next is the end and the answer is 0, as after the last one.
    if (after && next != items.end())
        ++next;
    return next == items.end() ? 0 : answer(*next);
}

bool matches(const RecordSearch& search, const std::string& wanted, const char* text)
{
    // Only the candidate is lowered here; wanted must already be lower case when case does not
    // matter. Then "rep" is a prefix of "Report", but in a case-sensitive search it is not.
    const std::string candidate = search.isCaseSensitive ? text : graphics::lowerCase(text);
    // The whole-text flag outranks isPrefix if both are set.
    return search.view & SEARCH_WHOLE_TEXT ? candidate == wanted
           : search.isPrefix               ? candidate.starts_with(wanted)
                                           : candidate.find(wanted) != std::string::npos;
}

MessageWord searchString(WindowHandle window, const RecordSearch* search, MessageWord from)
{
    const Container& container = containerOf(window);
    const Node* node;
    if (!search || !search->text || !findStart(window, from, node))
        return 0;
    // Lowered once before the loop, as matches expects.
    const std::string wanted =
        search->isCaseSensitive ? search->text : graphics::lowerCase(search->text);
    const bool isInCells = search->view & VIEW_DETAILS;
    while ((node = container.records.after(node))) {
        const RecordCore& record = *node->record;
        if (!isInCells && matches(*search, wanted, labelOf(record)))
            break;
        // In details one matching cell is enough, and only fields marked as text are compared; the
        // label is not looked at.
        if (isInCells && std::ranges::any_of(container.fields, [&](const FieldInfo* field) {
                return field->data & FIELD_TEXT &&
                       matches(*search, wanted, cellText(record, *field).c_str());
            }))
            break;
    }
    return answer(node);
}

bool queryRecordRect(WindowHandle window, PelRect* rectangle, const RecordRectQuery* query)
{
    const Node* const node = query ? containerOf(window).records.find(query->record) : nullptr;
    // Brings the layout up before isShown reads the index; the reference itself is not needed yet.
    layoutOf(window);
    if (!rectangle || !node || !isShown(*node))
        return fail(WINERR_NOT_FOUND);
    const ItemPlaces places = placesOf(window, WindowSpace(window), *node);
    // In details placesOf fills in only the whole, so every choice of parts gives the row.
    // Otherwise 0 or icon and text together give the whole, and any other value than the icon
    // alone gives the text.
    const bool hasParts = places.text.left < places.text.right;
    PelRect wanted = !hasParts || query->parts == 0 || query->parts == (PART_ICON | PART_TEXT)
                         ? places.whole
                     : query->parts == PART_ICON ? places.icon
                                                 : places.text;
    // The cell has the width of the left columns, so the right half puts in its own.
    if (query->isRight)
        wanted.right = layoutOf(window).widths[1];
    *rectangle = inWindow(window, wanted, query->isRight);
    // Asking for the icon where the layout has none leaves an empty place, which counts as not
    // found.
    return wanted.left < wanted.right || fail(WINERR_NOT_FOUND);
}

}

std::optional<MessageWord> container::useRecordQuery(WindowHandle window, uint32_t message,
                                                     MessageWord p1, MessageWord p2)
{
    // p2 is a pointer for some messages, two packed halves or a record to go on from for others,
    // so it is used as a pointer only where the message says so.
    auto* const question = reinterpret_cast<void*>(p2);
    switch (message) {
    case CM_QUERYRECORD:
        return queryRecord(window, reinterpret_cast<const RecordCore*>(p1), lowHalf(p2),
                           highHalf(p2));
    case CM_QUERYRECORDEMPHASIS:
        return queryEmphasis(window, p1, static_cast<uint32_t>(p2));
    case CM_QUERYRECORDFROMRECT:
        return queryInRect(window, p1, static_cast<const RecordsInRect*>(question));
    case CM_SEARCHSTRING:
        return searchString(window, reinterpret_cast<const RecordSearch*>(p1), p2);
    case CM_QUERYRECORDRECT:
        return queryRecordRect(window, reinterpret_cast<PelRect*>(p1),
                               static_cast<const RecordRectQuery*>(question));
    }
    // No value means that the message is none of these, which differs from an answer of 0.
    return {};
}
