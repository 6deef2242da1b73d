#include "platform/graphics/errors.h"
#include "platform/kernel/language.h"
#include "platform/window/window.h"

uint32_t WinCompareStrings(AnchorBlock, uint32_t, uint32_t, const char* first, const char* second,
                           uint32_t)
{
    if (!first || !second) {
        fail(WINERR_INVALID_PARAMETER);
        return COMPARE_ERROR;
    }
    const int order = compareTexts(first, second);
    return order < 0 ? COMPARE_LESS : order > 0 ? COMPARE_GREATER : COMPARE_EQUAL;
}
