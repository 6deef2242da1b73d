/*
 * Draws and runs a slider: a shaft with an arm that the user moves by mouse, buttons or keys, and
 * a scale on each side. The window procedure offers each message to useSliderMessage first, then
 * handles input and painting itself and leaves the rest to controlProcedure. The state is in the
 * window's Slider, while places are worked out anew by Layout from style, window size and that
 * state whenever they are needed. Only a scale's reach is kept, so whoever changes ticks or font
 * has to call changeScales. Every move of the arm ends in place(), which stores it, redraws and
 * tells the owner.
 */
#include "platform/controls/slider.h"
#include "platform/controls/control.h"
#include <algorithm>
#include <map>
#include <optional>
#include <string.h>
#include <utility>

namespace {

// The first wait is longer, so a short click makes a single step. A button held for a second makes
// about eleven: one at once, one after 350 and nine more at 70 each.
enum : uint32_t { REPEAT_TIMER = 1, FIRST_REPEAT = 350, NEXT_REPEAT = 70 }; // milliseconds
// Both lie outside the real values, as neither the index of a tick nor a reach is negative.
enum : int32_t { NO_TICK = -1, UNKNOWN = -1 };
// Messages carry a tick in 16 bits. A scale whose count fits into them ends at 0xFFFE at the
// latest, so this can't be one of its ticks.
enum : uint16_t { EVERY_TICK = 0xFFFF };

struct Tick
{
    int32_t length = 0;
    std::string text;
};

struct Scale
{
    std::vector<Tick> ticks;
    // The distance between ticks; 0 spreads them evenly over the arm's travel.
    int32_t spacing = 0;
    // Worked out by reachOf on demand and valid until changeScales drops it.
    int32_t reach = UNKNOWN; // across, from the arm to the end of the longest text
};

struct Slider : ControlData
{
    Scale scales[2];
    // Tick and offset are alternatives: while a tick is set, the offset has no say. An arm on a
    // tick stays there when the window is resized, because its offset is derived each time.
    int32_t tick = 0; // of the arm; NO_TICK: it stands at the offset
    int32_t offset = 0;
    // By id; the places are offsets from home like the arm's.
    std::map<uint32_t, int32_t> detents; // places where a dragged arm likes to stop
    // It only counts up, so removing a detent doesn't free its id for the next one.
    uint32_t lastDetent = 0;
    PelSize armSize{}; // along and across the shaft; 0: usual
    int32_t shaftBreadth = 0;
    // Without a value, Layout finds the place from the style and the scales.
    std::optional<PelPoint> shaftPlace;
    bool isDragging = false, isHot = false;
    int32_t grip = 0;   // where the arm is held, from its middle
    int32_t button = 0; // that is pressed: 1 leads away from home
};

bool hasStyle(WindowHandle window, uint32_t style) { return windowStyle(window) & style; }
Slider& sliderOf(WindowHandle window) { return dataOf<Slider>(window); }

Scale& primaryScale(WindowHandle window)
{
    // The bool serves as index, 0 or 1. Snapping, steps and the messages about ticks use this
    // scale; the other one is merely drawn.
    return sliderOf(window).scales[hasStyle(window, SLS_PRIMARYSCALE2)];
}

int32_t reachOf(WindowHandle window, Scale& scale)
{
    // Measuring text needs a space and a pass over the ticks, so the result is kept. Across the
    // shaft a text takes its width if the slider is vertical, else its height. A tick of 5 with a
    // text 12 high reaches 2 + 5 + 2 + 12 = 21, if scaled() changes nothing. A scale without lines
    // and texts reaches 0.
    if (scale.reach != UNKNOWN)
        return scale.reach;
    scale.reach = 0;
    const bool isVertical = hasStyle(window, SLS_VERTICAL);
    const WindowSpace space(window);
    for (const Tick& tick : scale.ticks) {
        const PelSize size = labelSize(space, tick.text.c_str());
        const int32_t text = tick.text.empty() ? 0 : scaled(2) + (isVertical ? size.cx : size.cy);
        if (tick.length || text)
            scale.reach = std::max(scale.reach, scaled(2) + tick.length + text);
    }
    return scale.reach;
}

void changeScales(WindowHandle window)
{
    // Both scales are dropped, since a new font changes the texts on either side.
    for (Scale& scale : sliderOf(window).scales)
        scale.reach = UNKNOWN;
    redraw(window);
}

// Places. "Along" is to the right or upwards, "across" upwards or to the right.
struct Layout
{
    // Home is where the offset is 0: at the left or lower end, or at the right or upper one when
    // isHomeLast is set.
    bool isVertical, isHomeLast;
    int32_t start, length; // of the shaft, along
    int32_t middle;        // of the shaft, across
    int32_t breadth;
    PelSize arm;
    // The arm's largest offset: the shaft's length less the arm's.
    int32_t travel;
    int32_t buttonSize, buttonStart;

