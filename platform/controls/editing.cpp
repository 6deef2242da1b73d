/*
 * Moves through a text and changes it without splitting characters of several bytes. whole finds
 * boundaries by stepping from the beginning; before and insert build on it, while after steps on
 * from a position that is already a boundary. Words are whatever stands between blanks.
 */
#include "platform/controls/editing.h"
#include "platform/graphics/characters.h"
#include <algorithm>

// Classic code pages can only be read forwards.
size_t EditedText::whole(size_t position) const
{
    if (position >= text.size())
        return text.size();
    size_t at = 0;
    // With characters of two bytes, position 3 gives 2, as the next step would end at 4. A
    // boundary gives itself.
    for (std::string_view rest = text; !rest.empty(); at = text.size() - rest.size()) {
        graphics::takeCharacter(rest);
        if (text.size() - rest.size() > position)
            break;
    }
    return at;
}

size_t EditedText::before(size_t position) const { return position ? whole(position - 1) : 0; }

size_t EditedText::after(size_t position) const
{
    // The position may be the end but not beyond it, where substr throws.
    std::string_view rest = std::string_view(text).substr(position);
    if (!rest.empty())
        graphics::takeCharacter(rest);
    return text.size() - rest.size();
}

static bool isBlank(char c) { return c == ' ' || c == '\t' || c == '\n' || c == '\r'; }

size_t EditedText::wordBefore(size_t position) const
{
    while (position > 0 && isBlank(text[position - 1]))
        --position;
    while (position > 0 && !isBlank(text[position - 1]))
        --position;
    return position;
}

size_t EditedText::wordAfter(size_t position) const
{
    while (position < text.size() && !isBlank(text[position]))
        ++position;
    while (position < text.size() && isBlank(text[position]))
        ++position;
    return position;
}

void EditedText::moveTo(size_t position, bool selects)
{
    cursor = position;
    if (!selects)
        anchor = position;
}

void EditedText::selectWord(size_t position)
{
    // On a blank or at the end it takes the word before: in "ab  cd", position 3 selects "ab".
    anchor = position < text.size() && !isBlank(text[position]) ? position : wordBefore(position);
    while (anchor > 0 && !isBlank(text[anchor - 1]))
        --anchor;
    cursor = anchor;
    while (cursor < text.size() && !isBlank(text[cursor]))
        ++cursor;
}

bool EditedText::insert(std::string_view added, size_t limit)
{
    const size_t kept = text.size() - (end() - start());
    // A text already over the limit leaves 0 rather than a difference that wraps round.
    const size_t room = limit - std::min(limit, kept);
    if (added.size() > room) {
        // Borrows whole to cut between characters: room for 5 bytes takes two characters of two
        // bytes. An empty text skips this and just deletes the selection.
        const EditedText all{std::string(added)};
        added = added.substr(0, all.whole(room));
        if (added.empty())
            return false;
    }
    text.replace(start(), end() - start(), added);
    moveTo(start() + added.size(), false);
    return true;
}
