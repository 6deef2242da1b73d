#include "runtime/locale/currentlocale.hpp"
#include <errno.h>
#include <stdlib.h>

// A buffer of characters in their bytes.
class NarrowText
{
public:
    explicit NarrowText(size_t characters)
        : size(characters * MB_CUR_MAX), bytes(static_cast<char*>(malloc(size)))
    {}
    ~NarrowText() { free(bytes); }
    NarrowText(const NarrowText&) = delete;

    const size_t size;
    char* const bytes;
};

size_t formatWideTime(const TimeObject* locale, wchar_t* text, size_t size, const wchar_t* format,
                      const struct tm* time, int* error)
{
    if (size == 0)
        return 0;
    NarrowText narrowFormat(wcslen(format) + 1), result(size);
    if (!narrowFormat.bytes || !result.bytes) {
        *error = ENOMEM;
        return 0;
    }
    if (wcstombs(narrowFormat.bytes, format, narrowFormat.size) == size_t(-1) ||
        !locale->strftime(locale, currentLocale->tod, result.bytes, result.size, narrowFormat.bytes,
                          time))
        return 0;
    size_t count = mbstowcs(text, result.bytes, size);
    return count < size ? count : 0;
}

size_t wcsftime(wchar_t* text, size_t size, const wchar_t* format, const struct tm* time)
{
    const TimeObject* locale = currentLocale->time;
    return locale->wcsftime(locale, text, size, format, time, &errno);
}
