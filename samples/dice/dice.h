// The numbers that the program and its resources share.
#pragma once

enum {
    ID_DICE = 1, // the window, with its title, icon, menu bar and keys
    ID_BOARD,
    ID_TABLE,
    ID_SUM,
    ID_BUTTONS,
    ID_HINT,

    ID_GAME = 100,
    ID_ROLL,
    ID_ADD,
    ID_TAKE,
    ID_NEW_WINDOW,

    ID_COLORS = 200,
    ID_WHITE,
    ID_RED,
    ID_BLUE,
};
