/* The functions on memory are in string.h. */
#include <string.h>
