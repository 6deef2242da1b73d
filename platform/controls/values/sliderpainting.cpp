// Where the parts of a slider are, and how they look.
#include "platform/controls/values/sliderparts.h"
#include <algorithm>
#include <math.h>

namespace slider {

// The style bit serves as the index. The arm's tick, snapping and the tick messages refer to this
// scale, while the other one just takes up room and is drawn.
Scale& primaryScale(WindowHandle window)
{
    return sliderOf(window).scales[hasStyle(window, SLS_PRIMARYSCALE2)];
}

// Works out how far the scale reaches away from the arm or shaft, and half the extent of its first
// and last labels along the shaft. The result is cached, since a Layout is built for nearly every
// action and measuring text needs a presentation space.
static void measure(WindowHandle window, Scale& scale)
{
    if (scale.reach != UNKNOWN)
        return;
    // Setting reach to 0 also marks the scale as measured, so an empty scale is not measured
    // again.
    scale.reach = scale.firstText = scale.lastText = 0;
    const bool isVertical = hasStyle(window, SLS_VERTICAL);
    const WindowSpace space(window);
    for (const Tick& tick : scale.ticks) {
        const PelSize size = tick.text.empty() ? PelSize{} : labelSize(space, tick.text.c_str());
        const int32_t text = tick.text.empty() ? 0 : scaled(2) + (isVertical ? size.cx : size.cy);
        // A tick 6 long with a label 12 high and gaps of 2 reaches 2 + 6 + 2 + 12 = 22. A tick
        // with neither line nor label takes no room at all.
        if (tick.length || text)
            scale.reach = std::max(scale.reach, scaled(2) + tick.length + text);
        // Overwritten on each turn, so the last tick's value is what remains. Half the label is
        // rounded up: 31 gives 16.
        scale.lastText = ((isVertical ? size.cy : size.cx) + 1) / 2;
        if (&tick == &scale.ticks.front())
            scale.firstText = scale.lastText;
    }
}

// Has to be called after any change to tick lengths, texts, counts or the font, or layouts go on
// using the old measurements. Only reach is marked, as measure() then renews the label sizes too.
void changeScales(WindowHandle window)
{
    for (Scale& scale : sliderOf(window).scales)
        scale.reach = UNKNOWN;
    redraw(window);
}

// Takes a snapshot of the geometry from the window's size, its style and the stored settings, so
// it is out of date once one of these changes. It reckons along and across the shaft, whichever
// way that lies, and rect() turns the result into window coordinates. In arm, cx therefore runs
// along the shaft and cy across it.
Layout::Layout(WindowHandle window)
{
    Slider& slider = sliderOf(window);
    const uint32_t style = windowStyle(window);
    isVertical = style & SLS_VERTICAL;
    isHomeLast = style & SLS_HOMETOP;
    const PelSize size = windowSize(window);
    const int32_t along = isVertical ? size.cy : size.cx;
    const int32_t across = isVertical ? size.cx : size.cy;
    // A read-only slider with a ribbon is shown as a progress bar: a thicker shaft and an arm of
    // no length, so that the ribbon can fill the shaft completely. For an owner who draws, cy
    // stays larger, as armOf() makes a square of it.
    const bool isBar = style & SLS_READONLY && style & SLS_RIBBONSTRIP;
    breadth = slider.shaftBreadth ? slider.shaftBreadth : scaled(isBar ? 8 : 4);
    arm = {slider.armSize.cx ? slider.armSize.cx : scaled(isBar ? 0 : 16),
           slider.armSize.cy ? slider.armSize.cy
                             : scaled(isBar && !(style & SLS_OWNERDRAW) ? 8 : 16)};

    const bool buttonsFirst = style & SLS_BUTTONSBOTTOM, buttonsLast = style & SLS_BUTTONSTOP;
    buttonSize = (buttonsFirst || buttonsLast) && !(style & SLS_READONLY) ? scaled(18) : 0;
    // Two buttons of 18 and a margin of 4 take 40. If both button styles are set, the buttons go
    // to the start.
    const int32_t margin = scaled(4), buttons = buttonSize ? 2 * buttonSize + margin : 0;
    const int32_t reach = std::max(arm.cy, breadth) / 2 + scaled(1);
    auto& [one, other] = slider.scales;
    measure(window, one);
    measure(window, other);
    // The texts at the ends have room, unless they took the shaft's.
    const auto roomFor = [&](int32_t text) {
        // The outermost ticks lie half an arm inside the shaft, so only the rest of the label
        // needs room: 30 + 2 - 8 = 24 for an arm of 16. The cap of a quarter of the window leaves
        // at least some shaft between long labels. A negative result is overruled by the margin.
        return std::min(text + scaled(2) - arm.cx / 2, along / 4);
    };
    const int32_t homeRoom = roomFor(std::max(one.firstText, other.firstText));
    const int32_t farRoom = roomFor(std::max(one.lastText, other.lastText));
    // With the home end last, the labels of the far end stand at the start, so the two rooms
    // change places.
    start = std::max(margin + (buttonsFirst ? buttons : 0), isHomeLast ? farRoom : homeRoom);
    const int32_t lowest = reach + other.reach;
    const int32_t highest = across - reach - one.reach;
    // The second scale needs its reach below the shaft and the first one above it. Taking the
    // maximum last means that the lower side keeps its room if both do not fit. In 40 pels, with 9
    // for half the arm and 22 for the first scale, the middle moves from 20 down to 9.
    middle = style & SLS_BOTTOM ? lowest
             : style & SLS_TOP  ? highest
                                : std::max(std::min(across / 2, highest), lowest);
    // A place set by the program replaces the computed one. It names the shaft's lower left
    // corner, hence the half breadth added to get the middle. This must come before the length,
    // which is counted from the start.
    if (const auto& place = slider.shaftPlace) {
        start = isVertical ? place->y : place->x;
        middle = (isVertical ? place->x : place->y) + breadth / 2;
    }
    const int32_t end =
        std::max(margin + (buttonsFirst ? 0 : buttons), isHomeLast ? homeRoom : farRoom);
    length = std::max(along - start - end, 0);
    buttonStart = buttonsFirst ? margin : along - buttons;
    // The whole arm stays on the shaft, so its centre can move by the length less one arm: 292 -
    // 16 = 276. A window too small for that gives 0, never a negative travel.
    travel = std::max(length - arm.cx, 0);
}

// The members are left, bottom, right and top, with the origin at the lower left, so low values
// lie at the bottom or on the left.
PelRect Layout::rect(int32_t from, int32_t to, int32_t low, int32_t high) const
{
    return isVertical ? PelRect{low, from, high, to} : PelRect{from, low, to, high};
}

PelRect Layout::shaft() const
{
    const int32_t low = middle - breadth / 2;
    // Adding the breadth to the low edge keeps odd sizes whole: a breadth of 5 around 50 runs from
    // 48 to 53.
    return rect(start, start + length, low, low + breadth);
}

// Gives the arm's centre, not its edge. With a start of 4, an arm of 16 and a travel of 276,
// offset 0 lies at 12, or at 288 if the home end is last.
int32_t Layout::placeOf(int32_t offset) const
{
    const int32_t from = start + arm.cx / 2;
    return isHomeLast ? from + travel - offset : from + offset;
}

// The inverse of placeOf(), but places beyond the ends are pulled back, so a drag past the shaft
// stops at its end.
int32_t Layout::offsetAt(int32_t place) const
{
    const int32_t from = place - start - arm.cx / 2;
    return std::clamp(isHomeLast ? travel - from : from, 0, travel);
}

PelRect Layout::armAt(int32_t offset) const
{
    const int32_t from = placeOf(offset) - arm.cx / 2, low = middle - arm.cy / 2;
    return rect(from, from + arm.cx, low, low + arm.cy);
}

PelRect Layout::button(int32_t which) const
{
    // The button that raises the offset lies second, except when the home end is last. Each button
    // thus lies on the side towards which it moves the arm. drawButton() picks its arrow by the
    // same test.
    const bool isSecond = (which > 0) != isHomeLast;
    const int32_t from = buttonStart + (isSecond ? buttonSize : 0);
    return rect(from, from + buttonSize, middle - buttonSize / 2, middle + buttonSize / 2);
}

int32_t tickOffset(const Scale& scale, int32_t tick, const Layout& layout)
{
    const auto gaps = static_cast<int64_t>(scale.ticks.size()) - 1;
    // A fixed spacing is counted in pels from the home end; without one the ticks share the travel
    // evenly. Of 11 ticks over 276, tick 3 lies at 828 / 10 = 82 and the last exactly at 276. A
    // single tick lies at 0. The product is taken in 64 bits so that it cannot overflow.
    const int64_t offset = scale.spacing ? int64_t{tick} * scale.spacing
                           : gaps > 0    ? int64_t{tick} * layout.travel / gaps
                                         : 0;
    // Ticks that do not fit gather at the end: with a spacing of 30, tick 10 would be at 300 and
    // is put at 276.
    return static_cast<int32_t>(std::min<int64_t>(offset, layout.travel));
}

int32_t offsetOf(WindowHandle window, const Spot& spot, const Layout& layout)
{
    // With a fixed spacing offsets are absolute and do not stretch with the window. They also stay
    // as they are if either travel is 0, which would leave nothing to scale by.
    if (!spot.travel || !layout.travel || primaryScale(window).spacing)
        return spot.offset;
    return static_cast<int32_t>(lround(double(spot.offset) * layout.travel / spot.travel));
}

int32_t armOffset(WindowHandle window, const Layout& layout)
{
    const Slider& slider = sliderOf(window);
    // The tick takes precedence and the stored spot is ignored while there is one, so the arm
    // stays on its tick when the window or the scale changes.
    if (slider.tick != NO_TICK)
        return tickOffset(primaryScale(window), slider.tick, layout);
    const int32_t offset = offsetOf(window, slider.spot, layout);
    // The cut applies to the answer alone. The stored spot keeps its value, so the arm returns to
    // it when the window grows again.
    return layout.travel ? std::min(offset, layout.travel) : offset;
}

int32_t nearestTick(WindowHandle window, int32_t offset, const Layout& layout)
{
    const Scale& scale = primaryScale(window);
    int32_t nearest = 0;
    for (int32_t tick = 1; tick < static_cast<int32_t>(scale.ticks.size()); ++tick)
        if (abs(tickOffset(scale, tick, layout) - offset) <
            abs(tickOffset(scale, nearest, layout) - offset))
            nearest = tick;
    return nearest;
}

// The colours for one painting. The ground comes first because text and accent are worked out
// against it. For a disabled window the parts are blended towards the ground, while text keeps its
// colour.
struct Colors
{
    int32_t ground, text, shaft, accent, arm, edge;

