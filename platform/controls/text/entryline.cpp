/*
 * Works out where the characters of one line lie and which of them is the first in sight. A Line
 * takes one of two ways: an OrderedLine holds the whole text where letters need reordering,
 * otherwise widths are added up from the first visible character. It fixes its start when it is
 * made, so it has to be made anew once first has changed. showCursor ties this together after
 * changes: it makes first valid, closes a gap and then scrolls to the cursor.
 */
#include "platform/controls/text/entryparts.h"
#include "platform/kernel/characters.h"
#include <algorithm>

namespace entry {

// Unscaled, a field of 100 by 20 with ES_MARGIN leaves {6, 1, 94, 19}, and without it {2, 0, 98,
// 20}. In a very narrow window the width turns negative, which is why callers test room().
static PelRect textAreaOf(WindowHandle window)
{
    const PelSize size = windowSize(window);
    const bool hasMargin = hasStyle(window, ES_MARGIN);
    const int32_t side = scaled(hasMargin ? 6 : 2), edge = hasMargin ? scaled(1) : 0;
    return {side, edge, size.cx - side, size.cy - edge};
}

static std::optional<OrderedLine> orderedLine(WindowHandle window, SpaceHandle space)
{
    const std::string& text = fieldOf(window).edited.text;
    const uint32_t bidi = bidiOfRows(text.c_str(), WinQueryWindowULong(window, QWL_BIDI));
    if (hasStyle(window, ES_UNREADABLE) || !graphics::needsOrder(text, bidi))
        return {};
    std::optional<OrderedLine> line(std::in_place, isReadFromRight(bidi));
    line->append(space, text);
    return line;
}

// The members are set in the order of their declaration, and startOfText uses area, field, space
// and ordered, so start must stay the last.
Line::Line(WindowHandle window, SpaceHandle space)
    : area(textAreaOf(window)), field(fieldOf(window)), space(space),
      isUnreadable(hasStyle(window, ES_UNREADABLE)), ordered(orderedLine(window, space)),
      start(startOfText(window))
{}

int32_t Line::startOfText(WindowHandle window) const
{
    const bool isCentered = hasStyle(window, ES_CENTER);
    const bool isAtRight = hasStyle(window, ES_RIGHT) || (!isCentered && isMirrored(window));
    if (ordered && (field.first || ordered->width() > room()))
        return area.left - ordered->hiddenOnLeft(field.first, room());
    if ((!isCentered && !isAtRight) || field.first)
        return area.left;
    // A text that is too long is seen from where it begins.
    const int32_t spare = std::max(room() - width(0, field.edited.text.size()), 0);
    // With a room of 100 and a text of 60, the text starts 40 further right at the right side, and
    // 20 when centered.
    return area.left + (isAtRight ? spare : spare / 2);
}

std::string Line::part(size_t from, size_t to) const
{
    const std::string text = field.edited.text.substr(from, to - from);
    if (!isUnreadable)
        return text;
    static const std::string substitute = textOfCharacter(U'\u2022');
    std::string hidden;
    // One bullet for each character, not each byte, so that measuring and drawing agree.
    for (std::string_view rest = text; !rest.empty(); takeCharacter(rest))
        hidden += substitute;
    return hidden;
}

int32_t Line::width(size_t from, size_t to) const
{
    return labelSize(space, part(from, to).c_str()).cx;
}

int32_t Line::xOf(size_t position) const
{
    if (ordered)
        return start + ordered->cursorAt(position);
    return position < field.first ? start - width(position, field.first)
                                  : start + width(field.first, position);
}

size_t Line::positionAt(int32_t x) const
{
    const EditedText& edited = field.edited;
    if (ordered)
        return ordered->positionAt(x - start);
    size_t position = field.first;
    int32_t left = start;
    while (x < left && position > 0) { // out of sight, as far as the mouse is beside the field
        const size_t next = edited.before(position);
        left -= width(next, position);
        position = next;
    }
    // The nearer side wins: for a character from 10 to 20, x = 14 gives its front and 15 its back.
    // Testing against start keeps this loop from undoing the walk to the left.
    while (x >= start && position < edited.text.size()) {
        const size_t next = edited.after(position);
        const int32_t right = left + width(position, next);
        if (x < (left + right) / 2)
            break;
        position = next;
        left = right;
    }
    return position;
}

// The first character with which a plain line still reaches up to the position.
size_t Line::firstReaching(size_t position) const
{
    size_t first = position;
    // With characters 10 wide and a room of 25, position 5 leads to 3, as a third character would
    // need 30. If not even one fits, the position itself is returned.
    for (int32_t used = 0; first > 0;) {
        const size_t next = field.edited.before(first);
        used += width(next, first);
        if (used > room())
            break;
        first = next;
    }
    return first;
}

size_t Line::firstWith(size_t cursor) const
{
    const size_t first = field.first;
    if (!ordered) {
        if (cursor < first)
            return cursor;
        // Scrolls no further than needed, and not at all while the cursor is in sight.
        return width(first, cursor) > room() ? firstReaching(cursor) : first;
    }
    const int32_t hidden = ordered->wayToLetter(first), way = ordered->wayTo(cursor);
    // Who goes to an end sees all that is there: a number may run the other way.
    int32_t wanted = hidden;
    if (!cursor)
        wanted = 0;
    else if (cursor == field.edited.text.size())
        wanted = std::max(ordered->width() - room(), 0);
    // Keeps the cursor between the left edge and the right one: at 130 with a room of 100, from 30
    // to 130 may be hidden. The room must not be negative here, or the bounds would be reversed.
    wanted = std::clamp(wanted, way - room(), way);
    return wanted == hidden ? first : ordered->letterFrom(wanted);
}

size_t Line::firstWithoutGap() const
{
    if (!ordered)
        return std::min(field.first, firstReaching(field.edited.text.size()));
    const int32_t most = std::max(ordered->width() - room(), 0);
    return ordered->wayToLetter(field.first) > most ? ordered->letterFrom(most) : field.first;
}

std::string Line::shown() const
{
    // One character beyond the right edge is included, so that one cut off by the edge is still
    // drawn.
    return ordered ? field.edited.text
                   : part(field.first, field.edited.after(positionAt(area.right)));
}

std::vector<Span> Line::spans(size_t from, size_t to) const
{
    if (!ordered)
        return {{xOf(from), xOf(to)}};
    std::vector<Span> spans = ordered->spans(from, to);
    for (Span& span : spans)
        span = {start + span.left, start + span.right};
    return spans;
}

bool fits(WindowHandle window)
{
    const WindowSpace space(window);
    const Line line(window, space);
    // Without any room yet, the text counts as fitting.
    return line.room() <= 0 || line.width(0, fieldOf(window).edited.text.size()) <= line.room();
}

size_t EntryField::positionAt(WindowHandle window, PelPoint point)
{
    const WindowSpace space(window);
    return edited.behindCluster(Line(window, space).positionAt(point.x));
}

// No letters are out of sight on the left while there is room for them.
void useRoom(WindowHandle window)
{
    EntryField& field = fieldOf(window);
    if (!field.first || !hasStyle(window, ES_AUTOSCROLL))
        return;
    const WindowSpace space(window);
    const Line line(window, space);
    if (line.room() > 0)
        field.first = line.firstWithoutGap();
}

void EntryField::showCursor(WindowHandle window)
{
    if (!hasStyle(window, ES_READONLY))
        caret.light(window);
    redraw(window);
    // This has to come before anything is measured, since a shorter text may end in front of the
    // old first. The Line below is made only after useRoom, which may move first once more.
    first = edited.whole(first); // in a new text
    useRoom(window);
    const WindowSpace space(window);
    const Line line(window, space);
    if (hasStyle(window, ES_AUTOSCROLL) && line.room() > 0)
        first = line.firstWith(edited.cursor);
}

}
