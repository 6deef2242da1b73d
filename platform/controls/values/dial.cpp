/*
 * Shows a number on a round scale and lets the pointer, two buttons and the keys change it.
 * dialProcedure first answers the messages of the class, then paints or handles the focus, and
 * leaves the rest to pressingProcedure, which gets the handlers for pressing, turning, repeating
 * and keys. Each change of the number goes through setValue, which refuses what is outside the
 * range, redraws and tells the owner. Layout is worked out anew from the window for drawing and
 * for hits, so both use the same places. A press sets at most one of button and isTurning, and
 * release clears them.
 */
#include "platform/controls/dial.h"
#include "platform/controls/common/pressing.h"
#include "platform/graphics/bitmaps.h"
#include "platform/graphics/errors.h"
#include "platform/graphics/pictures/bitmap.h"
#include "platform/kernel/system.h"
#include <algorithm>
#include <math.h>
#include <numbers>
#include <optional>
#include <utility>

namespace {

// lower is at most upper and value lies between them; setRange and setValue keep it so, and the
// clamping and shareOf build on it.
struct Dial : ControlData
{
    int32_t lower = 0, upper = 100, value = 0;
    int32_t increment = 1, tickSpacing = 10;
    BitmapHandle pictures[4]{}; // as in DialPictures, the dial's own
    int32_t button = 0;         // that is pressed: -1 or 1
    bool isTurning = false;
    bool isBeyondEnd = false; // the pointer that turns it

    ~Dial() override
    {
        // These are copies made by setPictures, so the program's own bitmaps aren't touched.
        for (const BitmapHandle picture : pictures)
            if (picture)
                GpiDeleteBitmap(picture);
    }
};

Dial& dialOf(WindowHandle window) { return dataOf<Dial>(window); }

// ---- Places

// What is shown stands together in the middle of the window.
struct Layout
{
    PelPoint middle;
    int32_t radius;                // of the ring of ticks
    PelRect title, value, buttons; // from the first one to the other
    int32_t buttonSize = 0;
    PelRect all;

