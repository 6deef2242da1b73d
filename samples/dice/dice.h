// The numbers that the program and its resources share.
#pragma once

enum {
    ID_DICE = 1, // the window, with its title, icon, menu bar and keys
    ID_TABLE,
    ID_BUTTONS,

    ID_ROLL = 100,
    ID_ADD,
    ID_TAKE,
    ID_NEW_WINDOW,

    ID_COLORS = 200,
    ID_WHITE,
    ID_RED,
    ID_BLUE,
};
