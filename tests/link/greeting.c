/*
 * Formats a greeting from a heap copy of the name, and supplies the text for ENOMEM.
 */
#include "greeting.h"
#include <errno.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>

void greet(char* buffer, const char* name)
{
    char* copy = malloc(strlen(name) + 1);
    strcpy(copy, name);
    /* At most 7 + 80 + 1 characters and the null, 89 bytes. */
    sprintf(buffer, "Hello, %.80s!", copy);
    free(copy);
}

const char* shortageText(void) { return strerror(ENOMEM); }
