/*
 * Checks the texts for error numbers and failed assertions, partly by direct calls and partly in
 * child programs whose error output and exit code are captured. EPLATFORM takes its text from
 * _doserrno, so the tests set that first.
 */
#include "check.h"
#include "platform/kernel/errors.h"
#undef NDEBUG
#include <assert.h>
#include <errno.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>

static bool contains(const char* text, const char* part)
{
    size_t length = strlen(part);
    for (; *text; ++text)
        if (strncmp(text, part, length) == 0)
            return true;
    return false;
}

TEST("error numbers have texts, and a platform error has its own or tells its code")
{
    CHECK_EQUAL(strerror(ENOMEM), "There is not enough memory.");
    _doserrno = ERROR_DISK_FULL;
    CHECK_EQUAL(strerror(EPLATFORM), "There is no room left on the disk.");
    _doserrno = 4711;
    CHECK(contains(strerror(EPLATFORM), "4711"));
    CHECK_EQUAL(strerror(4000), "Message not found in message file.");
}

TEST("a long prefix is cut, and the message still fits")
{
    char prefix[201];
    memset(prefix, 'x', 200);
    prefix[200] = 0;
    errno = EREADAFTER;
    const char* text = _strerror(prefix);
    // Of the 200 letters 94 are kept, which leaves room for the message and its line end.
    CHECK_EQUAL(strcspn(text, ":"), 94);
    CHECK(contains(text, "x: The stream was written last"));
    CHECK_EQUAL(text[strlen(text) - 1], '\n');
}

TEST("only an open handle becomes the message handle")
{
    // The answer is the handle in force after the call: refused ones leave 2 in place. The last
    // call puts 2 back for the tests that follow.
    CHECK_EQUAL(_set_crt_msg_handle(-1), 2);
    CHECK_EQUAL(_set_crt_msg_handle(60000), 2);
    CHECK_EQUAL(_set_crt_msg_handle(1), 1);
    CHECK_EQUAL(_set_crt_msg_handle(2), 2);
}

CHILD(complains)
{
    errno = ENOENT;
    perror("x");
    return 0;
}
CHILD(assertsWrongly)
{
    int apples = 2;
    // NDEBUG is undefined before assert.h is included; otherwise this line would expand to nothing
    // and the child would return 0.
    assert(apples == 3 && "there must be an apple for each of the three children who have come to "
                          "the party, or the one who gets none will cry until its parents come");
    return 0;
}

TEST("complaints go to standard error, and a failed assertion ends the program with code 3")
{
    CHECK_EQUAL(check::run(complains).errors, "x: There is no such file or directory.\n");
    check::Ending ending = check::run(assertsWrongly);
    CHECK_EQUAL(ending.exitCode, 3);
    CHECK(ending.wrote("apples == 3"));
    CHECK(ending.wrote("messages.cpp"));
}
