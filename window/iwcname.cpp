/*
 * Holds the name of a window class, which may also be a number in the guise of a pointer. Such a
 * number is kept as text with "#" in front, and classId() turns it back.
 */
#include "iwcname.hpp"
#include "iexcept.hpp"
#include "platform/window/window.h"
#include <vector>

static constexpr std::uintptr_t firstClassId = 0xFFFF0000, lastClassId = 0xFFFFFFFF;

// Real addresses lie below and above these numbers.
static bool isClassId(const char* name)
{
    const auto value = reinterpret_cast<std::uintptr_t>(name);
    return firstClassId <= value && value <= lastClassId;
}

static IString nameOf(const IWindowHandle& window)
{
    if (!window.isValid())
        IException::assertParameter(
            "handle.isValid()",
            {"iwcname", "IWindowClassName::IWindowClassName(const IWindowHandle&)", 59});
    int size = 16;
    // A name that fills the buffer may have been cut off. With 16 bytes a length of 14 is
    // accepted, while 15 leads to another try with 32.
    for (std::vector<char> buffer(size);; buffer.resize(size += 16))
        if (WinQueryClassName(window, size, buffer.data()) < size - 1)
            return buffer.data();
}

IWindowClassName::IWindowClassName(const IWindowHandle& window) : name(nameOf(window)) {}

IWindowClassName::IWindowClassName(const char* text)
{
    // 0xFFFF0003 becomes "#3".
    if (isClassId(text))
        name = "#" +
               IString(static_cast<unsigned long>(reinterpret_cast<std::uintptr_t>(text) & 0xFFFF));
    else
        name = text;
}

unsigned long IWindowClassName::classId() const
{
    const char* text = name;
    // The address of the text in this object, valid only while the object lives and keeps its
    // name.
    if (*text != '#')
        return reinterpret_cast<unsigned long>(text);
    std::uint16_t number = 0;
    while (*++text)
        number = number * 10 + (*text & 0xF);
    return firstClassId + number;
}

IBase::Boolean IWindowClassName::operator==(const char* text) const
{
    return isClassId(text) ? classId() == reinterpret_cast<unsigned long>(text) : name == text;
}
