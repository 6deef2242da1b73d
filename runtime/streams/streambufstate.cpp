// What a buffer says about itself.
#include <io.h>
#include <stdio.h>
#include <streambuf.h>

template <class... Values>
static void print(const char* format, Values... values)
{
    constexpr int STANDARD_OUTPUT = 1;
    char text[200];
    _write(STANDARD_OUTPUT, text, sprintf(text, format, values...));
}

void streambuf::dbp()
{
    auto number = [](const void* address) { return reinterpret_cast<unsigned long>(address); };
    print("buf at %#lx, base=%#lx, ebuf=%#lx, ", number(this), number(start), number(ebuf()));
    print("pptr=%#lx, epptr=%#lx, ", number(putNext), number(putEnd));
    print("eback=%#lx, gptr=%#lx, egptr=%#lx\n", number(getStart), number(getNext), number(getEnd));
}
