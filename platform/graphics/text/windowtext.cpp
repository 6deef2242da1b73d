// Filled rectangles and lines of text as windows paint them.
#include "platform/graphics/clusters.h"
#include "platform/graphics/errors.h"
#include "platform/graphics/letters.h"
#include "platform/graphics/text/text.h"
#include "platform/graphics/wordstarts.h"
#include "platform/kernel/characters.h"
#include <algorithm>
#include <numeric>
#include <string>

using namespace graphics;

namespace {

// What of a text goes on one line: how many bytes it uses up, and how many of them are drawn.
struct LineBreak
{
    size_t used, drawn;
};

// How wide the first characters are beside each other, by their bytes: more than go on a row.
std::vector<int32_t> joinedWidths(TextLine line, int32_t rowWidth)
{
    const std::string_view whole = line.text;
    std::vector<int32_t> widths;
    int32_t sum = 0;
    for (size_t most = 256; widths.size() < whole.size() && sum <= rowWidth; most *= 4) {
        line.text = whole.substr(0, clusterStart(whole, most));
        widths.assign(line.text.size(), 0);
        sum = -line.font.height(); // since a word may have been cut
        for (const CharacterPlace& place : line.places())
            sum += widths[place.position] = place.right - place.left;
    }
    return widths;
}

// Asks how far each character reaches, with all that belongs to it.
template <class Advance>
LineBreak breakLine(std::string_view text, int32_t width, bool hasMarks, Advance advance)
{
    int32_t sum = 0;
    LineBreak last = {0, 0};
    WordStarts words(text);
    char32_t before = 0;
    for (std::string_view rest = text; !rest.empty();) {
        const size_t at = text.size() - rest.size();
        std::string_view cluster = takeCluster(rest);
        const size_t after = text.size() - rest.size();
        if (cluster[0] == '\n' || cluster[0] == '\r')
            return {after, at};

        if (cluster[0] == '~' && hasMarks) {
            before = 0;
            continue;
        }
        sum += advance(cluster);
        const char32_t character = takeCharacter(cluster);
        if (mayPart(before, character) || words.isAt(at, character))
            last = {at, at};
        if (character == ' ' || character == '\t')
            last = {after, at};
        else if (sum > width && last.used)
            return last;
        else if (sum > width && at > 0)
            return {at, at};
        for (before = character; !cluster.empty();)
            before = takeCharacter(cluster);
    }
    return {text.size(), text.size()};
}

LineBreak breakLine(const TextLine& line, int32_t width, bool hasMarks)
{
    const auto alone = [&](std::string_view cluster) {
        int32_t sum = 0;
        while (!cluster.empty())
            sum += line.font.glyph(takeCharacter(cluster)).advance;
        return sum;
    };
    if (!line.isOrdered)
        return breakLine(line.text, width, hasMarks, alone);
    const std::vector<int32_t> widths = joinedWidths(line, width);
    return breakLine(line.text, width, hasMarks, [&](std::string_view cluster) {
        const auto at = static_cast<size_t>(cluster.data() - line.text.data());
        if (at >= widths.size()) // blanks behind a full row
            return alone(cluster);
        return std::accumulate(&widths[at], &widths[at] + cluster.size(), 0);
    });
}

// A text without its mark, and the character that the mark was for. Two marks stand for the
// character itself.
struct Mnemonic
{
    std::string text;
    size_t marked = text.npos;

    explicit Mnemonic(std::string_view rest)
    {
        while (!rest.empty()) {
            const bool isMark = rest[0] == '~';
            if (isMark)
                rest.remove_prefix(1);
            if (rest.empty())
                return;
            const std::string_view before = rest;
            takeCharacter(rest);
            const size_t size = before.size() - rest.size();
            if (isMark && before[0] != '~' && marked == text.npos)
                marked = text.size();
            text += before.substr(0, size);
        }
    }
};

PelPoint placeText(const PelRect& rectangle, PelSize size, uint32_t flags)
{
    const int32_t spareX = rectangle.right - rectangle.left - size.cx;
    const int32_t spareY = rectangle.top - rectangle.bottom - size.cy;
    PelPoint at = {rectangle.left, rectangle.top - size.cy};
    if (flags & TEXT_CENTER)
        at.x += spareX / 2;
    else if (flags & TEXT_RIGHT)
        at.x += spareX;
    if (flags & TEXT_VCENTER)
        at.y -= spareY / 2;
    else if (flags & TEXT_BOTTOM)
        at.y = rectangle.bottom;
    return at;
}

// Where the letters of a row may lie. What is left of a higher place is theirs; else there are rows
// beside it, which leave them some room if they don't need it for letters as high.
PelRect roomOf(const Space& space, const PelRect& place, const PelRect& row, std::string_view text)
{
    if (heightOf(place) > heightOf(row) || needsHighRows(text))
        return place;
    PelRect room = withReach(row, heightOf(row));
    const int32_t windowTop = space.place ? space.place->size.cy : room.top;
    if (row.bottom >= 0 && row.top <= windowTop) { // else it is cut anyway
        room.bottom = std::max(room.bottom, 0);
        room.top = std::min(room.top, windowTop);
    }
    return room;
}

// Letters that are too high for their room are made lower. Feet count more than heads: dots below
// letters make others of them.
void drawInside(Space& space, const PelRect& room, const TextLine& line, PelPoint start,
                const TextPaint& paint)
{
    const PelRect ink = moved(line.ink(), start);
    const int32_t emHeight = line.font.metrics().lEmHeight;
    if (heightOf(ink) > heightOf(room) && emHeight > 1) {
        const int32_t fitting = emHeight * heightOf(room) / heightOf(ink);
        const auto lower = line.font.lowered(std::min(emHeight - 1, fitting));
        return drawInside(space, room, line.in(*lower), start, paint);
    }
    start.y += std::max(std::min(room.top - ink.top, 0), room.bottom - ink.bottom);
    drawText(space, line, start, {}, paint);
}

}

