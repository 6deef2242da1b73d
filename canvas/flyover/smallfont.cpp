#include "smallfont.h"
#include "ifont.hpp"
#include "iwindow.hpp"
#include "platform/window/window.h"
#include <algorithm>

// The code pages of East Asia need a font that has their characters.
static bool keepsFace()
{
    static constexpr uint32_t codePages[] = {932, 934, 936, 938, 942, 944,
                                             946, 948, 949, 950, 1381};
    return std::ranges::find(codePages, WinQueryCp(QUEUE_CURRENT)) != std::end(codePages);
}

void useSmallFont(IWindow& window)
{
    static constexpr unsigned long points = 8;
    window.setFont(keepsFace() ? IFont(&window).setPointSize(points) : IFont("Helv", points));
}
