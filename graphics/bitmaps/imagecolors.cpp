#include "imagecolors.h"
#include "platform/graphics/pels/brush.h"
#include <algorithm>
#include <unordered_map>
#include <vector>

namespace {

using Color = std::array<int, 3>; // red, green and blue
using Palette = std::vector<std::uint32_t>;

std::uint32_t rgbOf(const Color& color)
{
    return static_cast<std::uint32_t>(color[0] << 16 | color[1] << 8 | color[2]);
}
Color colorOf(std::uint32_t rgb)
{
    return {static_cast<int>(rgb >> 16 & 0xFF), static_cast<int>(rgb >> 8 & 0xFF),
            static_cast<int>(rgb & 0xFF)};
}

// Evenly from 0 to 255.
int levelOf(int index, int count) { return (255 * index + (count - 1) / 2) / (count - 1); }
int nearestLevel(int value, int count) { return (value * (count - 1) + 127) / 255; }

// Blue changes fastest.
Palette allColors(const Color& levels)
{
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
        return {.bits = 1, .levels = {2, 2, 2}, .palette = {0xFFFFFF, 0}, .isGrey = true};
    case IColorMapping::sixteenColors:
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
    return {.bits = 24, .levels = {1 << kept.red, 1 << kept.green, 1 << kept.blue}, .palette = {}};
}

// The nearest colour that is left, found through the nearest of the levels.
class Colors
{
public:
    explicit Colors(const Mapping& mapping)
    {
        const bool isDirect = mapping.palette.empty();
        const Color& levels = mapping.levels;
        const Color places =
            isDirect ? Color{1 << 16, 1 << 8, 1} : Color{levels[1] * levels[2], levels[2], 1};
        for (int i = 0; i < 3; ++i)
            for (int value = 0; value < 256; ++value) {
                const int index = nearestLevel(value, levels[i]);
                parts[i][value] = places[i] * (isDirect ? levelOf(index, levels[i]) : index);
            }
        if (isDirect)
            return;
        cells = allColors(levels);
        for (std::uint32_t& cell : cells) {
            const std::size_t number = nearestIn(mapping.palette, cell);
            cell = static_cast<std::uint32_t>(number << 24) | mapping.palette[number];
        }
    }

    // Its number in the palette is above it.
    std::uint32_t nearest(const Color& color) const
    {
        const int cell = parts[0][color[0]] + parts[1][color[1]] + parts[2][color[2]];
        return cells.empty() ? static_cast<std::uint32_t>(cell) : cells[cell];
    }

private:
    static std::size_t nearestIn(const Palette& palette, std::uint32_t rgb)
    {
        const Color color = colorOf(rgb);
        const auto distance = [&](std::uint32_t other) {
            const Color each = colorOf(other);
            int sum = 0;
            for (int i = 0; i < 3; ++i)
                sum += (each[i] - color[i]) * (each[i] - color[i]);
            return sum;
        };
        return std::ranges::min_element(palette, {}, distance) - palette.begin();
    }

    std::array<std::array<int, 256>, 3> parts;
    Palette cells;
};

int bounded(int value) { return std::clamp(value, 0, 255); }

// What a pel's new colour lacks goes on to its neighbours, in sixteenths: 7 to the right, and 3, 5
// and 1 to those in the next row.
template <class At, class Set>
void diffuse(const IImage& image, const Colors& colors, const At& colorAt, const Set& set)
{
    std::vector<Color> lacking(image.width() + 2); // of the next row, from the pel before the first
    for (long y = 0; y < image.height(); ++y) {
        Color before{}, last{};
        for (long x = 0; x < image.width(); ++x) {
            Color color = colorAt(x, y);
            for (int i = 0; i < 3; ++i)
                color[i] = bounded(color[i] + ((lacking[x + 1][i] + 7 * last[i] + 8) >> 4));
            const std::uint32_t found = colors.nearest(color);
            set(x, y, found);
            const Color taken = colorOf(found);
            for (int i = 0; i < 3; ++i) {
                const int lack = color[i] - taken[i];
                lacking[x][i] = 3 * lack + 5 * last[i] + before[i];
                before[i] = last[i];
                last[i] = lack;
            }
        }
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
    const std::uint32_t highBits =
        rgbOf({0xFF00 >> kept.red & 0xFF, 0xFF00 >> kept.green & 0xFF, 0xFF00 >> kept.blue & 0xFF});
    const auto set = [&](long x, long y, std::uint32_t found) {
        result.setPel(x, y, how.palette.empty() ? found & highBits : found >> 24);
    };
    if (method == IColorMethod::errorDiffusion) {
        diffuse(image, colors, colorAt, set);
        return result;
    }

    Color steps{};
    if (method == IColorMethod::halftone && !how.isGrey)
        for (int i = 0; i < 3; ++i)
            steps[i] = how.step ? how.step : 255 / (how.levels[i] - 1);
    for (long y = 0; y < image.height(); ++y)
        for (long x = 0; x < image.width(); ++x) {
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
                number = numbers.try_emplace(color, numbers.size()).first->second;
                if (number >> bits)
                    return std::nullopt;
                result.palette[number] = last = color;
            }
            result.setPel(x, y, number);
        }
    return result;
}
