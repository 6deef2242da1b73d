/* How _open and its relatives open a file: one of the first three, and any of the others that make
   sense with it. */
#ifndef ORVIK_FCNTL_H
#define ORVIK_FCNTL_H

#define O_WRONLY 0x0001
#define O_RDWR 0x0002
#define O_RDONLY 0x0004
#define O_APPEND 0x0008
#define O_NOINHERIT 0x0080 /* child processes do not get the handle */
#define O_CREAT 0x0100
#define O_TRUNC 0x0200
#define O_EXCL 0x0400 /* with O_CREAT: fail when the file exists */
#define O_TEXT 0x4000 /* the default */
#define O_BINARY 0x8000

#endif
