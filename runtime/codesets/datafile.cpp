/*
 * Reads a file, or its first bytes up to a limit, into memory that the object owns until keep()
 * hands it over. When a step fails, content() stays null.
 */
#include "runtime/codesets/datafile.hpp"
#include "platform/kernel/files.h"
#include <stdlib.h>

DataFile::DataFile(const char* path, size_t most)
{
    uint32_t file, action;
    if (DosOpen(path, &file, &action, FILE_NORMAL, OPEN_EXISTING,
                ACCESS_READ | DENY_NONE | NOT_INHERITED) != NO_ERROR)
        return;
    FileInfo info;
    if (DosQueryFileInfo(file, &info) == NO_ERROR) {
        const size_t wanted = info.size < most ? info.size : most;
        text = static_cast<char*>(malloc(wanted + 1));
        if (text && DosRead(file, text, wanted, &length) == NO_ERROR)
            text[length] = '\0';
        else
            free(keep());
    }
    DosClose(file);
}

DataFile::~DataFile() { free(text); }

char* DataFile::keep()
{
    // The destructor then frees null, which does nothing, and size() still gives the length.
    char* const kept = text;
    text = nullptr;
    return kept;
}
