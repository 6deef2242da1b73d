/*
 * Offers a converter's own functions as iconv_open, iconv and iconv_close. Null and NO_CONVERTER
 * are turned down with EBADF, and errno is as before when a call succeeds.
 */
#include "runtime/codesets/converters.hpp"
#include <errno.h>

static bool isOpen(const Converter* converter)
{
    if (converter && converter != NO_CONVERTER)
        return true;
    errno = EBADF;
    return false;
}

iconv_t iconv_open(const char* to, const char* from)
{
    const int before = errno;
    Converter* converter = openConverter(to, from);
    if (converter != NO_CONVERTER)
        errno = before;
    return converter;
}

size_t iconv(iconv_t converter, char** in, size_t* inLeft, char** out, size_t* outLeft)
{
    if (!isOpen(converter))
        return CONVERSION_FAILED;
    const int before = errno;
    const size_t result = converter->convert(converter, in, inLeft, out, outLeft);
    // Converters leave the reason in their error field, and errno gets it from there.
    errno = result == CONVERSION_FAILED ? converter->error : before;
    return result;
}

int iconv_close(iconv_t converter)
{
    if (!isOpen(converter))
        return -1;
    const int before = errno;
    const int result = converter->close(converter);
    if (result == 0)
        errno = before;
    return result;
}
