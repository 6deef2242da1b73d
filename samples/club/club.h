// The numbers that the program and its resources share.
#pragma once

enum {
    ID_CLUB = 1, // the window, with its title and menu bar
    ID_CANVAS,
    ID_WELCOME,
    ID_JOIN,
    ID_JOINED,

    ID_LANGUAGE = 100,
    ID_ENGLISH,
    ID_GERMAN,
};
