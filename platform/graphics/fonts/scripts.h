// Scripts whose letters take their form and place from their neighbours and their font: Arabic and
// its relatives, those of India and of South-East Asia. Fonts draw them by words.
#pragma once
#include <algorithm>
#include <iterator>

namespace graphics {

struct Script
{
    char32_t first, last;
    bool hasBlanks = true; // between words; else each cluster is drawn by itself
};

inline constexpr Script SCRIPTS[] = {
    {0x600, 0x6FF},          // Arabic
    {0x700, 0x74F},          // Syriac
    {0x780, 0x7BF},          // Thaana
    {0x7C0, 0x7FF},          // N'Ko
    {0x800, 0x83F},          // Samaritan
    {0x840, 0x85F},          // Mandaic
    {0x900, 0x97F},          // Devanagari
    {0x980, 0x9FF},          // Bengali
    {0xA00, 0xA7F},          // Gurmukhi
    {0xA80, 0xAFF},          // Gujarati
    {0xB00, 0xB7F},          // Oriya
    {0xB80, 0xBFF},          // Tamil
    {0xC00, 0xC7F},          // Telugu
    {0xC80, 0xCFF},          // Kannada
    {0xD00, 0xD7F},          // Malayalam
    {0xD80, 0xDFF},          // Sinhala
    {0xE00, 0xE7F, false},   // Thai
    {0xE80, 0xEFF, false},   // Lao
    {0xF00, 0xFFF, false},   // Tibetan
    {0x1000, 0x109F, false}, // Burmese
    {0x1100, 0x11FF, false}, // Korean letters, which make syllables
    {0x1700, 0x177F},        // of the Philippines
    {0x1780, 0x17FF, false}, // Khmer
    {0x1800, 0x18AF},        // Mongolian
    {0x1900, 0x194F},        // Limbu
    {0x1950, 0x1AAF, false}, // of the Tai, and Buginese
    {0x1B00, 0x1B7F, false}, // Balinese
    {0x1B80, 0x1C4F},        // Sundanese, Batak, Lepcha
    {0xA800, 0xA95F},        // smaller ones of India
    {0xA960, 0xA97F, false}, // old Korean
    {0xA980, 0xA9DF, false}, // Javanese
    {0xAA00, 0xAA5F},        // Cham
    {0xABC0, 0xABFF},        // Meetei
    {0xD7B0, 0xD7FF, false}, // old Korean
    {0x10D00, 0x10D3F},      // Rohingya
    {0x11000, 0x11FFF},      // older ones of India
    {0x1E900, 0x1E95F},      // Adlam
};

// Old characters for letters as they look beside others.
constexpr bool isArabicForm(char32_t letter)
{
    return (letter >= 0xFB50 && letter < 0xFE00) || (letter >= 0xFE70 && letter < 0xFEFF);
}

// Null for all others, whose characters stand side by side.
constexpr const Script* scriptOf(char32_t letter)
{
    const bool isArabicToo = (letter >= 0x750 && letter < 0x780) ||
                             (letter >= 0x870 && letter < 0x900) || isArabicForm(letter);
    if (isArabicToo)
        return &SCRIPTS[0];
    const Script* next =
        std::ranges::upper_bound(SCRIPTS, letter, {}, [](const Script& s) { return s.first; });
    return next != SCRIPTS && letter <= next[-1].last ? &next[-1] : nullptr;
}

// Those whose rows would run into each other if they were no higher than plain ones.
constexpr bool needsHighRow(char32_t letter)
{
    return (letter >= 0xC00 && letter < 0xD00) ||   // Telugu, Kannada
           (letter >= 0xF00 && letter < 0x10A0) ||  // Tibetan, Burmese
           (letter >= 0x1780 && letter < 0x1800) || // Khmer
           (letter >= 0x1B00 && letter < 0x1B80) || // Balinese
           (letter >= 0xA980 && letter < 0xA9E0);   // Javanese
}

// Digits and punctuation of Arabic stand alone: fonts don't join them, and programs choose digits.
constexpr bool isJoined(char32_t letter)
{
    const bool isArabicSign = (letter >= 0x600 && letter < 0x610) || letter == 0x61B ||
                              (letter >= 0x61D && letter < 0x620) ||
                              (letter >= 0x660 && letter < 0x66E) || letter == 0x6D4 ||
                              (letter >= 0x6F0 && letter < 0x6FA) || isArabicForm(letter);
    return letter >= 0x600 && !isArabicSign && scriptOf(letter);
}

}
