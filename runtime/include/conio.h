#ifndef ORVIK_CONIO_H
#define ORVIK_CONIO_H
#include <_bind.h>
_RT_BEGIN

/* The keyboard and the screen without streams. Keys that are no characters give 0 or 0xE0 first and
   their scan code next. */
int _getch(void) _RT(_getch);
int _getche(void) _RT(_getche); /* shows the key */
int _ungetch(int key) _RT(_ungetch);
int _kbhit(void) _RT(_kbhit);
int _putch(int character) _RT(_putch);
int _cputs(const char* text) _RT(_cputs);
/* The first byte of the buffer says how many characters fit, the second how many came; they and a
   NUL follow, and their address is the result. */
char* _cgets(char* buffer) _RT(_cgets);

int _cprintf(const char* format, ...) _RT(_cprintf) __attribute__((__format__(__printf__, 1, 2)));
int _cscanf(const char* format, ...) _RT(_cscanf) __attribute__((__format__(__scanf__, 1, 2)));

_RT_END
#endif
