// What the X library hands out is the caller's to free.
#pragma once
#include <memory>
#include <stdlib.h>

struct FreeReply
{
    void operator()(void* answer) const { free(answer); }
};

template <class Answer>
std::unique_ptr<Answer, FreeReply> reply(Answer* answer)
{
    return std::unique_ptr<Answer, FreeReply>(answer);
}