    explicit Layout(WindowHandle window)
    {
        Slider& slider = sliderOf(window);
        const uint32_t style = windowStyle(window);
        isVertical = style & SLS_VERTICAL;
        isHomeLast = style & SLS_HOMETOP;
        const PelSize size = windowSize(window);
        const int32_t along = isVertical ? size.cy : size.cx;
        const int32_t across = isVertical ? size.cx : size.cy;
        // A read-only slider with a ribbon is a plain bar that fills up. Unless the program sets a
        // size, its arm is 0 long, so paint leaves it out and the ribbon can cover the whole
        // shaft.
        const bool isBar = style & SLS_READONLY && style & SLS_RIBBONSTRIP;
        breadth = slider.shaftBreadth ? slider.shaftBreadth : scaled(isBar ? 8 : 4);
        arm = {slider.armSize.cx ? slider.armSize.cx : scaled(isBar ? 0 : 16),
               slider.armSize.cy ? slider.armSize.cy : scaled(isBar ? 8 : 16)};

        const bool buttonsFirst = style & SLS_BUTTONSBOTTOM, buttonsLast = style & SLS_BUTTONSTOP;
        // Who can't move the arm gets no buttons. The size 0 also makes their rectangles empty, so
        // that press can't hit them.
        buttonSize = (buttonsFirst || buttonsLast) && !(style & SLS_READONLY) ? scaled(18) : 0;
        const int32_t margin = scaled(4), buttons = buttonSize ? 2 * buttonSize + margin : 0;
        const int32_t reach = std::max(arm.cy, breadth) / 2 + scaled(1);
        start = margin + (buttonsFirst ? buttons : 0);
        // The middle has to leave room for half the arm and for the scale on either side. With 100
        // across, an arm of 16 and an upper scale of 50, the reach is 9 and the highest middle 41,
        // so the shaft moves down from 50 to 41. In a window too small for both scales the lower
        // limit wins.
        const int32_t lowest = reach + reachOf(window, slider.scales[1]);
        const int32_t highest = across - reach - reachOf(window, slider.scales[0]);
        middle = style & SLS_BOTTOM ? lowest
                 : style & SLS_TOP  ? highest
                                    : std::max(std::min(across / 2, highest), lowest);
        // A place set by the program is the shaft's lower left corner, hence the half breadth that
        // shaft() takes off again. It has to be in force before the length is worked out, as the
        // shaft still ends at the same margin.
        if (const auto& place = slider.shaftPlace) {
            start = isVertical ? place->y : place->x;
            middle = (isVertical ? place->x : place->y) + breadth / 2;
        }
        // In a window 200 wide with buttons at the end, the shaft runs from 4 for 152, the buttons
        // from 160 to 196, and an arm of 16 has a travel of 136. The limits of 0 keep tiny windows
        // from giving negative lengths.
        length = std::max(along - start - margin - (buttonsFirst ? 0 : buttons), 0);
        buttonStart = buttonsFirst ? margin : start + length + margin;
        travel = std::max(length - arm.cx, 0);
    }

