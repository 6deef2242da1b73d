// Containers in a frame, with objects that have one letter each.
#pragma once
#include "icnrctl.hpp"
#include "icnrinfo.hpp"
#include "icnrobj.hpp"
#include "tests/frame/testframe.h"
#include <set>

// Letters register themselves in living for as long as they exist, copies too, so count finds
// those left over. They have to be made with new, because deleteAll deletes them.
class Letter : public ICnrObj
{
public:
    explicit Letter(char letter) : ICnrObj(IString(letter)) { living.insert(this); }
    Letter(const Letter& other) : ICnrObj(other) { living.insert(this); }
    ~Letter() override { living.erase(this); }
    ICnrObj* objectCopy() override { return new Letter(*this); }

    static std::size_t count() { return living.size(); }
    // For tests that leave some in no container.
    static void deleteAll()
    {
        // The destructor takes the letter out of the set, which ends the loop and makes it
        // necessary to fetch begin anew each time.
        while (!living.empty())
            delete *living.begin();
    }

private:
    // Inline, so that the files that include this share one set.
    static inline std::set<Letter*> living;
};

class TestContainer : public ICnrCtl
{
public:
    explicit TestContainer(IWindow& frame, const Style& style = defaultStyle(),
                           const Attribute& attribute = defaultAttribute(),
                           const IRectangle& place = {10, 10, 210, 260})
        : ICnrCtl(1, &frame, &frame, place, style, attribute)
    {}
    using ICnrCtl::containerInfo;
    // Each letter a new object.
    TestContainer& add(const char* letters, char parent = 0)
    {
        ICnrObj* const above = parent ? (*this)[parent] : nullptr;
        for (; *letters; ++letters)
            addObject(new Letter(*letters), above);
        return *this;
    }
    // With the same letter there twice, the first one found is given.
    ICnrObj* operator[](char letter) const
    {
        TextCursor cursor(*this, IString(letter));
        return cursor.first();
    }
    // "ab(cd)e"
    std::string tree(ICnrObj* parent = nullptr) const
    {
        std::string all;
        ObjectCursor children(*this, parent);
        while (ICnrObj* child = children.next()) {
            all += child->iconText();
            // Children go in brackets behind their parent. A child whose parentObject isn't the
            // object it was found under shows up with (?), so a broken link makes the comparison
            // fail.
            if (const std::string below = parentObject(child) == parent ? tree(child) : "?";
                below.length())
                all += "(" + below + ")";
        }
        return all;
    }
};

// Takes the cursor by value, so the caller's own stays where it is.
template <class Cursor>
std::string forwards(Cursor cursor)
{
    std::string all;
    for (cursor.setToFirst(); cursor.isValid(); cursor.setToNext())
        all += cursor.current()->iconText();
    return all;
}
template <class Cursor>
std::string backwards(Cursor cursor)
{
    std::string all;
    for (cursor.setToLast(); cursor.isValid(); cursor.setToPrevious())
        all += cursor.current()->iconText();
    return all;
}
