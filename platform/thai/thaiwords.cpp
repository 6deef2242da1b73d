// Finds words of Thai, which has no blanks between them, by a dictionary.
#include "platform/graphics/wordstarts.h"
#include <mutex>
#include <thai/thwbrk.h>

LAYER_CALLS_BEGIN
int32_t findThaiWords(const wchar_t* text, int32_t* places, uint32_t most)
{
    static std::mutex& lock = *new std::mutex;
    const std::lock_guard guard(lock);
    static ThBrk* const dictionary = th_brk_new(nullptr);
    return dictionary ? th_brk_wc_find_breaks(dictionary, text, places, most) : -1;
}
LAYER_CALLS_END
