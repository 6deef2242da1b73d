// The preprocessed text of a resource file, cut into tokens that know where they came from.
#pragma once
#include <memory>
#include <stdint.h>
#include <string>
#include <vector>

struct Place
{
    std::shared_ptr<const std::string> file;
    int line;
};

struct Token
{
    enum Kind { end, word, number, text, symbol } kind;
    std::string characters; // of a text without quotes and escapes
    int64_t value;          // of a number
    Place place;

    bool is(const char* wanted) const { return kind != text && characters == wanted; }
};

// Larger than any that a resource holds, so that sums of numbers in a text don't overflow.
constexpr int64_t TOO_LARGE = int64_t{UINT32_MAX} + 1;

// The last one is the end. Text that is no token at all counts as symbols, character by character:
// in a header it matters to nobody.
std::vector<Token> cutIntoTokens(const std::string& text);
