/*
 * Checks how the run time reads and changes its environment, splits a list of directories,
 * searches along PATH and takes a setting from TEMPMEM. Where the starting variables matter, a
 * test hands a null-terminated list of them to check::run, which starts a CHILD with it. The
 * child's errors or exit code then carry the result back.
 */
#include "check.h"
#include "runtime/core/crtglobaldata.hpp"
#include "runtime/files/pathlist.hpp"
#include <process.h>
#include <stdlib.h>
#include <string.h>

CHILD(changesItsEnvironment)
{
    CHECK_EQUAL(getenv("fruit"), "apple");
    CHECK_EQUAL(_putenv(const_cast<char*>("fruit=pear")), 0);
    // The change made a second variable, as fruit differs from FRUIT. The look-up ignores case and
    // takes the earlier one.
    CHECK_EQUAL(getenv("FRUIT"), "apple");
    // An equals sign with nothing after it leaves the variable there with an empty value; without
    // the sign it is removed, and fruit=pear comes to light.
    CHECK_EQUAL(_putenv(const_cast<char*>("FRUIT=")), 0);
    CHECK_EQUAL(getenv("FRUIT"), "");
    CHECK_EQUAL(_putenv(const_cast<char*>("FRUIT")), 0);
    CHECK_EQUAL(getenv("FRUIT"), "pear");
    CHECK(!getenv("FRUI"));
    CHECK(!getenv("FRUITS"));
    CHECK(!getenv(nullptr));
    CHECK_EQUAL(_putenv(nullptr), -1);

    // Static, because _putenv goes on using the caller's string. The names run from Naa to Naz and
    // on to Nbn, as 39 / 26 is 1 and 39 % 26 is 13.
    static char names[40][8];
    for (int i = 0; i < 40; ++i) {
        strcpy(names[i], "Naa=x");
        names[i][1] += i / 26;
        names[i][2] += i % 26;
        CHECK_EQUAL(_putenv(names[i]), 0);
    }
    CHECK_EQUAL(getenv("Nab"), "x");
    CHECK_EQUAL(getenv("Nbn"), "x");
    return 0;
}

TEST("look-ups ignore case, changes do not")
{
    static const char* const variables[] = {"FRUIT=apple", nullptr};
    check::Ending ending = check::run(changesItsEnvironment, "", variables);
    CHECK_EQUAL(ending.errors, "");
}

TEST("a list of directories is separated in either way, and keeps its drives")
{
    // Empty entries are skipped. The colon after the single letter D belongs to a drive, the one
    // after /usr/bin separates.
    PathList list(";C:\\bin;/usr/bin:/bin::D:x:");
    const char* expected[] = {"C:\\bin", "/usr/bin", "/bin", "D:x"};
    for (const char* directory : expected) {
        CHECK(list.next());
        CHECK_EQUAL(list.length(), strlen(directory));
        CHECK_EQUAL(strncmp(list.directory(), directory, list.length()), 0);
    }
    CHECK(!list.next());
}

TEST("a program's file is found along PATH")
{
    char found[260];
    _searchenv("sh", "PATH", found);
    CHECK(*found);
    // A failed search has to empty the buffer, which still holds the path found before.
    _searchenv("there is no such file", "PATH", found);
    CHECK_EQUAL(found, "");
}

extern CrtGlobalData* const processRecord __asm__("_R__PGLOBAL_PTR");
CHILD(keepsTemporaryFilesInMemory) { return processRecord->flags & CRT_MEMORY_TEMPORARY_FILES; }

TEST("TEMPMEM is on, in any case, and nothing else")
{
    static const struct
    {
        const char* variable;
        int isOn;
    } cases[] = {{"TEMPMEM=on", 1},  {"TEMPMEM=ON ", 1}, {"TEMPMEM=On\t", 1}, {"TEMPMEM=onx", 0},
                 {"TEMPMEM=o n", 0}, {"TEMPMEM=yes", 0}, {"TEMPMEM=", 0}};
    for (auto& row : cases) {
        check::Case label(row.variable);
        const char* const variables[] = {row.variable, nullptr};
        CHECK_EQUAL(check::run(keepsTemporaryFilesInMemory, "", variables).exitCode, row.isOn);
    }
}
