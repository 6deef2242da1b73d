// Regular expressions against the host's, and against PCRE2's interpreter and compiler where that
// library is installed.
#include "bench/race.h"
#include <regex.h>
#include <string>
