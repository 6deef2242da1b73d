#include <math.h>

// Apart from its callers, so that a program's own takes its place.
int _matherr(struct _exception*) { return 0; }
