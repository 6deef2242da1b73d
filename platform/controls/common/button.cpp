/*
 * Draws buttons and turns pointer, keys and messages into clicks and changes of state.
 * buttonProcedure hands messages to the helpers above it and leaves the rest to controlProcedure.
 * What changes lies in the window's Button, while kind and options are read from the window style
 * when needed. A click by pointer, space bar or BM_CLICK runs through press and release to
 * finishClick, which posts a command or changes the check and notifies the owner. Messages sent on
 * the way may delete the window, so later steps ask WinIsWindow before they touch it.
 */
#include "platform/controls/button.h"
#include "platform/controls/common/control.h"
#include "platform/graphics/pointers.h"
#include "platform/window/menus/mnemonics.h"
#include <algorithm>
#include <utility>

namespace {

struct Button : ControlData
{
    // Lets a radio button ask its siblings through ClassData without knowing their type. The
    // indeterminate state does not count as checked.
    bool isChecked() const override { return checkState == CHECK_ON; }

    uint32_t picture = 0;
    uint16_t checkState = CHECK_OFF;
    bool isHighlighted = false;
    bool isPressed = false;       // since a press, until its release
    bool wasPressedTwice = false; // fast
    // Set by click around its two messages, so that press and release leave focus and capture
    // alone.
    bool isClickedByProgram = false;
    bool wasMadeDefault = false; // by a message, not from the start
};

uint32_t kindOf(WindowHandle window) { return windowStyle(window) & BS_KIND; }

bool isPush(uint32_t kind) { return kind == BS_PUSHBUTTON || kind == BS_USERBUTTON; }

// ---- Drawing

struct ButtonColors
{
    // The order matters: members are initialized as declared, and accent is reckoned from ground.
    int32_t text, ground, accent, line, field;

