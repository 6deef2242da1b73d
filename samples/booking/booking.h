// The numbers that the program and its resources share.
#pragma once

enum {
    ID_OK = 1,     // also by the Enter key
    ID_CANCEL = 2, // also by the Esc key

    ID_MAIN = 100,
    ID_CANVAS,
    ID_TEXT,
    ID_BOOK,

    ID_BOOKING = 200, // the dialog
    ID_NAME,
    ID_PEOPLE,
    ID_AT_WINDOW,
};
