// What the dialogs for files and fonts do alike.
#pragma once
#include "platform/dialogs/dialogitems.h"
#include "platform/dialogs/standarddialogs.h"
#include "platform/window/accelerators.h"
#include "platform/window/dialogs.h"
#include <utility>

struct StandardDialog
{
    void* record;
    WindowProcedure procedure;
    const char* title; // null: the template's
    ModuleHandle module;
    uint32_t templateId, ownTemplate;
    uint32_t flags;
    const int16_t &x, &y; // of the record, which may get them when the window knows its size
};

MessageWord showDialog(WindowHandle parent, WindowHandle owner, const StandardDialog& dialog);

// Answers as WinFileDlg does.
template <class Record>
MessageWord showDialog(WindowHandle parent, WindowHandle owner, Record& record,
                       WindowProcedure usualProcedure, uint32_t ownTemplate)
{
    record.answer = DIALOG_CANCEL;
    return showDialog(parent, owner,
                      {.record = &record,
                       .procedure = record.procedure ? record.procedure : usualProcedure,
                       .title = record.title,
                       .module = record.module,
                       .templateId = record.templateId,
                       .ownTemplate = ownTemplate,
                       .flags = record.flags,
                       .x = record.x,
                       .y = record.y});
}

// The caller's, from WM_INITDLG on.
template <class Record>
Record& dialogRecord(WindowHandle dialog)
{
    return *static_cast<Record*>(WinQueryWindowPtr(dialog, 0));
}

template <class Record>
void endDialog(WindowHandle dialog, uint32_t answer)
{
    auto& record = dialogRecord<Record>(dialog);
    record.answer = static_cast<int32_t>(answer);
    if (record.flags & SDF_MODELESS)
        WinDestroyWindow(dialog);
    else
        WinDismissDlg(dialog, answer);
}

// Answers what a dialog leaves to it. When the user presses OK, takeChoice fills the record; if it
// can't, the dialog goes on.
template <class Record>
MessageWord commonProcedure(WindowHandle dialog, uint32_t message, MessageWord p1, MessageWord p2,
                            bool (*takeChoice)(WindowHandle dialog), uint16_t helpButton)
{
    switch (message) {
    case WM_COMMAND:
        if (lowHalf(p1) == DIALOG_OK && takeChoice(dialog))
            endDialog<Record>(dialog, DIALOG_OK);
        else if (lowHalf(p1) == DIALOG_CANCEL)
            endDialog<Record>(dialog, DIALOG_CANCEL);
        else if (lowHalf(p1) == helpButton)
            WinPostMsg(dialog, WM_HELP, helpButton, 0);
        else if (lowHalf(p2) == SOURCE_ACCELERATOR) // of a key that the program gave the dialog
            return WinSendMsg(WinQueryWindow(dialog, QW_OWNER), message, p1, p2);
        return 0;
    case WM_QUERYCOMMANDED:
        return WinQueryWindow(dialog, QW_OWNER);
    case WM_CLOSE:
        endDialog<Record>(dialog, DIALOG_CANCEL);
        return 0;
    case WM_DESTROY:
        delete std::exchange(dialogRecord<Record>(dialog).state, nullptr);
        break;
    }
    return WinDefDlgProc(dialog, message, p1, p2);
}
