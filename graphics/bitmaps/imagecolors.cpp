/*
 * Reduces the colours of pictures, either to a fixed set of levels or to a palette drawn from the
 * picture itself. modConvertBpp() has mappingOf() describe the target, builds a Colors table from
 * it and sends the pels through diffuse() or a loop that shifts them by position.
 * modCommonColors() counts shades, splits them into groups and diffuses against the palette that
 * results. Where there is a palette, a lookup answers with the number in the top byte above the
 * colour, so that diffuse() can work out the error from the same value whose number is stored.
 * modNumberColors() alters no colour.
 */
#include "imagecolors.h"
#include "platform/graphics/pels/brush.h"
#include <algorithm>
#include <cmath>
#include <span>
#include <unordered_map>
#include <vector>

namespace {

using Color = std::array<int, 3>; // red, green and blue
using Palette = std::vector<std::uint32_t>;

// Parts must be 0 to 255: nothing is masked, so a larger one would run into its neighbour's byte.
std::uint32_t rgbOf(const Color& color)
{
    return static_cast<std::uint32_t>(color[0] << 16 | color[1] << 8 | color[2]);
}
// Ignores the top byte, so a lookup's answer can be passed with its palette number still in place.
Color colorOf(std::uint32_t rgb)
{
    return {static_cast<int>(rgb >> 16 & 0xFF), static_cast<int>(rgb >> 8 & 0xFF),
            static_cast<int>(rgb & 0xFF)};
}

// Evenly from 0 to 255.
int levelOf(int index, int count) { return (255 * index + (count - 1) / 2) / (count - 1); }
// Rounds to the nearest level: of 6 levels, 127 gets number 2, which is 102, and 128 gets 3, which
// is 153. The count must be at least 2, as levelOf() divides by count - 1.
int nearestLevel(int value, int count) { return (value * (count - 1) + 127) / 255; }

// Blue changes fastest.
Palette allColors(const Color& levels)
{
    // A colour's place is red * levels[1] * levels[2] + green * levels[2] + blue. Colors works out
    // the same sum, so the order of the loops must stay.
    Palette colors;
    for (int red = 0; red < levels[0]; ++red)
        for (int green = 0; green < levels[1]; ++green)
            for (int blue = 0; blue < levels[2]; ++blue)
                colors.push_back(rgbOf({levelOf(red, levels[0]), levelOf(green, levels[1]),
                                        levelOf(blue, levels[2])}));
    return colors;
}

Palette filled(Palette palette, std::size_t size, std::uint32_t color)
{
    palette.resize(size, color);
    return palette;
}

struct Mapping
{
    unsigned bits;
    Color levels; // that it tells apart
    Palette palette;
    int step = 0; // of a halftone, where it is not that of the levels
    bool isGrey = false;
};

Mapping mappingOf(IColorMapping mapping, const IColorBits& kept)
{
    constexpr std::uint32_t grey = 0x808080;
    switch (mapping) {
    case IColorMapping::blackAndWhite:
        // White is number 0 here and black number 1.
        return {.bits = 1, .levels = {2, 2, 2}, .palette = {0xFFFFFF, 0}, .isGrey = true};
    case IColorMapping::sixteenColors:
        // This palette is no even grid, so 32 levels make fine cells, each with its nearest entry.
        // They would give a halftone step of only 255 / 31 = 8, hence one of its own.
        return {.bits = 4,
                .levels = {32, 32, 32},
                .palette = {0x000000, 0x800000, 0x008000, 0x808000, 0x000080, 0x800080, 0x008080,
                            grey, 0xCCCCCC, 0xFF0000, 0x00FF00, 0xFFFF00, 0x0000FF, 0xFF00FF,
                            0x00FFFF, 0xFFFFFF},
                .step = 128};
    case IColorMapping::eightColors:
        return {.bits = 4, .levels = {2, 2, 2}, .palette = allColors({2, 2, 2})};
    case IColorMapping::sixteenGreys:
        return {.bits = 4,
                .levels = {16, 16, 16},
                .palette = {0x000000, 0x111111, 0x222222, 0x333333, 0x444444, 0x555555, 0x666666,
                            0x777777, 0x888888, 0x999999, 0xAAAAAA, 0xBBBBBB, 0xCCCCCC, 0xDDDDDD,
                            0xEEEEEE, 0xFFFFFF},
                .isGrey = true};
    case IColorMapping::sevenByEightByFour:
        return {.bits = 8, .levels = {7, 8, 4}, .palette = filled(allColors({7, 8, 4}), 256, grey)};
    case IColorMapping::sixBySixBySix:
        return {.bits = 8, .levels = {6, 6, 6}, .palette = filled(allColors({6, 6, 6}), 256, grey)};
    case IColorMapping::highBits:
        break;
    }
    // An empty palette marks direct colour for Colors and modConvertBpp(). Keeping 5 bits gives 1
    // << 5 = 32 levels.
    return {.bits = 24, .levels = {1 << kept.red, 1 << kept.green, 1 << kept.blue}, .palette = {}};
}

// Of 256 colours at most, the first of those that are nearest.
std::size_t nearestIn(const Palette& palette, const Color& color)
{
    // A distance is at most 3 * 255 * 255 = 195075, which leaves room for the 8 bits of the
    // number. The minimum compares distances first, and among equal ones the lowest number wins.
    std::uint32_t best = ~0u; // the distance above the number
    for (std::uint32_t number = 0; number < palette.size(); ++number) {
        const Color each = colorOf(palette[number]);
        const int red = each[0] - color[0], green = each[1] - color[1], blue = each[2] - color[2];
        const int distance = red * red + green * green + blue * blue;
        best = std::min(best, static_cast<std::uint32_t>(distance) << 8 | number);
    }
    return best & 0xFF;
}

// The nearest colour that is left, found through the nearest of the levels.
class Colors
{
public:
    explicit Colors(const Mapping& mapping)
    {
        const bool isDirect = mapping.palette.empty();
        const Color& levels = mapping.levels;
        // With 6 levels each, the places are 36, 6 and 1, and white is cell 5 * 36 + 5 * 6 + 5 =
        // 215. Direct colours need no cells, as their parts add up to the colour itself.
        const Color places =
            isDirect ? Color{1 << 16, 1 << 8, 1} : Color{levels[1] * levels[2], levels[2], 1};
        for (int i = 0; i < 3; ++i)
            for (int value = 0; value < 256; ++value) {
                const int index = nearestLevel(value, levels[i]);
                parts[i][value] = places[i] * (isDirect ? levelOf(index, levels[i]) : index);
            }
        if (isDirect)
            return;
        // The cells start as the colours of the grid, and each is then replaced by its nearest
        // palette entry. So the palette is searched once for each cell, not for each pel.
        cells = allColors(levels);
        for (std::uint32_t& cell : cells) {
            const std::size_t number = nearestIn(mapping.palette, colorOf(cell));
            cell = static_cast<std::uint32_t>(number << 24) | mapping.palette[number];
        }
    }

