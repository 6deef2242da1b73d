// Message boxes: modal frames that show an icon, a text and a row of buttons.
#include "platform/controls/button.h"
#include "platform/controls/scrollbar.h"
#include "platform/window/core/core.h"
#include "platform/window/dialogs.h"
#include "platform/window/drawing.h"
#include "platform/window/frames.h"
#include "platform/window/messages/queues.h"
#include "platform/window/scrolling.h"
#include "platform/window/windowclass.h"
#include "platform/window/words.h"
#include <algorithm>
#include <string>
#include <utility>

namespace {

// Shows a modal box and answers with the button that the user chose. WinMessageBox creates a
// hidden frame and a MessageBox that measures text and buttons; the frame is then placed, and its
// buttons and scroll bar are made. From then on procedure finds the MessageBox through the
// window's QWL_USER pointer, and choose stores the answer and ends the modal run. The frame must
// have its size before anything is put into it, and the MessageBox must outlive the window that
// points to it.
std::string textOf(DialogButton button)
{
    // The button's number is the index, so the order has to follow that of DialogButton.
    static constexpr const char* texts[] = {"",        "OK",   "Cancel", "~Abort", "~Retry",
                                            "~Ignore", "~Yes", "~No",    "~Help",  "Enter"};
    return inUsersLanguage(texts[button]);
}

// By the flags MB_OK to MB_ENTERCANCEL.
constexpr DialogButton buttonSets[][3] = {
    {DIALOG_OK},
    {DIALOG_OK, DIALOG_CANCEL},
    {DIALOG_RETRY, DIALOG_CANCEL},
    {DIALOG_ABORT, DIALOG_RETRY, DIALOG_IGNORE},
    {DIALOG_YES, DIALOG_NO},
    {DIALOG_YES, DIALOG_NO, DIALOG_CANCEL},
    {DIALOG_CANCEL},
    {DIALOG_ENTER},
    {DIALOG_ENTER, DIALOG_CANCEL},
};

// By the flags MB_QUERY to MB_ERROR.
constexpr SystemPointer icons[] = {POINTER_QUESTION, POINTER_WARNING, POINTER_INFORMATION,
                                   POINTER_ERROR};

// The result is not empty, since each set begins with a button; escapeAnswer and WinMessageBox
// rely on that.
std::vector<DialogButton> buttonsFor(uint32_t flags)
{
    // The low four bits choose the set: 4 gives Yes and No. A value beyond the table, such as 12,
    // falls back to OK alone.
    const size_t set = flags & 0xF;
    std::vector<DialogButton> buttons;
    // Shorter sets are filled up with 0, which is no button.
    for (const DialogButton button : buttonSets[set < std::size(buttonSets) ? set : 0])
        if (button)
            buttons.push_back(button);
    if (flags & MB_HELP)
        buttons.push_back(DIALOG_HELP);
    return buttons;
}

PointerHandle iconFor(uint32_t flags)
{
    // The next four bits count from 1: 0x30 gives 3, and so icons[2], the information sign. 0 and
    // values above 4 give no icon.
    const size_t icon = flags >> 4 & 0xF;
    return icon && icon <= std::size(icons)
               ? WinQuerySysPointer(WINDOW_DESKTOP, icons[icon - 1], false)
               : 0;
}

// What Escape and the title bar's button answer; 0: nothing, the user has to choose.
uint32_t escapeAnswer(const std::vector<DialogButton>& buttons)
{
    // The second button is looked at only if there is more than one. OK with Help answers OK, Yes
    // with No answers 0, and a Cancel button is preferred wherever it stands.
    const bool isAlone = buttons.size() == 1 || buttons[1] == DIALOG_HELP;
    return std::ranges::count(buttons, DIALOG_CANCEL) ? uint32_t{DIALOG_CANCEL}
           : isAlone                                  ? uint32_t{buttons[0]}
                                                      : 0;
}

// A text broken into lines that are no wider than asked.
struct Lines
{
    std::vector<LabelRow> rows;
    int32_t width = 0, lineHeight;

