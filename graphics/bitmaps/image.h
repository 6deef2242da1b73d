// A picture as numbers, to be changed and kept in files. Rows lie as the window system takes them.
// Those of numbered colours come from the bottom up, each filled to whole 32 bits, the leftmost pel
// in the highest bits. At 24 bits the top row comes first, and each pel has 32.
#pragma once
#include <array>
#include <cstdint>
#include <cstdlib>
#include <memory>

// Why a picture can't be read or written: the number of a message.
struct IImageError
{
    unsigned long message;
};

class IImage
{
public:
    // All pels 0. An error when it is empty or too large.
    IImage(long width, long height, unsigned bits);
    static void refuseTooLarge(long width, long height);

    long width() const { return columns; }
    long height() const { return rows; }
    unsigned bits() const { return depth; } // 1, 4, 8 or 24
    std::uint8_t* data() { return bytes.get(); }
    const std::uint8_t* data() const { return bytes.get(); }
    std::size_t dataSize() const { return static_cast<std::size_t>(stride * rows); }

    // The number of a colour, or the colour itself at 24 bits: red, green and blue, red the
    // highest.
    std::uint32_t pel(long x, long y) const;
    void setPel(long x, long y, std::uint32_t value);
    // Rows for whoever can take them as they lie.
    const std::uint8_t* row(long y) const { return bytes.get() + y * stride; }
    std::uint8_t* row(long y) { return bytes.get() + y * stride; }
    const std::uint32_t* fullRow(long y) const // at 24 bits
    {
        return reinterpret_cast<const std::uint32_t*>(row(rows - 1 - y));
    }
    std::uint32_t* fullRow(long y) { return reinterpret_cast<std::uint32_t*>(row(rows - 1 - y)); }
    // For a bitmap that takes them over.
    std::uint32_t* takePels() { return reinterpret_cast<std::uint32_t*>(bytes.release()); }
    std::uint32_t colorAt(long x, long y) const;
    // Whether a pel of a two-coloured picture is white where colours can't be kept: the darker of
    // the two becomes black.
    bool isLightAt(long x, long y) const;
    std::array<std::uint32_t, 256> palette{};

    // A picture of another size, whose pel at x, y is this one's at from(x, y), an array of two.
    template <class From>
    IImage rearranged(long newWidth, long newHeight, const From& from) const
    {
        IImage result(newWidth, newHeight, depth);
        result.palette = palette;
        for (long y = 0; y < newHeight; ++y)
            for (long x = 0; x < newWidth; ++x) {
                const auto [oldX, oldY] = from(x, y);
                result.setPel(x, y, pel(oldX, oldY));
            }
        return result;
    }

private:
    struct Free
    {
        void operator()(std::uint8_t* memory) const { std::free(memory); }
    };

    long columns, rows;
    unsigned depth;
    long stride;
    // Only the pages that are written take memory: sizes from damaged files cost nothing.
    std::unique_ptr<std::uint8_t[], Free> bytes;
};

// A number of some bits in a row of them, the first in the highest bits of a byte.
inline unsigned packedNumber(const std::uint8_t* row, long index, unsigned bits)
{
    const unsigned long place = static_cast<unsigned long>(index) * bits;
    return row[place / 8] >> (8 - bits - place % 8) & ((1u << bits) - 1);
}

inline std::uint32_t IImage::pel(long x, long y) const
{
    if (depth < 24)
        return packedNumber(row(y), x, depth);
    return fullRow(y)[x];
}

inline void IImage::setPel(long x, long y, std::uint32_t value)
{
    if (depth < 24) {
        const unsigned shift = 8 - depth - x * depth % 8, mask = (1u << depth) - 1;
        std::uint8_t& place = row(y)[x * depth / 8];
        place = static_cast<std::uint8_t>((place & ~(mask << shift)) | (value & mask) << shift);
        return;
    }
    fullRow(y)[x] = value & 0xFFFFFF;
}
