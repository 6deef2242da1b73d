/* A C program of the run time's, from its start to its exit functions. */
#include <errno.h>
#include <setjmp.h>
#include <signal.h>
#include <stddef.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>

static jmp_buf place;
static int failures = 1;

static void jumpBack(int number) { longjmp(place, number); }
static void tellFailures(void) { _exit(failures); }

int main(void)
{
    char text[40];
    int number;

    /* The compiler must not hand these to the host's streams. */
    if (fputs("plain C", stdout) == EOF || fputs("\n", stdout) == EOF)
        return 1;
    atexit(tellFailures);
    number = setjmp(place);
    if (!number) {
        signal(SIGUSR1, jumpBack);
        raise(SIGUSR1);
    }
    sprintf(text, "%d %s", number, strerror(ENOMEM));
    failures = strcmp(text, "7 There is not enough memory.") != 0 || sizeof(wchar_t) != 2;
    return 2;
}
