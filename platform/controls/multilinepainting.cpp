/*
 * Draws a multi-line edit field and asks for its redrawing. A paint runs arrange first, picks the
 * colors, draws the ground and then goes down the rows from the top one to the lower edge of the
 * text area. A row is drawn whole in the plain color, and its selected part is drawn once more on
 * top; the cursor's row also gets the caret. Text, selection and caret are all measured by a Ruler
 * from the start of the row, so they line up.
 */
#include "platform/controls/multilineparts.h"
#include "platform/graphics/characters.h"
#include <algorithm>

namespace multiline {

// While the field is frozen the call is dropped and not noted down for later.
void show(WindowHandle window)
{
    if (!editOf(window).isFrozen)
        redraw(window);
}

// One row, or a part of it, from its place on.
static void drawPart(WindowHandle window, SpaceHandle space, size_t rowStart, size_t from,
                     size_t to, PelRect place, int32_t color)
{
    const std::string& text = editOf(window).edited.text;
    Ruler ruler(window);
    // Measured from the start of the row even when the part begins later, because what ruler.after
    // adds can depend on the position, as with tabs.
    int32_t x = ruler.measure(rowStart, from), runStart = x;
    std::string run;
    // drawRun moves place.left, so the first value is kept for later runs and for the width in the
    // loop.
    const int32_t left = place.left;
    auto drawRun = [&] {
        if (run.empty())
            return;
        place.left = left + runStart;
        WinDrawText(space, -1, run.c_str(), &place, color, 0, 0);
        run.clear();
    };
    std::string_view rest = std::string_view(text).substr(from, to - from);
    while (!rest.empty() && x < place.right - left) {
        const std::string_view before = rest;
        const char32_t character = graphics::takeCharacter(rest);
        // Control characters are not drawn; they end the run, and the next one starts where the
        // ruler goes on. "ab", tab, "c" gives two calls, one for "ab" and one for "c". Zeros end a
        // run too, so c_str() holds all of it.
        if (character < ' ')
            drawRun();
        else
            run += before.substr(0, before.size() - rest.size());
        x = ruler.after(character, x);
        if (character < ' ')
            runStart = x;
    }
    drawRun();
}

struct Colors
{
    int32_t ground, text, selected, selectedText;
};

static void drawRow(WindowHandle window, SpaceHandle space, size_t row, const PelRect& place,
                    const Colors& colors)
{
    const MultiLineEdit& edit = editOf(window);
    const size_t start = edit.rows.start(row), end = edit.rows.end(row);
    drawPart(window, space, start, start, end, place, colors.text);

    // Cuts the selection down to this row. With a row from 10 to 20, a selection from 15 to 30
    // gives 15 to 20, and one from 30 to 40 gives 20 to 20, which is nothing.
    const size_t from = std::clamp(edit.edited.start(), start, end);
    const size_t to = std::clamp(edit.edited.end(), start, end);
    if (from == to)
        return;
    Ruler ruler(window);
    const bool hasLineEnd = edit.edited.text[to - 1] == '\n'; // shown as a little more
    const PelRect selected{place.left + ruler.measure(start, from), place.bottom,
                           place.left + ruler.measure(start, to) + (hasLineEnd ? scaled(4) : 0),
                           place.top};
    WinFillRect(space, &selected, colors.selected);
    drawPart(window, space, start, from, to, {place.left, place.bottom, place.right, place.top},
             colors.selectedText);
}

// The bar is drawn only when lit and without a selection, but the place of the text cursor is
// passed on in both cases unless the field is read-only.
static void drawCaret(WindowHandle window, SpaceHandle space, const PelRect& place, size_t rowStart,
                      int32_t color)
{
    const MultiLineEdit& edit = editOf(window);
    const int32_t x = place.left + Ruler(window).measure(rowStart, edit.edited.cursor);
    const PelRect line{x, place.bottom, x + scaled(1), place.top};
    if (edit.caret.isLit && !edit.edited.hasSelection())
        WinFillRect(space, &line, color);
    if (!hasStyle(window, MLS_READONLY))
        setTextCursor(window, line);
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
    // Without the focus the selection stays visible, but paler and with its text in the plain
    // color.
    if (WinQueryFocus(WINDOW_DESKTOP) != window) {
        colors.selected = mixColors(colors.ground, colors.selected, 20);
        colors.selectedText = colors.text;
    }
    if (!WinIsWindowEnabled(window))
        colors.ground = mixColors(colors.ground, surroundingColor(window), 60);
    return colors;
}

void paint(WindowHandle window)
{
    arrange(window);
    const MultiLineEdit& edit = editOf(window);
    const Colors colors = colorsOf(window);
    const Painting painting(window);
    selectFont(window, painting);
    const PelRect all = placeOf(window), area = textArea(window);
    if (hasStyle(window, MLS_BORDER))
        drawFrame(window, painting, colors.ground);
    else
        WinFillRect(painting, &all, colors.ground);

    const Clip clip(painting, area);
    const int32_t height = Ruler(window).lineHeight();
    const size_t cursorRow = edit.rows.rowOf(edit.edited.cursor);
    // Coordinates grow upwards, so rows go down by subtraction: with the area's top at 100 and a
    // height of 16, the first row lies from 84 to 100 and the next from 68 to 84. Scrolling
    // sideways moves only the left edge.
    PelRect place{area.left - edit.shift, area.top - height, area.right, area.top};
    for (size_t row = edit.top; row < edit.rows.count() && place.top > area.bottom; ++row) {
        drawRow(window, painting, row, place, colors);
        if (row == cursorRow)
            drawCaret(window, painting, place, edit.rows.start(row), colors.text);
        place.top -= height;
        place.bottom -= height;
    }
}

}
