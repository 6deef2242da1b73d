// What a window and its scroll bar tell each other.
#pragma once
#include "platform/window/window.h"

// A range from 0 on. Bars count to 65535; longer ranges go in larger steps.
struct Scrolling
{
    int32_t position, last;
    int32_t visible; // at once
    int32_t line = 1;

    void show(WindowHandle bar) const;
    // The position that a report of the bar asks for.
    int32_t after(uint32_t code, int32_t reported) const;

private:
    int32_t unit() const { return last / 0xFFFF + 1; }
};
