// Leads to an item of a list by its name. Letters that are typed one soon after the other belong to
// one name; a letter that is typed again and again goes from item to item.
#pragma once
#include "platform/graphics/letters.h"
#include "platform/window/window.h"

class TypedName
{
public:
    // The item that find(beginning, isAnew) answers, which may be none. With isAnew it looks behind
    // the cursor first, else the item there may stay.
    template <class Find>
    auto itemWith(char32_t character, const Find& find)
    {
        if (!isBegun())
            end();
        latest = WinQueryMsgTime(0);
        const std::string letter = graphics::lowerCase(textOfCharacter(character));
        auto item = find(beginning + letter, beginning.empty());
        if (item)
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