    PelRect rect(int32_t from, int32_t to, int32_t low, int32_t high) const
    {
        // Turns along and across into x and y, so the other methods need not ask which way the
        // slider lies.
        return isVertical ? PelRect{low, from, high, to} : PelRect{from, low, to, high};
    }
    PelRect shaft() const
    {
        // The breadth is added to the lower edge rather than half of it to the middle, so an odd
        // one isn't cut short: 5 around 10 gives 8 to 13.
        const int32_t low = middle - breadth / 2;
        return rect(start, start + length, low, low + breadth);
    }
    // Where the arm's middle is at an offset, and back.
    int32_t placeOf(int32_t offset) const
    {
        // With start 4, an arm of 16 and a travel of 136, offset 0 is at 12 and 136 at 148; with
        // home last it is the other way round.
        const int32_t from = start + arm.cx / 2;
        return isHomeLast ? from + travel - offset : from + offset;
    }
    int32_t offsetAt(int32_t place) const
    {
        // The reverse of placeOf, held within the travel because a dragging pointer may go far
        // beyond the shaft.
        const int32_t from = place - start - arm.cx / 2;
        return std::clamp(isHomeLast ? travel - from : from, 0, travel);
    }
    PelRect armAt(int32_t offset) const
    {
        const int32_t from = placeOf(offset) - arm.cx / 2, low = middle - arm.cy / 2;
        return rect(from, from + arm.cx, low, low + arm.cy);
    }
    // 1 leads away from home, -1 back.
    PelRect button(int32_t which) const
    {
        // The second button, to the right or above, leads away from home unless home is at that
        // end; then the two change places.
        const bool isSecond = (which > 0) != isHomeLast;
        const int32_t from = buttonStart + (isSecond ? buttonSize : 0);
        return rect(from, from + buttonSize, middle - buttonSize / 2, middle + buttonSize / 2);
    }
    int32_t along(PelPoint point) const { return isVertical ? point.y : point.x; }
};

int32_t tickOffset(const Scale& scale, int32_t tick, const Layout& layout)
{
    // The count is made signed before 1 is taken off, so an empty scale gives -1 and not a huge
    // number. A spacing that was set counts first. Otherwise 11 ticks on a travel of 136 put tick
    // 3 at 3 * 136 / 10 = 40 and the last one exactly at the end. Ticks beyond the travel gather
    // at its end.
    const auto gaps = static_cast<int32_t>(scale.ticks.size()) - 1;
    const int32_t offset = scale.spacing ? tick * scale.spacing
                           : gaps > 0    ? tick * layout.travel / gaps
                                         : 0;
    return std::min(offset, layout.travel);
}

int32_t armOffset(WindowHandle window, const Layout& layout)
{
    const Slider& slider = sliderOf(window);
    if (slider.tick != NO_TICK)
        return tickOffset(primaryScale(window), slider.tick, layout);
    // Without any travel, as in a window that has no size yet, the stored offset is answered as it
    // is. The stored value isn't cut in a smaller window either, so it counts again when the
    // window grows.
    return layout.travel ? std::min(slider.offset, layout.travel) : slider.offset;
}

int32_t nearestTick(WindowHandle window, int32_t offset, const Layout& layout)
{
    // Of two equally near ticks the lower one wins: between ticks at 0 and 10, offset 5 gives the
    // first. An empty scale gives 0.
    const Scale& scale = primaryScale(window);
    int32_t nearest = 0;
    for (int32_t tick = 1; tick < static_cast<int32_t>(scale.ticks.size()); ++tick)
        if (abs(tickOffset(scale, tick, layout) - offset) <
            abs(tickOffset(scale, nearest, layout) - offset))
            nearest = tick;
    return nearest;
}

// Drawing.

struct Colors
{
    int32_t ground, text, shaft, accent, arm, edge;

