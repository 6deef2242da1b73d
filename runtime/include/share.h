/* What others may do with a file while it is open; the third argument of _sopen. */
#ifndef ORVIK_SHARE_H
#define ORVIK_SHARE_H

#define SH_DENYRW 0x10
#define SH_DENYWR 0x20
#define SH_DENYRD 0x30
#define SH_DENYNO 0x40

#endif
