#include "platform/controls/spinbutton.h"
#include "platform/controls/common/pressing.h"
#include "platform/controls/entryfield.h"
#include "platform/graphics/errors.h"
#include "platform/graphics/letters.h"
#include <algorithm>
#include <charconv>
#include <optional>
#include <utility>

namespace {

struct SpinButton : ControlData
{
    WindowHandle field = 0;
    WindowHandle master = 0; // of a servant; maybe gone
    int32_t lower = 0, upper = INT32_MAX;
    size_t limit = EntryData{}.limit; // of characters in the field
    std::vector<std::string> texts;
    int32_t value = 0;    // the number, or the text's index
    int32_t pressed = 0;  // 1: the upper arrow, -1: the lower one
    WindowHandle led = 0; // by that: the button itself or a servant
    int32_t repeats = 0;
    bool hasFocus = false; // in its field, or about to be there again
};

bool isNumeric(WindowHandle window) { return hasStyle(window, SPBS_NUMERICONLY); }

// ---- Places

int32_t border(WindowHandle window)
{
    return hasStyle(window, SPBS_NOBORDER) ? 0 : lookMetric(SV_CYBORDER);
}

// As high as one line needs. In a window for one line it is in the middle, as the fields beside it
// are; else at the bottom.
PelRect framePlace(WindowHandle window)
{
    const PelSize size = windowSize(window);
    const int32_t font = labelSize(WindowSpace(window), "").cy;
    const int32_t needed = border(window) ? font + 4 + 3 * border(window) : font;
    const int32_t height = std::min(needed, size.cy);
    const int32_t below = size.cy < 2 * font ? (size.cy - height) / 2 : 0;
    return {0, below, size.cx, below + height};
}

// Of the upper (1) or the lower (-1) arrow; empty for a servant.
PelRect arrowPlace(WindowHandle window, int32_t arrow)
{
    PelRect place = framePlace(window);
    const int32_t edge = border(window), middle = (place.bottom + place.top) / 2;
    place.right -= edge;
    place.left = place.right - (hasStyle(window, SPBS_MASTER) ? scaled(10) : 0);
    (arrow > 0 ? place.bottom : place.top) = middle;
    place.top = std::min(place.top, framePlace(window).top - edge);
    place.bottom = std::max(place.bottom, framePlace(window).bottom + edge);
    return place;
}

int32_t arrowAt(WindowHandle window, PelPoint point)
{
    for (const int32_t arrow : {1, -1})
        if (isInside(arrowPlace(window, arrow), point))
            return arrow;
    return 0;
}

void arrange(WindowHandle window)
{
    const PelRect frame = framePlace(window);
    const int32_t edge = 2 * border(window), left = edge ? scaled(4) : 0;
    const int32_t right = std::min(arrowPlace(window, 1).left, frame.right - edge);
    WinSetWindowPos(dataOf<SpinButton>(window).field, 0, left, frame.bottom + edge,
                    std::max(right - left, 0), std::max(heightOf(frame) - 2 * edge, 0),
                    POS_MOVE | POS_SIZE);
}

uint32_t fieldStyle(uint32_t style)
{
    const uint32_t justified = style & SPBS_JUSTCENTER;
    return (style & SPBS_READONLY ? ES_READONLY : 0u) |
           (style & SPBS_NUMERICONLY ? ES_NUMBERS : 0u) |
           (justified == SPBS_JUSTCENTER  ? ES_CENTER
            : justified == SPBS_JUSTRIGHT ? ES_RIGHT
                                          : ES_LEFT);
}

// ---- Values

struct Values
{
    int64_t first, last;
    bool have(int64_t value) const { return value >= first && value <= last; }
};

// The texts' indexes, or the numbers that the field has room for.
Values valuesOf(WindowHandle window)
{
    const SpinButton& spin = dataOf<SpinButton>(window);
    if (!isNumeric(window))
        return {0, std::ssize(spin.texts) - 1};
    const auto largest = [](size_t digits) {
        int64_t number = 0;
        for (; digits && number < INT32_MAX; --digits)
            number = 10 * number + 9;
        return number;
    };
    return {std::max<int64_t>(spin.lower, -largest(std::max<size_t>(spin.limit, 1) - 1)),
            std::min<int64_t>(spin.upper, largest(spin.limit))};
}

std::string numberText(WindowHandle window, int32_t number)
{
    std::string digits = std::to_string(std::abs(int64_t{number}));
    if (hasStyle(window, SPBS_PADWITHZEROS)) {
        const auto [first, last] = valuesOf(window);
        const size_t width = std::to_string(std::max(std::abs(first), std::abs(last))).size();
        digits.insert(0, width - std::min(width, digits.size()), '0');
    }
    return (number < 0 ? "-" : "") + digits;
}

std::string valueText(WindowHandle window)
{
    const SpinButton& spin = dataOf<SpinButton>(window);
    if (isNumeric(window))
        return numberText(window, spin.value);
    const auto index = static_cast<size_t>(spin.value);
    return index < spin.texts.size() ? spin.texts[index] : "";
}

// The index of a text, which the field has cut unless it got its limit later. Of several that look
// alike, the present one.
std::optional<int32_t> shownText(WindowHandle window, const std::string& shown)
{
    const SpinButton& spin = dataOf<SpinButton>(window);
    const auto isShown = [&](const std::string& text) {
        return text == shown || textWithinLimit(spin.field, text) == shown;
    };
    if (valuesOf(window).have(spin.value) && isShown(valueText(window)))
        return spin.value;
    const auto found = std::ranges::find_if(spin.texts, isShown);
    if (found == spin.texts.end())
        return {};
    return static_cast<int32_t>(found - spin.texts.begin());
}

std::optional<int64_t> numberIn(const std::string& text)
{
    const size_t start = std::min(text.find_first_not_of(' '), text.size());
    const size_t end = text.find_last_not_of(' ') + 1;
    int64_t number = 0;
    const char* last = text.data() + std::max(start, end);
    const auto [rest, error] = std::from_chars(text.data() + start, last, number);
    if (error != std::errc() || rest != last)
        return {};
    return number;
}

// What the field says, when that is one of the values.
std::optional<int32_t> shownValue(WindowHandle window)
{
    const std::string text = textOf(dataOf<SpinButton>(window).field);
    if (!isNumeric(window))
        return shownText(window, text);
    const auto number = numberIn(text);
    if (!number || !valuesOf(window).have(*number))
        return {};
    return static_cast<int32_t>(*number);
}

// What was typed counts from now on.
bool validate(WindowHandle window)
{
    const auto shown = shownValue(window);
    if (shown)
        dataOf<SpinButton>(window).value = *shown;
    return shown.has_value();
}

void showValue(WindowHandle window)
{
    const WindowHandle field = dataOf<SpinButton>(window).field;
    const std::string text = valueText(window);
    if (textOf(field) != text)
        WinSetWindowText(field, text.c_str());
}

bool setValue(WindowHandle window, int32_t value)
{
    if (!valuesOf(window).have(value))
        return false;
    dataOf<SpinButton>(window).value = value;
    showValue(window);
    return true;
}

// Behind the last value comes the first one again. From outside the way leads to the nearest end.
void spinBy(WindowHandle window, int64_t steps)
{
    validate(window);
    const Values values = valuesOf(window);
    if (values.first > values.last)
        return;
    int64_t value = dataOf<SpinButton>(window).value;
    if (values.have(value)) {
        const int64_t count = values.last - values.first + 1;
        value = values.first + (value - values.first + steps % count + count) % count;
    }
    setValue(window, static_cast<int32_t>(std::clamp(value, values.first, values.last)));
}

bool setLimits(WindowHandle window, int32_t upper, int32_t lower, bool movesValue)
{
    if (lower > upper)
        return false;
    SpinButton& spin = dataOf<SpinButton>(window);
    spin.lower = lower;
    spin.upper = upper;
    if (movesValue && isNumeric(window)) {
        validate(window);
        setValue(window, std::clamp(spin.value, lower, upper));
    }
    return true;
}

// The caller frees its array right after.
bool setTexts(WindowHandle window, const char* const* texts, uint32_t count)
{
    if (!texts)
        return false;
    SpinButton& spin = dataOf<SpinButton>(window);
    spin.texts.clear();
    for (uint32_t i = 0; i < count; ++i)
        spin.texts.emplace_back(texts[i] ? texts[i] : "");
    if (!valuesOf(window).have(spin.value))
        spin.value = 0;
    showValue(window);
    return true;
}

MessageWord queryValue(WindowHandle window, int32_t* value, uint16_t update)
{
    const bool isValid = validate(window);
    if (isValid && value)
        *value = dataOf<SpinButton>(window).value;
    if (update == SPIN_ALWAYSUPDATE)
        showValue(window);
    return isValid;
}

// ---- Spinning by the user

void tell(WindowHandle window, SpinNotification code)
{
    if (WinIsWindow(0, window))
        notifyOwner(window, code, window);
}

// The first step from a number beyond the last one leads to that, and from the beginning of a text
// to the text.
bool correctTyped(WindowHandle window)
{
    const SpinButton& spin = dataOf<SpinButton>(window);
    const std::string typed = graphics::lowerCase(textOf(spin.field));
    const Values values = valuesOf(window);
    if (typed.empty() || values.first > values.last || shownValue(window))
        return false;
    if (isNumeric(window)) {
        const auto number = numberIn(typed);
        return number && setValue(window, static_cast<int32_t>(
                                              std::clamp(*number, values.first, values.last)));
    }
    const auto found = std::ranges::find_if(
        spin.texts, [&](const std::string& text) { return graphics::beginsWith(text, typed); });
    return found != spin.texts.end() &&
           setValue(window, static_cast<int32_t>(found - spin.texts.begin()));
}

void step(WindowHandle window, int32_t arrow, int32_t size = 1)
{
    if (!correctTyped(window))
        spinBy(window, arrow * size);
    if (WinIsWindow(0, window))
        offerReplacement(dataOf<SpinButton>(window).field);
    tell(window, arrow > 0 ? SPBN_UPARROW : SPBN_DOWNARROW);
}

// The servant with the focus, else the master itself.
WindowHandle ledBy(WindowHandle master)
{
    const WindowHandle focused = WinQueryWindow(WinQueryFocus(WINDOW_DESKTOP), QW_PARENT);
    const auto* spin = dynamic_cast<const SpinButton*>(classData(focused));
    return spin && spin->master == master ? focused : master;
}

void press(WindowHandle window, PelPoint point)
{
    const WindowHandle target = ledBy(window);
    WinSetFocus(WINDOW_DESKTOP, dataOf<SpinButton>(target).field);
    if (!WinIsWindow(0, window))
        return;
    SpinButton& spin = dataOf<SpinButton>(window);
    spin.pressed = arrowAt(window, point);
    setHotPart(window, spin.pressed); // the window may have come up under a resting pointer
    spin.repeats = 0;
    if (!spin.pressed)
        return;
    holdPointer(window);
    redraw(window);
    WinStartTimer(0, window, REPEAT_TIMER, FIRST_REPEAT);
    spin.led = ledBy(window);
    step(spin.led, spin.pressed);
}

void release(WindowHandle window)
{
    if (!std::exchange(dataOf<SpinButton>(window).pressed, 0))
        return;
    WinStopTimer(0, window, REPEAT_TIMER);
    releasePointer(window);
    redraw(window);
    tell(dataOf<SpinButton>(window).led, SPBN_ENDSPIN);
}

void repeat(WindowHandle window)
{
    SpinButton& spin = dataOf<SpinButton>(window);
    if (spin.hot != spin.pressed || ledBy(window) != spin.led) // which may be disabled now
        return;
    ++spin.repeats;
    const bool isFast = hasStyle(window, SPBS_FASTSPIN) && isNumeric(spin.led);
    step(spin.led, spin.pressed, isFast && spin.repeats > 20 ? spin.repeats / 10 * 5 : 1);
}

void follow(WindowHandle window, PelPoint point) { setHotPart(window, arrowAt(window, point)); }

// Keys that the field has no use for.
bool useKey(WindowHandle window, MessageWord flags, MessageWord p2)
{
    const uint16_t key = virtualKeyOf(flags, p2);
    if ((key != VK_UP && key != VK_DOWN) || flags & (KEY_ALT | KEY_CTRL))
        return false;
    if (flags & KEY_UP)
        tell(window, SPBN_ENDSPIN);
    else
        step(window, key == VK_UP ? 1 : -1);
    return true;
}

void hearField(WindowHandle window, WindowHandle, uint32_t code, int32_t)
{
    SpinButton& spin = dataOf<SpinButton>(window);
    switch (code) {
    case EN_CHANGE:
        return tell(window, SPBN_CHANGE);
    case EN_SETFOCUS:
        redraw(window);
        if (!std::exchange(spin.hasFocus, true))
            tell(window, SPBN_SETFOCUS);
        return;
    case EN_KILLFOCUS:
        if (WinQueryFocus(WINDOW_DESKTOP) == window) // which gives it back
            return;
        spin.hasFocus = false;
        redraw(window);
        if (validate(window) && hasStyle(window, SPBS_PADWITHZEROS))
            showValue(window);
        return tell(window, SPBN_KILLFOCUS);
    }
}

// ---- Drawing

void drawArrow(WindowHandle window, SpaceHandle space, int32_t arrow, int32_t ground, int32_t color)
{
    const SpinButton& spin = dataOf<SpinButton>(window);
    const PelRect place = arrowPlace(window, arrow);
    const bool isHot = spin.hot == arrow;
    const bool isDown = isHot && spin.pressed == arrow;
    if (isHot) {
        const int32_t edge = border(window), frame = edge ? edge + 1 : 0; // as wide as with the focus
        const PelRect inside = intersect(place, inset(framePlace(window), frame));
        WinFillRect(space, &inside, mixColors(ground, color, isDown ? 18 : 8));
    }
    drawGlyph(space, place, arrow > 0 ? SYSBITMAP_UP : SYSBITMAP_DOWN,
              mixColors(ground, color, 80));
}

void paint(WindowHandle window)
{
    arrange(window); // the style may have changed
    const SpinButton& spin = dataOf<SpinButton>(window);
    int32_t ground = windowColor(window, PP_BACKGROUND, SYSCLR_FIELD_BACKGROUND);
    const int32_t color = textColor(window, SYSCLR_WINDOW_TEXT, ground);
    ground = fadedGround(window, ground);

    const Painting painting(window);
    const PelRect all = placeOf(window), frame = framePlace(window);
    WinFillRect(painting, &all, surroundingColor(window));
    const bool isFocused = WinQueryFocus(WINDOW_DESKTOP) == spin.field;
    if (border(window))
        drawFrame(window, painting, frame, ground, Edge::usual, isFocused);
    else
        WinFillRect(painting, &frame, ground);
    if (hasStyle(window, SPBS_MASTER))
        for (const int32_t arrow : {1, -1})
            drawArrow(window, painting, arrow, ground, color);
}

// ---- Messages

// The messages of the class; nothing for all others.
std::optional<MessageWord> useSpinMessage(WindowHandle window, uint32_t message, MessageWord p1,
                                          MessageWord p2)
{
    SpinButton& spin = dataOf<SpinButton>(window);
    const auto one = static_cast<int32_t>(p1), other = static_cast<int32_t>(p2);
    switch (message) {
    case SPBM_OVERRIDESETLIMITS:
    case SPBM_SETLIMITS:
        return setLimits(window, one, other, message == SPBM_SETLIMITS);
    case SPBM_QUERYLIMITS:
        if (!p1 || !p2)
            return 0;
        *reinterpret_cast<int32_t*>(p1) = spin.upper;
        *reinterpret_cast<int32_t*>(p2) = spin.lower;
        return 1;
    case SPBM_SETTEXTLIMIT:
        spin.limit = p1;
        return WinSendMsg(spin.field, EM_SETTEXTLIMIT, p1, 0);
    case SPBM_SPINUP:
        spinBy(window, static_cast<uint32_t>(p1));
        return 1;
    case SPBM_SPINDOWN:
        spinBy(window, -int64_t{static_cast<uint32_t>(p1)});
        return 1;
    case SPBM_QUERYVALUE:
        return queryValue(window, reinterpret_cast<int32_t*>(p1), highHalf(p2));
    case SPBM_SETARRAY:
        return setTexts(window, reinterpret_cast<const char* const*>(p1),
                        static_cast<uint32_t>(p2));
    case SPBM_SETCURRENTVALUE:
        return setValue(window, one) || fail(WINERR_INVALID_PARAMETER);
    case SPBM_SETMASTER:
        spin.master = static_cast<WindowHandle>(p1);
        return 1;
    }
    return {};
}

void create(WindowHandle window)
{
    const uint32_t style = windowStyle(window);
    const WindowHandle field =
        WinCreateWindow(window, className(CLASS_ENTRYFIELD), "",
                        WS_VISIBLE | ES_AUTOSCROLL | fieldStyle(style) | (style & WS_DISABLED), 0,
                        0, 0, 0, window, WINDOW_TOP, SPIN_FIELD, nullptr, nullptr);
    dataOf<SpinButton>(window).field = field;
    showValue(window);
    makePart(field, hearField);
    arrange(window);
}

void passStyle(WindowHandle window, uint32_t before)
{
    const WindowHandle field = dataOf<SpinButton>(window).field;
    const uint32_t was = fieldStyle(before), now = fieldStyle(windowStyle(window));
    if (was != now)
        WinSetWindowULong(field, QWL_STYLE, (windowStyle(field) & ~was) | now);
}

}