    explicit ButtonColors(WindowHandle window)
        : ground(isPush(kindOf(window)) ? windowColor(window, PP_BACKGROUND, SYSCLR_BUTTON_FACE)
                                        : groundColor(window)),
          accent(accentColor(window, ground)), field(systemColor(SYSCLR_FIELD_BACKGROUND))
    {
        // Set in the body because the text colour needs the ground, and the line is mixed from the
        // text colour.
        text = textColor(window, SYSCLR_MENU_TEXT, ground);
        line = colorOr(window, PP_BORDER, mixColors(systemColor(SYSCLR_BUTTON_DARK), text, 35));
    }
};

void drawFace(WindowHandle window, SpaceHandle space)
{
    const Button& button = dataOf<Button>(window);
    const uint32_t style = windowStyle(window);
    const ButtonColors colors(window);
    int32_t face = colors.ground, text = colors.text;
    // A pressed button shows its highlight even when the pointer is over it; the weaker tint is
    // for hovering alone.
    if (button.isHighlighted) {
        face = colorOr(window, PP_HILITE_BACKGROUND, mixColors(face, text, 14));
        text = colorOr(window, PP_HILITE_FOREGROUND, text);
    } else if (button.hot)
        face = mixColors(face, text, 5);
    // Without a border, a default button has no strong edge either.
    drawFrame(window, space, face,
              style & BS_NOBORDER  ? Edge::none
              : style & BS_DEFAULT ? Edge::strong
                                   : Edge::usual);

    const PelRect content = inset(placeOf(window), scaled(3));
    if (!(style & (BS_BITMAP | BS_ICON))) {
        drawLabel(space, content, textOf(window).c_str(), text, TEXT_CENTER | TEXT_MNEMONIC);
        return;
    }
    drawPicture(space, content, button.picture);
    // Text already has its disabled colour from ButtonColors. A picture keeps its own colours, so
    // it is covered with a veil in the colour of the face.
    if (style & WS_DISABLED)
        drawVeil(space, content, face);
}

// The box or circle beside the text.
void drawMark(WindowHandle window, SpaceHandle space, const PelRect& place)
{
    const Button& button = dataOf<Button>(window);
    const ButtonColors colors(window);
    const bool isEnabled = WinIsWindowEnabled(window);
    const bool isRound = isRadio(kindOf(window));
    // Half the width as the radius makes the plate a circle.
    const int32_t radius = isRound ? widthOf(place) / 2 : scaled(3);
    int32_t field = knobColor(window, colors.field), line = colors.line;
    // The glyph lies on the accent colour. It takes the colour of the field if that can be told
    // from the accent, else an ink made for it.
    int32_t glyph = isSeenOn(colors.accent, colors.field) ? colors.field : inkOn(colors.accent);
    if (button.checkState != CHECK_OFF) {
        field = colors.accent;
        // Only a border colour that ownBorderColor finds draws a line here; otherwise it has the
        // colour of the filling and vanishes in it.
        line = ownBorderColor(window, field);
    }
    if (button.isHighlighted || button.hot)
        field = mixColors(field, colors.text, button.isHighlighted ? 14 : 5);
    // Comes after the check and the highlight, so that whatever colours they chose fade towards
    // the ground.
    if (!isEnabled) {
        field = mixColors(field, colors.ground, 60);
        line = mixColors(line, colors.ground, 60);
        glyph = mixColors(glyph, colors.ground, 60);
    }
    if (WinQueryFocus(WINDOW_DESKTOP) == window) { // a pale ring, or a bright one on dark grounds
        const int32_t ring = accentOn(colors.ground, colors.accent);
        // Larger than the mark by scaled(2) on each side and drawn before it, so the mark covers
        // the middle and a ring is left.
        drawPlate(space, inset(place, -scaled(2)), radius + scaled(2),
                  mixColors(colors.ground, ring, ring == colors.accent ? 40 : 100));
    }
    drawPlate(space, place, radius, field, line);

    if (button.checkState == CHECK_OFF)
        return;
    // With a width of 14 the unit is 2: the dot is inset by 4 and has a radius of 3, and the check
    // mark is drawn 16 wide.
    const int32_t unit = widthOf(place) / 7; // 2 pels in the usual size
    if (isRound)
        drawPlate(space, inset(place, 2 * unit), radius - 2 * unit, glyph);
    else if (button.checkState == CHECK_ON)
        drawGlyph(space, place, SYSBITMAP_MENU_CHECK, glyph, widthOf(place) + unit);
    else {
        // With a place from 0 to 14, the bar is inset by 3 at the sides and reaches from 6 to 8 in
        // height.
        PelRect bar = inset(place, 3 * unit / 2);
        bar.bottom = (place.bottom + place.top - unit) / 2;
        bar.top = bar.bottom + unit;
        WinFillRect(space, &bar, glyph);
    }
}

void drawCheck(WindowHandle window, SpaceHandle space)
{
    const ButtonColors colors(window);
    const PelRect place = placeOf(window);
    WinFillRect(space, &place, colors.ground);
    // The mark grows with the letters but not below the usual size: a line height of 30 gives 20,
    // unless scaled(14) is more.
    const int32_t size = std::max(scaled(14), markFor(labelSize(space, "").cy));
    // The gap keeps its proportion to the mark: 6 beside 14, 12 beside 28.
    const int32_t margin = scaled(2), gap = std::max(scaled(6), size * 3 / 7);
    // Centres the mark, with place.top as the height: 20 and a mark of 14 leave 3 below.
    const int32_t bottom = (place.top - size) / 2;
    const bool isAtRight = isMirrored(window);
    // Unscaled, with a width of 100 and a mark of 14, the mark starts at 2 and the words at 22.
    // Mirrored, the mark starts at 84 and the words end at 78.
    const int32_t left = isAtRight ? place.right - margin - size : margin;
    drawMark(window, space, {left, bottom, left + size, bottom + size});
    PelRect words = place;
    (isAtRight ? words.right : words.left) = isAtRight ? left - gap : left + size + gap;
    drawLabel(space, words, textOf(window).c_str(), colors.text,
              TEXT_MNEMONIC | (isAtRight ? TEXT_RIGHT : 0u));
}

uint32_t userState(WindowHandle window)
{
    const uint32_t style = windowStyle(window);
    return (dataOf<Button>(window).isHighlighted ? UBS_HIGHLIGHTED : 0u) |
           (style & WS_DISABLED ? UBS_DISABLED : 0u) | (style & BS_DEFAULT ? UBS_DEFAULT : 0u);
}

// The owner may draw through a space of its own, so nothing is drawn before or after.
bool isPaintedByOwner(WindowHandle window, SpaceHandle space, uint32_t oldState)
{
    const bool isHot = dataOf<Button>(window).hot && !(windowStyle(window) & WS_DISABLED);
    // Lies on the stack, so the owner can use it only until it has answered the notification.
    const UserButton record{window, space, userState(window), oldState, isHot};
    return notifyOwner(window, BN_PAINT, reinterpret_cast<MessageWord>(&record));
}

void draw(WindowHandle window, SpaceHandle space, uint32_t oldState)
{
    const uint32_t kind = kindOf(window);
    if (kind == BS_USERBUTTON && isPaintedByOwner(window, space, oldState))
        return;
    // The owner may have deleted the button while it was asked to paint. If the button is still
    // there and the owner did not paint, it is drawn as a push button.
    if (!WinIsWindow(0, window))
        return;
    isPush(kind) ? drawFace(window, space) : drawCheck(window, space);
}

// The owner of a user button hears of every change, also while the button is out of sight. Shapes
// that it draws have soft edges only in the paint message that follows.
void showChange(WindowHandle window, uint32_t oldState)
{
    if (kindOf(window) != BS_USERBUTTON)
        return redrawNow(window);
    // Draws at once instead of waiting for a paint message, since only here the owner learns the
    // state before the change.
    draw(window, WindowSpace(window), oldState);
    redraw(window);
}

// ---- Checking

// The radio buttons among the siblings from one that starts a group up to the next.
std::vector<WindowHandle> radioGroupOf(WindowHandle window)
{
    std::vector<WindowHandle> group;
    bool isSeen = false;
    const uint32_t siblings = WinBeginEnumWindows(WinQueryWindow(window, QW_PARENT));
    while (const WindowHandle sibling = WinGetNextWindow(siblings)) {
        // Tested before isSeen is updated, so a window that starts a group itself clears the list
        // instead of ending the search. With A and C starting groups in A, B, C, D, a search for D
        // drops A and B at C, while one for B stops at C.
        if (windowStyle(sibling) & WS_GROUP) {
            if (isSeen)
                break;
            group.clear();
        }
        isSeen |= sibling == window;
        // Siblings of other classes, or without class data, give null in the cast and are left
        // out, but their WS_GROUP still divides the groups.
        if (dynamic_cast<const Button*>(classData(sibling)) && isRadio(kindOf(sibling)))
            group.push_back(sibling);
    }
    WinEndEnumWindows(siblings);
    return group;
}

bool isChecked(WindowHandle radio)
{
    const ClassData* button = classData(radio);
    return button && button->isChecked();
}

intptr_t checkedIndex(WindowHandle window)
{
    const auto group = radioGroupOf(window);
    const auto checked = std::ranges::find_if(group, isChecked);
    // Counts the radio buttons of the group from 0, not other siblings; -1 if none is checked.
    return checked == group.end() ? -1 : checked - group.begin();
}

void setCheck(WindowHandle window, MessageWord state)
{
    // Greater values are cut down to the indeterminate state: 7 becomes 2.
    dataOf<Button>(window).checkState = std::min<uint16_t>(lowHalf(state), CHECK_INDETERMINATE);
    redrawNow(window);
    // Painting may have run foreign code, so the window is tested before its style is read. The
    // others are sent CHECK_OFF, which ends here for them, so the messages do not go round in
    // circles.
    if (lowHalf(state) != CHECK_ON || !WinIsWindow(0, window) ||
        kindOf(window) != BS_AUTORADIOBUTTON)
        return;
    for (const WindowHandle other : radioGroupOf(window))
        if (other != window && isChecked(other))
            WinSendMsg(other, BM_SETCHECK, CHECK_OFF, 0);
}

// What a click makes of an automatic button.
void checkByClick(WindowHandle window)
{
    const uint16_t state = dataOf<Button>(window).checkState;
    // Kinds that are not automatic have no case: they keep their state, and the owner sets it when
    // it is notified.
    switch (kindOf(window)) {
    case BS_AUTOCHECKBOX:
        // Only an empty box becomes checked; the indeterminate state is cleared like a checked
        // one.
        WinSendMsg(window, BM_SETCHECK, state == CHECK_OFF, 0);
        break;
    case BS_AUTORADIOBUTTON:
        WinSendMsg(window, BM_SETCHECK, CHECK_ON, 0);
        break;
    case BS_AUTO3STATE:
        // Goes from off to on to indeterminate and back to off, as (2 + 1) % 3 is 0.
        WinSendMsg(window, BM_SETCHECK, (state + 1) % (CHECK_INDETERMINATE + 1), 0);
        break;
    }
}

// ---- Clicking

void setHighlight(WindowHandle window, bool on)
{
    // Sends nothing if the state stays the same, so moves of the pointer within the button do not
    // paint it again.
    if (WinIsWindow(0, window) && dataOf<Button>(window).isHighlighted != on)
        WinSendMsg(window, BM_SETHILITE, on, 0);
}

void press(WindowHandle window, bool isSecond)
{
    Button& button = dataOf<Button>(window);
    if (!button.isClickedByProgram) {
        WinDefWindowProc(window, WM_BUTTON1DOWN, 0, 0);
        if (!(windowStyle(window) & BS_NOPOINTERFOCUS))
            WinSetFocus(WINDOW_DESKTOP, window);
        // The change of focus runs code of other windows, which may delete or disable this one.
        // Then no press begins.
        if (!WinIsWindow(0, window) || !WinIsWindowEnabled(window))
            return;
        holdPointer(window);
    }
    // If the user has let go already, holdPointer has only posted WM_POINTERLOST. That arrives
    // after this press is recorded and ends it.
    button.isPressed = true;
    button.wasPressedTwice = isSecond;
    setHighlight(window, true);
}

// The owner may delete the button when it gets the command.
void postCommand(WindowHandle window, bool isByPointer)
{
    const uint32_t style = windowStyle(window);
    // BS_HELP wins if both styles are set.
    const uint32_t message = style & BS_HELP         ? WM_HELP
                             : style & BS_SYSCOMMAND ? WM_SYSCOMMAND
                                                     : WM_COMMAND;
    WinPostMsg(WinQueryWindow(window, QW_OWNER), message, WinQueryWindowUShort(window, QWS_ID),
               halves(SOURCE_PUSHBUTTON, isByPointer));
}

void finishClick(WindowHandle window, bool isByPointer)
{
    if (isPush(kindOf(window)))
        return postCommand(window, isByPointer);
    // Read first, since the messages of checkByClick may delete the window and its data.
    const bool wasDouble = dataOf<Button>(window).wasPressedTwice;
    checkByClick(window);
    if (WinIsWindow(0, window))
        notifyOwner(window, wasDouble ? BN_DBLCLICKED : BN_CLICKED);
}

// The user sees something else there now, or nothing.
bool isHiddenWhileHeld(WindowHandle window)
{
    return holdsPointer(window) && !WinIsWindowVisible(window);
}

void release(WindowHandle window, PelPoint point)
{
    Button& button = dataOf<Button>(window);
    // Must be asked before the pointer is released, because it is true only for a button that
    // holds the pointer.
    const bool wasHidden = isHiddenWhileHeld(window);
    const bool isByPointer = !std::exchange(button.isClickedByProgram, false);
    if (isByPointer)
        releasePointer(window);
    // Cleared before messages are sent, so a second release, as by a lost pointer, finds nothing
    // to end.
    if (!std::exchange(button.isPressed, false))
        return;
    // For the pointer, a point outside such as {-1, -1} ends the press without a click. A click by
    // program counts wherever its point lies.
    const bool isClick = !isByPointer || (isInside(window, point) && !wasHidden);
    // The highlight goes first, so the owner finds the button raised when it hears of the click.
    setHighlight(window, false);
    if (isClick && WinIsWindow(0, window))
        finishClick(window, isByPointer);
}

// The pointer goes on and off the button while it holds it. Someone else may have taken it.
void follow(WindowHandle window, PelPoint point)
{
    Button& button = dataOf<Button>(window);
    if (!button.isPressed)
        return;
    // Once the press is lost it does not come back when the pointer returns, and the later release
    // makes no click.
    button.isPressed = isStillPressed(window);
    if (!button.isPressed)
        releasePointer(window);
    setHighlight(window, button.isPressed && isInside(window, point));
}

// As the user would, but without focus or capture.
void click(WindowHandle window)
{
    Button& button = dataOf<Button>(window);
    if (!WinIsWindowEnabled(window))
        return;
    struct Scope
    {
        explicit Scope(bool& flag) : flag(flag) { flag = true; }
        ~Scope() { flag = false; }
        bool& flag;
    } scope(button.isClickedByProgram);

    const PelSize size = windowSize(window);
    // The middle of the button, with x in the low half and y in the high one.
    const MessageWord middle = halves(size.cx / 2, size.cy / 2);
    WinSendMsg(window, WM_BUTTON1DOWN, middle, 0);
    if (WinIsWindow(0, window))
        WinSendMsg(window, WM_BUTTON1UP, middle, 0);
}

bool useKey(WindowHandle window, MessageWord p1, MessageWord p2)
{
    if (virtualKeyOf(p1, p2) != VK_SPACE || p1 & (KEY_CTRL | KEY_ALT))
        return false;
    // The click comes when the key goes down. Its repetitions and its release are used up without
    // another one, so they do not reach the default procedure.
    if (p1 & (KEY_UP | KEY_REPEATED))
        return true;
    keyUsed(window); // first, since the click may lead the user elsewhere
    if (WinIsWindow(0, window))
        WinSendMsg(window, BM_CLICK, 0, 0);
    return true;
}

// ---- Messages

uint32_t dialogCode(WindowHandle window)
{
    const uint32_t kind = kindOf(window);
    if (isPush(kind))
        return windowStyle(window) & BS_DEFAULT ? DLGC_DEFAULT : DLGC_PUSHBUTTON;
    return isRadio(kind) ? uint32_t{DLGC_RADIOBUTTON} : 0;
}

void create(WindowHandle window, const ButtonData* data)
{
    // Missing or too short data leaves the initial values: no picture, not checked, not
    // highlighted.
    if (!data || data->size < sizeof *data)
        return;
    Button& button = dataOf<Button>(window);
    button.picture = data->picture;
    button.checkState = std::min<uint16_t>(data->checkState, CHECK_INDETERMINATE);
    button.isHighlighted = data->isHighlighted;
}

MessageWord setParams(WindowHandle window, MessageWord p1)
{
    // The default procedure goes first, and its refusal is passed on. It may run foreign code,
    // hence the test of the window.
    const MessageWord answer = WinDefWindowProc(window, WM_SETWINDOWPARAMS, p1, 0);
    const auto* params = reinterpret_cast<const WindowParams*>(p1);
    if (!answer || !WinIsWindow(0, window))
        return answer;
    // Only the picture is taken from the data; check and highlight have messages of their own.
    if (params->status & PARAMS_CONTROLDATA) {
        const auto* data = static_cast<const ButtonData*>(params->controlData);
        if (!data || data->size < sizeof *data)
            return 0;
        dataOf<Button>(window).picture = data->picture;
    }
    // A child window, which shows the button's picture, is spared only during this message.
    const bool isUrgent =
        params->status & PARAMS_CONTROLDATA || windowStyle(window) & WS_CLIPCHILDREN;
    isUrgent ? redrawNow(window) : redraw(window);
    return answer;
}

MessageWord answerParams(WindowHandle window, MessageWord p1)
{
    const Button& button = dataOf<Button>(window);
    // The size is left to its initializer, so the caller finds the full 10 bytes there.
    const ButtonData data{.checkState = button.checkState,
                          .isHighlighted = button.isHighlighted,
                          .picture = button.picture};
    return queryParams(window, p1, &data, sizeof data);
}

}

