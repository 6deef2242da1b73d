#include "runtime/core/platformcall.hpp"
#include "runtime/core/crtlocaldata.hpp"

int failWith(int error)
{
    errno = error;
    return -1;
}

int failWith(ReturnCode code, const ErrorMeaning* meanings, size_t count)
{
    for (const ErrorMeaning* end = meanings + count; meanings < end; ++meanings)
        if (meanings->code == code)
            return failWith(meanings->error);
    setPlatformError(code);
    return -1;
}
