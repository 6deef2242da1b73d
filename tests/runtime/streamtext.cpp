/*
 * Sends narrow and wide text through a child's standard streams and checks the counts it sees as
 * well as the output it leaves.
 */
#include "check.h"
#include <errno.h>
#include <stdio.h>
#include <wchar.h>

CHILD(echoes)
{
    int number;
    char word[20];
    wchar_t wide[20];
    CHECK_EQUAL(scanf("%d %19s", &number, word), 2);
    CHECK_EQUAL(printf("%s %d\n", word, number), 8);
    CHECK_EQUAL(wscanf(L"%ls", wide), 1);
    CHECK_EQUAL(wprintf(L"%ls%c", wide, '\n'), 5);
    CHECK_EQUAL(fscanf(stdin, "%d", &number), -1);

    double value;
    CHECK_EQUAL(_scanfieee("%lf", &value), -1);
    // Writes 2009 characters: 8 for 1.500000, one for the bar and 2000 for the padded 7.
    CHECK_EQUAL(_fprintfieee(stderr, "%F|%2000d", 1.5, 7), 2009);
    CHECK_EQUAL(_fprintfieee(nullptr, "text"), -1);
    CHECK_EQUAL(errno, ENULLSTREAM);
    return 0;
}

TEST("formatted text goes through the standard streams")
{
    check::Ending ending = check::run(echoes, "12 word\nfour\n");
    CHECK_EQUAL(ending.output, "word 12\nfour\n");
    CHECK_EQUAL(__builtin_strlen(ending.errors), 2009);
}
