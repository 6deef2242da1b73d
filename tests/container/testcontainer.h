// Containers in a frame, with objects that have one letter each.
#pragma once
#include "icnrctl.hpp"
#include "icnrobj.hpp"
#include "tests/frame/testframe.h"

// Counts those that live.
class Letter : public ICnrObj
{
public:
    explicit Letter(char letter) : ICnrObj(IString(letter)) { ++count; }
    Letter(const Letter& other) : ICnrObj(other) { ++count; }
    ~Letter() override { --count; }
    ICnrObj* objectCopy() override { return new Letter(*this); }

    static inline int count = 0;
};

class TestContainer : public ICnrCtl
{
public:
    explicit TestContainer(IWindow& frame, const Style& style = defaultStyle(),
                           const Attribute& attribute = defaultAttribute(),
                           const IRectangle& place = {10, 10, 210, 260})
        : ICnrCtl(1, &frame, &frame, place, style, attribute)
    {}
    // Each letter a new object.
    TestContainer& add(const char* letters, char parent = 0)
    {
        ICnrObj* const above = parent ? (*this)[parent] : nullptr;
        for (; *letters; ++letters)
            addObject(new Letter(*letters), above);
        return *this;
    }
    TestContainer& select(ICnrObj* object)
    {
        constexpr unsigned long selected = 0x1;
        setEmphasis(object, selected);
        return *this;
    }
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
            if (const std::string below = parentObject(child) == parent ? tree(child) : "?";
                below.length())
                all += "(" + below + ")";
        }
        return all;
    }
};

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
