#include "platform/dialogs/commondialog.h"
#include "platform/controls/listbox.h"
#include "platform/window/systemvalues.h"

// The caller's procedure takes over when it can find its record.
static MessageWord startProcedure(WindowHandle window, uint32_t message, MessageWord p1,
                                  MessageWord p2)
{
    if (message != WM_INITDLG)
        return WinDefDlgProc(window, message, p1, p2);
    const auto& dialog = *reinterpret_cast<const StandardDialog*>(p2);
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
    PelRect around{0, 0, WinQuerySysValue(WINDOW_DESKTOP, SV_CXSCREEN),
                   WinQuerySysValue(WINDOW_DESKTOP, SV_CYSCREEN)};
    if (owner && WinIsWindowVisible(owner)) {
        WinQueryWindowRect(owner, &around);
        WinMapWindowPoints(owner, WinQueryWindow(window, QW_PARENT),
                           reinterpret_cast<PelPoint*>(&around), 2);
    }
    return {(around.left + around.right - place.cx) / 2,
            (around.bottom + around.top - place.cy) / 2};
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
    if (dialog.title)
        WinSetWindowText(window, dialog.title);
    putInPlace(window, owner, dialog);
    if (dialog.flags & SDF_MODELESS) {
        WinShowWindow(window, true);
        WinSetFocus(WINDOW_DESKTOP, window);
        return window;
    }
    WinProcessDlg(window);
    WinDestroyWindow(window);
    return 1;
}

void endDialog(WindowHandle dialog, uint32_t flags, uint32_t answer)
{
    if (flags & SDF_MODELESS)
        WinDestroyWindow(dialog);
    else
        WinDismissDlg(dialog, answer);
}

// ---- Items

static std::string textOf(WindowHandle window)
{
    std::string text(WinQueryWindowTextLength(window) + 1, '\0');
    text.resize(WinQueryWindowText(window, static_cast<int32_t>(text.size()), text.data()));
    return text;
}

std::string textOfItem(WindowHandle dialog, uint16_t item)
{
    return textOf(WinWindowFromID(dialog, item));
}
void setTextOfItem(WindowHandle dialog, uint16_t item, const std::string& text)
{
    WinSetWindowText(WinWindowFromID(dialog, item), text.c_str());
}
MessageWord tellItem(WindowHandle dialog, uint16_t item, uint32_t message, MessageWord p1,
                     MessageWord p2)
{
    return WinSendMsg(WinWindowFromID(dialog, item), message, p1, p2);
}
void showItem(WindowHandle dialog, uint16_t item, bool isShown)
{
    WinShowWindow(WinWindowFromID(dialog, item), isShown);
}

void addText(WindowHandle dialog, uint16_t item, const std::string& text)
{
    tellItem(dialog, item, LM_INSERTITEM, static_cast<MessageWord>(LIST_END),
             reinterpret_cast<MessageWord>(text.c_str()));
}

std::string listText(WindowHandle dialog, uint16_t item, int32_t index)
{
    const auto length = static_cast<int32_t>(tellItem(dialog, item, LM_QUERYITEMTEXTLENGTH, index));
    if (length <= 0)
        return {};
    std::string text(length + 1, '\0');
    tellItem(dialog, item, LM_QUERYITEMTEXT, halves(index, length + 1),
             reinterpret_cast<MessageWord>(text.data()));
    text.resize(length);
    return text;
}

int32_t selectedAfter(WindowHandle dialog, uint16_t item, int32_t index)
{
    return static_cast<int16_t>(
        tellItem(dialog, item, LM_QUERYSELECTION, static_cast<MessageWord>(index)));
}