static MessageWord spinButtonProcedure(WindowHandle window, uint32_t message, MessageWord p1,
                                       MessageWord p2)
{
    if (const auto answer = useSpinMessage(window, message, p1, p2))
        return *answer;
    const SpinButton& spin = dataOf<SpinButton>(window);
    switch (message) {
    case WM_CREATE:
        create(window);
        return 0;
    case WM_PAINT:
        paint(window);
        return 0;
    case WM_SIZE:
    case WM_ADJUSTWINDOWPOS: // also sent to have the parts laid out anew
        arrange(window);
        break;
    case WM_PRESPARAMCHANGED:
        arrange(window);
        break;
    case WM_ENABLE:
        WinEnableWindow(spin.field, lowHalf(p1));
        break;
    case WM_SETFOCUS:
        if (lowHalf(p2))
            WinSetFocus(WINDOW_DESKTOP, spin.field);
        return 0;
    case WM_BUTTON1DOWN:
    case WM_BUTTON1DBLCLK:
        if (!arrowAt(window, pointOf(p1)))
            return passMouse(window, spin.field, message, p1, p2);
        break;
    }
    return pressingProcedure(window, message, p1, p2, {press, release, follow, repeat, useKey});
}

static constinit WindowClass spinButtonClass{.number = CLASS_SPINBUTTON,
                                             .procedure = spinButtonProcedure,
                                             .addedStyle = WS_CLIPCHILDREN,
                                             .makeData = makeData<SpinButton>,
                                             .styleWritten = passStyle};
ADD_WINDOW_CLASS(spinButtonClass)
