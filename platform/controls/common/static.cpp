#include "platform/controls/static.h"
#include "platform/controls/common/control.h"
#include "platform/graphics/bidi.h"
#include "platform/window/menus/mnemonics.h"
#include <algorithm>

namespace {

struct Static : ControlData
{
    uint32_t picture = 0; // maybe deleted since
};

uint32_t kindOf(WindowHandle window) { return windowStyle(window) & SS_KIND; }

void drawText(SpaceHandle space, const PelRect& place, const std::string& text, int32_t color,
              uint32_t flags)
{
    const std::vector<LabelRow> rows =
        flags & TEXT_WORDBREAK ? rowsOfLabel(space, text, widthOf(place), flags & TEXT_MNEMONIC)
                               : std::vector<LabelRow>{{text, querySpaceBidi(space)}};
    const auto count = static_cast<int32_t>(rows.size());
    const int32_t lineHeight = rowHeightIn(space, text.c_str(), heightOf(place), count);
    const int32_t spare = heightOf(place) - count * lineHeight;
    int32_t top = place.top;
    if (flags & TEXT_VCENTER)
        top -= std::max(spare, 0) / 2;
    else if (flags & TEXT_BOTTOM)
        top -= spare;
    for (const LabelRow& row : rows) {
        setSpaceBidi(space, row.bidi);
        drawLabel(space, {place.left, top - lineHeight, place.right, top}, row.text.c_str(), color,
                  flags & (TEXT_CENTER | TEXT_RIGHT | TEXT_HALFTONE | TEXT_MNEMONIC));
        top -= lineHeight;
    }
}

void paintText(WindowHandle window, SpaceHandle space, const PelRect& place)
{
    const int32_t ground = groundColor(window);
    WinFillRect(space, &place, ground);
    drawText(space, place, textOf(window), textColor(window, SYSCLR_STATIC_TEXT, ground),
             windowStyle(window));
}

void paintFrame(SpaceHandle space, const PelRect& place, int32_t color)
{
    drawPlate(space, place, 0, NO_COLOR, color);
}

// Only the lines and the text: other controls lie inside.
void paintGroupBox(WindowHandle window, SpaceHandle space, const PelRect& place)
{
    const int32_t ground = groundColor(window);
    const int32_t color = textColor(window, SYSCLR_STATIC_TEXT, ground);
    const std::string text = textOf(window);
    const PelSize label = labelSize(space, text.c_str(), TEXT_MNEMONIC);
    const int32_t lineHeight = rowHeight(space, needsHighRows(text));
    const int32_t radius = scaled(4), gap = scaled(4);
    const int32_t free = place.right - place.left - label.cx;
    const int32_t indent = std::clamp(free - gap, gap, scaled(10)); // less in a narrow box

    PelRect frame = place;
    if (!text.empty())
        frame.top -= lineHeight / 2;
    drawPlate(space, frame, radius, NO_COLOR,
              colorOr(window, PP_BORDER, mixColors(ground, color, 20)));
    if (text.empty())
        return;
    const int32_t width = std::min(label.cx, free + label.cx - indent - gap);
    const int32_t left = isMirrored(window) ? place.right - indent - width : place.left + indent;
    const PelRect words{left, place.top - lineHeight, left + width, place.top};
    const PelRect behind{words.left - gap, words.bottom, words.right + gap, words.top};
    WinFillRect(space, &behind, ground);
    const bool fits = widthOf(words) >= label.cx; // then an italic letter may lean out
    drawLabel(space, {words.left, words.bottom, fits ? behind.right : words.right, words.top},
              text.c_str(), color, TEXT_MNEMONIC);
}

void paint(WindowHandle window)
{
    const PelRect place = placeOf(window);
    const Painting painting(window);
    switch (kindOf(window)) {
    case SS_TEXT:
        return paintText(window, painting, place);
    case SS_GROUPBOX:
        return paintGroupBox(window, painting, place);
    case SS_IMAGE:
    case SS_ICON:
    case SS_BITMAP:
        WinFillRect(painting, &place, groundColor(window));
        drawPicture(painting, place, dataOf<Static>(window).picture);
        return;
    case SS_FOREGROUNDFRAME:
        return paintFrame(painting, place, windowColor(window, PP_FOREGROUND, SYSCLR_FRAME));
    case SS_HALFTONEFRAME:
        return paintFrame(painting, place,
                          windowColor(window, PP_FOREGROUND, SYSCLR_HALFTONE_FRAME));
    case SS_BACKGROUNDFRAME:
        return paintFrame(painting, place, groundColor(window));
    default:
        WinFillRect(painting, &place, groundColor(window));
    }
}

bool isSeeThrough(uint32_t style)
{
    const uint32_t kind = style & SS_KIND;
    return (kind == SS_TEXT && !(style & SS_FILLED)) || kind == SS_GROUPBOX ||
           (kind >= SS_FOREGROUNDFRAME && kind <= SS_BACKGROUNDFRAME);
}

bool answersTo(WindowHandle window, uint32_t character)
{
    const uint32_t style = windowStyle(window), kind = style & SS_KIND;
    const bool showsMnemonic = kind == SS_GROUPBOX || (kind == SS_TEXT && style & TEXT_MNEMONIC);
    return showsMnemonic && hasMnemonic(textOf(window).c_str(), character);
}
}

static MessageWord staticProcedure(WindowHandle window, uint32_t message, MessageWord p1,
                                   MessageWord p2)
{
    switch (message) {
    case WM_PAINT:
        paint(window);
        return 0;
    case WM_HITTEST:
        return signedWord(HIT_TRANSPARENT);
    case WM_QUERYDLGCODE:
        return DLGC_STATIC;
    case WM_MATCHMNEMONIC:
        return answersTo(window, static_cast<uint32_t>(p1));
    case SM_SETHANDLE:
        dataOf<Static>(window).picture = static_cast<uint32_t>(p1);
        redraw(window);
        return 1;
    case SM_QUERYHANDLE:
        return dataOf<Static>(window).picture;
    }
    return controlProcedure(window, message, p1, p2);
}

static constinit WindowClass staticClass{.number = CLASS_STATIC,
                                         .procedure = staticProcedure,
                                         .makeData = makeData<Static>,
                                         .isSeeThrough = isSeeThrough};
ADD_WINDOW_CLASS(staticClass)
