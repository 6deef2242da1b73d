// Leads to an item of a list by its name. Letters that are typed one soon after the other belong to
// one name; a letter that is typed again and again goes from item to item.
#pragma once
#include "platform/graphics/letters.h"
#include "platform/window/window.h"
#include <algorithm>

class TypedName
{
public:
    // Which of so many items has a text that begins with all that was typed; -1: none. A name that
    // is begun is looked for behind the cursor first, else the item there may stay.
    template <class TextOf>
    int32_t itemWith(char32_t character, int32_t count, int32_t cursor, const TextOf& textOf)
    {
        const auto find = [&](const std::string& wanted, bool isAnew) {
            const int32_t start = std::max(cursor + isAnew, 0);
            for (int32_t step = 0; step < count; ++step)
                if (const int32_t index = (start + step) % count;
                    graphics::beginsWith(textOf(index), wanted))
                    return index;
            return -1;
        };
        if (!isBegun())
            end();
        latest = WinQueryMsgTime(0);
        const std::string letter = graphics::lowerCase(textOfCharacter(character));
        int32_t item = find(beginning + letter, beginning.empty());
        if (item >= 0)
            beginning += letter;
        else if (beginning == letter)
            item = find(letter, true);
        return item;
    }
    // The next letter begins another name.
    void end() { beginning.clear(); }
    bool isBegun() const
    {
        constexpr uint32_t pause = 1000;
        return !beginning.empty() && WinQueryMsgTime(0) - latest <= pause;
    }

private:
    std::string beginning; // that an item has
    uint32_t latest = 0;
};
