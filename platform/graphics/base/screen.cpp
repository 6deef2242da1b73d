/*
 * Opens the one screen of the program at the first call of screen(). A wish for a screen in memory
 * comes first, then the host through the connector, and if that fails a picture in memory stands
 * in. The connector and any wish therefore have to be set before that first call, as later ones
 * don't change the screen.
 */
#include "platform/graphics/screen.h"
#include "platform/graphics/look.h"
#include <algorithm>
#include <atomic>
#include <stdio.h>
#include <stdlib.h>

static HostConnector connector;

void setHostConnector(HostConnector wanted) { connector = wanted; }
bool connectHost(Screen& screen) { return connector && connector(screen); }

static std::mutex wishMutex;
static PelSize memoryWish; // a program asked for a screen in memory

// "1024x768" in ORVIK_SCREEN asks for one too.
static PelSize wishedSize()
{
    std::lock_guard guard(wishMutex);
    const char* wanted = getenv("ORVIK_SCREEN");
    // A program's wish goes before the variable. sscanf may have stored the width before it fails
    // at the height, so both are reset.
    if (!memoryWish.cx && wanted && sscanf(wanted, "%dx%d", &memoryWish.cx, &memoryWish.cy) != 2)
        memoryWish = {};
    return memoryWish;
}

static void makePicture(Screen& screen, PelSize size)
{
    constexpr int32_t largest = 16384;
    // At least one pel each way, and the upper limit keeps the number of bytes within size_t.
    screen.size = {std::clamp(size.cx, 1, largest), std::clamp(size.cy, 1, largest)};
    screen.monitor = {0, 0, screen.size.cx, screen.size.cy};
    screen.surface = std::make_shared<Surface>();
    Surface& surface = *screen.surface;
    surface.width = surface.stride = screen.size.cx;
    surface.height = screen.size.cy;
    const size_t pels = static_cast<size_t>(surface.width) * surface.height;
    surface.pixels = static_cast<uint32_t*>(malloc(pels * sizeof *surface.pixels));
    if (!surface.pixels)
        abort();
    std::fill_n(surface.pixels, pels, systemColor(SYSCLR_DESKTOP));
}

void tellOfMissingDisplay()
{
    static constinit std::atomic<bool> isTold;
    // exchange() lets just one thread print the message, even if several get here together.
    if (isTold.exchange(true))
        return;
    const char* display = getenv("DISPLAY");
    const bool isSet = display && *display;
    fprintf(stderr, "There is no display: nobody sees the windows of this program. %s%s\n",
            isSet ? "Nothing answers at DISPLAY=" : "Set DISPLAY, as in DISPLAY=:0",
            isSet ? display : "");
}

static Screen& openScreen()
{
    constexpr PelSize usual{1024, 768};
    Screen& screen = *new Screen;
    const PelSize wished = wishedSize();
    if (wished.cx > 0)
        makePicture(screen, wished);
    else if (!connectHost(screen)) {
        makePicture(screen, usual);
        // Set only for want of a host, not when a screen in memory was asked for.
        screen.standsIn = true;
    }
    return screen;
}

Screen& screen()
{
    static Screen& only = openScreen();
    return only;
}

bool openMemoryScreen(PelSize size)
{
    {
        // The lock has to end before screen(), which takes the same mutex in wishedSize() and
        // would wait for itself forever.
        std::lock_guard guard(wishMutex);
        memoryWish = size;
    }
    const Screen& opened = screen();
    // False if the screen was open already with another size, or if makePicture() had to limit the
    // size.
    return opened.surface && opened.size.cx == size.cx && opened.size.cy == size.cy;
}