    explicit Colors(WindowHandle window) : ground(groundColor(window))
    {
        text = textColor(window, SYSCLR_STATIC_TEXT, ground);
        shaft = knobColor(window, systemColor(SYSCLR_FIELD_DECORATION));
        accent = accentOf(window, ground);
        arm = knobColor(window, systemColor(SYSCLR_BUTTON_LIGHT));
        edge = mixColors(systemColor(SYSCLR_BUTTON_DARK), systemColor(SYSCLR_MENU_TEXT), 25);
        if (!WinIsWindowEnabled(window))
            for (int32_t* color : {&shaft, &accent, &arm, &edge})
                *color = mixColors(*color, ground, 55);
    }
};

// True means that the owner has painted the part and the slider must not paint over it. WinSendMsg
// returns only after the owner's handler has run, so the record can live on the stack, but that
// handler may also destroy the window.
static bool isDrawnByOwner(WindowHandle window, SpaceHandle space, SliderItem item,
                           const PelRect& place)
{
    if (!hasStyle(window, SLS_OWNERDRAW))
        return false;
    OwnerItem record{.window = window, .space = space, .rectangle = place, .item = item};
    return WinSendMsg(WinQueryWindow(window, QW_OWNER), WM_DRAWITEM,
                      WinQueryWindowUShort(window, QWS_ID), reinterpret_cast<MessageWord>(&record));
}

// The first scale is above or to the right of the shaft, the second on the other side.
static void drawScale(WindowHandle window, SpaceHandle space, int32_t which, const Layout& layout,
                      const Colors& colors)
{
    const Scale& scale = sliderOf(window).scales[which];
    const int32_t direction = which ? -1 : 1;
    const int32_t near =
        layout.middle + direction * (std::max(layout.arm.cy, layout.breadth) / 2 + scaled(2));
    for (size_t i = 0; i < scale.ticks.size(); ++i) {
        const Tick& tick = scale.ticks[i];
        const int32_t at = layout.placeOf(tickOffset(scale, static_cast<int32_t>(i), layout));
        const int32_t far = near + direction * tick.length;
        // On the second scale far lies below near, so the two are put in order for the rectangle.
        const PelRect line =
            layout.rect(at, at + scaled(1), std::min(near, far), std::max(near, far));
        if (tick.length)
            WinFillRect(space, &line, colors.edge);
        if (tick.text.empty())
            continue;
        const PelSize size = labelSize(space, tick.text.c_str());
        const int32_t along = layout.isVertical ? size.cy : size.cx;
        const int32_t across = layout.isVertical ? size.cx : size.cy;
        const int32_t gap = far + direction * scaled(2);
        // The label is centred on the tick and grows away from the shaft. If a line ends at 66, a
        // label 12 high takes 68 to 80; on the second scale, a line ending at 34 puts it at 20 to
        // 32.
        PelRect place = layout.rect(at - along / 2, at - along / 2 + along,
                                    which ? gap - across : gap, which ? gap : gap + across);
        place.right += scaled(4); // the last letter may lean out
        drawLabel(space, place, tick.text.c_str(), colors.text);
    }
}

static void drawButton(WindowHandle window, SpaceHandle space, int32_t which, const Layout& layout,
                       const Colors& colors)
{
    const PelRect place = layout.button(which);
    const bool isForward = (which > 0) != layout.isHomeLast;
    const int32_t glyph = layout.isVertical ? (isForward ? SYSBITMAP_UP : SYSBITMAP_DOWN)
                                            : (isForward ? SYSBITMAP_RIGHT : SYSBITMAP_LEFT);
    // The button looks pressed until it is released, even while the pointer is outside it and
    // repeat() makes no steps.
    const bool isDown = sliderOf(window).button == which;
    drawPlate(space, place, scaled(3), mixColors(colors.arm, colors.text, isDown ? 18 : 0),
              colors.edge);
    drawGlyph(space, place, glyph, colors.text);
}

// The way that the arm has come.
static PelRect ribbonOf(const Layout& layout, int32_t offset)
{
    PelRect ribbon = layout.shaft();
    // The edge on the far side is drawn back to the arm's centre, so the ribbon starts at the home
    // end. With the home end last, that is the left or bottom edge.
    const int32_t end = layout.placeOf(offset);
    (layout.isVertical ? (layout.isHomeLast ? ribbon.bottom : ribbon.top)
                       : (layout.isHomeLast ? ribbon.left : ribbon.right)) = end;
    return ribbon;
}

// A bar has no arm of its own, but its owner may draw a square one, which stays on the shaft.
static PelRect armOf(const Layout& layout, int32_t offset)
{
    if (layout.arm.cx)
        return layout.armAt(offset);
    // The maximum keeps the upper bound from falling below the start, which std::clamp requires.
    // For a size of 16 on a shaft from 4 to 296, the square starts between 4 and 280.
    const int32_t size = layout.arm.cy, last = layout.start + std::max(layout.length - size, 0);
    const int32_t from = std::clamp(layout.placeOf(offset) - size / 2, layout.start, last);
    const int32_t low = layout.middle - size / 2;
    return layout.rect(from, from + size, low, low + size);
}

// Lines across the shaft.
static void drawDetents(WindowHandle window, SpaceHandle space, const Layout& layout,
                        const Colors& colors)
{
    const int32_t reach = layout.breadth / 2 + scaled(3);
    for (const auto& [id, detent] : sliderOf(window).detents) {
        const int32_t offset = offsetOf(window, detent, layout);
        // Without rescaling, a detent may lie beyond the present travel and is then drawn at its
        // end.
        const int32_t at = layout.placeOf(std::min(offset, layout.travel));
        const PelRect line =
            layout.rect(at, at + scaled(1), layout.middle - reach, layout.middle + reach);
        WinFillRect(space, &line, colors.edge);
    }
}

static void drawArm(WindowHandle window, SpaceHandle space, const PelRect& place,
                    const Colors& colors)
{
    const Slider& slider = sliderOf(window);
    const int32_t radius = std::min(widthOf(place), heightOf(place)) / 2;
    const bool isFocused = WinQueryFocus(WINDOW_DESKTOP) == window, isUsed = slider.isDragging;
    const int32_t line = scaled(1);
    // The halo is drawn first and one line larger on each side, so that only its rim shows around
    // the arm.
    if (isFocused) {
        const PelRect halo{place.left - line, place.bottom - line, place.right + line,
                           place.top + line};
        drawPlate(space, halo, radius + line, mixColors(colors.ground, colors.accent, 60));
    }
    drawPlate(space, place, radius,
              mixColors(colors.arm, colors.text,
                        isUsed       ? 14
                        : slider.hot ? 5
                                     : 0),
              isFocused || isUsed ? colors.accent : colors.edge);
}

// Paints from back to front with one Layout, so the parts agree even if an owner changes the
// slider while drawing. Owner drawing can also destroy the window, hence the WinIsWindow tests
// between the steps.
void paint(WindowHandle window)
{
    const Painting painting(window);
    const Colors colors(window);
    const Layout layout(window);
    const PelRect all = placeOf(window), shaft = layout.shaft();
    const int32_t offset = armOffset(window, layout);
    if (!isDrawnByOwner(window, painting, SDA_BACKGROUND, all))
        WinFillRect(painting, &all, colors.ground);
    for (const int32_t which : {0, 1})
        if (WinIsWindow(0, window))
            drawScale(window, painting, which, layout, colors);
    if (WinIsWindow(0, window) && !isDrawnByOwner(window, painting, SDA_SLIDERSHAFT, shaft))
        drawPlate(painting, shaft, layout.breadth / 2, colors.shaft);
    const PelRect ribbon = ribbonOf(layout, offset);
    if (WinIsWindow(0, window) && hasStyle(window, SLS_RIBBONSTRIP) && !isEmpty(ribbon) &&
        !isDrawnByOwner(window, painting, SDA_RIBBONSTRIP, ribbon))
        drawPlate(painting, ribbon,
                  std::min({layout.breadth, widthOf(ribbon), heightOf(ribbon)}) / 2, colors.accent);
    // The outline is drawn without a fill after the ribbon, which would otherwise cover it.
    drawPlate(painting, shaft, layout.breadth / 2, NO_COLOR, ownBorderColor(window, NO_COLOR));
    if (WinIsWindow(0, window))
        drawDetents(window, painting, layout, colors);
    const PelRect arm = armOf(layout, offset);
    // The owner is asked even for a bar, whose own arm has no length and is not drawn. The second
    // WinIsWindow is needed because the owner's handler has just run.
    if (WinIsWindow(0, window) && !isDrawnByOwner(window, painting, SDA_SLIDERARM, arm) &&
        layout.arm.cx && WinIsWindow(0, window))
        drawArm(window, painting, arm, colors);
    if (WinIsWindow(0, window) && layout.buttonSize)
        for (const int32_t which : {1, -1})
            drawButton(window, painting, which, layout, colors);
}

}
