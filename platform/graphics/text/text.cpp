#include "platform/graphics/text/text.h"
#include "platform/graphics/fonts/word.h"
#include "platform/graphics/pels/artwork.h"
#include "platform/graphics/shapes/filling.h"
#include "platform/graphics/text/signs.h"
#include "platform/kernel/characters.h"
#include <algorithm>
#include <cmath>

using namespace graphics;

namespace graphics {
namespace {

// In the order of reading.
std::u32string lettersOf(std::string_view text, std::span<const DrawnCharacter> word)
{
    std::vector<uint32_t> positions;
    for (const DrawnCharacter& character : word)
        positions.push_back(character.position);
    std::ranges::sort(positions);
    std::u32string letters;
    for (const uint32_t position : positions) {
        std::string_view rest = text.substr(position);
        letters += takeCharacter(rest);
    }
    return letters;
}

// Moves the pen over a glyph, and answers where that has its origin.
inline PelPoint step(PelPoint& pen, const TextLine& line, const Glyph& glyph)
{
    PelPoint at = pen;
    switch (line.direction) {
    case DIRECTION_LEFT:
        at.x = pen.x -= glyph.advance;
        break;
    case DIRECTION_DOWN:
        pen.y -= line.font.height();
        break;
    case DIRECTION_UP:
        pen.y += line.font.height();
        break;
    default:
        pen.x += glyph.advance;
    }
    return at;
}

// Calls use(characters, word) for all that is drawn as a whole: a word of the font, or one
// character and null.
template <class Use>
void eachPart(const TextLine& line, const Use& use)
{
    const std::vector<DrawnCharacter> drawn = inDrawnOrder(line.text, line.bidi, line.direction);
    for (std::span<const DrawnCharacter> rest = drawn; !rest.empty();) {
        size_t count = 1;
        while (rest[0].word && count < rest.size() && rest[count].word == rest[0].word)
            ++count;
        const std::span<const DrawnCharacter> part = rest.first(count);
        rest = rest.subspan(count);
        if (const auto word = part[0].word ? line.font.word(lettersOf(line.text, part)) : nullptr)
            use(part, word.get());
        else
            for (const DrawnCharacter& character : part)
                use(std::span(&character, 1), nullptr);
    }
}

template <class Use>
[[gnu::noinline]] PelPoint walkOrdered(const TextLine& line, Use& use)
{
    PelPoint pen{};
    PlacedGlyph letter = {&line.font.glyph(' '), pen};
    std::vector<const Glyph*> signs;
    const auto useSigns = [&] {
        if (signs.empty())
            return;
        for (const PlacedGlyph& sign : placeSigns(line.font, letter, signs))
            use(*sign.glyph, sign.at);
        signs.clear();
    };
    eachPart(line, [&](std::span<const DrawnCharacter> part, const Glyph* word) {
        if (!word && !part[0].character)
            return;
        const Glyph& glyph = word ? *word : line.font.glyph(part[0].character);
        if (!word && part[0].isOnLetter) {
            signs.push_back(&glyph);
            return;
        }
        useSigns();
        letter = {word ? &line.font.glyph(' ') : &glyph, step(pen, line, glyph)};
        use(glyph, letter.at);
    });
    useSigns();
    return pen;
}

// Calls use(glyph, place of its origin) for each character and answers where the line ends.
template <class Use>
PelPoint walk(const TextLine& line, Use use)
{
    if (line.isOrdered)
        return walkOrdered(line, use);
    PelPoint pen{};
    for (std::string_view rest = line.text; !rest.empty();) {
        const Glyph& glyph = line.font.glyph(takeCharacter(rest));
        use(glyph, step(pen, line, glyph));
    }
    return pen;
}

class GlyphPainter
{
public:
    // The room is where all letters lie. Where pink is to be cut out, crisp letters are for it, and
    // smooth ones for all else.
    GlyphPainter(const Space& space, Canvas& canvas, const TextPaint& paint, const PelRect& room,
                 Rendering rendering, bool isCutOut)
        : space(space), canvas(canvas), paint(paint), rendering(rendering), isCutOut(isCutOut)
    {
        for (const PelRect& part : paint.clip.value_or(std::span(&room, 1)))
            canvas.within(intersect(room, part),
                          [this](const PelRect& place) { places.push_back(place); });
    }

