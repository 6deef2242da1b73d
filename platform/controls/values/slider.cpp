/*
 * Turns mouse, keyboard and SLM_ messages into arm positions, repaints, and tells the owner.
 * Requests to move the arm end in place(), which stores either a tick index or a free offset along
 * with the travel it was measured in. Pointer moves pass through placeAtOffset(), where detents
 * and snapping apply, while keys and buttons pass through moveBySteps(). The position is read back
 * with armOffset() against a freshly built Layout, so it follows the window's present size. The
 * window procedure tries the SLM_ messages first and gives what is left to pressingProcedure
 * together with the press, release, follow, repeat and key callbacks.
 */
#include "platform/controls/slider.h"
#include "platform/controls/common/pressing.h"
#include "platform/controls/values/sliderparts.h"
#include "platform/graphics/errors.h"
#include "platform/kernel/textbuffer.h"
#include <algorithm>
#include <utility>

using namespace slider;

namespace {

// ---- The arm

void tell(WindowHandle window, SliderNotification code)
{
    // The Layout is built here rather than passed in, so the owner gets the offset as it is at the
    // moment of the notification.
    notifyOwner(window, code, static_cast<uint32_t>(armOffset(window, Layout(window))));
}

// False: it is there already, and nobody hears of it.
bool place(WindowHandle window, int32_t tick, int32_t offset, SliderNotification code)
{
    Slider& slider = sliderOf(window);
    const Layout layout(window);
    // With a tick the index alone decides and the offset is ignored, so callers pass 0. Leaving a
    // tick for a free spot on the same pel still counts as a move, because the stored tick
    // differs.
    if (slider.tick == tick && (tick != NO_TICK || armOffset(window, layout) == offset))
        return false;
    slider.tick = tick;
    // The travel is kept with the offset so that offsetOf() can rescale it: 50 of 100 becomes 138
    // once the travel is 276.
    slider.spot = {offset, layout.travel};
    redraw(window);
    // The owner may query the slider while handling this, so the new state has to be stored first.
    tell(window, code);
    return true;
}

// Several ticks may share a pel.
int32_t armTick(WindowHandle window, const Layout& layout)
{
    const int32_t tick = sliderOf(window).tick;
    return tick == NO_TICK ? nearestTick(window, armOffset(window, layout), layout) : tick;
}

bool placeAtOffset(WindowHandle window, int32_t offset, SliderNotification code)
{
    const Layout layout(window);
    // Detents win over tick snapping. The first one found within scaled(4) takes the arm, even if
    // another is nearer, and the arm then stands on no tick.
    for (const auto& [id, spot] : sliderOf(window).detents) {
        const int32_t detent = offsetOf(window, spot, layout);
        if (abs(detent - offset) <= scaled(4))
            return place(window, NO_TICK, detent, code);
    }
    if (hasStyle(window, SLS_SNAPTOINCREMENT) && !primaryScale(window).ticks.empty())
        return place(window, nearestTick(window, offset, layout), 0, code);
    return place(window, NO_TICK, offset, code);
}

// Steps are ticks if the primary scale has at least two, otherwise pels. The clamp makes large
// counts harmless: with 11 ticks and the arm on tick 8, five steps give 13, cut to 10.
void moveBySteps(WindowHandle window, int32_t steps)
{
    const Layout layout(window);
    const auto ticks = static_cast<int32_t>(primaryScale(window).ticks.size());
    if (ticks > 1) {
        // A free arm is first rounded to its nearest tick and stepped from there.
        place(window, std::clamp(armTick(window, layout) + steps, 0, ticks - 1), 0, SLN_CHANGE);
        return;
    }
    const int32_t offset = armOffset(window, layout) + steps;
    place(window, NO_TICK, std::clamp(offset, 0, layout.travel), SLN_CHANGE);
}

// ---- The mouse

bool drag(WindowHandle window, PelPoint point)
{
    // Subtracting the grip keeps the grabbed point under the pointer: an arm caught 3 pels past
    // its centre gets its centre placed 3 pels before the pointer.
    const Layout layout(window);
    return placeAtOffset(window, layout.offsetAt(layout.along(point) - sliderOf(window).grip),
                         SLN_SLIDERTRACK);
}

void press(WindowHandle window, PelPoint point)
{
    // This call and WinSetFocus can run handlers that destroy the window, so WinIsWindow is asked
    // after each, before the slider's data is used.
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
        if (isInside(layout.button(which), point)) {
            // Button and timer are set before the first step, because that step notifies the
            // owner. Returning here leaves isDragging alone, so later pointer moves do not drag
            // the arm.
            slider.button = which;
            WinStartTimer(0, window, REPEAT_TIMER, FIRST_REPEAT);
            return moveBySteps(window, which);
        }
    const int32_t fromButtons = layout.along(point) - layout.buttonStart;
    if (fromButtons >= 0 && fromButtons < 2 * layout.buttonSize) // just missed them
        return;
    const int32_t offset = armOffset(window, layout);
    const bool isOnArm = isInside(layout.armAt(offset), point);
    // A press beside the arm has a grip of 0, which brings the arm's centre to the pointer at
    // once.
    slider.grip = isOnArm ? layout.along(point) - layout.placeOf(offset) : 0;
    slider.isDragging = true;
    // place() is silent if the arm stays where it is, as when it is merely caught, so the start of
    // tracking is then announced here.
    if (!drag(window, point)) // a program that moves the arm itself has to wait from now on
        tell(window, SLN_SLIDERTRACK);
}

// Ends a button press or a drag. The dragging flag is cleared before SLN_CHANGE goes out, so the
// owner finds the drag finished. A button sends nothing here, since its steps have already sent
// SLN_CHANGE.
void release(WindowHandle window)
{
    Slider& slider = sliderOf(window);
    releasePointer(window);
    if (std::exchange(slider.button, 0))
        WinStopTimer(0, window, REPEAT_TIMER);
    redraw(window);
    if (std::exchange(slider.isDragging, false))
        tell(window, SLN_CHANGE);
}

void follow(WindowHandle window, PelPoint point)
{
    Slider& slider = sliderOf(window);
    // If the pointer was taken away during a drag, the drag ends as if the button had been let go,
    // SLN_CHANGE included.
    if (slider.isDragging && !holdsPointer(window))
        return release(window);
    if (slider.isDragging) {
        drag(window, point);
        return;
    }
    const Layout layout(window);
    setHotPart(window, !hasStyle(window, SLS_READONLY) &&
                           isInside(layout.armAt(armOffset(window, layout)), point));
}

// Leaving the pressed button pauses the steps but not the timer, so they resume when the pointer
// comes back.
void repeat(WindowHandle window)
{
    const int32_t button = sliderOf(window).button;
    if (isInside(Layout(window).button(button), pointerIn(window)))
        moveBySteps(window, button);
}

bool useKey(WindowHandle window, MessageWord flags, MessageWord p2)
{
    if (flags & (KEY_UP | KEY_ALT | KEY_CTRL) || hasStyle(window, SLS_READONLY))
        return false;
    // A page is five ticks, or five pels without a usable scale. The other value relies on the
    // clamp in moveBySteps() to land on an end.
    constexpr int32_t page = 5, farthest = 0xFFFF;
    // With SLS_HOMETOP offsets grow to the left or downwards, so the sign is turned to move the
    // arm the way the key points. Home and End skip this, as they aim at offset 0 and at the far
    // end wherever those lie.
    const int32_t forward = hasStyle(window, SLS_HOMETOP) ? -1 : 1;
    switch (virtualKeyOf(flags, p2)) {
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

// ---- Messages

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
    case SLIDER_ARMTICK:
        return pair(armTick(window, layout), 0);
    }
    // An unknown attribute gives -1, because 0 can be a proper answer.
    return signedWord(-1);
}

// Sizes and the shaft's place are just stored and take effect with the next Layout, hence the
// shared redraw at the end. The arm cases return early because place() repaints and notifies by
// itself.
bool setInfo(WindowHandle window, uint32_t attribute, MessageWord value)
{
    Slider& slider = sliderOf(window);
    switch (attribute) {
    case SLIDER_SHAFTSIZE:
        // Only the breadth is taken, as the length follows from the window. A 0 brings back the
        // default, as it does for either half of the arm size.
        slider.shaftBreadth = lowHalf(value);
        break;
    case SLIDER_SHAFTPOSITION:
        slider.shaftPlace = {lowHalf(value), highHalf(value)};
        break;
    case SLIDER_ARMSIZE:
        slider.armSize = {lowHalf(value), highHalf(value)};
        break;
    case SLIDER_ARMOFFSET: {
        const int32_t travel = Layout(window).travel;
        // The value is cut to 65535 before the cast can change it, then to the travel: 70000 ends
        // as 276 if that is the travel. While there is no travel, the offset is kept uncut.
        const auto offset = static_cast<int32_t>(std::min<MessageWord>(value, UINT16_MAX));
        place(window, NO_TICK, travel ? std::min(offset, travel) : offset, SLN_CHANGE);
        return true;
    }
    case SLIDER_ARMTICK:
        // Tick 0 is accepted on an empty scale too, where tickOffset() puts it at the home end.
        if (value >= std::max<size_t>(primaryScale(window).ticks.size(), 1))
            return fail(WINERR_NOT_FOUND);
        place(window, lowHalf(value), 0, SLN_CHANGE);
        return true;
    default:
        return false;
    }
    redraw(window);
    return true;
}

// The pointer leads into the primary scale's vector, so it must not be kept across setData(),
// which resizes that vector.
Tick* findTick(WindowHandle window, uint16_t tick)
{
    std::vector<Tick>& ticks = primaryScale(window).ticks;
    return tick < ticks.size() ? &ticks[tick] : fail<Tick*>(WINERR_NOT_FOUND, nullptr);
}

// Neither half of a valid answer is 0.
MessageWord queryTickPlace(WindowHandle window, uint16_t tick)
{
    if (!findTick(window, tick))
        return 0;
    const Layout layout(window);
    const int32_t direction = hasStyle(window, SLS_PRIMARYSCALE2) ? -1 : 1;
    const int32_t along = layout.placeOf(tickOffset(primaryScale(window), tick, layout));
    // This is where drawScale() starts the tick's line, so both formulas have to stay alike. With
    // the middle at 50, an arm 16 across and a gap of 2, it is 60, or 40 for the second scale.
    const int32_t across =
        layout.middle + direction * (std::max(layout.arm.cy, layout.breadth) / 2 + scaled(2));
    const PelRect at = layout.rect(along, along, across, across);
    return halves(uint32_t(std::max(at.left, 1)), uint32_t(std::max(at.bottom, 1)));
}

bool setTickLength(WindowHandle window, uint16_t which, int32_t length)
{
    // EVERY_TICK has to be tested first, or findTick() would take it for an index. It succeeds
    // even on an empty scale.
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
    // A null text removes the label. The scale is measured again afterwards, since labels take
    // room from the shaft.
    tick->text = text ? text : "";
    changeScales(window);
    return true;
}

MessageWord queryTickText(WindowHandle window, MessageWord p1, char* buffer)
{
    const Tick* tick = findTick(window, lowHalf(p1));
    if (!tick)
        return signedWord(-1);
    copyText(tick->text, buffer, highHalf(p1));
    // The whole length is returned even if the buffer is shorter. An empty label gives 0, a
    // missing tick -1.
    return tick->text.size();
}

MessageWord queryDetent(WindowHandle window, uint32_t id)
{
    const auto& detents = sliderOf(window).detents;
    const auto found = detents.find(id);
    if (found == detents.end())
        return signedWord(fail(WINERR_NOT_FOUND, -1));
    // The place is converted to the present travel, so it can differ from the offset the detent
    // was added with.
    return static_cast<MessageWord>(offsetOf(window, found->second, Layout(window)));
}

// The messages of the class; nothing for all others.
std::optional<MessageWord> useSliderMessage(WindowHandle window, uint32_t message, MessageWord p1,
                                            MessageWord p2)
{
    Slider& slider = sliderOf(window);
    switch (message) {
    case SLM_ADDDETENT:
        // Like the arm's spot, a detent remembers its travel and so moves along when the window is
        // resized. Ids count upwards, and removing a detent does not free its id.
        slider.detents[++slider.lastDetent] = {lowHalf(p1), Layout(window).travel};
        redraw(window);
        return slider.lastDetent;
    case SLM_QUERYDETENTPOS:
        return queryDetent(window, static_cast<uint32_t>(p1));
    case SLM_REMOVEDETENT:
        redraw(window);
        return slider.detents.erase(static_cast<uint32_t>(p1)) || fail(WINERR_NOT_FOUND);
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
    // Empty has to differ from 0, which several of the messages above return as their answer.
    return {};
}

bool setData(WindowHandle window, const SliderData* data)
{
    if (!data || data->size < sizeof *data)
        return false;
    auto& scales = sliderOf(window).scales;
    // Ticks that remain after resizing keep their text and length, and new ones start with default
    // values.
    scales[0].ticks.resize(data->scale1Ticks);
    scales[0].spacing = data->scale1Spacing;
    scales[1].ticks.resize(data->scale2Ticks);
    scales[1].spacing = data->scale2Spacing;
    changeScales(window);
    const auto ticks = static_cast<int32_t>(primaryScale(window).ticks.size());
    // Going from 11 ticks to 5 moves an arm on tick 8 to tick 4 and tells the owner. This comes
    // after changeScales(), so that the Layout used for it measures the new ticks.
    if (sliderOf(window).tick >= std::max(ticks, 1))
        place(window, std::max(ticks - 1, 0), 0, SLN_CHANGE);
    return true;
}

MessageWord answerParams(WindowHandle window, MessageWord p1)
{
    const auto& scales = sliderOf(window).scales;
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
    if (const auto answer = useSliderMessage(window, message, p1, p2))
        return *answer;
    switch (message) {
    case WM_CREATE:
        setData(window, reinterpret_cast<const SliderData*>(p1));
        return 0;
    case WM_PAINT:
        paint(window);
        return 0;
    case WM_SETWINDOWPARAMS:
        return setParams(window, p1, setData);
    case WM_QUERYWINDOWPARAMS:
        return answerParams(window, p1);
    case WM_PRESPARAMCHANGED:
        // A new font changes the size of the labels, so the cached measurements are dropped before
        // the message goes on.
        changeScales(window);
        break;
    case WM_SETFOCUS:
        // drawArm() shows the focus, so both gaining and losing it need a repaint.
        redraw(window);
        notifyOwner(window, lowHalf(p2) ? SLN_SETFOCUS : SLN_KILLFOCUS);
        return 0;
    case WM_QUERYDLGCODE:
        if (hasStyle(window, SLS_READONLY))
            return DLGC_STATIC;
        break;
    }
    return pressingProcedure(window, message, p1, p2, {press, release, follow, repeat, useKey});
}

static constinit WindowClass sliderClass{
    .number = CLASS_SLIDER, .procedure = sliderProcedure, .makeData = makeData<Slider>};
ADD_WINDOW_CLASS(sliderClass)
