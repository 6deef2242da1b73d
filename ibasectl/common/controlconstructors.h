// What constructors of controls and canvases throw.
#pragma once
#include "iexcept.hpp"

class IWindow;

// The name by which logs know the constructor that makes the window, too.
#define CONSTRUCTOR_OF(Class)                                                                      \
#Class "::" #Class "(unsigned long,IWindow*,IWindow*,const IRectangle&,const Style&)"

inline void requireParent(const IWindow* parent, const char* condition,
                          const IExceptionLocation& location)
{
    if (!parent)
        IException::assertParameter(condition, location);
}