    explicit Colors(WindowHandle window) : ground(groundColor(window))
    {
        auto system = [](int32_t index) { return WinQuerySysColor(WINDOW_DESKTOP, index, 0); };
        // The ground is set before this, as the text's color depends on it.
        text = textColor(window, SYSCLR_STATIC_TEXT, ground);
        shaft = system(SYSCLR_FIELD_DECORATION);
        accent = system(SYSCLR_BUTTON_DEFAULT);
        arm = system(SYSCLR_BUTTON_LIGHT);
        edge = mixColors(system(SYSCLR_BUTTON_DARK), system(SYSCLR_MENU_TEXT), 25);
        // A disabled slider fades towards its ground; the text isn't among the faded colors.
        if (!WinIsWindowEnabled(window))
            for (int32_t* color : {&shaft, &accent, &arm, &edge})
                *color = mixColors(*color, ground, 55);
    }
};

bool isDrawnByOwner(WindowHandle window, SpaceHandle space, SliderItem item, const PelRect& place)
{
    // True when the owner has drawn the part itself. It may also have ended the window while doing
    // so, which is why paint asks again before it uses the window's data.
    if (!hasStyle(window, SLS_OWNERDRAW))
        return false;
    OwnerItem record{.window = window, .space = space, .rectangle = place, .item = item};
    return WinSendMsg(WinQueryWindow(window, QW_OWNER), WM_DRAWITEM,
                      WinQueryWindowUShort(window, QWS_ID), reinterpret_cast<MessageWord>(&record));
}

// The first scale is above or to the right of the shaft, the second on the other side.
void drawScale(WindowHandle window, SpaceHandle space, int32_t which, const Layout& layout,
               const Colors& colors)
{
    const Scale& scale = sliderOf(window).scales[which];
    const int32_t direction = which ? -1 : 1;
    // The ticks start a little outside the arm or the shaft, whichever is thicker. queryTickPlace
    // uses the same formula and has to change along with this one.
    const int32_t near =
        layout.middle + direction * (std::max(layout.arm.cy, layout.breadth) / 2 + scaled(2));
    for (size_t i = 0; i < scale.ticks.size(); ++i) {
        const Tick& tick = scale.ticks[i];
        // A tick stands where the arm's middle is when the arm is on it.
        const int32_t at = layout.placeOf(tickOffset(scale, static_cast<int32_t>(i), layout));
        const int32_t far = near + direction * tick.length;
        // On the second scale the far end is the smaller number, so both ends are put in order.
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
        const PelRect place = layout.rect(at - along / 2, at - along / 2 + along,
                                          which ? gap - across : gap, which ? gap : gap + across);
        drawLabel(space, place, tick.text.c_str(), colors.text);
    }
}

void drawButton(WindowHandle window, SpaceHandle space, int32_t which, const Layout& layout,
                const Colors& colors)
{
    const PelRect place = layout.button(which);
    // The same test as in Layout::button, so that the arrow matches the button's place.
    const bool isForward = (which > 0) != layout.isHomeLast;
    const int32_t glyph = layout.isVertical ? (isForward ? SYSBITMAP_UP : SYSBITMAP_DOWN)
                                            : (isForward ? SYSBITMAP_RIGHT : SYSBITMAP_LEFT);
    const bool isDown = sliderOf(window).button == which;
    drawPlate(space, place, scaled(3), mixColors(colors.arm, colors.text, isDown ? 18 : 0),
              colors.edge);
    drawGlyph(space, place, glyph, colors.text);
}

void drawRibbon(SpaceHandle space, const Layout& layout, int32_t offset, const Colors& colors)
{
    PelRect ribbon = layout.shaft();
    // The edge away from home moves to the arm's middle. On a bar whose arm has no length, offset
    // 0 leaves nothing to draw and the full travel fills the shaft.
    const int32_t end = layout.placeOf(offset);
    (layout.isVertical ? (layout.isHomeLast ? ribbon.bottom : ribbon.top)
                       : (layout.isHomeLast ? ribbon.left : ribbon.right)) = end;
    if (ribbon.right > ribbon.left && ribbon.top > ribbon.bottom)
        drawPlate(
            space, ribbon,
            std::min({layout.breadth, ribbon.right - ribbon.left, ribbon.top - ribbon.bottom}) / 2,
            colors.accent);
}

void drawArm(WindowHandle window, SpaceHandle space, const PelRect& place, const Colors& colors)
{
    const Slider& slider = sliderOf(window);
    const int32_t radius = std::min(place.right - place.left, place.top - place.bottom) / 2;
    const bool isFocused = WinQueryFocus(WINDOW_DESKTOP) == window, isUsed = slider.isDragging;
    const int32_t line = scaled(1);
    // The halo is one line larger on each side and is drawn first, so only its rim shows around
    // the arm.
    if (isFocused) {
        const PelRect halo{place.left - line, place.bottom - line, place.right + line,
                           place.top + line};
        drawPlate(space, halo, radius + line, mixColors(colors.ground, colors.accent, 60));
    }
    drawPlate(space, place, radius,
              mixColors(colors.arm, colors.text,
                        isUsed         ? 14
                        : slider.isHot ? 5
                                       : 0),
              isFocused || isUsed ? colors.accent : colors.edge);
}

void paint(WindowHandle window)
{
    const Painting painting(window);
    const Colors colors(window);
    // Colors, places and offset are fetched before the owner draws anything, so they stay usable
    // even if the window ends meanwhile.
    const Layout layout(window);
    const PelSize size = windowSize(window);
    const PelRect all{0, 0, size.cx, size.cy}, shaft = layout.shaft();
    const int32_t offset = armOffset(window, layout);
    if (!isDrawnByOwner(window, painting, SDA_BACKGROUND, all))
        WinFillRect(painting, &all, colors.ground);
    for (const int32_t which : {0, 1})
        if (WinIsWindow(0, window))
            drawScale(window, painting, which, layout, colors);
    if (WinIsWindow(0, window) && !isDrawnByOwner(window, painting, SDA_SLIDERSHAFT, shaft))
        drawPlate(painting, shaft, layout.breadth / 2, colors.shaft);
    if (WinIsWindow(0, window) && hasStyle(window, SLS_RIBBONSTRIP) &&
        !isDrawnByOwner(window, painting, SDA_RIBBONSTRIP, shaft))
        drawRibbon(painting, layout, offset, colors);
    const PelRect arm = layout.armAt(offset);
    // The window is asked for once more at the end, because drawArm reads the slider's data after
    // the owner has declined to draw.
    if (WinIsWindow(0, window) && layout.arm.cx &&
        !isDrawnByOwner(window, painting, SDA_SLIDERARM, arm) && WinIsWindow(0, window))
        drawArm(window, painting, arm, colors);
    if (WinIsWindow(0, window) && layout.buttonSize)
        for (const int32_t which : {1, -1})
            drawButton(window, painting, which, layout, colors);
}

// The arm.

void tell(WindowHandle window, SliderNotification code)
{
    // The owner gets the offset even when the arm is on a tick. This comes last in the functions
    // that call it, so none of them uses the slider's data after the owner may have reacted.
    notifyOwner(window, code, static_cast<uint32_t>(armOffset(window, Layout(window))));
}

void place(WindowHandle window, int32_t tick, int32_t offset, SliderNotification code)
{
    Slider& slider = sliderOf(window);
    // An arm that stays where it is causes neither drawing nor notification, so an owner that sets
    // the same place again in answer to one starts no endless loop.
    if (slider.tick == tick && (tick != NO_TICK || slider.offset == offset))
        return;
    slider.tick = tick;
    slider.offset = offset;
    redraw(window);
    tell(window, code);
}

void placeAtOffset(WindowHandle window, int32_t offset, SliderNotification code)
{
    const Layout layout(window);
    // Snapping to ticks goes before detents, which then have no effect. Without ticks there is
    // nothing to snap to.
    if (hasStyle(window, SLS_SNAPTOINCREMENT) && !primaryScale(window).ticks.empty())
        return place(window, nearestTick(window, offset, layout), 0, code);
    for (const auto& [id, detent] : sliderOf(window).detents)
        if (abs(detent - offset) <= scaled(4))
            offset = detent;
    place(window, NO_TICK, offset, code);
}

void moveBySteps(WindowHandle window, int32_t steps)
{
    const Layout layout(window);
    const auto ticks = static_cast<int32_t>(primaryScale(window).ticks.size());
    const int32_t offset = armOffset(window, layout);
    // With at least two ticks a step is a tick, counted from the nearest one if the arm stands
    // between them; else it is a single pel. The limits allow callers to pass far too many steps
    // in order to reach an end.
    if (ticks > 1)
        place(window, std::clamp(nearestTick(window, offset, layout) + steps, 0, ticks - 1), 0,
              SLN_CHANGE);
    else
        place(window, NO_TICK, std::clamp(offset + steps, 0, layout.travel), SLN_CHANGE);
}

// The mouse.

bool isAt(const PelRect& place, PelPoint point)
{
    // Left and lower edge belong to the rectangle, right and upper don't. So the two adjoining
    // buttons share no point, and an empty rectangle contains none.
    return point.x >= place.left && point.x < place.right && point.y >= place.bottom &&
           point.y < place.top;
}

void drag(WindowHandle window, PelPoint point)
{
    const Layout layout(window);
    // Without the grip the arm's middle would jump to the pointer. Held 5 to the right of it, with
    // the pointer at 60, the middle goes to 55.
    placeAtOffset(window, layout.offsetAt(layout.along(point) - sliderOf(window).grip),
                  SLN_SLIDERTRACK);
}

void press(WindowHandle window, PelPoint point)
{
    // Both the default handling and the change of focus can end the window, so each is followed by
    // a check, and the slider's data is fetched only after them.
    WinDefWindowProc(window, WM_BUTTON1DOWN, 0, 0);
    if (hasStyle(window, SLS_READONLY) || !WinIsWindow(0, window))
        return;
    WinSetFocus(WINDOW_DESKTOP, window);
    if (!WinIsWindow(0, window))
        return;
    Slider& slider = sliderOf(window);
    const Layout layout(window);
    holdPointer(window);
    redraw(window);
    for (const int32_t which : {1, -1})
        if (isAt(layout.button(which), point)) {
            // Button and timer are set before the step, because the step tells the owner and has
            // to come last.
            slider.button = which;
            WinStartTimer(0, window, REPEAT_TIMER, FIRST_REPEAT);
            return moveBySteps(window, which);
        }
    const int32_t offset = armOffset(window, layout);
    const bool isOnArm = isAt(layout.armAt(offset), point);
    // A press beside the arm has no grip, so the drag that follows at once brings the arm's middle
    // to the pointer.
    slider.grip = isOnArm ? layout.along(point) - layout.placeOf(offset) : 0;
    slider.isDragging = true;
    drag(window, point);
}

void release(WindowHandle window)
{
    Slider& slider = sliderOf(window);
    releasePointer(window);
    // The exchange makes a second call harmless to the timer. A button has reported each of its
    // steps already; only a drag, which sent SLN_SLIDERTRACK so far, still needs its final
    // SLN_CHANGE.
    if (std::exchange(slider.button, 0))
        WinStopTimer(0, window, REPEAT_TIMER);
    redraw(window);
    if (std::exchange(slider.isDragging, false))
        tell(window, SLN_CHANGE);
}

void follow(WindowHandle window, PelPoint point)
{
    Slider& slider = sliderOf(window);
    // If the pointer was lost during a drag, no button message may come to end it, so the next
    // movement does.
    if (slider.isDragging)
        return holdsPointer(window) ? drag(window, point) : release(window);
    const Layout layout(window);
    const bool isHot = isAt(layout.armAt(armOffset(window, layout)), point);
    // Only entering or leaving the arm needs a redraw, not each movement over it.
    if (std::exchange(slider.isHot, isHot) == isHot)
        return;
    if (isHot)
        watchPointer(window);
    redraw(window);
}

void useTimer(WindowHandle window, MessageWord timer)
{
    Slider& slider = sliderOf(window);
    if (timer == REPEAT_TIMER && holdsPointer(window)) {
        // Started anew with the shorter time, and before the step, since that one tells the owner.
        WinStartTimer(0, window, REPEAT_TIMER, NEXT_REPEAT);
        moveBySteps(window, slider.button);
    } else if (timer == REPEAT_TIMER) {
        // The pointer is held no longer, so the button counts as released, which also stops the
        // timer.
        release(window);
    } else if (hasPointerLeft(window, timer)) {
        slider.isHot = false;
        redraw(window);
    }
}

bool useKey(WindowHandle window, MessageWord flags, MessageWord p2)
{
    if (flags & (KEY_UP | KEY_ALT | KEY_CTRL) || !(flags & KEY_VIRTUAL) ||
        hasStyle(window, SLS_READONLY))
        return false;
    // More steps than a scale of 16-bit size has ticks, so moveBySteps stops at the end.
    constexpr int32_t page = 5, farthest = 0xFFFF;
    // Arrow keys follow the direction on the screen: with home at the right or top, going right
    // brings the offset down. Home and End go by the offset instead, wherever home is.
    const int32_t forward = hasStyle(window, SLS_HOMETOP) ? -1 : 1;
    switch (highHalf(p2)) {
    case VK_LEFT:
    case VK_DOWN:
        moveBySteps(window, -forward);
        return true;
    case VK_RIGHT:
    case VK_UP:
        moveBySteps(window, forward);
        return true;
    case VK_PAGEDOWN:
        moveBySteps(window, -forward * page);
        return true;
    case VK_PAGEUP:
        moveBySteps(window, forward * page);
        return true;
    case VK_HOME:
        moveBySteps(window, -farthest);
        return true;
    case VK_END:
        moveBySteps(window, farthest);
        return true;
    }
    return false;
}

// Messages.

MessageWord queryInfo(WindowHandle window, uint32_t attribute)
{
    const Layout layout(window);
    const PelRect shaft = layout.shaft();
    const int32_t offset = armOffset(window, layout);
    auto pair = [](int32_t low, int32_t high) { return halves(uint32_t(low), uint32_t(high)); };
    switch (attribute) {
    case SLIDER_SHAFTSIZE:
        return pair(layout.length, layout.breadth);
    case SLIDER_SHAFTPOSITION:
        return pair(shaft.left, shaft.bottom);
    case SLIDER_ARMSIZE:
        return pair(layout.arm.cx, layout.arm.cy);
    case SLIDER_ARMOFFSET:
        return pair(offset, layout.travel);
    case SLIDER_ARMTICK: {
        const int32_t tick = sliderOf(window).tick;
        // An arm between ticks answers with the nearest one.
        return pair(tick == NO_TICK ? nearestTick(window, offset, layout) : tick, 0);
    }
    }
    return signedWord(-1);
}

bool setInfo(WindowHandle window, uint32_t attribute, MessageWord value)
{
    Slider& slider = sliderOf(window);
    switch (attribute) {
    case SLIDER_SHAFTSIZE:
        // Only the breadth can be set, as the length follows from the window. A 0 here or in the
        // arm's size brings back the usual one.
        slider.shaftBreadth = lowHalf(value);
        break;
    case SLIDER_SHAFTPOSITION:
        slider.shaftPlace = {lowHalf(value), highHalf(value)};
        break;
    case SLIDER_ARMSIZE:
        slider.armSize = {lowHalf(value), highHalf(value)};
        break;
    case SLIDER_ARMOFFSET: {
        // Before the window has any travel, the offset is kept uncut, as armOffset expects.
        const int32_t travel = Layout(window).travel, offset = lowHalf(value);
        place(window, NO_TICK, travel ? std::min(offset, travel) : offset, SLN_CHANGE);
        return true;
    }
    case SLIDER_ARMTICK:
        // Tick 0 is accepted even on a scale without ticks; it stands for home.
        if (lowHalf(value) >= std::max<size_t>(primaryScale(window).ticks.size(), 1))
            return false;
        place(window, lowHalf(value), 0, SLN_CHANGE);
        return true;
    default:
        return false;
    }
    // For the settings that change the layout; the two that move the arm have returned by now, as
    // place() redraws for them.
    redraw(window);
    return true;
}

Tick* findTick(WindowHandle window, uint16_t tick)
{
    // The pointer is good only until setData changes the number of ticks.
    std::vector<Tick>& ticks = primaryScale(window).ticks;
    return tick < ticks.size() ? &ticks[tick] : nullptr;
}

// Neither half of a valid answer is 0.
MessageWord queryTickPlace(WindowHandle window, uint16_t tick)
{
    if (!findTick(window, tick))
        return 0;
    const Layout layout(window);
    const int32_t direction = hasStyle(window, SLS_PRIMARYSCALE2) ? -1 : 1;
    const int32_t along = layout.placeOf(tickOffset(primaryScale(window), tick, layout));
    const int32_t across =
        layout.middle + direction * (std::max(layout.arm.cy, layout.breadth) / 2 + scaled(2));
    // A rectangle without size, used just to turn along and across into x and y.
    const PelRect at = layout.rect(along, along, across, across);
    return halves(uint32_t(std::max(at.left, 1)), uint32_t(std::max(at.bottom, 1)));
}

bool setTickLength(WindowHandle window, uint16_t which, int32_t length)
{
    // This succeeds even if the scale is empty, while a single tick has to exist.
    if (which == EVERY_TICK) {
        for (Tick& tick : primaryScale(window).ticks)
            tick.length = length;
    } else if (Tick* tick = findTick(window, which)) {
        tick->length = length;
    } else {
        return false;
    }
    changeScales(window);
    return true;
}

bool setTickText(WindowHandle window, uint16_t which, const char* text)
{
    Tick* tick = findTick(window, which);
    if (!tick)
        return false;
    tick->text = text ? text : "";
    changeScales(window);
    return true;
}

MessageWord queryTickText(WindowHandle window, MessageWord p1, char* buffer)
{
    const Tick* tick = findTick(window, lowHalf(p1));
    if (!tick)
        return signedWord(-1);
    // A size of 0 must not get to the subtraction, which would wrap around. The answer is the full
    // length even when the copy is cut: 10 characters in a buffer of 8 give 7 and the closing 0,
    // and the answer 10.
    if (const size_t size = highHalf(p1); size && buffer) {
        const size_t length = std::min(tick->text.size(), size - 1);
        memcpy(buffer, tick->text.data(), length);
        buffer[length] = 0;
    }
    return tick->text.size();
}

MessageWord queryDetent(WindowHandle window, uint32_t id)
{
    const auto& detents = sliderOf(window).detents;
    const auto found = detents.find(id);
    // Offset 0 is a valid place, so a missing detent is answered with -1.
    return found == detents.end() ? signedWord(-1) : static_cast<MessageWord>(found->second);
}

// The messages of the class; nothing for all others.
std::optional<MessageWord> useSliderMessage(WindowHandle window, uint32_t message, MessageWord p1,
                                            MessageWord p2)
{
    Slider& slider = sliderOf(window);
    switch (message) {
    case SLM_ADDDETENT:
        // Counted up before use, so the first id is 1.
        slider.detents[++slider.lastDetent] = lowHalf(p1);
        return slider.lastDetent;
    case SLM_QUERYDETENTPOS:
        return queryDetent(window, static_cast<uint32_t>(p1));
    case SLM_REMOVEDETENT:
        return slider.detents.erase(static_cast<uint32_t>(p1));
    case SLM_QUERYSLIDERINFO:
        return queryInfo(window, static_cast<uint32_t>(p1));
    case SLM_SETSLIDERINFO:
        return setInfo(window, static_cast<uint32_t>(p1), p2);
    case SLM_QUERYTICKPOS:
        return queryTickPlace(window, lowHalf(p1));
    case SLM_QUERYTICKSIZE: {
        const Tick* tick = findTick(window, lowHalf(p1));
        return tick ? static_cast<MessageWord>(tick->length) : 0xFFFF;
    }
    case SLM_SETTICKSIZE:
        return setTickLength(window, lowHalf(p1), highHalf(p1));
    case SLM_SETSCALETEXT:
        return setTickText(window, lowHalf(p1), reinterpret_cast<const char*>(p2));
    case SLM_QUERYSCALETEXT:
        return queryTickText(window, p1, reinterpret_cast<char*>(p2));
    }
    return {};
}

bool setData(WindowHandle window, const SliderData* data)
{
    // Data that is missing or too short changes nothing.
    if (!data || data->size < sizeof *data)
        return false;
    auto& scales = sliderOf(window).scales;
    // Ticks that remain keep their lengths and texts, new ones start with neither, and surplus
    // ones are dropped.
    scales[0].ticks.resize(data->scale1Ticks);
    scales[0].spacing = data->scale1Spacing;
    scales[1].ticks.resize(data->scale2Ticks);
    scales[1].spacing = data->scale2Spacing;
    changeScales(window);
    return true;
}

MessageWord setParams(WindowHandle window, MessageWord p1)
{
    const auto* params = reinterpret_cast<const WindowParams*>(p1);
    // The control data goes first: if it is refused, the other parameters aren't applied either.
    if (params && params->status & PARAMS_CONTROLDATA &&
        !setData(window, static_cast<const SliderData*>(params->controlData)))
        return 0;
    return WinDefWindowProc(window, WM_SETWINDOWPARAMS, p1, 0);
}

MessageWord answerParams(WindowHandle window, MessageWord p1)
{
    const auto& scales = sliderOf(window).scales;
    // The counterpart of setData: counts and spacings, but not the lengths and texts, which have
    // messages of their own.
    const SliderData data{.scale1Ticks = static_cast<uint16_t>(scales[0].ticks.size()),
                          .scale1Spacing = static_cast<uint16_t>(scales[0].spacing),
                          .scale2Ticks = static_cast<uint16_t>(scales[1].ticks.size()),
                          .scale2Spacing = static_cast<uint16_t>(scales[1].spacing)};
    return queryParams(window, p1, &data, sizeof data);
}

}