    // Its number in the palette is above it.
    std::uint32_t nearest(const Color& color) const
    {
        // The parts are used as indices into tables of 256, so callers must bound them first.
        const int cell = parts[0][color[0]] + parts[1][color[1]] + parts[2][color[2]];
        return cells.empty() ? static_cast<std::uint32_t>(cell) : cells[cell];
    }

private:
    std::array<std::array<int, 256>, 3> parts;
    Palette cells;
};

int bounded(int value) { return std::clamp(value, 0, 255); }

// Colours that differ in the last bit only are taken as one.
constexpr std::size_t shades = 1 << 21;
// Seven bits of each part: (200, 100, 50) gives 100 << 14 | 50 << 7 | 25.
std::size_t shadeOf(const Color& color)
{
    return color[0] >> 1 << 14 | color[1] >> 1 << 7 | color[2] >> 1;
}

struct UsedColor
{
    std::uint32_t rgb = 0; // that of most pels of the shade, if more than half have the same
    std::uint32_t pels = 0;
    std::uint32_t lead = 0; // of that colour over the others
};
using UsedColors = std::span<UsedColor>;

std::vector<UsedColor> colorsIn(const IImage& image)
{
    std::vector<UsedColor> colors(shades);
    for (long y = 0; y < image.height(); ++y)
        for (long x = 0; x < image.width(); ++x) {
            const std::uint32_t rgb = image.colorAt(x, y);
            UsedColor& shade = colors[shadeOf(colorOf(rgb))];
            ++shade.pels;
            // A majority vote in one pass: the same colour raises the lead, another lowers it, and
            // at 0 the next one takes over. After A, A, B the lead is 1 for A, after A, B, C it is
            // 1 for C. It can't fall below 0, since at 0 the pel's own colour has just been taken.
            if (!shade.lead)
                shade.rgb = rgb;
            shade.lead += shade.rgb == rgb ? 1 : -1;
        }
    std::erase_if(colors, [](const UsedColor& each) { return !each.pels; });
    return colors;
}

// Colours that are near each other, for which one has to do.
class Group
{
public:
    // Only a view of the vector from colorsIn(), which must outlive the group and keep its size.
    // At least one colour is needed, as the mean divides by the pels.
    explicit Group(UsedColors colors) : colors(colors)
    {
        for (const UsedColor& each : colors)
            pels += each.pels;
        for (int i = 0; i < 3; ++i) {
            double sum = 0, squares = 0;
            for (const UsedColor& each : colors)
                sum += double(each.pels) * colorOf(each.rgb)[i];
            mean[i] = sum / pels;
            for (const UsedColor& each : colors)
                squares += each.pels * std::pow(colorOf(each.rgb)[i] - mean[i], 2);
            // The loss is that of the worst part alone, not a sum of the three, because halves()
            // divides along that part.
            if (squares > loss) {
                loss = squares;
                widest = i;
            }
        }
    }

