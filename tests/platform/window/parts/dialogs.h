// Ids of the test's dialogs, and the words for its own window class.
#pragma once

#define KEYITEM(id, text) CONTROL id text CLASS "KeyItem"
#define TEXTLINE(id, text) CONTROL id text CLASS "KeyItem" STYLE 0x8

enum Id {
    ID_FIND = 300,
    ID_PLAIN,
    ID_UNKNOWN_CLASS,
    ID_LABEL,
    ID_NAME,
    ID_UP,
    ID_DOWN,
    ID_HIDDEN,
    ID_INNER_CLASS,
    ID_INNER_NAME,
};
