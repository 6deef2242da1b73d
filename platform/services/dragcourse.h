// The windows that a drag passes. Each one that was asked hears last that the drag has left, or
// that it ended there.
#pragma once
#include "platform/services/drag.h"
#include <memory>

class DragCourse
{
public:
    // What is held stays until all have dealt with what they were told.
    DragCourse(DragInfo& info, std::shared_ptr<const void> held) : info(info), held(std::move(held))
    {}

    // 0: over no window that could take anything.
    void moveTo(WindowHandle target);
    void ask(uint16_t operation);
    void askForHelp();
    void leave();
    WindowHandle end(); // the target, which takes the drop

    WindowHandle target() const { return over; }
    DropAnswer said() const { return static_cast<DropAnswer>(lowHalf(answer)); }
    uint16_t agreed() const; // the operation that a drop would do; 0: none

private:
    MessageWord tell(WindowHandle window, uint32_t message, MessageWord p2 = 0);

    DragInfo& info;
    const std::shared_ptr<const void> held;
    std::shared_ptr<const SentMessage> lastTold; // to another program
    WindowHandle over = 0;
    MessageWord answer = 0;
};
