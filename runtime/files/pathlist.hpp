// Walks the directories in a variable like PATH: separated by semicolons or, as the host writes
// them, by colons. A colon after a single letter belongs to a drive.
#pragma once
#include <stddef.h>
#include <string.h>

class PathList
{
public:
    explicit PathList(const char* list) : rest(list && *list ? list : nullptr) {}

    // Goes to the next directory, passing over empty ones. False at the end.
    bool next()
    {
        while (nextEntry())
            if (length())
                return true;
        return false;
    }
    // Goes to the next one, which may be empty.
    bool nextEntry()
    {
        if (!rest)
            return false;
        start = rest;
        end = start + (startsWithDrive() ? 2 : 0);
        end += strcspn(end, ";:");
        rest = *end ? end + 1 : nullptr;
        return true;
    }
    const char* directory() const { return start; }
    size_t length() const { return end - start; }

private:
    bool startsWithDrive() const
    {
        const char letter = *start | 0x20;
        return letter >= 'a' && letter <= 'z' && start[1] == ':';
    }
    const char *start = "", *end = start;
    const char* rest; // null after the last
};
