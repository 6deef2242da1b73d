// What the dialogs for files and fonts do alike.
#pragma once
#include "platform/dialogs/standarddialogs.h"
#include "platform/window/dialogs.h"
#include <string>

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

// Items may be missing in a program's own template.
std::string textOfItem(WindowHandle dialog, uint16_t item);
void setTextOfItem(WindowHandle dialog, uint16_t item, const std::string& text);
MessageWord tellItem(WindowHandle dialog, uint16_t item, uint32_t message, MessageWord p1 = 0,
                     MessageWord p2 = 0);
void showItem(WindowHandle dialog, uint16_t item, bool isShown);

// Of lists and combo boxes.
void addText(WindowHandle dialog, uint16_t item, const std::string& text);
std::string listText(WindowHandle dialog, uint16_t item, int32_t index);
// -1: none.
int32_t selectedAfter(WindowHandle dialog, uint16_t item, int32_t index = -1);
