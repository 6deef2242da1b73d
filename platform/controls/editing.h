// A text as users change it: with a cursor, and a selection from the anchor to the cursor.
// Positions are bytes and lie between whole characters.
#pragma once
#include <string>
#include <string_view>

struct EditedText
{
    std::string text;
    size_t anchor = 0, cursor = 0;

    size_t start() const { return anchor < cursor ? anchor : cursor; }
    size_t end() const { return anchor < cursor ? cursor : anchor; }
    bool hasSelection() const { return anchor != cursor; }
    std::string selection() const { return text.substr(start(), end() - start()); }

    size_t before(size_t position) const;
    size_t after(size_t position) const;
    size_t wordBefore(size_t position) const;
    size_t wordAfter(size_t position) const;
    // The nearest one at or before any position, also one beyond the end.
    size_t whole(size_t position) const;

    void moveTo(size_t position, bool selects);
    void selectWord(size_t position);
    // In the selection's place, as many characters as the limit leaves room for. False when that is
    // none of several; the selection then stays.
    bool insert(std::string_view added, size_t limit);
};