    // What is lost by taking one for all; 0 when it is only one.
    double loss = 0;

    // Between them all, but an even ground keeps its own.
    std::uint32_t color() const
    {
        const UsedColor& commonest = *std::ranges::max_element(colors, {}, &UsedColor::pels);
        // Of 800 pels it takes 101. A single shade always passes and so keeps its exact colour.
        const bool isGround = commonest.pels > pels / 8;
        if (isGround)
            return commonest.rgb;
        const auto part = [this](int i) { return static_cast<int>(std::lround(mean[i])); };
        return rgbOf({part(0), part(1), part(2)});
    }

    // Below and above the mean of the part in which they differ most.
    std::pair<Group, Group> halves() const
    {
        const auto isBelow = [this](const UsedColor& each) {
            return colorOf(each.rgb)[widest] < mean[widest];
        };
        // Reorders the shared vector, but only within this group's stretch. The loss must be above
        // 0: then there are colours on both sides of the mean and neither half is empty.
        const auto border = std::partition(colors.begin(), colors.end(), isBelow);
        const auto below = static_cast<std::size_t>(border - colors.begin());
        return {Group(colors.first(below)), Group(colors.subspan(below))};
    }

private:
    UsedColors colors;
    std::uint32_t pels = 0;
    std::array<double, 3> mean{};
    int widest = 0; // the part in which they differ most
};

Palette commonColors(const IImage& image, std::size_t most)
{
    std::vector<UsedColor> colors = colorsIn(image);
    std::vector<Group> groups{Group(colors)};
    while (groups.size() < most) {
        const auto worst = std::ranges::max_element(groups, {}, &Group::loss);
        // No loss means that each group is down to one shade, so a picture with few shades gets
        // one entry for each.
        if (!worst->loss)
            break;
        const auto [one, other] = worst->halves();
        *worst = one;
        // Has to follow the write to *worst, because growing the vector may leave that iterator
        // dangling.
        groups.push_back(other);
    }
    Palette palette;
    for (const Group& group : groups)
        palette.push_back(group.color());
    return palette;
}

// The nearest in a palette, looked for once for each shade. Each of the palette has its own.
class PaletteColors
{
public:
    // Refers to the caller's palette, which must live as long. Numbers count from 1, as 0 marks a
    // shade not looked for yet. If two entries share a shade, the later one gets it.
    explicit PaletteColors(const Palette& palette) : palette(palette), numbers(shades)
    {
        for (std::size_t i = 0; i < palette.size(); ++i)
            numbers[shadeOf(colorOf(palette[i]))] = static_cast<std::uint16_t>(i + 1);
    }

    // Its number is above it.
    std::uint32_t nearest(const Color& color)
    {
        std::uint16_t& number = numbers[shadeOf(color)]; // counted from 1
        if (!number)
            number = static_cast<std::uint16_t>(nearestIn(palette, color) + 1);
        return static_cast<std::uint32_t>(number - 1) << 24 | palette[number - 1];
    }

private:
    const Palette& palette;
    std::vector<std::uint16_t> numbers;
};

// What a pel's new colour lacks goes on to its neighbours, in sixteenths: 7 to the right, and 3, 5
// and 1 to those in the next row.
template <class AnyColors, class At, class Set>
void diffuse(const IImage& image, AnyColors& colors, const At& colorAt, const Set& set)
{
    // One row of sums is enough: pel x reads lacking[x + 1] and then writes lacking[x], which the
    // pel before it has already read.
    std::vector<Color> lacking(image.width() + 2); // of the next row, from the pel before the first
    for (long y = 0; y < image.height(); ++y) {
        Color before{}, last{};
        for (long x = 0; x < image.width(); ++x) {
            Color color = colorAt(x, y);
            // The 8 rounds to the nearest. What bounding cuts off is not passed on. In black and
            // white, a first pel of grey 100 turns black and lacks 100; the next becomes 100 +
            // (708 >> 4) = 144, turns white and lacks -111.
            for (int i = 0; i < 3; ++i)
                color[i] = bounded(color[i] + ((lacking[x + 1][i] + 7 * last[i] + 8) >> 4));
            const std::uint32_t found = colors.nearest(color);
            set(x, y, found);
            const Color taken = colorOf(found);
            for (int i = 0; i < 3; ++i) {
                const int lack = color[i] - taken[i];
                // The sum for the pel below the previous one, complete now that its three sources
                // are known. It must be taken before last and before move on.
                lacking[x][i] = 3 * lack + 5 * last[i] + before[i];
                before[i] = last[i];
                last[i] = lack;
            }
        }
        // The last pel of the row below has no source further right, so its sum lacks the share of
        // 3.
        for (int i = 0; i < 3; ++i)
            lacking[image.width()][i] = 5 * last[i] + before[i];
    }
}

}

