// Where words begin in languages that have no blanks between them: Thai, and roughly Lao.
#pragma once
#include "platform/graphics/graphics.h"
#include <string_view>
#include <vector>

namespace graphics {

class WordStarts
{
public:
    // Reads the text from there on.
    explicit WordStarts(std::string_view text, size_t start = 0) : text(text), end(start) {}

    // Whether one begins with the character at a position, right behind another word. Positions never
    // go back.
    bool isAt(size_t position, char32_t character)
    {
        return character >= 0xE00 && character < 0xF00 && isFound(position);
    }

private:
    bool isFound(size_t position);
    void findMore();

    const std::string_view text;
    size_t end;                 // of what is known
    std::vector<size_t> starts; // in the last part of it
};

// What the services offer for this, as "findThaiWords": the places in a text, which ends with a
// zero, where a word begins behind another. Answers how many; less than none without a dictionary.
using FindThaiWords = int32_t(const wchar_t* text, int32_t* places, uint32_t most);

}
