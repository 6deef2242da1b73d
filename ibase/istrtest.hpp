// A question about one character, asked by searches and tests of strings.
#pragma once
#include "ivbase.hpp"

class IStringTest : public IVBase
{
public:
    using Function = int (*)(int character);

    IStringTest(Function function) : kind(plainFunction), function(function) {}
    // Characters come as 0 to 255. Not 0 means that the character passes.
    virtual int test(int character) const;

protected:
    enum Kind { plainFunction = 1, otherKind };
    // For classes that answer by themselves.
    IStringTest(int kind, void* function)
        : kind(kind), function(reinterpret_cast<Function>(function))
    {}

    int kind;
    Function function;
};
