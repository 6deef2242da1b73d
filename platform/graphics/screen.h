// The screen for which everything is drawn: that of a display, or a picture in memory.
#pragma once
#include "platform/graphics/surface.h"

class Host;

struct Screen
{
    PelSize size{};
    PelRect monitor{};      // the first, where new windows go
    int32_t colorBits = 24; // of a pel
    int32_t dotsPerInch = 96;
    Host* host = nullptr; // by which the window system reaches the display; null: in memory
    std::shared_ptr<Surface> surface; // then the picture of it all
    bool standsIn = false;            // the picture, for a display that is missing
};

// Opened by the first who asks. Needs no lock.
Screen& screen();
// Asks for a screen in memory. False when another one is open already.
bool openMemoryScreen(PelSize size);
// To be called where somebody would look at it. Says so once.
void tellOfMissingDisplay();

// Fills in what the display of the environment offers. False when there is none.
using HostConnector = bool (*)(Screen& screen);
bool connectHost(Screen& screen);
// The window system knows how, and says so when it is loaded.
void setHostConnector(HostConnector connector);
