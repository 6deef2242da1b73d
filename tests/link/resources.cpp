// A program with resources of its own, which it shares its ids with, and those of a static library.
#include "resources.h"
#include <cstdint>
#include <string>

extern "C" int32_t WinLoadString(uint32_t anchor, uint32_t module, uint32_t id, int32_t size,
                                 char* buffer);

static std::string textOf(uint32_t id)
{
    char text[20] = "";
    WinLoadString(0, 0, id, sizeof text, text);
    return text;
}

static const std::string beforeMain = textOf(ID_GREETING);

int main() { return beforeMain != "Hello" || textOf(ID_FAREWELL) != "Good bye"; }
