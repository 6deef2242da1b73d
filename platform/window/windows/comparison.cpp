#include "platform/window/errors.h"
#include "platform/window/window.h"
#include <locale.h>
#include <string.h>

// The language that the user's environment names, whatever the program set for itself.
static locale_t userLocale()
{
    static const locale_t locale = [] {
        locale_t user = newlocale(LC_ALL_MASK, "", nullptr);
        return user ? user : newlocale(LC_ALL_MASK, "C", nullptr);
    }();
    return locale;
}

uint32_t WinCompareStrings(AnchorBlock, uint32_t, uint32_t, const char* first, const char* second,
                           uint32_t)
{
    if (!first || !second) {
        fail(WINERR_INVALID_PARAMETER);
        return COMPARE_ERROR;
    }
    const int order = strcoll_l(first, second, userLocale());
    return order < 0 ? COMPARE_LESS : order > 0 ? COMPARE_GREATER : COMPARE_EQUAL;
}
