// A text as users change it: with a cursor, and a selection from the anchor to the cursor.
// Positions are bytes and lie between whole characters.
#pragma once
#include "platform/window/window.h"
#include <string>
#include <string_view>

// What a key means to a text.
enum class EditKey {
    none,
    left,
    right,
    up,
    down,
    home,
    end,
    pageUp,
    pageDown,
    backspace,
    remove,
    enter,
    tab,
    all,
    cut,
    copy,
    paste,
    undo,
    redo,
    insertMode,
    character,
};

struct KeyStroke
{
    EditKey key = EditKey::none;
    bool selects = false, isFar = false; // with Shift; with Ctrl: by words, or all the way
    char32_t character = 0;

    // From a WM_CHAR.
    KeyStroke(MessageWord p1, MessageWord p2);
};

struct EditedText
{
    std::string text;
    size_t anchor = 0, cursor = 0;

    size_t start() const { return anchor < cursor ? anchor : cursor; }
    size_t end() const { return anchor < cursor ? cursor : anchor; }
    bool hasSelection() const { return anchor != cursor; }
    std::string selection() const { return text.substr(start(), end() - start()); }

    // What users take for one character stays together.
    size_t before(size_t position) const;
    size_t after(size_t position) const;
    size_t behindCluster(size_t position) const;   // that the position lies in
    size_t characterBefore(size_t position) const; // also an accent alone, but no part of an emoji
    // Where words begin, and the ends of the line.
    size_t wordBefore(size_t position) const;
    size_t wordAfter(size_t position) const;
    // The nearest one at or before any position, also one beyond the end.
    size_t whole(size_t position) const;
    std::string_view lineAt(size_t position) const;

    void moveTo(size_t position, bool selects);
    bool isBack(const KeyStroke& stroke) const; // of left and right
    // Where they lead by one character.
    size_t target(const KeyStroke& stroke) const;
    // The cursor's place in a corrected text: behind what stays the same but for capital letters,
    // else in front of as many letters and digits.
    size_t cursorIn(std::string_view corrected) const;
    void selectWord(size_t position);
    void selectLine(size_t position); // without its end
    // In the selection's place, as many characters as the limit leaves room for. False when that is
    // none of several; the selection then stays.
    bool insert(std::string_view added, size_t limit);
};

// Blinks where the cursor is as long as its window has the focus.
struct Caret
{
    enum : uint32_t { TIMER = 1, INTERVAL = 530 }; // milliseconds

    bool isLit = false;
    PelRect place{}; // where it was last painted; empty while it is out of sight

    void light(WindowHandle window);
    void blink(WindowHandle window); // on WM_TIMER
    void putOut(WindowHandle window);
};
