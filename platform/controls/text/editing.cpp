/*
 * Turns keyboard messages into editing commands and moves a cursor and an anchor, both byte
 * offsets, through a text. A KeyStroke names the command; the methods of EditedText then find the
 * place to go to by character, cluster, word or line, and moveTo, the select methods or insert put
 * the cursor there. Reading begins at the start of a line, because characters can't be told apart
 * from the middle. Word steps and word selection share one division of the line into runs. The
 * caret's blinking is kept apart from all this and hangs on a window timer.
 */
#include "platform/controls/text/editing.h"
#include "platform/graphics/bidi.h"
#include "platform/graphics/clusters.h"
#include "platform/graphics/letters.h"
#include "platform/graphics/wordstarts.h"
#include <algorithm>
#include <utility>
#include <vector>

static EditKey virtualKey(uint16_t key, bool hasShift, bool hasCtrl)
{
    switch (key) {
    case VK_LEFT:
        return EditKey::left;
    case VK_RIGHT:
        return EditKey::right;
    case VK_UP:
        return EditKey::up;
    case VK_DOWN:
        return EditKey::down;
    case VK_HOME:
        return EditKey::home;
    case VK_END:
        return EditKey::end;
    case VK_PAGEUP:
        return EditKey::pageUp;
    case VK_PAGEDOWN:
        return EditKey::pageDown;
    case VK_BACKSPACE:
        return EditKey::backspace;
    case VK_DELETE:
        return hasShift ? EditKey::cut : EditKey::remove;
    case VK_INSERT:
        // Shift is asked first, so with Shift and Ctrl both held the key pastes.
        return hasShift ? EditKey::paste : hasCtrl ? EditKey::copy : EditKey::insertMode;
    case VK_ENTER:
    case VK_NEWLINE:
        return EditKey::enter;
    case VK_TAB:
        return EditKey::tab;
    }
    return EditKey::none;
}

static EditKey shortcut(char32_t letter)
{
    switch (graphics::lowerCase(letter)) {
    case 'a':
        return EditKey::all;
    case 'c':
        return EditKey::copy;
    case 'v':
        return EditKey::paste;
    case 'x':
        return EditKey::cut;
    case 'y':
        return EditKey::redo;
    case 'z':
        return EditKey::undo;
    }
    return EditKey::none;
}

KeyStroke::KeyStroke(MessageWord p1, MessageWord p2)
    : selects(p1 & KEY_SHIFT), isFar(p1 & KEY_CTRL), character(characterOf(p2))
{
    if (p1 & (KEY_UP | KEY_ALT | KEY_DEAD))
        return;
    // Named keys go first, so that Enter, Tab or Backspace become commands even when the message
    // also carries a character.
    key = virtualKey(virtualKeyOf(p1, p2), selects, isFar);
    if (key != EditKey::none)
        return;
    constexpr char32_t rubout = 0x7F, last = 0x10FFFF;
    if (!character && lowHalf(p2) < rubout) // made by a program
        character = lowHalf(p2);
    if (isFar) {
        key = shortcut(character);
        // The character may name no shortcut, so the first parameter gets a second try.
        if (key == EditKey::none)
            key = shortcut(shortcutCharacterOf(p1));
        if (key == EditKey::undo && selects)
            key = EditKey::redo;
    } else if (p1 & KEY_CHARACTER && character >= ' ' && character != rubout && character <= last) {
        key = EditKey::character;
    }
}

static size_t startOfLine(const std::string& text, size_t position)
{
    // The search starts one before the position, so a position on a line break belongs to the line
    // it ends: in "ab\ncd", 2 gives 0 and 3 gives 3.
    return position ? text.rfind('\n', position - 1) + 1 : 0; // npos + 1 is the beginning
}

// Classic code pages can only be read forwards; but no character goes on over a line's end.
size_t EditedText::whole(size_t position) const
{
    if (position >= text.size())
        return text.size();
    // Walks from the line's start until a character ends beyond the position, and returns where
    // that one begins. With a two-byte character at 4, position 5 gives 4.
    size_t at = startOfLine(text, position);
    for (std::string_view rest = std::string_view(text).substr(at); !rest.empty();
         at = text.size() - rest.size()) {
        takeCharacter(rest);
        if (text.size() - rest.size() > position)
            break;
    }
    return at;
}

size_t EditedText::before(size_t position) const
{
    if (!position)
        return 0;
    // Looking from position - 1 lets a step back from a line's start reach the line before, onto
    // its break.
    const size_t line = startOfLine(text, position - 1);
    return line + graphics::clusterStart(std::string_view(text).substr(line), position - 1 - line);
}

size_t EditedText::after(size_t position) const
{
    // The position must not lie beyond the end, where substr throws; at the end itself it comes
    // back unchanged.
    std::string_view rest = std::string_view(text).substr(position);
    if (!rest.empty())
        graphics::takeCluster(rest);
    return text.size() - rest.size();
}

size_t EditedText::behindCluster(size_t position) const
{
    // One step back and one forward round a place inside a cluster up to its end, while a place
    // between clusters stays. For a cluster from 2 to 5, position 3 goes back to 2 and on to 5.
    return position ? after(before(position)) : 0;
}

