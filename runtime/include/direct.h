/* Drives and directories. Drive 1 is A. */
#ifndef ORVIK_DIRECT_H
#define ORVIK_DIRECT_H
#include <_bind.h>
_RT_BEGIN

int _chdir(const char* path) _RT(_chdir);
int _mkdir(const char* path) _RT(_mkdir);
int _rmdir(const char* path) _RT(_rmdir);
int _chdrive(int drive) _RT(_chdrive);
int _getdrive(void) _RT(_getdrive);

/* With a drive letter. Without a buffer, the caller frees the result, which has at least the size.
 */
char* _getcwd(char* buffer, int size) _RT(_getcwd);
char* _getdcwd(int drive, char* buffer, int size) _RT(_getdcwd);

_RT_END
#endif
