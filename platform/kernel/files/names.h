// Names as programs give them.
#pragma once
#include "platform/kernel/files.h"
#include "platform/kernel/system.h"

inline bool isSeparator(char c) { return c == '/' || c == '\\'; }

// Steps over second bytes that look like separators.
inline const char* nextCharacter(const char* text)
{
    size_t length = 1;
    if (*text & 0x80)
        readProcessCharacter(text, text[1] ? 2 : 1, &length);
    return text + length;
}

// A name as the host has it, which in most processes is the same.
class HostText
{
public:
    explicit HostText(const char* name) : text(name)
    {
        if (!name || isUtf8())
            return;
        isWhole = hostText(name, converted, sizeof converted) < sizeof converted;
        text = isWhole ? converted : "";
    }
    HostText(const HostText&) = delete;
    operator const char*() const { return text; }

    bool isWhole = true; // else it is too long

private:
    const char* text;
    char converted[PATH_LIMIT];
};
