// What the entry field and the multi-line edit field do alike.
#pragma once
#include "platform/controls/common/control.h"
#include "platform/controls/text/editing.h"

struct TextField : ControlData
{
    EditedText edited;
    Caret caret;
    bool isDragging = false;
    PelPoint pointer{}; // while it drags

    virtual void showCursor(WindowHandle window) = 0; // after it has moved
    // The place between two characters that is nearest.
    virtual size_t positionAt(WindowHandle window, PelPoint point) = 0;
};

void moveTo(WindowHandle window, size_t position, bool selects);

// In place of controlProcedure.
MessageWord textFieldProcedure(WindowHandle window, uint32_t message, MessageWord p1,
                               MessageWord p2);
