// How a window is to be made: bits of the window system and bits of our own. Each window class has
// its constants and a type Style; constants of a class and of its bases are combined with "|".
// There is no "~". To take a style away:
//
//   const auto all = IFrameWindow::defaultStyle(), entry = IFrameWindow::taskListEntry;
//   const IFrameWindow::Style style(all.windowBits() & ~entry.windowBits(),
//                                   all.extendedBits() & ~entry.extendedBits());
#pragma once
#include <concepts>
#include <cstdint>

// One word, so that threads can read and set a default style at once.
class alignas(std::uint64_t) IStyleBits
{
public:
    constexpr IStyleBits() = default;
    constexpr IStyleBits(std::uint32_t windowBits, std::uint32_t extendedBits)
        : window(windowBits), extended(extendedBits)
    {}
    constexpr std::uint32_t windowBits() const { return window; }
    constexpr std::uint32_t extendedBits() const { return extended; }

    // To a truth and nothing else: a style is no number.
    template <std::same_as<bool> Truth>
    constexpr operator Truth() const
    {
        return window || extended;
    }
    constexpr bool operator==(const IStyleBits&) const = default;
    constexpr IStyleBits operator|(const IStyleBits& other) const
    {
        return {window | other.window, extended | other.extended};
    }
    constexpr IStyleBits operator&(const IStyleBits& other) const
    {
        return {window & other.window, extended & other.extended};
    }

private:
    std::uint32_t window = 0, extended = 0;
};

// The Style of a window class:  using Style = IStyleOf<IButton>;
template <class Window>
class IStyleOf : public IStyleBits
{
public:
    using IStyleBits::IStyleBits;
    constexpr IStyleOf(const IStyleBits& bits) : IStyleBits(bits) {}
};