    Lines(SpaceHandle space, const char* text, int32_t widest)
        : rows(rowsOfLabel(space, text, widest)),
          lineHeight(rowHeight(space, needsHighRows(text)) + scaled(3))
    {
        // An empty text still gets one empty row, so count() is at least 1.
        if (rows.empty())
            rows.emplace_back();
        // The width is that of the longest row, which may be less than what was allowed.
        for (const LabelRow& row : rows)
            width = std::max(width, labelSize(space, row.text.c_str()).cx);
    }
    int32_t count() const { return static_cast<int32_t>(rows.size()); }
};

// Wide enough not to become a tower, as far as there is room.
Lines breakText(SpaceHandle space, const char* text, PelSize room)
{
    // Begins at 360 and grows by a quarter, to 450, 562 and so on, until the text is at most half
    // as high as it is wide. Ten lines of 20 are too high for 360, but eight of them fit 450.
    // Reaching the room's width ends the search even if the text is still too high.
    for (int32_t width = std::min(scaled(360), room.cx);;
         width = std::min(width * 5 / 4, room.cx)) {
        Lines lines(space, text, width);
        if (lines.count() * lines.lineHeight <= width / 2 || width >= room.cx)
            return lines;
    }
}

class MessageBox
{
public:
    MessageBox(WindowHandle frame, const char* text, const char* caption, uint32_t flags);

    bool makeButtons(size_t defaultButton);
    void makeScrollBar();
    void scroll(uint32_t code, int32_t reported = 0);
    void putInPlace(WindowHandle owner) const;
    void paint() const;

    const WindowHandle frame;
    const std::vector<DialogButton> buttons;
    const bool isMovable;
    // Stays 0 until a choice is made, as choose does not end the run with 0.
    uint32_t answer = 0;

private:
    PelRect insideFrame() const;
    // The height of the lines in view, not of the whole text.
    int32_t textHeight() const { return scrolling.visible * lines.lineHeight; }