size_t EditedText::characterBefore(size_t position) const
{
    constexpr char32_t wordParter = 0x200C; // is seen by how the letters beside it look
    const size_t last = position ? whole(position - 1) : 0;
    std::string_view rest = std::string_view(text).substr(last);
    const char32_t character = rest.empty() ? 0 : takeCharacter(rest);
    // After a letter or a visible sign the step is one character, so an accent can go without its
    // base letter. Anything else goes back by the whole cluster.
    const bool isWritten = graphics::isLetter(character) || character == wordParter ||
                           (graphics::isSign(character) && !graphics::isUnseen(character));
    return isWritten ? last : before(position);
}

// In a line that is read from the right, left leads on.
bool EditedText::isBack(const KeyStroke& stroke) const
{
    return (stroke.key == EditKey::left) != graphics::beginsAtRight(lineAt(cursor));
}

size_t EditedText::target(const KeyStroke& stroke) const
{
    // Without Shift an arrow only drops the selection and stops at its edge: with 2 to 5 selected,
    // going back gives 2, not 1.
    if (hasSelection() && !stroke.selects)
        return isBack(stroke) ? start() : end();
    return isBack(stroke) ? before(cursor) : after(cursor);
}

std::string_view EditedText::lineAt(size_t position) const
{
    const size_t before = position ? text.rfind('\n', position - 1) : text.npos;
    const size_t start = before == text.npos ? 0 : before + 1;
    // On the last line find gives npos, and substr cuts the oversized length down to what is
    // there.
    return std::string_view(text).substr(start, text.find('\n', position) - start);
}

void EditedText::moveTo(size_t position, bool selects)
{
    cursor = position;
    if (!selects)
        anchor = position;
}

namespace {

enum class Kind { blank, word, punctuation };

bool isDigit(char32_t character) { return character >= '0' && character <= '9'; }

Kind kindOf(char32_t character)
{
    // Lines are cut at '\n' alone, so a '\r' before it is still part of the line and counts as a
    // blank.
    if (character == ' ' || character == '\t' || character == '\r')
        return Kind::blank;
    const bool isOfWord = graphics::isLetter(character) || graphics::isSign(character) ||
                          isDigit(character) || character == '_';
    return isOfWord ? Kind::word : Kind::punctuation;
}

// Japanese has no blanks: a new word begins where the writing changes, as most do.
enum class Writing { hiragana, katakana, kanji, other };

Writing writingOf(char32_t character)
{
    constexpr struct
    {
        char32_t first, last;
        Writing writing;
    } ranges[] = {
        {0x3005, 0x3007, Writing::kanji},    {0x3041, 0x309F, Writing::hiragana},
        {0x30A1, 0x30FF, Writing::katakana}, {0x31F0, 0x31FF, Writing::katakana},
        {0x3400, 0x9FFF, Writing::kanji},    {0xF900, 0xFAFF, Writing::kanji},
        {0xFF66, 0xFF9F, Writing::katakana}, {0x20000, 0x3FFFF, Writing::kanji},
    };
    for (const auto& range : ranges)
        if (character >= range.first && character <= range.last)
            return range.writing;
    return Writing::other;
}

// As in "don't" and "1,234.50".
bool isWithinWord(char32_t before, char32_t character, char32_t behind)
{
    if (character == '.' || character == ',')
        return isDigit(before) && isDigit(behind);
    return (character == '\'' || character == U'\u2019') && kindOf(before) == Kind::word &&
           kindOf(behind) == Kind::word;
}

struct Run
{
    Kind kind;
    size_t start, end;
};

// Takes the characters of one kind and writing at the beginning, with all signs that belong to
// them.
Kind takeRun(std::string_view& text)
{
    char32_t last = takeCharacter(text);
    const Kind kind = kindOf(last);
    const Writing writing = writingOf(last);
    // Kind and writing stay those of the first character, so a sign or apostrophe taken in later
    // doesn't change what may follow.
    const auto goesOn = [=](char32_t next) {
        constexpr char32_t longVowel = 0x30FC; // in both syllabaries
        return kindOf(next) == kind && (writingOf(next) == writing || next == longVowel);
    };
    while (!text.empty()) {
        std::string_view rest = text;
        const char32_t next = takeCharacter(rest);
        std::string_view behind = rest;
        // In "12.5" the point has digits on both sides and the run goes on; in "12." nothing
        // follows, so the run ends before the point.
        if (!goesOn(next) && !graphics::isSign(next) &&
            (behind.empty() || !isWithinWord(last, next, takeCharacter(behind))))
            break;
        last = next;
        text = rest;
    }
    return kind;
}

std::vector<Run> runsOfLine(const EditedText& edited, size_t position)
{
    const std::string_view line = edited.lineAt(position);
    // Runs are given as offsets in the whole text, not in the line, so that they can be compared
    // with the cursor directly.
    const auto end = static_cast<size_t>(line.data() + line.size() - edited.text.data());
    graphics::WordStarts words(edited.text, end - line.size());
    std::vector<Run> runs;
    for (std::string_view rest = line; !rest.empty();) {
        std::string_view run = rest;
        const Kind kind = takeRun(rest);
        runs.push_back({kind, end - run.size(), end - rest.size()});
        while (run.size() > rest.size()) {
            const size_t at = end - run.size();
            // takeCharacter also moves this loop on, so it has to run for each character, whether
            // or not a word begins there.
            if (!words.isAt(at, takeCharacter(run)))
                continue;
            // Splits the latest run in two: if it goes from 0 to 9 and a word begins at 3, it
            // becomes 0 to 3 and 3 to 9.
            const size_t behind = std::exchange(runs.back().end, at);
            runs.push_back({kind, at, behind});
        }
    }
    return runs;
}

}

