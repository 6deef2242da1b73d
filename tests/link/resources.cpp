// A program with resources of its own, which it shares its ids with.
#include "resources.h"
#include <cstdint>
#include <cstring>

extern "C" int32_t WinLoadString(uint32_t anchor, uint32_t module, uint32_t id, int32_t size,
                                 char* buffer);

int main()
{
    char text[20];
    WinLoadString(0, 0, ID_GREETING, sizeof text, text);
    return std::strcmp(text, "Hello") != 0;
}