static MessageWord sliderProcedure(WindowHandle window, uint32_t message, MessageWord p1,
                                   MessageWord p2)
{
    // An empty result means that the message isn't one of the slider's own; an answer of 0 is
    // still an answer and ends here.
    if (const auto answer = useSliderMessage(window, message, p1, p2))
        return *answer;
    switch (message) {
    case WM_CREATE:
        // The result is ignored: without usable data the slider is created with empty scales.
        setData(window, reinterpret_cast<const SliderData*>(p1));
        return 0;
    case WM_PAINT:
        paint(window);
        return 0;
    case WM_SETWINDOWPARAMS:
        return setParams(window, p1);
    case WM_QUERYWINDOWPARAMS:
        return answerParams(window, p1);
    case WM_ENABLE:
        // A change of the enabled state ends a drag or a held button instead of leaving it
        // unfinished.
        if (holdsPointer(window))
            release(window);
        break;
    case WM_PRESPARAMCHANGED:
        // The font may be another one now, so the texts have to be measured again.
        changeScales(window);
        break;
    case WM_SETFOCUS:
        redraw(window);
        tell(window, lowHalf(p2) ? SLN_SETFOCUS : SLN_KILLFOCUS);
        return 0;

    case WM_BUTTON1DOWN:
    // The second of two quick clicks arrives as a double click and has to count as a press, too,
    // or fast clicking on a button would lose steps.
    case WM_BUTTON1DBLCLK:
        press(window, pointOf(p1));
        return 1;
    case WM_BUTTON1UP:
        if (holdsPointer(window))
            release(window);
        return 1;
    case WM_MOUSEMOVE:
        follow(window, pointOf(p1));
        break;
    case WM_TIMER:
        useTimer(window, p1);
        return 0;
    case WM_CHAR:
        if (useKey(window, p1, p2))
            return 1;
        break;
    }
    return controlProcedure(window, message, p1, p2);
}

// constinit makes the compiler insist on a constant initial value, so the description is complete
// before any code runs.
static constinit WindowClass sliderClass{
    .number = CLASS_SLIDER, .procedure = sliderProcedure, .makeData = makeData<Slider>};
ADD_WINDOW_CLASS(sliderClass)
