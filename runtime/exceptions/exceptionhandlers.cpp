// The exception handlers that a program adds for all of its threads.
#include "runtime/core/crtglobaldata.hpp"
#include "runtime/exceptions/signals.hpp"
#include <malloc.h>
#include <signal.h>

// isTakenByProgram shows the system's report to handlers through a cast, which needs both types to
// have the same layout.
static_assert(sizeof(_ExceptionReport) == sizeof(ExceptionReport) &&
              offsetof(_ExceptionReport, _parameters) == offsetof(ExceptionReport, parameters));

constexpr uint32_t GUARD = 0x12345678;

// The guards end a walk over a damaged list: it is walked when something has gone wrong.
struct HandlerNode
{
    uint32_t guard;
    _ExceptionHandler handler;
    HandlerNode* next;
    uint32_t endGuard;
};

static constinit HandlerNode* handlers = nullptr; // newest first

bool isTakenByProgram(ExceptionReport* report, ExceptionRegistration* registration,
                      ExceptionContext* context, void* dispatcher)
{
    auto* shown = reinterpret_cast<_ExceptionReport*>(report);
    for (HandlerNode* node = handlers; node; node = node->next) {
        // Both ends are tested before the handler is called or the link followed, so a damaged
        // node ends the search as if no handler had taken the exception.
        if (node->guard != GUARD || node->endGuard != GUARD)
            return false;
        if (node->handler(shown, registration, context, dispatcher) == XCPT_CONTINUE_EXECUTION)
            return true;
    }
    return false;
}

int _eh_add(_ExceptionHandler handler)
{
    auto* node = static_cast<HandlerNode*>(_umalloc(_reg_heap, sizeof(HandlerNode)));
    if (!node)
        return 1;
    // Taken after the allocation, so the heap is never entered with this lock held here.
    CrtSemGuard guard(crtGlobal.locks.exceptionHandlers);
    *node = {GUARD, handler, handlers, GUARD};
    // The node is filled in before it becomes the head of the list.
    handlers = node;
    return 0;
}

int _eh_del(_ExceptionHandler handler)
{
    CrtSemGuard guard(crtGlobal.locks.exceptionHandlers);
    // Walks the links rather than the nodes, so the first node needs no special case. A handler
    // that was added twice loses only its newest entry; 1 means that it was not found.
    for (HandlerNode** place = &handlers; *place; place = &(*place)->next) {
        HandlerNode* node = *place;
        if (node->handler != handler)
            continue;
        *place = node->next;
        node->guard = 0;
        free(node);
        return 0;
    }
    return 1;
}
