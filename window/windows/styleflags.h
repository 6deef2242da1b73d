// Public headers have the window system's flags as numbers. Each source compares its own:
//
//   static_assert(wordWrap == MLS_WORDWRAP && border == MLS_BORDER);
#pragma once
#include "istyle.hpp"

constexpr bool operator==(const IStyleBits& style, std::uint32_t flag)
{
    return style == IStyleBits(flag, 0);
}
