#ifndef ORVIK_ERRNO_H
#define ORVIK_ERRNO_H
#include <_bind.h>
_RT_BEGIN

int* _errno(void) _RT(_errno);
int* __doserrno(void) _RT(__doserrno);

_RT_END

/* Functions of the host, such as chdir from unistd.h, set another errno, which perror and strerror
   don't know. It is *__errno_location(), declared as extern int* __errno_location(void), in C++ as
   extern "C". */
#define errno (*_errno())
/* The platform's return code behind the last EPLATFORM. */
#define _doserrno (*__doserrno())

#define EDOM 1           /* outside the domain of a function; invalid base */
#define ERANGE 2         /* result out of range, or too long for the buffer */
#define EMODE 3          /* invalid mode text */
#define EFILENAME 4      /* invalid file name or file option */
#define EBUFMODE 7       /* invalid buffering mode */
#define ESTREAM 8        /* the stream is already in error */
#define EBUSY 9          /* in use by another process */
#define EOPEN 10         /* there is no such file, or it cannot be opened */
#define EBUFLATE 11      /* buffering changed after reading or writing */
#define ENULLSTREAM 12   /* null stream */
#define ENOMEM 13        /* not enough memory */
#define EBUFSIZE 14      /* buffer of size 0 */
#define EEXIST 16        /* the file exists */
#define ENOTEMPNAME 17   /* no unique temporary name left */
#define ESPIPE 19        /* a device that cannot be positioned */
#define EPOSITION 20     /* invalid position */
#define ESEEK 22         /* invalid seek */
#define ENOENT 23        /* no such file or path */
#define EACCES 24        /* access refused */
#define EMFILE 25        /* too many open files */
#define ENOSHELL 26      /* no command interpreter */
#define EREADAFTER 28    /* read after write */
#define EENDOFFILE 29    /* end of file */
#define ENOTREAD 30      /* not open for reading */
#define EPUSHBACK 31     /* too many pushed-back bytes */
#define EPUSHEOF 32      /* pushing back end of file */
#define EPUSHWRITE 33    /* pushback after write */
#define ECHILD 34        /* no child process */
#define EINTR 35         /* the child process ended abnormally */
#define EINVAL 36        /* invalid argument */
#define ENOEXEC 37       /* not an executable program */
#define EAGAIN 38        /* no process slot */
#define EMEMFILE 39      /* not possible on a memory file */
#define ENOTWRITE 40     /* not open for writing */
#define EWRITEAFTER 41   /* write after read */
#define EBADF 43         /* bad handle or conversion descriptor */
#define EXDEV 44         /* rename across drives */
#define ENOSPC 45        /* no space left */
#define EFPE 46          /* other floating-point exception */
#define ENOMODULE 47     /* no such module */
#define EBLOCKSIZE 49    /* block size or record length too large */
#define ERECORDLENGTH 51 /* record length larger than the block size */
#define EILSEQ 52        /* invalid multibyte character */
#define E2BIG 53         /* conversion buffer full */
#define EPLATFORM 60     /* platform error; its code is in _doserrno */
#define ENAMETOOLONG 86  /* path too long */

#endif
