// Dialogs: frames made from a template, frames that run modally, and message boxes.
#pragma once
#include "platform/kernel/modules.h"
#include "platform/window/window.h"

// Walks round; the first and the last ones need no item to start from.
enum DialogItemCode : uint32_t {
    DLGITEM_FIRSTTAB,
    DLGITEM_LASTTAB,
    DLGITEM_NEXTTAB,
    DLGITEM_PREVIOUSTAB,
    DLGITEM_FIRST, // of the item's group
    DLGITEM_LAST,
    DLGITEM_NEXT,
    DLGITEM_PREVIOUS,
};

enum MessageBoxFlag : uint32_t {
    MB_OK = 0,
    MB_OKCANCEL,
    MB_RETRYCANCEL,
    MB_ABORTRETRYIGNORE,
    MB_YESNO,
    MB_YESNOCANCEL,
    MB_CANCEL,
    MB_ENTER,
    MB_ENTERCANCEL,

    MB_NOICON = 0x0000,
    MB_QUERY = 0x0010,
    MB_WARNING = 0x0020,
    MB_INFORMATION = 0x0030,
    MB_ERROR = 0x0040,

    MB_DEFBUTTON1 = 0x0000,
    MB_DEFBUTTON2 = 0x0100,
    MB_DEFBUTTON3 = 0x0200,

    MB_APPLMODAL = 0x0000,
    MB_SYSTEMMODAL = 0x1000,
    MB_HELP = 0x2000, // a Help button
    MB_MOVEABLE = 0x4000,
};

// The ids of the usual buttons of dialogs and message boxes.
enum DialogButton : uint32_t {
    DIALOG_OK = 1,
    DIALOG_CANCEL,
    DIALOG_ABORT,
    DIALOG_RETRY,
    DIALOG_IGNORE,
    DIALOG_YES,
    DIALOG_NO,
    DIALOG_HELP,
    DIALOG_ENTER,
    DIALOG_ERROR = 0xFFFF, // the message box could not be shown
};

LAYER_CALLS_BEGIN
// The procedure gets WM_INITDLG with the creation data when all items are there. Owner 0: none.
WindowHandle WinLoadDlg(WindowHandle parent, WindowHandle owner, WindowProcedure procedure,
                        ModuleHandle module, uint32_t id, void* creationData);
// What a dialog procedure calls for all that it doesn't do itself.
MessageWord WinDefDlgProc(WindowHandle dialog, uint32_t message, MessageWord p1, MessageWord p2);
// Shows any frame and keeps the user from its owner until the frame is dismissed or gone. Answers
// what it was dismissed with.
uint32_t WinProcessDlg(WindowHandle dialog);
// Hides it, too. The low half of the result counts.
bool WinDismissDlg(WindowHandle dialog, uint32_t result);

// Among the window's children in their order. The item may be a child or lie inside one. 0 = none.
WindowHandle WinEnumDlgItem(WindowHandle dialog, WindowHandle item, uint32_t code);
// Gives it the focus as Tab does: a field's text is selected, so that typing replaces it.
void focusByKey(WindowHandle item);
// Gives the focus on if the first window has it, or would have it again when the user comes back
// from another one.
void takeFocusFrom(WindowHandle holder, WindowHandle heir);
// Where the user was when that was disabled or hidden. He is led on, and comes back when it is
// back, unless he or the program has gone on elsewhere until then.
struct Interruption
{
    WindowHandle place; // 0: nowhere
    uint32_t presses;
};
Interruption lastInterruption();
void setInterruption(const Interruption& last);
// The control inside the window that he waits for, and the field or list beside it; 0 = none.
WindowHandle interruptedIn(WindowHandle window);
WindowHandle besideInterruptedIn(WindowHandle window);
// Whether the focus comes from a button in the window that is disabled or hidden now, as one that
// led to the last record. It stays at the window then: whoever presses Space once more would
// replace the text of the first field.
bool leavesSpentButton(WindowHandle from, WindowHandle window);
// That button, while the window has the focus from it; 0 = none.
WindowHandle spentButtonIn(WindowHandle window);
// The keys that lead on do so from there. When the window has the focus since, and the button lies
// further inside, the canvas around it gets the key; else false.
bool leadsOnFromSpentButton(WindowHandle window, MessageWord p1, MessageWord p2);
// The one that the frame was told, which Enter presses while no push button has the focus. On a
// hidden page it gives way to that of the page in sight; nor is a hidden one pressed. 0 = none.
WindowHandle defaultButtonOf(WindowHandle frame);
// Presses it for the Enter key, but not in a form that is disabled while the program works.
void clickByKey(WindowHandle button);
// Whether the arrow keys lead past it in its group: it is disabled, only shows something, or is a
// canvas, out of which they would lead nowhere.
bool isPassedByArrows(WindowHandle item);
// Lists and containers go to what begins with a letter, and who stands in a text that is locked
// means to type: there only Alt makes a letter a mnemonic.
bool expectsLetters(WindowHandle focus);

// All monitors together, as they are now.
PelRect screenArea();
// Where windows may spread out to on the monitor that shows the place, or is next to it. All are
// in desktop coordinates.
PelRect workAreaAt(const PelRect& place);
// The same for the top-level window around this one; 0: the first monitor's.
PelRect workAreaOf(WindowHandle window);
// A dialog opens on its owner's monitor, or on the first.
PelRect workAreaForDialog(WindowHandle dialog);
// The place next to this one where a window of that size is whole in the room. Of one that is too
// large the upper left corner is.
PelPoint placeInRoom(const PelRect& room, PelPoint place, PelSize size);

// For a window that is never shown: the frame that the user works with in the calling thread.
WindowHandle ownerInSight(WindowHandle owner);
// Answers the DialogButton that the user chose. The box is a frame with the given id.
uint32_t WinMessageBox(WindowHandle desktop, WindowHandle owner, const char* text,
                       const char* caption, uint32_t id, uint32_t flags);
LAYER_CALLS_END
