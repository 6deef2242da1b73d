// Something long that is made of parts of other things. Copies and parts share those, so that
// cutting, pasting and going back to how it was are cheap.
#pragma once
#include <algorithm>
#include <memory>
#include <stddef.h>
#include <vector>

template <class Source>
class Pieces
{
public:
    struct Piece
    {
        std::shared_ptr<const Source> source;
        size_t from, size;
    };

    Pieces() = default;
    Pieces(std::shared_ptr<const Source> source, size_t from, size_t size) : length(size)
    {
        if (size > 0)
            pieces.push_back({std::move(source), from, size});
    }

    size_t size() const { return length; }
    auto begin() const { return pieces.begin(); }
    auto end() const { return pieces.end(); }

    Pieces part(size_t from, size_t to) const
    {
        Pieces part;
        size_t start = 0; // of the piece
        for (const Piece& piece : pieces) {
            const size_t first = std::max(from, start), end = std::min(to, start + piece.size);
            if (first < end)
                part.append({piece.source, piece.from + first - start, end - first});
            start += piece.size;
        }
        return part;
    }
    // With something else in the place of a part.
    Pieces with(size_t from, size_t to, const Pieces& other) const
    {
        Pieces result = part(0, from);
        result.append(other);
        result.append(part(to, length));
        return result;
    }

private:
    void append(const Pieces& other)
    {
        pieces.insert(pieces.end(), other.begin(), other.end());
        length += other.length;
    }

    std::vector<Piece> pieces;
    size_t length = 0;
};