    const PointerHandle icon;
    const Lines lines;
    Scrolling scrolling{}; // in lines
    WindowHandle scrollBar = 0;
    const int32_t margin = scaled(20), gap = scaled(16), buttonGap = scaled(8);
    // Uses icon, which therefore has to be declared before it. Without an icon the size is 0,
    // which the layout below allows for.
    const int32_t iconSize = icon ? WinQuerySysValue(WINDOW_DESKTOP, SV_CXICON) : 0;
    PelSize button{}, size{};
};

// Two thirds of the work area each way; it limits the line width, the lines in view and the
// title's share.
PelSize roomForText(WindowHandle frame)
{
    const PelRect room = workAreaForDialog(frame);
    return {widthOf(room) * 2 / 3, heightOf(room) * 2 / 3};
}

MessageBox::MessageBox(WindowHandle frame, const char* text, const char* caption, uint32_t flags)
    : frame(frame), buttons(buttonsFor(flags)), isMovable(flags & MB_MOVEABLE),
      icon(iconFor(flags)), lines(breakText(WindowSpace(frame), text, roomForText(frame)))
{
    // At least one line is in view, however little room there is. With 40 lines of 20 and a room
    // of 600, 30 are visible and the last position is 10.
    scrolling.visible =
        std::min(lines.count(), std::max(roomForText(frame).cy / lines.lineHeight, 1));
    scrolling.last = lines.count() - scrolling.visible;

    const WindowSpace space(frame);
    for (const DialogButton id : buttons)
        button.cx = std::max(button.cx, labelSize(space, textOf(id).c_str(), TEXT_MNEMONIC).cx);
    // All buttons are as wide as the widest label needs, and at least 92 before scaling.
    button = {std::max(button.cx + scaled(32), scaled(92)), lines.lineHeight + scaled(11)};

    const auto count = static_cast<int32_t>(buttons.size());
    // There is no gap after the last button: three of 92 with gaps of 8 take 3 * 100 - 8 = 292.
    const int32_t buttonsWidth = count * (button.cx + buttonGap) - buttonGap;
    const int32_t textWidth = lines.width + (icon ? iconSize + gap : 0);
    const int32_t titleWidth = std::min(labelSize(space, caption).cx, roomForText(frame).cx) + gap;
    const int32_t barWidth = scrolling.last ? WinQuerySysValue(WINDOW_DESKTOP, SV_CXVSCROLL) : 0;
    size.cx = barWidth + std::max({textWidth, buttonsWidth, titleWidth, scaled(200)}) + 2 * margin;
    // From top to bottom: margin, text or icon, margin, buttons, gap. makeButtons and paint count
    // on the same distances.
    size.cy = margin + std::max(textHeight(), iconSize) + margin + button.cy + gap;
}

PelRect MessageBox::insideFrame() const
{
    // Starts from the frame's present size, so it is of use only after putInPlace.
    PelRect inside = placeOf(frame);
    WinCalcFrameRect(frame, &inside, true);
    return inside;
}

// In the middle of its owner, else of the screen, and whole on it.
void MessageBox::putInPlace(WindowHandle owner) const
{
    PelRect outside = {0, 0, size.cx, size.cy};
    WinCalcFrameRect(frame, &outside, false);
    const int32_t width = widthOf(outside), height = heightOf(outside);

    const PelRect room = workAreaForDialog(frame);
    PelRect around = room;
    // A hidden owner does not count; the box is then centred in the work area.
    if (owner && WinIsWindowShowing(owner)) {
        WinQueryWindowRect(owner, &around);
        // The rectangle is mapped as two points, its lower left and its upper right corner.
        WinMapWindowPoints(owner, WINDOW_DESKTOP, reinterpret_cast<PelPoint*>(&around), 2);
    }
    // Around 100 to 700, a box 400 wide begins at (800 - 400) / 2 = 200.
    const PelPoint middle = {(around.left + around.right - width) / 2,
                             (around.bottom + around.top - height) / 2};
    const PelPoint at = placeInRoom(room, middle, {width, height});
    WinSetWindowPos(frame, 0, at.x, at.y, width, height, POS_MOVE | POS_SIZE);
}

bool MessageBox::makeButtons(size_t defaultButton)
{
    const PelRect inside = insideFrame();
    const auto count = static_cast<int32_t>(buttons.size());
    // The row ends at the right margin. With the right edge at 500, a margin of 20 and three
    // buttons of 92 with gaps of 8, it begins at 188 and ends at 480.
    int32_t x = inside.right - margin - count * (button.cx + buttonGap) + buttonGap;
    for (size_t i = 0; i < buttons.size(); ++i, x += button.cx + buttonGap) {
        // Only the first button begins a group, so the arrow keys move through the whole row. A
        // BS_HELP button sends WM_HELP instead of a command, and the box stays open.
        const uint32_t style = WS_VISIBLE | WS_TABSTOP | (i == 0 ? WS_GROUP : 0u) |
                               (i == defaultButton ? BS_DEFAULT : 0u) |
                               (buttons[i] == DIALOG_HELP ? BS_HELP : 0u);
        const WindowHandle made =
            WinCreateWindow(frame, className(CLASS_BUTTON), textOf(buttons[i]).c_str(), style, x,
                            inside.bottom + gap, button.cx, button.cy, frame, WINDOW_BOTTOM,
                            buttons[i], nullptr, nullptr);
        if (!made)
            return false;
        // WinMessageBox reads this word later to give that button the focus.
        if (i == defaultButton)
            WinSetWindowULong(frame, QWL_DEFBUTTON, made);
    }
    return true;
}

// For a text that is higher than there is room.
void MessageBox::makeScrollBar()
{
    // 0 means that the whole text is in view.
    if (!scrolling.last)
        return;
    const PelRect inside = insideFrame();
    const int32_t width = WinQuerySysValue(WINDOW_DESKTOP, SV_CXVSCROLL);
    // The bar stands beside the lines in view and has their height. Its owner is the frame, which
    // thus receives WM_VSCROLL.
    scrollBar = WinCreateWindow(frame, className(CLASS_SCROLLBAR), "", WS_VISIBLE | SBS_VERT,
                                inside.right - width, inside.top - margin - textHeight(), width,
                                textHeight(), frame, WINDOW_BOTTOM, 0, nullptr, nullptr);
    scrolling.show(scrollBar);
}

void MessageBox::scroll(uint32_t code, int32_t reported)
{
    // The new position is reckoned from the old one before exchange replaces it. If nothing moved,
    // there is nothing to repaint.
    const int32_t before = std::exchange(scrolling.position, scrolling.after(code, reported));
    if (scrolling.position == before)
        return;
    scrolling.show(scrollBar);
    WinInvalidateRect(frame, nullptr, false);
}

void MessageBox::paint() const
{
    const WindowSpace space(frame);
    const PelRect inside = insideFrame();
    const int32_t top = inside.top - margin, left = inside.left + margin;
    drawIcon(space, {left, top - iconSize, left + iconSize, top}, icon);

    // A short text stands beside the middle of the icon.
    const int32_t x = icon ? left + iconSize + gap : left;
    // An icon of 32 beside one line of 20 moves the text down by 6. A text higher than the icon
    // starts at the top.
    int32_t y = top - std::max(iconSize - textHeight(), 0) / 2;
    const int32_t color = windowColor(frame, PP_FOREGROUND, SYSCLR_STATIC_TEXT);
    const int32_t right = inside.right - margin - (scrollBar ? windowSize(scrollBar).cx : 0);
    // The position is at most count() less the visible lines, so the index stays within the rows.
    for (int32_t i = 0; i < scrolling.visible; ++i) {
        const LabelRow& row = lines.rows[static_cast<size_t>(scrolling.position + i)];
        setSpaceBidi(space, row.bidi);
        // The plus turns the enumerator into a number, so that both branches have the same type.
        drawLabel(space, {x, y - lines.lineHeight, right, y}, row.text.c_str(), color,
                  row.isFromRight() ? +TEXT_RIGHT : 0);
        y -= lines.lineHeight;
    }
}

// The hooks get the box's number, the number of the button with the focus, and the place of the
// box.
void askForHelp(WindowHandle frame)
{
    const uint32_t id = WinQueryWindowUShort(frame, QWS_ID);
    const WindowHandle focus = WinQueryFocus(WINDOW_DESKTOP);
    const PelRect whole = placeOf(frame);
    callHelpHooks(HELP_FRAME, id, WinQueryWindowUShort(focus, QWS_ID), &whole);
}

// One of the buttons, or Escape.
void choose(MessageBox& box, uint32_t button)
{
    const bool isThere = std::ranges::count(box.buttons, button);
    // Cancel may go on without a button of that name, for Escape and the title bar's button mean
    // it too. With OK alone it becomes OK; with Yes and No it becomes 0 and the box stays open.
    if (!isThere && button != DIALOG_CANCEL)
        return;
    box.answer = isThere ? button : escapeAnswer(box.buttons);
    if (box.answer)
        WinDismissDlg(box.frame, box.answer);
}

MessageWord procedure(WindowHandle frame, uint32_t message, MessageWord p1, MessageWord p2)
{
    // The pointer is null until WinMessageBox has set it; messages then go to the default
    // procedure unchanged.
    auto* box = static_cast<MessageBox*>(WinQueryWindowPtr(frame, QWL_USER));
    switch (box ? message : uint32_t{WM_NULL}) {
    case WM_PAINT:
        // Makes the whole frame due for painting, so that the background is drawn anew before the
        // text.
        WinInvalidateRect(frame, nullptr, false); // smooth text must not be drawn over itself
        WinDefDlgProc(frame, message, p1, p2);
        box->paint();
        return 0;
    case WM_COMMAND:
        choose(*box, lowHalf(p1));
        return 0;
    case WM_QUERYCOMMANDED:
        return WinQueryWindow(frame, QW_OWNER);
    case WM_CLOSE:
        choose(*box, DIALOG_CANCEL);
        return 0;
    case WM_HELP:
        askForHelp(frame);
        return 1;
    case WM_VSCROLL:
        box->scroll(highHalf(p2), lowHalf(p2));
        return 0;
    case WM_CHAR:
        // The press of the key counts, not its release.
        if (const uint32_t key = highHalf(p2);
            !(p1 & KEY_UP) && (key == VK_PAGEUP || key == VK_PAGEDOWN)) {
            box->scroll(key == VK_PAGEUP ? SCROLL_PAGEUP : SCROLL_PAGEDOWN);
            return 1;
        }
        break;
    case WM_TRACKFRAME:
        // Stops a move begun with the mouse as well as one from the system menu's command.
        if (!box->isMovable)
            return 0;
        break;
    }
    return WinDefDlgProc(frame, message, p1, p2);
}

}

