/*
 * Reads the text of a window and finds out how much room texts take in its font. The first two
 * functions ask the window system; widened() only reckons, from a width and a number of
 * characters.
 */
#include "windowtext.h"
#include "iexcept.hpp"
#include "iwindow.hpp"
#include "platform/window/window.h"
#include "screenscale.h"
#include <algorithm>
#include <string>

IString windowText(const IWindow& window) { return windowText(window.handle()); }
IString windowText(const IWindowHandle& handle)
{
    // The extra one is for the closing zero, which has its place behind the last character of the
    // string. Afterwards the buffer is cut to what was really copied.
    std::string buffer(WinQueryWindowTextLength(handle), '\0');
    buffer.resize(WinQueryWindowText(handle, buffer.size() + 1, buffer.data()));
    return buffer.c_str();
}

ISize textExtent(const IWindow& window, const IString& text, const IExceptionLocation& failure)
{
    // Gives the presentation space back on each way out, also when the error below is thrown.
    struct LentSpace
    {
        ~LentSpace() { WinReleasePS(handle); }
        const IPresSpaceHandle handle;
    } space{window.presSpace()};

    PelPoint corners[4];
    if (!GpiQueryTextBox(space.handle, text.length(), text, std::size(corners), corners))
        IException::throwGUIError("GpiQueryTextBox", failure);
    const auto x = std::ranges::minmax(corners, {}, &PelPoint::x);
    const auto y = std::ranges::minmax(corners, {}, &PelPoint::y);
    return {x.max.x - x.min.x, y.max.y - y.min.y};
}

long widened(long width, unsigned long characters)
{
    if (characters <= 2)
        return 3 * width;
    static constexpr struct
    {
        unsigned long upTo;
        long extra;
    } steps[] = {{16, 5}, {24, 4}, {32, 3}, {40, 2}, {48, 1}};
    // The first step that is large enough counts: 20 characters are too many for 16 but not for
    // 24, which adds scaled(4).
    for (const auto& step : steps)
        if (characters <= step.upTo)
            return width + scaled(step.extra);
    return width;
}
