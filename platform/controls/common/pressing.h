// For controls with parts that are pressed and dragged: how the mouse and the keys reach them.
#pragma once
#include "platform/controls/common/control.h"

// A pressed part repeats what it does, first after a while.
enum : uint32_t { REPEAT_TIMER = 1, FIRST_REPEAT = 350, NEXT_REPEAT = 70 }; // milliseconds

struct Pressing
{
    void (*press)(WindowHandle window, PelPoint point);
    void (*release)(WindowHandle window); // also when nothing is pressed
    void (*follow)(WindowHandle window, PelPoint point);
    void (*repeat)(WindowHandle window);
    bool (*useKey)(WindowHandle window, MessageWord flags, MessageWord p2) = nullptr;
    uint32_t interval = NEXT_REPEAT;
};

// For such controls, in place of controlProcedure.
MessageWord pressingProcedure(WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2,
                              const Pressing& use);
