// The numbers that the program and its resources share.
#pragma once

enum {
    ID_LETTERS = 1, // the window, with its title, menu bar and keys
    ID_TEXT,
    ID_HINT,
    ID_UNSAVED,
    ID_TOOLS,
    ID_BALLOON,

    ID_FILE = 100,
    ID_NEW,
    ID_OPEN,
    ID_SAVE,
    ID_SAVE_AS,

    ID_EDIT = 200,
    ID_UNDO,
    ID_CUT,
    ID_COPY,
    ID_PASTE,
    ID_WRAP,
    ID_FONT,

    ID_HELP = 300,
    ID_CONTENTS,

    PAGE_LETTERS = 1000, // of the help

    // Added to the id of an item or a button for that of its texts.
    FLY_TEXT = 1000,
    LONG_TEXT = 2000,
};