    Rendering wanted() const { return rendering; }
    bool isOutside() const { return places.empty(); }
    // With what lies beside it: hollow letters have lines where they border on it.
    PelRect view() const { return inset(Area(places).bounds(), -1); }

    void draw(const GlyphMask& mask, PelPoint at)
    {
        const PelRect whole = moved(placeOf(mask), at);
        for (const PelRect& place : places) {
            const PelRect part = intersect(whole, place);
            for (int32_t y = part.bottom; y < part.top && part.left < part.right; ++y) {
                const ptrdiff_t first =
                    ptrdiff_t{whole.top - 1 - y} * mask.width + (part.left - whole.left);
                if (mask.colors.empty())
                    drawRow(&mask.coverage[static_cast<size_t>(first)], part.left, y,
                            part.right - part.left);
                else
                    drawPictureRow(&mask.colors[static_cast<size_t>(first)], part.left, y,
                                   part.right - part.left);
            }
        }
    }

    bool reaches(const PelRect& r) const
    {
        return std::ranges::any_of(
            places, [&](const PelRect& place) { return !isEmpty(intersect(r, place)); });
    }

    void fill(std::span<const PelRect> pels, Ink ink)
    {
        for (const PelRect& r : pels)
            for (const PelRect& place : places) {
                const PelRect part = intersect(r, place);
                for (int32_t y = part.bottom; y < part.top && part.left < part.right; ++y)
                    paintPels(canvas.at(part.left, y), static_cast<size_t>(part.right - part.left),
                              ink);
            }
    }

    void touch(const PelRect& r)
    {
        for (const PelRect& place : places)
            canvas.touch(intersect(r, place));
    }

private:
    bool takes(uint32_t below) const
    {
        return !isCutOut || (below == PINK) == (rendering == Rendering::crisp);
    }

    void drawRow(const uint8_t* coverage, int32_t x, int32_t y, int32_t count)
    {
        uint32_t* pels = canvas.at(x, y);
        if (rendering == Rendering::smooth) {
            const uint32_t color = paint.color;
            const int strength = paint.isHalftone ? 1 : 0; // half of it
            for (int32_t i = 0; i < count; ++i)
                if (uint32_t part = coverage[i] >> strength; part && takes(pels[i]))
                    pels[i] = blend(pels[i], color, part);
            return;
        }
        for (int32_t i = 0; i < count; ++i)
            if (coverage[i] && (!paint.isHalftone || isHalftonePel(x + i, y)) && takes(pels[i]))
                pels[i] = paint.ink.on(pels[i]);
    }

    void drawPictureRow(const uint32_t* colors, int32_t x, int32_t y, int32_t count)
    {
        uint32_t* pels = canvas.at(x, y);
        if (isCutOut && rendering == Rendering::crisp)
            return;
        const uint32_t strength = paint.isHalftone ? 128 : 255;
        for (int32_t i = 0; i < count; ++i)
            pels[i] =
                space.drawnColor(blend(pels[i], over(colors[i], pels[i]) & PEL_BITS, strength));
    }

