#include "runtime/core/crtglobaldata.hpp"
#include <_bind.h>

constinit CrtGlobalData crtGlobal = {
    .eyeCatcher = {'R', 'K', 'M', '3', 'G', 'L', 'O', 'B'},
    .version = 0x01000000,
    .defaultTimeZone = 18000,
};

_RT_BEGIN
// How programs and other libraries reach the record.
extern CrtGlobalData* const _PGLOBAL_PTR _RT(_PGLOBAL_PTR);
CrtGlobalData* const _PGLOBAL_PTR = &crtGlobal;
_RT_END
