// Notifications that wait until a control has dealt with the message that causes them: the handler
// posts a note to the control, and notifies the observers when the note arrives.
#pragma once
#include "ievent.hpp"

enum class ControlNote : unsigned long {
    checkState = 0x7F00,
    buttonReleased,
    entryReadOnly,
    entryLimit,
    editReadOnly,
    editLimit,
    scrollBoxPosition,
    notebookColor,
    titleColor,
    menuColor,
    containerTitle,
    frameActivation,
};

constexpr unsigned long controlNoteMessage = 0xFFF1;

inline void postNote(const IEvent& event, ControlNote note, unsigned long value)
{
    event.handle().postEvent(controlNoteMessage, value, static_cast<unsigned long>(note));
}

inline bool isNote(const IEvent& event, ControlNote note)
{
    return event.eventId() == controlNoteMessage &&
           event.parameter2() == static_cast<unsigned long>(note);
}
