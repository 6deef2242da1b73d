#include "platform/controls/text/entryparts.h"
#include "platform/kernel/characters.h"
#include <algorithm>

namespace entry {

static PelRect textAreaOf(WindowHandle window)
{
    const PelSize size = windowSize(window);
    const bool hasMargin = hasStyle(window, ES_MARGIN);
    const int32_t side = scaled(hasMargin ? 6 : 2), edge = hasMargin ? scaled(1) : 0;
    return {side, edge, size.cx - side, size.cy - edge};
}

Line::Line(WindowHandle window, SpaceHandle space)
    : area(textAreaOf(window)), field(fieldOf(window)), space(space),
      isUnreadable(hasStyle(window, ES_UNREADABLE)), bidi(WinQueryWindowULong(window, QWL_BIDI)),
      start(area.left)
{
    order();
    const bool isCentered = hasStyle(window, ES_CENTER);
    const bool isAtRight = hasStyle(window, ES_RIGHT) || (!isCentered && isMirrored(window));
    if ((!isCentered && !isAtRight) || field.first)
        return;
    // A text that is too long is seen from where it begins.
    const bool isFromRight = ordered && graphics::beginsAtRight(field.edited.text);
    const int32_t used = isFromRight ? ordered->width() : width(0, field.edited.text.size());
    const int32_t spare = std::max(room() - used, 0);
    start += isAtRight ? spare : spare / 2;
}

// How much text is enough for the room, though a character may have many signs.
size_t Line::mostBytes() const { return static_cast<size_t>(std::max(room(), 0)) * 16; }

// Nothing where each character stands for itself.
std::optional<OrderedLine> Line::orderedPart(size_t from, size_t to) const
{
    const std::string_view text = std::string_view(field.edited.text).substr(from, to - from);
    if (isUnreadable || !graphics::needsOrder(text, bidi))
        return {};
    std::optional<OrderedLine> line(std::in_place);
    line->append(space, text);
    return line;
}

// Where letters take their places from their neighbours, only whole ones are shown.
void Line::order()
{
    const size_t end = std::min(field.first + mostBytes(), field.edited.text.size());
    ordered = orderedPart(field.first, field.edited.behindCluster(end));
    if (!ordered)
        return;
    last = field.first + ordered->fitting(room());
    ordered = orderedPart(field.first, last);
}

std::string Line::part(size_t from, size_t to) const
{
    const std::string text = field.edited.text.substr(from, to - from);
    if (!isUnreadable)
        return text;
    static const std::string substitute = textOfCharacter(U'\u2022');
    std::string hidden;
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
        return start + ordered->cursorAt(std::clamp(position, field.first, last) - field.first);
    return position < field.first ? start - width(position, field.first)
                                  : start + width(field.first, position);
}

size_t Line::positionAt(int32_t x) const
{
    const EditedText& edited = field.edited;
    size_t position = field.first;
    if (ordered)
        return orderedPositionAt(x);
    int32_t left = start;
    while (x < left && position > 0) { // out of sight, as far as the mouse is beside the field
        const size_t next = edited.before(position);
        left -= width(next, position);
        position = next;
    }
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

// Beyond the ends lie the characters that are out of sight.
size_t Line::orderedPositionAt(int32_t x) const
{
    const bool isLeft = x < area.left, isRight = x >= area.right;
    if (!isLeft && !isRight)
        return field.first + ordered->positionAt(x - start);
    const bool isBehind = graphics::beginsAtRight(field.edited.text) ? isLeft : isRight;
    return isBehind ? field.edited.after(last) : field.edited.before(field.first);
}

size_t Line::firstShowing(size_t position) const
{
    const size_t from = field.edited.before(position - std::min(position, mostBytes()));
    const std::optional<OrderedLine> before = orderedPart(from, position);
    size_t first = position;
    for (int32_t used = 0; first > from;) {
        const size_t next = field.edited.before(first);
        used += before ? before->widthAt(next - from) : width(next, first);
        if (used > room())
            break;
        first = next;
    }
    return first;
}

std::string Line::shown() const
{
    return part(field.first, ordered ? last : field.edited.after(positionAt(area.right)));
}

std::vector<Span> Line::spans(size_t from, size_t to) const
{
    if (!ordered)
        return {{xOf(from), xOf(to)}};
    std::vector<Span> spans = ordered->spans(from - field.first, to - field.first);
    for (Span& span : spans)
        span = {start + span.left, start + span.right};
    return spans;
}

bool fits(WindowHandle window)
{
    const WindowSpace space(window);
    const Line line(window, space);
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
        field.first = std::min(field.first, line.firstShowing(field.edited.text.size()));
}

void EntryField::showCursor(WindowHandle window)
{
    if (!hasStyle(window, ES_READONLY))
        caret.light(window);
    redraw(window);
    first = std::min(first, edited.text.size()); // a new text may be shorter
    useRoom(window);
    const WindowSpace space(window);
    const Line line(window, space);
    if (!hasStyle(window, ES_AUTOSCROLL) || line.room() <= 0)
        return;
    if (edited.cursor < first)
        first = edited.cursor;
    else if (line.width(first, edited.cursor) > line.room())
        first = line.firstShowing(edited.cursor);
}

}
