// What the dialogs for files and fonts do alike.
#pragma once
#include "platform/dialogs/dialogitems.h"
#include "platform/dialogs/standarddialogs.h"
#include "platform/window/dialogs.h"

struct StandardDialog
{
    void* record; // in the first word of the dialog's window from WM_INITDLG on
    WindowProcedure procedure;
    const char* title; // null: the template's
    ModuleHandle module;
    uint32_t templateId, ownTemplate;
    uint32_t flags;
    int32_t x, y;
};

// Answers as WinFileDlg does.
MessageWord showDialog(WindowHandle parent, WindowHandle owner, const StandardDialog& dialog);
void endDialog(WindowHandle dialog, uint32_t flags, uint32_t answer);
