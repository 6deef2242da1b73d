#include "platform/controls/text/multilineparts.h"
#include "platform/kernel/characters.h"
#include <algorithm>

namespace multiline {

void show(WindowHandle window)
{
    if (!editOf(window).isFrozen)
        redraw(window);
}

void showRows(WindowHandle window, size_t first, size_t last)
{
    const MultiLineEdit& edit = editOf(window);
    if (edit.isFrozen)
        return;
    const PelRect area = textArea(window);
    PelRect place = area;
    const int32_t height = Ruler(window).lineHeight(), top = place.top;
    const auto upperEnd = [&](size_t row) {
        const auto most = static_cast<size_t>(top / height) + 1;
        const size_t above = std::min(row - std::min(row, edit.painted.top), most);
        return top - static_cast<int32_t>(above) * height;
    };
    // One pel at least: painting also brings the scroll bars up to date.
    place.top = std::max(upperEnd(first), place.bottom + 1);
    place.bottom = std::max(upperEnd(last + 1), place.bottom);
    if (edit.painted.hasHighLetters)
        place = intersect(area, withReach(place, height));
    if (place.bottom < place.top)
        WinInvalidateRect(window, &place, false);
}

// With the selection and the cursor.
static std::pair<size_t, size_t> markedRows(WindowHandle window)
{
    const TextRows& rows = rowsOf(window);
    const EditedText& edited = editOf(window).edited;
    return {std::min(rows.rowOf(edited.start()), rowOfCursor(window)), rows.rowOf(edited.end())};
}

void showMarks(WindowHandle window)
{
    const Painted& painted = editOf(window).painted;
    showRows(window, painted.firstMarked, painted.lastMarked);
    const auto [first, last] = markedRows(window);
    showRows(window, first, last);
}

static void drawText(WindowHandle window, SpaceHandle space, size_t row, const PelRect& place,
                     int32_t color)
{
    const MultiLineEdit& edit = editOf(window);
    const size_t start = edit.rows.start(row);
    std::string_view rest =
        std::string_view(edit.edited.text).substr(start, edit.rows.end(row) - start);
    Ruler ruler(window);
    const uint32_t bidi = ruler.bidiOf(row);
    setSpaceBidi(space, bidi);
    const bool fromRight = isReadFromRight(bidi);
    const int32_t width = fromRight ? ruler.widthOfRow(row) : 0;
    // The place is counted from the side where the row begins.
    for (int32_t x = 0; !rest.empty() && (fromRight || place.left + x < place.right);) {
        const std::string_view run = firstRun(rest);
        PelRect runPlace = place;
        runPlace.left += fromRight ? width - x - ruler.widthOf(run, bidi) : x;
        const std::string_view seen = ruler.seenPart(run, bidi, place.right - runPlace.left);
        if (runPlace.left < place.right)
            WinDrawText(space, static_cast<int32_t>(seen.size()), seen.data(), &runPlace, color, 0,
                        TEXT_VCENTER);
        if (seen.size() < run.size())
            return;
        x += ruler.widthOf(run, bidi);
        rest.remove_prefix(run.size());
        if (!rest.empty())
            x = ruler.after(takeCharacter(rest), x);
    }
}

struct Colors
{
    int32_t ground, text, selected, selectedText;
};

// From the text's left end to that of the area.
static PelRect placeOfRow(WindowHandle window, const PelRect& area, size_t row)
{
    const MultiLineEdit& edit = editOf(window);
    const int32_t height = Ruler(window).lineHeight();
    const int32_t top = area.top - static_cast<int32_t>(row - edit.top) * height;
    return {area.left - edit.shift + indentOf(window, row), top - height, area.right, top};
}

static std::vector<Span> selectedIn(WindowHandle window, size_t row)
{
    const MultiLineEdit& edit = editOf(window);
    const size_t start = edit.rows.start(row), end = edit.rows.end(row);
    const size_t from = std::clamp(edit.edited.start(), start, end);
    const size_t to = std::clamp(edit.edited.end(), start, end);
    if (from == to)
        return {};
    Ruler ruler(window);
    std::vector<Span> spans = ruler.spans(row, from, to);
    if (edit.edited.text[to - 1] != '\n' || spans.empty())
        return spans;
    if (ruler.isFromRight(row)) // the line end
        spans.front().left -= scaled(4);
    else
        spans.back().right += scaled(4);
    return spans;
}

// On its ground, also what reaches into it from the rows beside.
static void drawSelection(WindowHandle window, SpaceHandle space, const PelRect& area, size_t row,
                          const Colors& colors)
{
    const MultiLineEdit& edit = editOf(window);
    const size_t beside = edit.painted.hasHighLetters ? 1 : 0;
    const size_t first = std::max(row, edit.top + beside) - beside;
    const size_t last = std::min(row + beside, edit.rows.count() - 1);
    const PelRect place = placeOfRow(window, area, row);
    for (const Span& span : selectedIn(window, row)) {
        const PelRect selected{place.left + span.left, place.bottom, place.left + span.right,
                               place.top};
        const Clip clip(space, selected);
        WinFillRect(space, &selected, colors.selected);
        for (size_t i = first; i <= last; ++i)
            drawText(window, space, i, placeOfRow(window, area, i), colors.selectedText);
    }
}

// Between characters, or under the one that the next key replaces.
static PelRect caretPlace(WindowHandle window, const PelRect& place, size_t row)
{
    const EditedText& edited = editOf(window).edited;
    const int32_t thickness = scaled(1);
    if (overwrites(window) && edited.cursor < rowsOf(window).end(row))
        for (const Span& span :
             Ruler(window).spans(row, edited.cursor, edited.after(edited.cursor)))
            return {place.left + span.left, place.bottom, place.left + span.right,
                    place.bottom + 2 * thickness};
    int32_t x = place.left + Ruler(window).cursorAt(row, edited.cursor);
    if (hasStyle(window, MLS_WORDWRAP)) // blanks at a row's end go on out of sight
        x = std::max(std::min(x, place.right - thickness),
                     textArea(window).left - editOf(window).shift);
    return {x, place.bottom, x + thickness, place.top};
}

static void drawCaret(WindowHandle window, SpaceHandle space, const PelRect& place, size_t row,
                      int32_t color)
{
    MultiLineEdit& edit = editOf(window);
    const PelRect caret = caretPlace(window, place, row);
    edit.caret.place = caret;
    if (edit.caret.isLit && !edit.edited.hasSelection())
        WinFillRect(space, &caret, color);
    if (!hasStyle(window, MLS_READONLY))
        setTextCursor(window, caret);
}

static Colors colorsOf(WindowHandle window)
{
    Colors colors{};
    colors.ground = windowColor(window, PP_BACKGROUND, SYSCLR_FIELD_BACKGROUND);
    colors.text =
        textColor(window, hasStyle(window, MLS_READONLY) ? SYSCLR_OUTPUT_TEXT : SYSCLR_WINDOW_TEXT,
                  colors.ground);
    colors.selected = windowColor(window, PP_HILITE_BACKGROUND, SYSCLR_HILITE_BACKGROUND);
    colors.selectedText = windowColor(window, PP_HILITE_FOREGROUND, SYSCLR_HILITE_TEXT);
    if (WinQueryFocus(WINDOW_DESKTOP) != window) {
        colors.selected = quietAccent(colors.ground, colors.selected);
        colors.selectedText = colors.text;
    }
    colors.ground = fadedGround(window, colors.ground);
    return colors;
}

// Whether letters there may be higher than their rows.
static bool hasHighLetters(WindowHandle window, size_t first, size_t last)
{
    const MultiLineEdit& edit = editOf(window);
    const size_t start = edit.rows.start(first);
    const size_t end = edit.rows.end(std::min(last, edit.rows.count() - 1));
    return graphics::needsOrder(std::string_view(edit.edited.text).substr(start, end - start),
                                WinQueryWindowULong(window, QWL_BIDI));
}

void paint(WindowHandle window)
{
    arrange(window);
    MultiLineEdit& edit = editOf(window);
    const PelRect all = placeOf(window), area = textArea(window);
    const int32_t height = Ruler(window).lineHeight();
    const size_t behind = edit.top + static_cast<size_t>((heightOf(area) + height - 1) / height);
    const bool isHigh = hasHighLetters(window, edit.top, behind);
    if (edit.hasScrolled() || area.right != edit.painted.right ||
        isHigh > edit.painted.hasHighLetters)
        redraw(window);
    const auto [firstMarked, lastMarked] = markedRows(window);
    edit.painted = {edit.top, edit.shift, area.right, firstMarked, lastMarked, isHigh};
    edit.caret.place = {};
    const Colors colors = colorsOf(window);
    const Painting painting(window);
    selectFont(window, painting);
    if (hasStyle(window, MLS_BORDER))
        drawFrame(window, painting, colors.ground);
    else
        WinFillRect(painting, &all, colors.ground);

    const Clip clip(painting, area);
    const PelRect wanted = isHigh ? withReach(painting.area, height) : painting.area;
    const int32_t above = std::max(area.top - wanted.top, 0) / height;
    const int32_t below = std::max(area.top - wanted.bottom, 0) / height;
    const size_t first = edit.top + static_cast<size_t>(above);
    const size_t end =
        std::min({behind, edit.top + static_cast<size_t>(below) + 1, edit.rows.count()});
    for (size_t row = first; row < end; ++row)
        drawText(window, painting, row, placeOfRow(window, area, row), colors.text);
    for (size_t row = first; row < end; ++row)
        drawSelection(window, painting, area, row, colors);
    const size_t cursorRow = rowOfCursor(window);
    if (cursorRow >= edit.top && cursorRow < behind)
        drawCaret(window, painting, placeOfRow(window, area, cursorRow), cursorRow, colors.text);
}

}
