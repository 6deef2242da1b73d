#pragma once
#include <atomic>

// The style of new objects of a class when none is given. Any thread may change it.
#define DEFAULT_STYLE(Class)                                                                       \
    static constinit std::atomic<Class::Style> currentDefaultStyle{Class::classDefaultStyle};      \
    Class::Style Class::defaultStyle() { return currentDefaultStyle; }                             \
    void Class::setDefaultStyle(const Style& style) { currentDefaultStyle = style; }
