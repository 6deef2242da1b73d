/* Files by their handles, without buffers. A handle in text mode gives lines that end in a line
   feed alone, and writes a carriage return before each line feed to a disk file. Handles 0 to 2
   write lines as they are.

   Backslashes in names separate folders. A file that exists opens all the same, but to make one
   whose name has a backslash takes the host's open; docs/runtime.md shows how. */
#ifndef ORVIK_IO_H
#define ORVIK_IO_H
#include <_bind.h>
_RT_BEGIN

/* The flags are in fcntl.h; with O_CREAT the permission from sys/stat.h follows as last argument.
   A file that is made can be read by everybody, unless the host's umask says otherwise. Other
   programs on the run time can't write the file while it is open, unless both use _sopen with
   SH_DENYNO. Where the disk has no room for another file, access is refused. */
int _open(const char* name, int flags, ...) _RT(_open);
int _sopen(const char* name, int flags, int share, ...) _RT(_sopen);
int _creat(const char* name, int permission) _RT(_creat);
int _close(int handle) _RT(_close);
int _dup(int handle) _RT(_dup);
int _dup2(int handle, int target) _RT(_dup2);

int _read(int handle, void* buffer, unsigned count) _RT(_read);
int _write(int handle, const void* buffer, unsigned count) _RT(_write);
/* Answers the mode that was in force. A stream on the handle keeps its own: freopen("", "rb",
   stdin) makes a standard stream binary. */
int _setmode(int handle, int mode) _RT(_setmode);
int _isatty(int handle) _RT(_isatty);

/* Origins are those of fseek. */
long _lseek(int handle, long offset, int origin) _RT(_lseek);
long _tell(int handle) _RT(_tell);
int __eof(int handle) _RT(__eof);
long _filelength(int handle) _RT(_filelength);
int _chsize(int handle, long size) _RT(_chsize);

/* By name. Access modes: 0 exists, 2 write, 4 read, 6 both. */
int _access(const char* name, int mode) _RT(_access);
int _chmod(const char* name, int permission) _RT(_chmod);
int _unlink(const char* name) _RT(_unlink);
/* The permissions that new files do not get; answers the mask before. */
int _umask(int mask) _RT(_umask);

_RT_END
#endif
