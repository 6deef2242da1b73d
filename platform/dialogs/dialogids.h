// The items of the dialogs for files and fonts, also in a program's own templates for them. Buttons
// have the ids 1 (OK) and 2 (Cancel) there. What a template leaves out isn't offered.
#pragma once
#include <stdint.h>

enum FileDialogItem : uint16_t {
    FILEDLG_FOLDER = 256, // a line of text
    FILEDLG_FOLDERS,      // lists
    FILEDLG_FILES,
    FILEDLG_NAME, // an entry field
    FILEDLG_TYPE, // a combo box
    FILEDLG_TYPETEXT,
    FILEDLG_APPLY,
    FILEDLG_HELP,
    FILEDLG_UNLISTED = 299, // a line of text, about files that the list has no room for
};

enum FontDialogItem : uint16_t {
    FONTDLG_FAMILIES = 300, // a list
    FONTDLG_SIZE,           // a combo box
    FONTDLG_BOLD,
    FONTDLG_ITALIC,
    FONTDLG_UNDERSCORE,
    FONTDLG_STRIKEOUT,
    FONTDLG_PREVIEW,
    FONTDLG_RESET,
    FONTDLG_APPLY,
    FONTDLG_HELP,
};
