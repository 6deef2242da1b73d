/*
 * Paints the entry field in layers: the ground, the whole text, the selected stretches once more
 * in their own colors, and the caret. One Line made for the painting gives all their places, so
 * they agree. paint also leaves the caret's place in the field, empty when it is out of sight.
 */
#include "platform/controls/common/scrolling.h"
#include "platform/controls/text/entryparts.h"
#include <algorithm>

namespace entry {

static void drawText(SpaceHandle space, const Line& line, int32_t color)
{
    PelRect place{line.left(), line.area.bottom, line.area.right, line.area.top};
    // Bottom and top of the area add up to the window's height, 1 + 19 = 20, so high letters may
    // reach into the edge while the sides are cut off.
    const Clip clip(space, {line.area.left, 0, line.area.right, line.area.top + line.area.bottom});
    if (place.left < place.right)
        WinDrawText(space, -1, line.shown().c_str(), &place, color, 0, TEXT_VCENTER);
}

// As high as the text, in the middle of the field.
static PelRect linePlace(SpaceHandle space, const PelRect& area)
{
    const int32_t height = labelSize(space, "").cy;
    // An area from 1 to 19 and a text 12 high give a bottom of 4. Text higher than the area starts
    // at its bottom.
    const int32_t bottom = area.bottom + std::max(heightOf(area) - height, 0) / 2;
    return {area.left, bottom, area.right, bottom + height};
}

// Shown only while the keys go there.
static void drawSelection(WindowHandle window, SpaceHandle space, const Line& line)
{
    const EntryField& field = fieldOf(window);
    const size_t from = field.edited.start(), to = field.edited.end();
    if (from == to || WinQueryFocus(WINDOW_DESKTOP) != window)
        return;
    PelRect place = linePlace(space, line.area);
    // The whole line is drawn again inside each clip instead of the selected part alone, so no
    // letter shifts. Clamping keeps stretches that are out of sight off the edges.
    for (const Span& span : line.spans(from, to)) {
        place.left = std::clamp(span.left, line.area.left, line.area.right);
        place.right = std::clamp(span.right, line.area.left, line.area.right);
        const Clip clip(space, place);
        WinFillRect(space, &place,
                    windowColor(window, PP_HILITE_BACKGROUND, SYSCLR_HILITE_BACKGROUND));
        drawText(space, line, windowColor(window, PP_HILITE_FOREGROUND, SYSCLR_HILITE_TEXT));
    }
}

// Between characters, or under the one that the next key replaces.
static PelRect caretPlace(WindowHandle window, SpaceHandle space, const Line& line)
{
    const EditedText& edited = fieldOf(window).edited;
    const int32_t x = line.xOf(edited.cursor), thickness = scaled(1);
    const PelRect place = linePlace(space, line.area);
    // Only the first span counts; without one, the upright caret below is used.
    if (overwrites(window))
        for (const Span& span : line.spans(edited.cursor, edited.after(edited.cursor)))
            return {span.left, place.bottom, span.right, place.bottom + 2 * thickness};
    return {x, place.bottom, x + thickness, place.top};
}

void paint(WindowHandle window)
{
    EntryField& field = fieldOf(window);
    int32_t ground = windowColor(window, PP_BACKGROUND, SYSCLR_FIELD_BACKGROUND);
    // What can't be typed into a combo box can still be chosen there.
    const bool isLocked = hasStyle(window, ES_READONLY) && !isPart(window);
    const int32_t color =
        textColor(window, isLocked ? SYSCLR_OUTPUT_TEXT : SYSCLR_WINDOW_TEXT, ground);
    ground = fadedGround(window, ground);

    // The Line measures in the space it will be drawn in, so the painting comes first.
    const Painting painting(window);
    const Line line(window, painting);
    const PelRect place = placeOf(window);
    if (windowStyle(window) & ES_MARGIN)
        drawFrame(window, painting, ground);
    else
        WinFillRect(painting, &place, ground);
    drawText(painting, line, color);
    drawSelection(window, painting, line);
    const PelRect caret = caretPlace(window, painting, line);
    const bool fits = caret.left >= line.area.left && caret.left <= line.area.right;
    field.caret.place = fits ? caret : PelRect{};
    if (field.caret.isLit && !field.edited.hasSelection() && fits)
        WinFillRect(painting, &caret, color);
    // The system learns the place even while the caret is dark.
    if (!(windowStyle(window) & (ES_UNREADABLE | ES_READONLY)))
        setTextCursor(window, caret);
}

}
