// The bits below 0x10000 that an enumeration of styles has a name for. Masks are made of them, so
// that a flag that somebody adds is in the mask, too.
#pragma once
#include <cstdint>
#include <string_view>
#include <utility>

// The compiler writes a value without a name as a number: "Value = (ListStyle)32".
template <auto Value>
constexpr bool hasName()
{
    return std::string_view(__PRETTY_FUNCTION__).find("Value = (") == std::string_view::npos;
}

template <class Flag, int... bits>
constexpr uint32_t bitsWithNames(std::integer_sequence<int, bits...>)
{
    return ((hasName<Flag{1u << bits}>() ? 1u << bits : 0u) | ...);
}

template <class Flag>
constexpr uint32_t namedBits = bitsWithNames<Flag>(std::make_integer_sequence<int, 16>());

// A compiler that writes it in another way is found here.
enum class SecondBit : uint32_t { name = 2 };
static_assert(namedBits<SecondBit> == 2);
