/*
 * Feeds a child process one fixed string of keys and checks the console functions against it: the
 * child compares what each call returns, the parent what was shown. Each read goes on where the
 * last one stopped, so the checks must stay in the order of the input.
 */
#include "check.h"
#include <conio.h>
#include <errno.h>

// Without a terminal of its own, a process reads keys from its standard input.
extern "C" int setsid();

CHILD(readsKeys)
{
    setsid();
    CHECK_EQUAL(_getch(), 'a');
    CHECK_EQUAL(_getche(), 'b');

    CHECK_EQUAL(_ungetch('x'), 'x');
    CHECK_EQUAL(_ungetch('y'), -1);
    CHECK_EQUAL(_kbhit(), 255);
    CHECK_EQUAL(_getche(), 'x'); // not shown again

    // The bytes ESC [ A come out as two keys, 0 and then 0x48.
    CHECK_EQUAL(_getch(), 0); // cursor up
    CHECK_EQUAL(_kbhit(), 255);
    CHECK_EQUAL(_getch(), 0x48);

    // The first byte gives the room, and the second receives the length, 6 without the return.
    char line[20] = {10};
    CHECK_EQUAL(_cgets(line), "a line");
    CHECK_EQUAL(line[1], 6);
    char nothing[3] = {0, 7, 7};
    CHECK_EQUAL(_cgets(nothing), "");

    int number;
    char word[10];
    CHECK_EQUAL(_cscanf("%d,%9s", &number, word), 2);
    CHECK_EQUAL(number, 42);
    CHECK_EQUAL(word, "end");
    CHECK_EQUAL(_cprintf("[%d %s]", number, word), 8);
    CHECK_EQUAL(_cputs("!\n"), 0);
    CHECK_EQUAL(_putch('.'), '.');

    CHECK_EQUAL(_getch(), '\n');
    CHECK_EQUAL(_getch(), -1);
    CHECK_EQUAL(errno, EPLATFORM);
    return 0;
}

TEST("keys, lines and formatted text on the console")
{
    check::Ending ending = check::run(readsKeys, "ab\033[Aa line\r42,end\n");
    CHECK_EQUAL(ending.errors, "");
    CHECK_EQUAL(ending.output, "b42,end\n[42 end]!\n.");
}