    const Space& space;
    Canvas& canvas;
    const TextPaint& paint;
    const Rendering rendering;
    const bool isCutOut;
    std::vector<PelRect> places;
};

struct Corners
{
    Vector low, high;
};

// The pels whose middles lie between two corners that the transform brings to their place.
Pels pelsBetween(const Corners& corners, const Transform& place)
{
    const auto [low, high] = corners;
    Outline outline;
    outline.moveTo(spotAt(place.point(low)));
    outline.lineTo(spotAt(place.point(Vector{high.x, low.y})));
    outline.lineTo(spotAt(place.point(high)));
    outline.lineTo(spotAt(place.point(Vector{low.x, high.y})));
    Pels pels;
    const PelRect view = moved(widestView, nearestPoint({place.e, place.f}));
    addInside(outline, true, Border::outside, view, pels);
    return pels;
}

constexpr double half = 0.5; // a pel reaches so far around its middle

// The strokes under and through the text. The turn leaves them as thick as whole pels, or they
// would be thicker in some sizes than in larger ones, or fall between the middles of two rows.
std::vector<Corners> strokesOf(const TextLine& line, const PelRect& box, const Transform& turn)
{
    const FontMetrics& m = line.font.metrics();
    const double pel = std::hypot(turn.a, turn.b) / std::abs(turn.area());
    double thickness = std::max(m.lEmHeight / 16, 1);
    if (pel < m.lEmHeight)
        thickness = std::max(std::round(thickness / pel), 1.0) * pel;
    const int32_t under = -m.lMaxDescender / 3;
    const uint16_t strokes = line.font.selection() | line.strokes;
    std::vector<Corners> all;
    auto add = [&](int32_t left, int32_t right, double top) {
        all.push_back({{left - half, top - thickness - half}, {right - half, top - half}});
    };
    if (strokes & FONT_UNDERSCORE)
        add(box.left, box.right, under);
    if (strokes & FONT_STRIKEOUT)
        add(box.left, box.right, m.lXHeight / 2 + thickness);
    if (line.underscored < line.text.size())
        for (const CharacterPlace& letter : line.places())
            if (letter.position == line.underscored)
                add(letter.left, letter.right, under);
    return all;
}

// Boundaries and hits count what the clip leaves of the text.
int32_t measureShown(Space& space, std::span<const PelRect> cells, const TextPaint& paint)
{
    if (!paint.clip)
        return measure(space, cells);
    Area shown(cells);
    shown.intersect(Area(*paint.clip));
    return measure(space, shown.rectangles());
}

GlyphMask fullMask(const PelRect& r)
{
    const int32_t width = r.right - r.left, height = r.top - r.bottom;
    const size_t size = static_cast<size_t>(width) * static_cast<size_t>(height);
    GlyphMask mask = {r.left, r.top, width, height, std::make_unique<uint8_t[]>(size)};
    std::fill_n(mask.coverage.get(), size, 0xFF);
    return mask;
}

// Lines that slant have soft edges, as the letters have: half a pel, in the text's own coordinates.
Vector softEdgeOf(const Transform& place, Rendering rendering)
{
    const double area = std::abs(place.area());
    if (rendering == Rendering::crisp || place.a == 0 || place.b == 0 || area == 0)
        return {0, 0};
    return {half * std::hypot(place.c, place.d) / area, half * std::hypot(place.a, place.b) / area};
}

Pels pelsOf(const Corners& stroke, const Transform& place, Rendering rendering)
{
    const Vector edge = softEdgeOf(place, rendering);
    return pelsBetween({stroke.low - edge, stroke.high + edge}, place);
}

void drawStroke(GlyphPainter& painter, const PelRect& view, const Corners& stroke,
                const Transform& place)
{
    const Vector edge = softEdgeOf(place, painter.wanted());
    const bool isSoft = edge.x > 0;
    const auto share = [](double low, double high, double at, double softness) {
        return std::clamp((at - low) * half / softness + half, 0.0, 1.0) -
               std::clamp((at - high) * half / softness + half, 0.0, 1.0);
    };
    const Transform back = isSoft ? place.inverse() : Transform();
    Pels pels = pelsOf(stroke, place, painter.wanted());
    for (const PelRect& r : pels.all()) {
        const PelRect shown = intersect(r, view);
        if (isEmpty(shown))
            continue;
        const GlyphMask mask = fullMask(shown);
        for (int32_t x = shown.left; isSoft && x < shown.right; ++x) { // a row
            const Vector at = back.point(PelPoint{x, shown.bottom});
            mask.coverage[static_cast<size_t>(x - shown.left)] =
                static_cast<uint8_t>(0xFF * share(stroke.low.x, stroke.high.x, at.x, edge.x) *
                                     share(stroke.low.y, stroke.high.y, at.y, edge.y));
        }
        painter.draw(mask, {0, 0});
    }
}

}

Pels pelsOf(const PelRect& box, const Transform& place, bool isUpright)
{
    if (isUpright) {
        Pels pels;
        pels.add(moved(box, nearestPoint({place.e, place.f})));
        return pels;
    }
    return pelsBetween({{box.left - half, box.bottom - half}, {box.right - half, box.top - half}},
                       place);
}

PelPoint TextLine::end() const
{
    return walk(*this, [](const Glyph&, PelPoint) {});
}

std::vector<CharacterPlace> TextLine::places() const
{
    std::vector<CharacterPlace> places;
    int32_t x = 0;
    eachPart(*this, [&](std::span<const DrawnCharacter> part, const Glyph* word) {
        const size_t first = places.size();
        const int32_t left = x;
        if (word)
            x += word->advance;
        else if (part[0].character && !part[0].isOnLetter)
            x += font.glyph(part[0].character).advance;
        for (const DrawnCharacter& character : part)
            places.push_back({character.position, left, x, character.isFromRight});
        if (!word)
            return;
        const std::span<CharacterPlace> its = std::span(places).subspan(first);
        std::ranges::sort(its, {}, &CharacterPlace::position);
        for (size_t i = 0; i < its.size(); ++i) {
            its[i].left = left + word->word->places[i].left;
            its[i].right = left + word->word->places[i].right;
        }
    });
    std::ranges::sort(places, {}, &CharacterPlace::position);
    return places;
}

PelRect TextLine::box() const
{
    PelRect box = {0, -font.descent(), 0, font.ascent()};
    if (isOrdered && direction <= DIRECTION_RIGHT) { // signs may lean out
        box.right = end().x;
        return box;
    }
    walk(*this, [&](const Glyph& glyph, PelPoint at) {
        box.left = std::min(box.left, at.x);
        box.right = std::max(box.right, at.x + glyph.advance);
        box.bottom = std::min(box.bottom, at.y - font.descent());
        box.top = std::max(box.top, at.y + font.ascent());
    });
    return box;
}

PelRect TextLine::ink() const
{
    PelRect ink{};
    walk(*this,
         [&](const Glyph& glyph, PelPoint at) { ink = around(ink, moved(font.inkOf(glyph), at)); });
    return ink;
}

// Letters that stood at whole pels would dance on a slanting line, and run together.
static Transform withPartOfPel(const Transform& turn, Vector place)
{
    if (turn.area() == 0)
        return turn;
    // Outlines begin at the corner of a pel, and turn with the line about its middle.
    const double along = std::hypot(turn.a, turn.b), up = std::hypot(turn.c, turn.d);
    Transform whole = turn;
    whole.e = half * (1 - turn.a / along - turn.c / up) + place.x - std::floor(place.x + half);
    whole.f = half * (1 - turn.b / along - turn.d / up) + place.y - std::floor(place.y + half);
    return whole;
}

namespace {

// A line where the space shows it.
class PlacedLine
{
public:
    PlacedLine(Space& space, const TextLine& line, PelPoint start, const Transform& turn,
               const TextPaint& paint)
        : space(space), line(line), paint(paint), start(start), turn(turn),
          isUpright(turn.isIdentity()),
          place(turn.then({1, 0, 0, 1, double(start.x), double(start.y)})), box(line.box()),
          cellPels(pelsOf(box, place, isUpright)), cells(cellPels.all()),
          rendering(space.hasShades() && paint.overpaints ? Rendering::smooth : Rendering::crisp)
    {}

