// Walks the directories in a variable like PATH: separated by semicolons or, as the host writes
// them, by colons. A colon after a single letter belongs to a drive.
#pragma once
#include <stddef.h>

class PathList
{
public:
    explicit PathList(const char* list) : rest(list ? list : "") {}

    // Goes to the next directory, passing over empty ones. False at the end.
    bool next()
    {
        while (*rest == ';' || *rest == ':')
            ++rest;
        start = rest;
        while (*rest && *rest != ';' && (*rest != ':' || isDriveColon()))
            ++rest;
        return rest != start;
    }
    const char* directory() const { return start; }
    size_t length() const { return rest - start; }

private:
    bool isDriveColon() const
    {
        char letter = *start | 0x20;
        return rest == start + 1 && letter >= 'a' && letter <= 'z';
    }
    const char* start = "";
    const char* rest;
};