// Cases that return have dealt with the message completely. Those that break, such as pointer
// moves and unused keys, go on to controlProcedure.
static MessageWord buttonProcedure(WindowHandle window, uint32_t message, MessageWord p1,
                                   MessageWord p2)
{
    Button& button = dataOf<Button>(window);
    switch (message) {
    case WM_CREATE:
        create(window, reinterpret_cast<const ButtonData*>(p1));
        return 0;
    case WM_PAINT:
        // The old state equals the present one, which tells the owner of a user button that this
        // is plain painting and no change.
        draw(window, Painting(window), userState(window));
        return 0;
    case WM_ENABLE:
        if (!lowHalf(p1))
            release(window, {-1, -1}); // no other release comes any more
        // The style has already changed when this message comes, so the old state is the present
        // one with the disabled bit turned over.
        showChange(window, userState(window) ^ UBS_DISABLED);
        return 0;
    case WM_POINTERLOST:
        release(window, {-1, -1});
        return 0;
    case WM_SETWINDOWPARAMS:
        return setParams(window, p1);
    case WM_QUERYWINDOWPARAMS:
        return answerParams(window, p1);
    case WM_QUERYDLGCODE:
        return dialogCode(window);
    case WM_MATCHMNEMONIC:
        return hasMnemonic(textOf(window).c_str(), static_cast<uint32_t>(p1));

    case WM_BUTTON1DOWN:
    case WM_BUTTON1DBLCLK:
        press(window, message == WM_BUTTON1DBLCLK);
        return 1;
    case WM_BUTTON1UP:
        release(window, pointOf(p1));
        return 1;
    case WM_MOUSEMOVE:
        setHotPart(window, isInside(window, pointOf(p1)));
        follow(window, pointOf(p1));
        break;
    case WM_CHAR:
        if (useKey(window, p1, p2))
            return 1;
        break;

    case BM_CLICK:
        click(window);
        return 0;
    case BM_QUERYCHECKINDEX:
        return signedWord(checkedIndex(window));
    case BM_QUERYHILITE:
        return button.isHighlighted && !isHiddenWhileHeld(window);
    case BM_SETHILITE: {
        // Taken before the change, as the owner of a user button is told both states.
        const uint32_t before = userState(window);
        button.isHighlighted = lowHalf(p1);
        showChange(window, before);
        return 0;
    }
    case BM_QUERYCHECK:
        return button.checkState;
    case BM_SETCHECK:
        setCheck(window, p1);
        return 0;
    case BM_QUERYMADEDEFAULT:
        return button.wasMadeDefault;
    case BM_SETDEFAULT:
        // Reads the style before setStyle changes it. A button that had BS_DEFAULT from the start
        // stays false when set again; one that got it here stays true until the default is taken
        // away.
        button.wasMadeDefault =
            lowHalf(p1) && (button.wasMadeDefault || !(windowStyle(window) & BS_DEFAULT));
        setStyle(window, BS_DEFAULT, lowHalf(p1));
        redrawNow(window);
        return 0;
    }
    return controlProcedure(window, message, p1, p2);
}

static constinit WindowClass buttonClass{
    .number = CLASS_BUTTON, .procedure = buttonProcedure, .makeData = makeData<Button>};
ADD_WINDOW_CLASS(buttonClass)