    int32_t measure()
    {
        const int32_t answer = measureShown(space, cells, paint);
        if (!space.attributes.boundary)
            return answer;
        std::vector<PelRect> letters; // may lean out of their cells
        eachLetter(
            rendering, {}, [](const PelRect&) { return true; },
            [&](const GlyphMask& mask, PelPoint at) {
                letters.push_back(moved(placeOf(mask), at));
            });
        measureShown(space, letters, paint);
        for (const Corners& stroke : strokesOf(line, box, turn))
            measureShown(space, pelsOf(stroke, place, rendering).all(), paint);
        return answer;
    }

    void draw()
    {
        const bool isCutOut = rendering == Rendering::smooth && space.isToBeCutOut();
        onEachCanvas(space, [&](Canvas& canvas) {
            if (isCutOut)
                drawOn(canvas, Rendering::crisp, isCutOut);
            drawOn(canvas, rendering, isCutOut);
        });
    }

private:
    // Calls use(mask, place of its origin) for the letters. Masks that nobody keeps are only made
    // where the cell, in the line's own coordinates, matters.
    template <class Matters, class Use>
    void eachLetter(Rendering wanted, const PelRect& view, const Matters& matters,
                    const Use& use) const
    {
        const Font& font = line.font;
        const bool isKept = isUpright && font.keepsMasks();
        walk(line, [&](const Glyph& glyph, PelPoint at) {
            if (isKept)
                return use(font.mask(glyph, wanted), PelPoint{start.x + at.x, start.y + at.y});
            if (!matters({at.x, at.y - font.descent(), at.x + glyph.advance, at.y + font.ascent()}))
                return;
            const Vector exact = place.point(at);
            const PelPoint origin = nearestPoint(exact);
            const PelRect seen = moved(view, {-origin.x, -origin.y});
            use(isUpright ? font.freshMask(glyph, wanted, seen)
                          : font.transformed(glyph, withPartOfPel(turn, exact), wanted, seen),
                origin);
        });
    }

