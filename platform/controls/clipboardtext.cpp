/*
 * Keeps a single text for the whole process, which callers replace or copy under one lock.
 */
#include "platform/controls/clipboardtext.h"
#include <mutex>
#include <utility>

static constinit std::mutex mutex; // the fields of all threads share it

static std::string& lastText()
{
    // Not deleted at exit, when other threads may still ask for it. Callers hold the mutex.
    static auto& only = *new std::string;
    return only;
}

void setClipboardText(std::string text)
{
    std::lock_guard guard(mutex);
    lastText() = std::move(text);
}

std::string clipboardText()
{
    std::lock_guard guard(mutex);
    return lastText();
}
