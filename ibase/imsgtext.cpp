/*
 * Fetches a numbered message into a stack buffer and keeps a heap copy, or a fixed sentence when
 * that fails. isLoaded remembers which of the two the object holds, and setDefaultText() replaces
 * only the latter. Each object owns its copy, which comes from strdup or strndup and so goes back
 * with free.
 */
#include "imsgtext.hpp"
#include "platform/kernel/system.h"
#include <cstdlib>
#include <cstring>
#include <utility>

// Messages are read to report errors, lack of memory among them: nothing here may throw.
static char* copyOf(const char* text) { return text ? strdup(text) : nullptr; }

IMessageText::IMessageText(unsigned long number, const char* messageFile, const char* text1,
                           const char* text2, const char* text3, const char* text4,
                           const char* text5, const char* text6, const char* text7,
                           const char* text8, const char* text9)
    : message(nullptr), isLoaded(false)
{
    // The closing null stops the count below even when all nine texts are given.
    const char* const texts[] = {text1, text2, text3, text4, text5,
                                 text6, text7, text8, text9, nullptr};
    uint32_t count = 0;
    while (texts[count])
        ++count;

    char area[512];
    size_t length;
    ReturnCode code = ERROR_MESSAGE_FILE_NOT_FOUND;
    if (messageFile)
        code = DosGetMessage(texts, count, area, sizeof area, number, messageFile, &length);
    if (code == NO_ERROR || code == ERROR_MESSAGE_TOO_LONG) {
        // "Done\r\n" with length 6 is kept as the 4 characters "Done".
        if (length >= 2 && area[length - 2] == '\r' && area[length - 1] == '\n')
            length -= 2;
        message = strndup(area, length);
    }
    isLoaded = message != nullptr;
    if (!isLoaded)
        message = copyOf("Unable to load text from message file.");
}

IMessageText::IMessageText(const IMessageText& other)
    : message(copyOf(other.message)), isLoaded(other.isLoaded)
{}

IMessageText& IMessageText::operator=(const IMessageText& other)
{
    // Copied before the old text goes, so an object can be assigned to itself; the destructor of
    // copy frees the old text.
    IMessageText copy(other);
    std::swap(message, copy.message);
    isLoaded = other.isLoaded;
    return *this;
}

IMessageText::~IMessageText() { std::free(message); }

void IMessageText::setDefaultText(const char* text)
{
    if (isLoaded)
        return;
    // Copied before the free, as text may be the present message; a null text or a failed copy
    // leaves that in place.
    if (char* copy = copyOf(text)) {
        std::free(message);
        message = copy;
    }
}
