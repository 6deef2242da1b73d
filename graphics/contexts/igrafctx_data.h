// What a graphic context keeps, for its source files.
#pragma once
#include "iexcept.hpp"
#include "ifont.hpp"
#include "igrafctx.hpp"
#include "ireshndl.hpp"
#include "platform/graphics/graphics.h"
#include "require.h"
#include <algorithm>
#include <iterator>
#include <optional>

struct IGraphicContext::Data
{
    enum Kind { window, memory, borrowed } kind;
    SpaceHandle space = 0;
    DeviceHandle device = 0;
    BitmapHandle bitmap = 0; // of a memory context

    IColor fillColor = defaults().fillColor;
    unsigned long fillPattern = defaults().fillPattern;
    IGraphicBundle::DrawOperation drawOperation = defaults().drawOperation;
    std::optional<IFont> font;

    IBitmapHandle pattern; // the bitmap last used as a pattern, and its id in the space
    std::int32_t patternSet = 0;
    long recoordHeight = 0;
    bool isMirrored = false;

    explicit Data(Kind kind) : kind(kind) {}
    ~Data();
};

// Errors name the call of the window system and the place that support staff know.
inline void requireDone(bool isDone, const char* callName, const char* function, unsigned long line)
{
    require(isDone, callName, IExceptionLocation::in("igrafctx", function, line),
            IException::invalidRequest);
}

// The value of an enumeration, from a table with the window system's number for each in order.
// Numbers that a context never sets count as the default.
template <class Value, std::size_t count>
Value valueOf(std::int32_t number, const std::int32_t (&numbers)[count], Value standard)
{
    const auto* found = std::ranges::find(numbers, number);
    return found == std::end(numbers) ? standard : static_cast<Value>(found - numbers);
}