static size_t lettersIn(std::string_view text) // and digits
{
    size_t count = 0;
    while (!text.empty())
        count += kindOf(takeCharacter(text)) == Kind::word;
    return count;
}

// Finds the cursor's place after a correction. If the text before it differs in more than case,
// the place is chosen so that as many letters follow as before. When "adress" with the cursor at 3
// becomes "address", three letters lie behind; counting down from seven reaches three at offset 4,
// again behind the r. With no letters behind, the cursor goes to the end.
size_t EditedText::cursorIn(std::string_view corrected) const
{
    const std::string_view written = text;
    if (graphics::lowerCase(corrected.substr(0, cursor)) ==
        graphics::lowerCase(written.substr(0, cursor)))
        return cursor;
    const size_t behind = lettersIn(written.substr(cursor));
    size_t left = lettersIn(corrected);
    for (std::string_view rest = corrected; !rest.empty();) {
        const size_t at = corrected.size() - rest.size();
        const bool isLetter = kindOf(takeCharacter(rest)) == Kind::word;
        if (isLetter && left <= behind)
            return at;
        left -= isLetter;
    }
    return corrected.size();
}

size_t EditedText::wordBefore(size_t position) const
{
    const std::vector<Run> runs = runsOfLine(*this, position);
    // At the line's start, or in an empty line, there is no run to go back to, so the step leads
    // over the break.
    if (runs.empty() || position == runs.front().start)
        return characterBefore(position);
    // Stays the result when only blanks or punctuation lie before the position.
    size_t found = runs.front().start;
    for (const Run& run : runs)
        if (run.kind == Kind::word && run.start < position)
            found = run.start;
    return found;
}

size_t EditedText::wordAfter(size_t position) const
{
    const std::vector<Run> runs = runsOfLine(*this, position);
    if (runs.empty() || position == runs.back().end)
        return after(position);
    for (const Run& run : runs)
        if (run.kind == Kind::word && run.start > position)
            return run.start;
    // With no further word the step stops at the line's end; the next one crosses the break.
    return runs.back().end;
}

// The word there, or else the one before. Where a word ends it wins over the comma behind it.
void EditedText::selectWord(size_t position)
{
    moveTo(position, false);
    for (const Run& run : runsOfLine(*this, position)) {
        if (run.start > position)
            return;
        // moveTo has already set the cursor to the position, so only a selection shows that a word
        // ended here. In "one, two", position 3 selects "one" and the comma is passed over.
        const bool isBehindWord = hasSelection() && cursor == position;
        if (run.kind == Kind::word ||
            (run.kind == Kind::punctuation && position < run.end && !isBehindWord)) {
            anchor = run.start;
            cursor = run.end;
        }
    }
}

void EditedText::selectLine(size_t position)
{
    const std::string_view line = lineAt(position);
    anchor = static_cast<size_t>(line.data() - text.data());
    cursor = anchor + line.size();
}

bool EditedText::insert(std::string_view added, size_t limit)
{
    const size_t kept = text.size() - (end() - start());
    // The limit counts the bytes of the whole text without the selection, which is about to be
    // replaced. The min keeps the subtraction from wrapping when the text is already over the
    // limit.
    const size_t room = limit - std::min(limit, kept);
    if (added.size() > room) {
        // What doesn't fit is cut off between clusters. If not even one fits, the text and the
        // selection stay as they were.
        added = added.substr(0, graphics::clusterStart(added, room));
        if (added.empty())
            return false;
    }
    text.replace(start(), end() - start(), added);
    // Replacing text touches neither cursor nor anchor, so start() still gives the place where the
    // new text begins.
    moveTo(start() + added.size(), false);
    return true;
}

void Caret::light(WindowHandle window)
{
    if (WinQueryFocus(WINDOW_DESKTOP) != window)
        return;
    // Neither this nor putOut repaints anything; only blink invalidates the caret's place.
    isLit = true;
    WinStartTimer(0, window, TIMER, INTERVAL);
}

void Caret::blink(WindowHandle window)
{
    isLit = !isLit;
    // A place without width has nothing to repaint, though the phase still changes.
    if (place.left < place.right)
        WinInvalidateRect(window, &place, false);
}

void Caret::putOut(WindowHandle window)
{
    isLit = false;
    WinStopTimer(0, window, TIMER);
}