IImage modConvertBpp(const IImage& image, IColorMapping mapping, IColorMethod method,
                     const IColorBits& kept)
{
    const Mapping how = mappingOf(mapping, kept);
    const Colors colors(how);
    IImage result(image.width(), image.height(), how.bits);
    std::ranges::copy(how.palette, result.palette.begin());

    const auto colorAt = [&](long x, long y) {
        Color color = colorOf(image.colorAt(x, y));
        if (how.isGrey)
            color.fill((3 * color[0] + 6 * color[1] + color[2]) / 10);
        return color;
    };
    // With 5 bits kept, 0xFF00 >> 5 is 0x7F8, which leaves 0xF8. Level 99 is then stored as 96,
    // while diffuse() still counts the error from 99.
    const std::uint32_t highBits =
        rgbOf({0xFF00 >> kept.red & 0xFF, 0xFF00 >> kept.green & 0xFF, 0xFF00 >> kept.blue & 0xFF});
    const auto set = [&](long x, long y, std::uint32_t found) {
        result.setPel(x, y, how.palette.empty() ? found & highBits : found >> 24);
    };
    if (method == IColorMethod::errorDiffusion) {
        diffuse(image, colors, colorAt, set);
        return result;
    }

    // Steps of 0 cancel the shift, so the nearest method and greys can use the same loop.
    Color steps{};
    if (method == IColorMethod::halftone && !how.isGrey)
        for (int i = 0; i < 3; ++i)
            steps[i] = how.step ? how.step : 255 / (how.levels[i] - 1);
    for (long y = 0; y < image.height(); ++y)
        for (long x = 0; x < image.width(); ++x) {
            // A rank of 63 gives a shift of 63, and with 6 levels, so a step of 51, adds 25; a
            // rank of 0 takes 25 away. That is about half a step either way.
            const int shift = 2 * graphics::shadeRank(x & 7, y & 7) - 63; // of 128
            Color color = colorAt(x, y);
            for (int i = 0; i < 3; ++i)
                color[i] = bounded(color[i] + steps[i] * shift / 128);
            set(x, y, colors.nearest(color));
        }
    return result;
}

std::optional<IImage> modNumberColors(const IImage& image, unsigned bits)
{
    IImage result(image.width(), image.height(), bits);
    std::unordered_map<std::uint32_t, std::uint32_t> numbers;
    std::uint32_t last = ~0u, number = 0; // which is no colour
    for (long y = 0; y < image.height(); ++y)
        for (long x = 0; x < image.width(); ++x) {
            const std::uint32_t color = image.colorAt(x, y);
            if (color != last) {
                // A new colour gets the count of those before it as its number, a known one keeps
                // its own.
                number = numbers.try_emplace(color, numbers.size()).first->second;
                // With 4 bits the 17th colour has number 16, and 16 >> 4 is 1. The test comes
                // before the palette is written, so no number beyond the bits is used there.
                if (number >> bits)
                    return std::nullopt;
                result.palette[number] = last = color;
            }
            result.setPel(x, y, number);
        }
    return result;
}

IImage modCommonColors(const IImage& image)
{
    IImage result(image.width(), image.height(), 8);
    // The palette's size limits the number of groups, so the copy below fits.
    const Palette palette = commonColors(image, result.palette.size());
    std::ranges::copy(palette, result.palette.begin());
    PaletteColors colors(palette);
    diffuse(
        image, colors, [&](long x, long y) { return colorOf(image.colorAt(x, y)); },
        [&](long x, long y, std::uint32_t found) { result.setPel(x, y, found >> 24); });
    return result;
}
