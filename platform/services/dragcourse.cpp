/*
 * Tells windows about a drag that passes over them and keeps the latest answer, from which agreed
 * derives the operation of a drop. moveTo comes before ask, as it takes leave of the previous
 * window first. After end no window is remembered, so a later leave sends nothing.
 */
#include "platform/services/dragcourse.h"
#include "platform/window/messages/delivery.h"
#include "platform/window/messages/peers.h"
#include <utility>

void DragCourse::moveTo(WindowHandle target)
{
    if (target != over)
        leave();
    over = target;
}

void DragCourse::ask(uint16_t operation)
{
    info.operation = operation;
    answer = over ? tell(over, WM_DRAGOVER, halves(info.position.x, info.position.y)) : 0;
}

void DragCourse::askForHelp()
{
    if (over)
        tell(over, WM_DROPHELP);
}

void DragCourse::leave()
{
    answer = 0;
    if (const WindowHandle left = std::exchange(over, 0))
        tell(left, WM_DRAGLEAVE);
}

// A program that hangs hears everything in its order when it comes round. Nobody waits that long,
// but for one that is still asking for the texts of all that is dragged.
MessageWord DragCourse::tell(WindowHandle window, uint32_t message, MessageWord p2)
{
    const auto p1 = reinterpret_cast<MessageWord>(&info);
    if (!isForeign(window))
        return WinSendMsg(window, message, p1, p2);
    const bool hangs =
        lastTold && !lastTold->done && programOf(lastTold->window) == programOf(window);
    lastTold = sendAndGoOn(window, message, p1, p2, held);
    // Waits another round only if texts were given out during the last one. With an earlier
    // message to that program unanswered, the patience is 0.
    for (;;) {
        const uint32_t given = textsGivenToPeers();
        const MessageWord heard = awaitAnswer(*lastTold, programOf(window), hangs ? 0 : PATIENCE);
        if (lastTold->done || given == textsGivenToPeers())
            return heard;
    }
}

WindowHandle DragCourse::end() { return std::exchange(over, 0); }

uint16_t DragCourse::agreed() const
{
    const uint16_t wanted = highHalf(answer);
    if (said() != DROP_ALLOWED)
        return 0;
    // An answer that allows the drop but names none of the three operations means the one last
    // asked about.
    return wanted == DRAG_COPY || wanted == DRAG_MOVE || wanted == DRAG_LINK ? wanted
                                                                             : info.operation;
}