bool WinFillRect(SpaceHandle handle, const PelRect* rectangle, int32_t color)
{
    Space* space = findSpace(handle);
    if (!space)
        return false;
    if (!rectangle || !space->isColor(color))
        return fail(GPIERR_INVALID_PARAMETER);
    const uint32_t rgb = space->drawnColor(space->rgbOf(color, BLACK));
    const PelRect filled = bounded(*rectangle);
    return draw(*space, std::span(&filled, 1), Brush::solid({0, rgb}));
}

bool GpiErase(SpaceHandle handle)
{
    Space* space = findSpace(handle);
    if (!space)
        return false;
    constexpr int32_t far = 1 << 29;
    constexpr PelRect everything = {-far, -far, far, far};
    return draw(*space, std::span(&everything, 1), Brush::solid({0, WHITE}));
}

int32_t WinDrawText(SpaceHandle handle, int32_t count, const char* text, PelRect* rectangle,
                    int32_t color, int32_t, uint32_t flags)
{
    Space* space = findSpace(handle);
    if (!space)
        return 0;
    if (!text || !rectangle || !space->isColor(color))
        return fail(GPIERR_INVALID_PARAMETER, 0);

    const PelRect place = bounded(*rectangle);
    const Font& font = space->font();
    const std::string_view whole =
        count < 0 ? std::string_view(text) : std::string_view(text, static_cast<size_t>(count));
    TextLine line = {font, whole, space->bidi};
    LineBreak part = {whole.size(), whole.size()};
    if (flags & TEXT_WORDBREAK)
        part = breakLine(line, place.right - place.left, flags & TEXT_MNEMONIC);
    const auto used = static_cast<int32_t>(part.used);
    line.text = whole.substr(0, part.drawn);
    std::string oneLine;
    if (line.text.find('\n') != line.text.npos) {
        oneLine = line.text;
        std::ranges::replace(oneLine, '\n', ' ');
        line.text = oneLine;
    }
    const Mnemonic mnemonic(flags & TEXT_MNEMONIC ? line.text : std::string_view());
    if (flags & TEXT_MNEMONIC) {
        line.text = mnemonic.text;
        line.underscored = mnemonic.marked;
    }
    if (flags & TEXT_UNDERSCORE)
        line.strokes |= FONT_UNDERSCORE;
    if (flags & TEXT_STRIKEOUT)
        line.strokes |= FONT_STRIKEOUT;

    const PelSize size = {line.end().x, font.height()};
    const PelPoint at = placeText(place, size, flags);
    if (flags & TEXT_MEASURE) {
        *rectangle = {at.x, at.y, at.x + size.cx, at.y + size.cy};
        return used;
    }

    TextPaint paint;
    paint.color = space->drawnColor(space->rgbOf(color, BLACK));
    paint.ink = {0, paint.color};
    paint.overpaints = true;
    paint.isHalftone = flags & TEXT_HALFTONE;
    const PelRect row = {place.left, at.y, place.right, at.y + size.cy};
    const bool isWhole = place.bottom <= row.bottom && place.top >= row.top;
    const PelRect reach = withReach(row, size.cy);
    const PelRect clip = line.isOrdered && isWhole ? around(place, reach) : place;
    paint.clip = std::span(&clip, 1);
    const PelPoint start = {at.x, at.y + font.descent()};
    if (line.isOrdered && isWhole && flags & TEXT_VCENTER) {
        const PelRect room = roomOf(*space, place, row, line.text);
        if (heightOf(room) < heightOf(reach)) {
            drawInside(*space, room, line, start, paint);
            return used;
        }
    }
    drawText(*space, line, start, {}, paint);
    return used;
}