WindowHandle ownerInSight(WindowHandle owner)
{
    // A special handle up to WINDOW_OBJECT or an owner with a top level window is good as it is.
    // For others the search below takes the uppermost visible frame of the caller's own queue, or
    // 0.
    if (owner <= WINDOW_OBJECT || topLevelOf(owner))
        return owner;
    // The lock is held during the whole walk, as the list of windows is shared.
    CoreLock lock(coreMutex);
    for (const Window* top = desktop().topChild; top; top = top->below)
        if (top->queue == ownQueue && top->kind->number == CLASS_FRAME && top->has(WS_VISIBLE))
            return top->handle;
    return 0;
}

uint32_t WinMessageBox(WindowHandle, WindowHandle owner, const char* text, const char* caption,
                       uint32_t id, uint32_t flags)
{
    const WindowHandle ownerFrame = topLevelOf(owner);
    // The title bar gets a button to close only if closing has an answer.
    const bool canEscape = escapeAnswer(buttonsFor(flags));
    const FrameCreation creation{.flags = FCF_TITLEBAR | (canEscape ? FCF_SYSMENU : 0u)};
    const uint32_t style = FS_DLGBORDER | (flags & MB_SYSTEMMODAL ? FS_SYSMODAL : 0u);
    const TemporaryWindow frame(WinCreateWindow(WINDOW_DESKTOP, className(CLASS_FRAME),
                                                caption ? caption : "", style, 0, 0, 0, 0,
                                                ownerFrame, WINDOW_TOP, id, &creation, nullptr));
    if (!frame)
        return DIALOG_ERROR;
    keepSystemColors(frame);
    // FCF_SYSMENU made both the menu and the button; just the menu is taken away again.
    WinDestroyWindow(WinWindowFromID(frame, FID_SYSMENU)); // the button to close is enough
    WinSetWindowUShort(frame, QWS_FLAGS, FF_DIALOGBOX);

    MessageBox box(frame, text ? text : "", caption ? caption : "", flags);
    box.putInPlace(ownerFrame);
    // The bits above the icon's choose the default button, counted from 0. With two buttons 0x200
    // asks for the third and gets the second.
    const size_t defaultButton = std::min<size_t>(flags >> 8 & 0xF, box.buttons.size() - 1);
    if (!box.makeButtons(defaultButton))
        return DIALOG_ERROR;
    box.makeScrollBar();
    // The pointer is set before the procedure that reads it comes into use.
    WinSetWindowPtr(frame, QWL_USER, &box);
    WinSubclassWindow(frame, procedure);

    noteFocus(WinQueryWindowULong(frame, QWL_DEFBUTTON));
    // Returns when choose has dismissed the frame.
    WinProcessDlg(frame);
    // Locals go in reverse order, so box would vanish before frame. Destroying the window here
    // means that its last messages still find the box.
    WinDestroyWindow(frame);
    return box.answer;
}
