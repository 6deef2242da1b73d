/*
 * Holds the name of a window class as text, a numbered class as "#" and its digits, and compares
 * it with either form.
 */
#include "iwcname.hpp"
#include "iexcept.hpp"
#include "platform/window/window.h"
#include <vector>

static IString nameOf(const IWindowHandle& window)
{
    if (!window.isValid())
        IException::assertParameter(
            "handle.isValid()",
            IExceptionLocation::in("iwcname",
                                   "IWindowClassName::IWindowClassName(const IWindowHandle&)", 59));
    int size = 16;
    // A name that fills the buffer may have been cut off, so it is read again with more room: at
    // size 16, 14 characters are accepted and 15 lead to 32.
    for (std::vector<char> buffer(size);; buffer.resize(size += 16))
        if (WinQueryClassName(window, size, buffer.data()) < size - 1)
            return buffer.data();
}

IWindowClassName::IWindowClassName(const IWindowHandle& window) : name(nameOf(window)) {}

IWindowClassName::IWindowClassName(const char* text)
{
    if (const unsigned long number = classNumber(text))
        name = "#" + IString(number & 0xFFFF);
    else
        name = text;
}

unsigned long IWindowClassName::classId() const
{
    const char* text = name;
    // A name that is not numbered yields the address of this object's own text, valid only while
    // that text lasts.
    if (*text != '#')
        return reinterpret_cast<unsigned long>(text);
    std::uint16_t number = 0;
    // "#12" gives 1, then 12, and so 0xFFFF000C.
    while (*++text)
        number = number * 10 + (*text & 0xF);
    return 0xFFFF0000 + number;
}

IBase::Boolean IWindowClassName::operator==(const char* text) const
{
    const unsigned long number = classNumber(text);
    return number ? classId() == number : name == text;
}
