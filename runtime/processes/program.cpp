/*
 * Turns a name written by a caller into the path of an existing program file. complete() puts the
 * name into path first, and both searches work on that buffer, so it has to run before them. Only
 * the search along PATH then replaces path, with the place where the file was found.
 */
#include "runtime/processes/program.hpp"
#include "runtime/core/platformcall.hpp"
#include <errno.h>
#include <stdlib.h>
#include <string.h>

bool Program::find(const char* name, Search search)
{
    return complete(name) && (search == IN_PATH && !isPath() ? findInPath() : findAsGiven());
}

// ".exe" is added to a name without extension; a dot at the end says that it has none.
bool Program::complete(const char* name)
{
    static constexpr char extension[] = ".EXE";
    size_t length = name ? strlen(name) : 0;
    while (length > 0 && name[length - 1] == ' ')
        --length;
    // The extension's size counts its terminator, so a name that passes has room for ".EXE" and
    // the final zero.
    if (length == 0 || length + sizeof extension > sizeof path)
        return failWith(ENOENT) == 0;
    memcpy(path, name, length);
    path[length] = '\0';
    if (path[length - 1] == '.') {
        path[length - 1] = '\0';
        return true;
    }
    // The scan stops at the last dot or separator: "dir.d\tool" stops at the backslash and gets
    // ".EXE", "dir\tool.com" stops at the dot and stays as it is.
    size_t last = length;
    while (last > 0 && !strchr(".\\/", path[last - 1]))
        --last;
    if (last == 0 || path[last - 1] != '.')
        strcpy(path + length, extension);
    return true;
}

bool Program::findAsGiven()
{
    static constexpr ErrorMeaning meanings[] = {
        {ERROR_FILE_NOT_FOUND, ENOENT},
        {ERROR_PATH_NOT_FOUND, ENOENT},
        {ERROR_NO_MORE_FILES, ENOENT},
        {ERROR_FILENAME_EXCED_RANGE, ENOENT},
    };
    FileInfo info;
    ReturnCode code = DosFindFirst(path, &info);
    return code == NO_ERROR || failWith(code, meanings) == 0;
}

bool Program::findInPath()
{
    static constexpr ErrorMeaning meanings[] = {{ERROR_FILE_NOT_FOUND, ENOENT}};
    // path is an input of the search, so the result goes to a buffer of its own first.
    char found[PATH_LIMIT];
    const char* directories = getenv("PATH");
    ReturnCode code = DosSearchPath(SEARCH_CURRENT_FIRST | SEARCH_IGNORE_NETWORK_ERRORS,
                                    directories ? directories : "", path, found, sizeof found);
    if (code != NO_ERROR)
        return failWith(code, meanings) == 0;
    strcpy(path, found);
    return true;
}
