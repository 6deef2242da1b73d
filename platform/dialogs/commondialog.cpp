#include "platform/dialogs/commondialog.h"
#include "platform/window/windowclass.h"

// The caller's procedure takes over when it can find its record.
static MessageWord startProcedure(WindowHandle window, uint32_t message, MessageWord p1,
                                  MessageWord p2)
{
    if (message != WM_INITDLG)
        return WinDefDlgProc(window, message, p1, p2);
    const auto& dialog = *reinterpret_cast<const StandardDialog*>(p2);
    if (!(dialog.flags & SDF_CUSTOM))
        speakUsersLanguage(window);
    WinSetWindowPtr(window, 0, dialog.record);
    WinSubclassWindow(window, dialog.procedure);
    return dialog.procedure(window, message, p1, reinterpret_cast<MessageWord>(dialog.record));
}

static ModuleHandle ownModule()
{
    static const ModuleHandle only = [] {
        ModuleHandle module = 0;
        DosLoadModule(nullptr, 0, STANDARD_DIALOGS, &module);
        return module;
    }();
    return only;
}

static PelPoint centered(WindowHandle window, WindowHandle owner, const WindowPosition& place)
{
    const PelRect room = workAreaForDialog(window);
    PelRect around = room;
    if (owner && WinIsWindowVisible(owner)) {
        WinQueryWindowRect(owner, &around);
        WinMapWindowPoints(owner, WinQueryWindow(window, QW_PARENT),
                           reinterpret_cast<PelPoint*>(&around), 2);
    }
    const PelPoint middle = {(around.left + around.right - place.cx) / 2,
                             (around.bottom + around.top - place.cy) / 2};
    return WinQueryWindow(window, QW_PARENT) == WINDOW_DESKTOP
               ? placeInRoom(room, middle, {place.cx, place.cy})
               : middle;
}

static void putInPlace(WindowHandle window, WindowHandle owner, const StandardDialog& dialog)
{
    WindowPosition place{};
    WinQueryWindowPos(window, &place);
    const PelPoint at =
        dialog.flags & SDF_CENTER ? centered(window, owner, place) : PelPoint{dialog.x, dialog.y};
    WinSetWindowPos(window, 0, at.x, at.y, 0, 0, POS_MOVE);
}

MessageWord showDialog(WindowHandle parent, WindowHandle owner, const StandardDialog& dialog)
{
    const bool isCustom = dialog.flags & SDF_CUSTOM;
    const WindowHandle window = WinLoadDlg(
        parent, owner, startProcedure, isCustom ? dialog.module : ownModule(),
        isCustom ? dialog.templateId : dialog.ownTemplate, const_cast<StandardDialog*>(&dialog));
    if (!window)
        return 0;
    keepSystemColors(window);
    if (dialog.title)
        WinSetWindowText(window, dialog.title);
    putInPlace(window, owner, dialog);
    if (dialog.flags & SDF_MODELESS) {
        WinShowWindow(window, true);
        WinSetFocus(WINDOW_DESKTOP, window);
        return window;
    }
    try {
        WinProcessDlg(window);
    } catch (...) { // from the program's handlers: the record goes with the caller
        WinDestroyWindow(window);
        throw;
    }
    WinDestroyWindow(window);
    return 1;
}