    // The y axis points upwards: the title is at the top, the ring in the middle of the room
    // beneath it, and the buttons are beside its lower corners.
    explicit Layout(WindowHandle window)
    {
        const PelSize size = windowSize(window);
        const int32_t line = labelSize(WindowSpace(window), "").cy, gap = scaled(2);
        const bool hasTitle =
            !hasStyle(window, DLS_NOTITLE) && WinQueryWindowTextLength(window) > 0;
        const int32_t titleHeight = hasTitle ? line : 0, room = size.cy - titleHeight;
        buttonSize = hasStyle(window, DLS_NOBUTTONS) ? 0 : scaled(18);
        all = {0, 0, size.cx, size.cy};
        // The ring has to fit the height and also the width between the buttons. Where scaled
        // changes nothing, a window of 200 by 150 with buttons and no title gives min(146, 160) /
        // 2 = 73. In a tiny window it is 0 instead of negative.
        radius = std::max(std::min(room - 2 * gap, size.cx - 2 * (buttonSize + gap)) / 2, 0);
        middle = {size.cx / 2, room / 2};
        const int32_t around = radius + gap;
        // Without a title, top and bottom are equal, which paint takes as nothing to draw.
        title = {0, middle.y + around, size.cx, middle.y + around + titleHeight};
        buttons = {middle.x - around - buttonSize, middle.y - around,
                   middle.x + around + buttonSize, middle.y - around + buttonSize};
        // One line high and as wide as the window, so that a centred label stands on the middle.
        value = {0, middle.y - line / 2, size.cx, middle.y - line / 2 + line};
    }
    PelRect button(int32_t which) const
    {
        const int32_t left = which < 0 ? buttons.left : buttons.right - buttonSize;
        return {left, buttons.bottom, left + buttonSize, buttons.top};
    }
};

// The range takes three quarters of the round, clockwise from the lower left.
constexpr double START = 1.25 * std::numbers::pi, SWEEP = 1.5 * std::numbers::pi;

double shareOf(const Dial& dial, int32_t value)
{
    // A range of a single number would divide by 0; its hand points to the lower end.
    return dial.upper > dial.lower ? double(value - dial.lower) / (dial.upper - dial.lower) : 0;
}

PelRect discAt(const Layout& layout, double share, double distance, int32_t radius)
{
    // The angle falls as the share grows, which is clockwise: 0 lies at 225 degrees, 0.5 at 90,
    // straight up, and 1 at -45.
    const double angle = START - share * SWEEP;
    const auto x = static_cast<int32_t>(lround(layout.middle.x + distance * cos(angle)));
    const auto y = static_cast<int32_t>(lround(layout.middle.y + distance * sin(angle)));
    return {x - radius, y - radius, x + radius, y + radius};
}

// Clockwise from the lower end, as a share of the range. What is above 1 lies between the ends.
constexpr double WHOLE_TURN = 2 * std::numbers::pi / SWEEP;
double shareAt(const Layout& layout, PelPoint point)
{
    const double angle = atan2(point.y - layout.middle.y, point.x - layout.middle.x);
    // To the right the angle is 0, which gives 1.25 / 1.5 = 0.83; straight down gives 1.17,
    // between the ends. Just past the lower left the quotient is above a whole turn of 4/3, and
    // fmod takes it back to a little above 0.
    return fmod((START - angle) / SWEEP + WHOLE_TURN, WHOLE_TURN);
}

// ---- Drawing

// A disabled dial is half lost in its ground.
int32_t faded(WindowHandle window, int32_t color, int32_t ground)
{
    return WinIsWindowEnabled(window) ? color : mixColors(color, ground, 55);
}

void drawButton(WindowHandle window, SpaceHandle space, int32_t which, const Layout& layout,
                int32_t ground, int32_t ink)
{
    const Dial& dial = dialOf(window);
    const PelRect place = layout.button(which);
    const bool isDown = dial.button == which;
    // The index is 0 for minus, 2 for plus, and one more while pressed. Each picture may be
    // missing by itself; then only that state is drawn below.
    const BitmapHandle picture = dial.pictures[(which > 0 ? 2 : 0) + isDown];
    if (picture)
        return drawPicture(space, place, picture);
    const int32_t face = faded(window, knobColor(window, systemColor(SYSCLR_BUTTON_FACE)), ground);
    drawPlate(space, place, scaled(3), mixColors(face, ink, isDown ? 14 : 0),
              faded(window, systemColor(SYSCLR_BUTTON_DARK), ground));
    const char* const minus = isUtf8() ? "\u2212" : "-"; // few code pages have the wide one
    drawLabel(space, place, which > 0 ? "+" : minus, ink, TEXT_CENTER);
}

// How far the hand, a disc, is from the middle: inside the knob, or on its edge when the numbers of
// the range take the room there.
int32_t reachOfHand(WindowHandle window, SpaceHandle space, int32_t knob, int32_t hand)
{
    const Dial& dial = dialOf(window);
    const auto widthOf = [=](int32_t value) {
        return labelSize(space, std::to_string(value).c_str()).cx;
    };
    const bool hasNumber = !hasStyle(window, DLS_NOVALUE);
    // Both ends are measured rather than the present value, so the hand keeps its distance while
    // it turns.
    const int32_t number = hasNumber ? std::max(widthOf(dial.lower), widthOf(dial.upper)) : 0;
    const int32_t edge = hand + scaled(1);
    // With an edge of 4 and a knob of 40, a number 30 wide leaves the hand at 36, inside. One 70
    // wide pushes it to 35 + 4 = 39, and one 90 wide would need 49 but stops at 40.
    return std::min(std::max(number / 2 + edge, knob - edge), knob);
}

void drawKnob(WindowHandle window, SpaceHandle space, const Layout& layout, int32_t ground,
              int32_t ink)
{
    const Dial& dial = dialOf(window);
    auto shown = [=](int32_t color) { return faded(window, color, ground); };
    const int32_t accent = shown(accentOf(window, ground));
    const int32_t rest = shown(knobColor(window, systemColor(SYSCLR_FIELD_DECORATION)));
    const int32_t dot = scaled(1) + 1;
    const int32_t edge = shown(mixColors(systemColor(SYSCLR_BUTTON_DARK), ink, 25));

    // However large the range, there are at most 60 ticks: 65535 / 60 + 1 = 1093 gives 60 of them,
    // while 0 to 100 keeps its spacing of 10.
    const int32_t spacing = std::max(dial.tickSpacing, (dial.upper - dial.lower) / 60 + 1);
    for (int32_t tick = dial.lower; tick <= dial.upper; tick += spacing)
        drawPlate(space, discAt(layout, shareOf(dial, tick), layout.radius - dot, dot), dot,
                  tick <= dial.value ? accent : rest);
    // The ticks take two dots inwards from the ring, and a third stays free before the knob
    // begins.
    const int32_t radius = layout.radius - 3 * dot;
    if (radius <= 0)
        return;
    const PelRect knob = discAt(layout, 0, 0, radius);
    // The colour of the edge shows the focus, which is why WM_SETFOCUS redraws the dial.
    const bool isFocused = WinQueryFocus(WINDOW_DESKTOP) == window;
    drawPlate(space, knob, radius, shown(knobColor(window, systemColor(SYSCLR_BUTTON_LIGHT))),
              isFocused ? accent : edge);
    const int32_t hand = dot + scaled(1);
    const int32_t reach = reachOfHand(window, space, radius, hand);
    drawPlate(space, discAt(layout, shareOf(dial, dial.value), reach, hand), hand, accent);
}

void paint(WindowHandle window)
{
    const Dial& dial = dialOf(window);
    const Layout layout(window);
    const int32_t ground = groundColor(window);
    const int32_t ink = textColor(window, SYSCLR_STATIC_TEXT, ground);
    const Painting painting(window);
    // The order matters: the ground covers everything, and the number is drawn later than the knob
    // it stands on.
    WinFillRect(painting, &layout.all, ground);
    if (layout.title.bottom < layout.title.top)
        drawLabel(painting, layout.title, textOf(window).c_str(), ink, TEXT_CENTER);
    drawKnob(window, painting, layout, ground, ink);
    if (!hasStyle(window, DLS_NOVALUE))
        drawLabel(painting, layout.value, std::to_string(dial.value).c_str(), ink, TEXT_CENTER);
    if (layout.buttonSize)
        for (const int32_t which : {-1, 1})
            drawButton(window, painting, which, layout, ground, ink);
}

// ---- Turning

bool setValue(WindowHandle window, int32_t value, DialNotification code)
{
    Dial& dial = dialOf(window);
    // False means outside the range only; the number that is already set is accepted without a
    // redraw or a message.
    if (value < dial.lower || value > dial.upper)
        return false;
    if (std::exchange(dial.value, value) != value) {
        redraw(window);
        // The owner comes last, when the value is in place, because it may send messages to the
        // dial in return.
        notifyOwner(window, code, signedWord(value));
    }
    return true;
}

void turnBy(WindowHandle window, int32_t steps)
{
    const Dial& dial = dialOf(window);
    // In 64 bits, because 65535 steps with an increment of 65535 are more than 32 bits hold. An
    // end cuts a step short: 98 and a step of 5 give 100 if that is the upper end.
    const int64_t value = dial.value + int64_t{steps} * dial.increment;
    setValue(window, static_cast<int32_t>(std::clamp<int64_t>(value, dial.lower, dial.upper)),
             DLN_CHANGED);
}

// To the pointer, from a share of the range. Beyond an end it stays there until the pointer is back
// in that half: who turns a sound down a little too far doesn't get it at its loudest.
void turnTo(WindowHandle window, PelPoint point, double from)
{
    Dial& dial = dialOf(window);
    const Layout layout(window);
    if (hypot(point.x - layout.middle.x, point.y - layout.middle.y) < layout.radius / 4.0)
        return; // on the number, which is in no direction
    const double share = shareAt(layout, point);
    if (share > 1) {
        dial.isBeyondEnd = true;
        // Coming from 0.9, a share of 1.2 is 0.3 further and means the upper end. Coming from 0.1,
        // the difference of 1.1 is more than half a turn, becomes -0.23 and means the lower one.
        const bool isUpper = remainder(share - from, WHOLE_TURN) > 0; // the shorter way
        setValue(window, isUpper ? dial.upper : dial.lower, DLN_TRACKING);
        return;
    }
    // After the lower end was passed, the value's share is 0: a pointer at 0.9 is still ignored,
    // one at 0.3 takes the hand along again.
    if (dial.isBeyondEnd && (share > 0.5) != (from > 0.5))
        return;
    dial.isBeyondEnd = false;
    // Rounds to whole increments from the lower end: in 0 to 100 with an increment of 15, half the
    // range is 3.33 steps and gives 45. At the upper end 6.67 becomes 7 steps, or 105, so the
    // minimum below is what makes 100 reachable.
    const auto steps = lround(share * (dial.upper - dial.lower) / dial.increment);
    const int32_t value = dial.lower + static_cast<int32_t>(steps) * dial.increment;
    setValue(window, std::min(value, dial.upper), DLN_TRACKING);
}

void press(WindowHandle window, PelPoint point)
{
    WinDefWindowProc(window, WM_BUTTON1DOWN, 0, 0);
    WinSetFocus(WINDOW_DESKTOP, window);
    // The change of focus sends messages, and a program may destroy the window in answer to them;
    // its data must not be used then.
    if (!WinIsWindow(0, window))
        return;
    Dial& dial = dialOf(window);
    const Layout layout(window);
    // Moves and the release now arrive from outside the window, too, until release lets the
    // pointer go.
    holdPointer(window);
    for (const int32_t which : {-1, 1})
        if (isInside(layout.button(which), point)) {
            dial.button = which;
            redraw(window);
            // Started before the first step, because turnBy tells the owner and the dial isn't
            // used here after that.
            WinStartTimer(0, window, REPEAT_TIMER, FIRST_REPEAT);
            return turnBy(window, which);
        }
    if (hypot(point.x - layout.middle.x, point.y - layout.middle.y) > layout.radius)
        return;
    dial.isTurning = true;
    dial.isBeyondEnd = false;
    // Coming from the middle of the range, a press between the ends goes to the nearer one: 1.1 -
    // 0.5 = 0.6 leads to the upper end, but 1.2 - 0.5 = 0.7 is more than half a turn and leads to
    // the lower.
    turnTo(window, point, 0.5);
}

void release(WindowHandle window)
{
    Dial& dial = dialOf(window);
    releasePointer(window);
    // The exchange clears the state first, so that a second call, as when follow finds the pointer
    // lost, ends nothing twice.
    if (std::exchange(dial.button, 0)) {
        WinStopTimer(0, window, REPEAT_TIMER);
        redraw(window);
    }
    // During the turn the owner heard DLN_TRACKING; this closes it, even if the value is the same
    // as before. Steps by button were told as DLN_CHANGED at once.
    if (std::exchange(dial.isTurning, false))
        notifyOwner(window, DLN_CHANGED, signedWord(dial.value));
}

void follow(WindowHandle window, PelPoint point)
{
    const Dial& dial = dialOf(window);
    if (!dial.isTurning)
        return;
    if (!holdsPointer(window)) // someone else has taken it
        return release(window);
    // The present value is where the hand comes from, which tells turnTo what end the pointer has
    // passed.
    turnTo(window, point, shareOf(dial, dial.value));
}

void repeat(WindowHandle window)
{
    const int32_t button = dialOf(window).button;
    // The steps pause while the pointer is off the button. button stays set, so they go on when it
    // comes back.
    if (isInside(Layout(window).button(button), pointerIn(window)))
        turnBy(window, button);
}

bool useKey(WindowHandle window, MessageWord flags, MessageWord p2)
{
    // The widest range, INT16_MIN to INT16_MAX, spans 65535, and an increment is at least 1. So
    // this reaches an end from anywhere, and turnBy stops there.
    constexpr int32_t page = 5, farthest = UINT16_MAX; // the range has no more steps
    static constexpr struct
    {
        uint16_t key;
        int32_t steps;
    } turns[] = {{VK_LEFT, -1},        {VK_DOWN, -1},     {VK_RIGHT, 1},        {VK_UP, 1},
                 {VK_PAGEDOWN, -page}, {VK_PAGEUP, page}, {VK_HOME, -farthest}, {VK_END, farthest}};
    if (flags & (KEY_UP | KEY_ALT | KEY_CTRL))
        return false;
    // A key counts as used even at an end of the range, where the value stays the same.
    for (const auto& [key, steps] : turns)
        if (key == virtualKeyOf(flags, p2))
            return turnBy(window, steps), true;
    return false;
}

// ---- Messages

bool answerPair(MessageWord p1, int32_t one, MessageWord p2, int32_t other)
{
    // Nothing is written unless both places are given.
    if (!p1 || !p2)
        return false;
    *reinterpret_cast<int16_t*>(p1) = static_cast<int16_t>(one);
    *reinterpret_cast<int16_t*>(p2) = static_cast<int16_t>(other);
    return true;
}

// Programs are told the numbers in half-words.
bool setRange(WindowHandle window, int32_t lower, int32_t upper)
{
    Dial& dial = dialOf(window);
    if (lower > upper || lower < INT16_MIN || upper > INT16_MAX)
        return false;
    dial.lower = lower;
    dial.upper = upper;
    // Even a value that stays now has another place on the scale.
    redraw(window);
    // The range has to be set by now, as setValue checks against it. In a new range of 0 to 50 a
    // value of 80 becomes 50, and the owner is told.
    return setValue(window, std::clamp(dial.value, lower, upper), DLN_CHANGED);
}

bool setIncrement(WindowHandle window, uint32_t increment, uint32_t spacing)
{
    Dial& dial = dialOf(window);
    // turnTo divides by the increment, so it must not be 0.
    if (!increment || !spacing || increment > UINT16_MAX || spacing > UINT16_MAX)
        return false;
    dial.increment = increment;
    dial.tickSpacing = spacing;
    redraw(window);
    return true;
}

// The program may delete its bitmaps right after.
bool setPictures(WindowHandle window, const DialPictures* given)
{
    if (!given)
        return false;
    const BitmapHandle bitmaps[] = {given->minus, given->minusPressed, given->plus,
                                    given->plusPressed};
    for (size_t i = 0; i < std::size(bitmaps); ++i) {
        // A picture that isn't given leaves the present one as it is.
        if (!bitmaps[i])
            continue;
        const auto picture = graphics::pictureOf(bitmaps[i]);
        if (!picture)
            return false;
        const BitmapHandle copy = graphics::addBitmap(picture);
        if (const BitmapHandle before = std::exchange(dialOf(window).pictures[i], copy))
            GpiDeleteBitmap(before);
    }
    redraw(window);
    return true;
}

// The messages of the class; nothing for all others.
std::optional<MessageWord> useDialMessage(WindowHandle window, uint32_t message, MessageWord p1,
                                          MessageWord p2)
{
    const Dial& dial = dialOf(window);
    // Takes the second number where a query has only one, since answerPair wants two places.
    int16_t unused;
    const auto dummy = reinterpret_cast<MessageWord>(&unused);
    switch (message) {
    case CSM_QUERYRANGE:
        return answerPair(p1, dial.lower, p2, dial.upper);
    case CSM_SETRANGE:
        return setRange(window, static_cast<int32_t>(p1), static_cast<int32_t>(p2)) ||
               fail(WINERR_INVALID_PARAMETER);
    case CSM_QUERYVALUE:
        return answerPair(p1, dial.value, dummy, 0);
    case CSM_SETVALUE:
        return setValue(window, static_cast<int32_t>(p1), DLN_CHANGED) ||
               fail(WINERR_INVALID_PARAMETER);
    case CSM_QUERYRADIUS:
        return answerPair(p1, Layout(window).radius, dummy, 0);
    case CSM_SETINCREMENT:
        return setIncrement(window, static_cast<uint32_t>(p1), static_cast<uint32_t>(p2)) ||
               fail(WINERR_INVALID_PARAMETER);
    case CSM_QUERYINCREMENT:
        return answerPair(p1, dial.increment, p2, dial.tickSpacing);
    case CSM_SETBITMAPNDATA:
        return setPictures(window, reinterpret_cast<const DialPictures*>(p1));
    }
    // Not the same as an answer of 0: only without an answer does dialProcedure go on with the
    // message.
    return {};
}

}

static MessageWord dialProcedure(WindowHandle window, uint32_t message, MessageWord p1,
                                 MessageWord p2)
{
    if (const auto answer = useDialMessage(window, message, p1, p2))
        return *answer;
    switch (message) {
    case WM_PAINT:
        paint(window);
        return 0;
    case WM_SETFOCUS:
        redraw(window);
        // This comes when the focus is gained and when it is lost; the low half of p2 tells the
        // owner which.
        notifyOwner(window, DLN_SETFOCUS, lowHalf(p2));
        return 0;
    }
    return pressingProcedure(window, message, p1, p2, {press, release, follow, repeat, useKey});
}

static constinit WindowClass dialClass{
    .number = CLASS_DIAL, .procedure = dialProcedure, .makeData = makeData<Dial>};
ADD_WINDOW_CLASS(dialClass)
