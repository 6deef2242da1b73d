// Colours that a class of windows keeps in presentation parameters.
#pragma once
#include "icolor.hpp"

// The functions that answer, set and reset one: the system's colour of the area while none is set.
#define PARAMETER_COLOR(Class, name, Name, parameter, area)                                        \
    IColor Class::name##Color() const { return color(parameter, IGUIColor(IColor::area)); }        \
    Class& Class::set##Name##Color(const IColor& color)                                            \
    {                                                                                              \
        setColor(parameter, color);                                                                \
        return *this;                                                                              \
    }                                                                                              \
    Class& Class::reset##Name##Color()                                                             \
    {                                                                                              \
        resetColor(parameter);                                                                     \
        return *this;                                                                              \
    }
