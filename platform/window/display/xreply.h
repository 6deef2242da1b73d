// What the X library hands out is the caller's to free.
#pragma once
#include <memory>
#include <mutex>
#include <stdlib.h>
#include <xcb/xcb.h>

struct FreeReply
{
    void operator()(void* answer) const { free(answer); }
};

template <class Answer>
std::unique_ptr<Answer, FreeReply> reply(Answer* answer)
{
    return std::unique_ptr<Answer, FreeReply>(answer);
}

// Whoever waits for an answer of the server holds it. When two threads wait as the server goes
// away, the X library never comes back.
inline std::mutex answerMutex;

// Of the library's function for such answers. Without a server nothing was asked, and who waits for
// nothing waits for ever.
template <class Answer, class Asked>
auto answerOf(Answer* (*await)(xcb_connection_t*, Asked, xcb_generic_error_t**),
              xcb_connection_t* connection, Asked asked)
{
    const std::lock_guard lock(answerMutex);
    return reply(asked.sequence ? await(connection, asked, nullptr) : nullptr);
}

inline auto errorOf(xcb_connection_t* connection, xcb_void_cookie_t asked)
{
    const std::lock_guard lock(answerMutex);
    return reply(asked.sequence ? xcb_request_check(connection, asked) : nullptr);
}
