/*
 * Puts formatted, wide and line-buffered input and output through the C streams and checks the
 * texts, the counts returned and errno. The children echoes and asks work on their own stdin and
 * stdout, while the tests that run them supply the input and compare what came out. Wide
 * characters go through a temporary file instead.
 */
#include "check.h"
#include <errno.h>
#include <io.h>
#include <stdio.h>
#include <wchar.h>

extern "C" int pipe(int* ends);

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
    // The 8 characters of 1.500000, the bar and the 2000 of the padded 7 make 2009.
    CHECK_EQUAL(_fprintfieee(stderr, "%F|%2000d", 1.5, 7), 2009);
    CHECK_EQUAL(_fprintfieee(nullptr, "text"), -1);
    CHECK_EQUAL(errno, ENULLSTREAM);
    errno = 0;
    // The compiler knows better than to allow it.
    size_t (*volatile write)(const void*, size_t, size_t, FILE*) = fwrite;
    CHECK_EQUAL(write("text", 1, 4, nullptr), 0);
    CHECK_EQUAL(errno, ENULLSTREAM);
    return 0;
}

TEST("formatted text goes through the standard streams")
{
    check::Ending ending = check::run(echoes, "12 word\nfour\n");
    CHECK_EQUAL(ending.output, "word 12\nfour\n");
    CHECK_EQUAL(__builtin_strlen(ending.errors), 2009);
}

CHILD(asks)
{
    int ends[2];
    pipe(ends);
    _dup2(ends[1], 1);
    setvbuf(stdout, nullptr, _IOLBF, 0); // both as on a terminal
    setvbuf(stdin, nullptr, _IOLBF, 0);
    // No newline ends the question, so line buffering alone would hold it back; the read from
    // stdin has to push it out.
    printf("Name? ");
    CHECK_EQUAL(fgetc(stdin), 'x');
    // Goes straight into the pipe, so a question written only later would stand behind the bar.
    CHECK_EQUAL(_write(ends[1], "|", 1), 1);
    char seen[20] = "";
    _read(ends[0], seen, sizeof seen - 1);
    CHECK_EQUAL(seen, "Name? |");
    CHECK_EQUAL(fflush(nullptr), 0); // keeps what was typed
    CHECK_EQUAL(fgetc(stdin), 'y');
    return 0;
}

TEST("a question is seen before the answer is awaited")
{
    CHECK_EQUAL(check::run(asks, "xy").errors, "");
}

TEST("streams of wide characters")
{
    FILE* file = tmpfile();
    CHECK_EQUAL(fwide(file, 0), 0);
    CHECK_EQUAL(fputws(L"one\ntwo", file), 7);
    CHECK_EQUAL(fwide(file, -1), 1);
    CHECK_EQUAL(fputws(nullptr, file), EOF);
    CHECK_EQUAL(fputwc(0x4E00, file), WEOF); // the C locale has bytes only
    CHECK_EQUAL(errno, EILSEQ);
    rewind(file);
    wchar_t line[10];
    CHECK(fgetws(line, 10, file));
    CHECK_EQUAL(wcscmp(line, L"one\n"), 0);
    CHECK_EQUAL(fgetwc(file), 't');
    // Takes the place of the 't' just read, which makes the rest of the line "Two".
    CHECK_EQUAL(ungetwc(L'T', file), 'T');
    CHECK(fgetws(line, 10, file));
    CHECK_EQUAL(wcscmp(line, L"Two"), 0);
    CHECK(!fgetws(line, 10, file));
    fclose(file);
}