    // Where the letters of a cell may have pels: they can lean far out.
    PelRect roomOf(const PelRect& cell) const
    {
        const PelRect room = inset(cell, -line.font.height());
        if (isUpright)
            return moved(room, start);
        Outline corners;
        for (const int32_t x : {room.left, room.right})
            for (const int32_t y : {room.bottom, room.top})
                corners.moveTo(spotAt(place.point(PelPoint{x, y})));
        return corners.box(0);
    }

    void drawOn(Canvas& canvas, Rendering wanted, bool isCutOut) const
    {
        GlyphPainter painter(space, canvas, paint, roomOf(box), wanted, isCutOut);
        if (painter.isOutside())
            return;
        if (!paint.background.leavesAlone())
            painter.fill(cells, paint.background);
        eachLetter(
            wanted, painter.view(),
            [&](const PelRect& cell) { return painter.reaches(roomOf(cell)); },
            [&](const GlyphMask& mask, PelPoint at) { painter.draw(mask, at); });
        for (const Corners& stroke : strokesOf(line, box, turn))
            drawStroke(painter, canvas.bounds(), stroke, place);

        // Letters may lean out of their cells, those of other fonts by more.
        const int32_t height = line.font.height();
        const int32_t margin = line.isOrdered ? height : height / 4 + 1;
        painter.touch(inset(Area(cells).bounds(), -margin));
    }

    Space& space;
    const TextLine& line;
    const TextPaint& paint;
    const PelPoint start;
    const Transform& turn;
    const bool isUpright;
    const Transform place;
    const PelRect box; // in the line's own coordinates
    Pels cellPels;
    const std::span<const PelRect> cells;
    const Rendering rendering;
};

}

int32_t drawText(Space& space, const TextLine& line, PelPoint start, const Transform& turn,
                 const TextPaint& paint)
{
    PlacedLine placed(space, line, start, turn, paint);
    const int32_t answer = space.isMeasuring() ? placed.measure() : DRAW_OK;
    if (space.attributes.display)
        placed.draw();
    return answer;
}

}
