// The class library, the standard library and sources of the run time's in one program.
#include "greeting.h"
#include <cstring>
#include <istring.hpp>
#include <map>
#include <string>

int main()
{
    std::map<std::string, IString> greetings;
    for (const char* name : {"Ada", "Grace"}) {
        char text[100];
        greet(text, name);
        greetings[name] = text;
    }
    bool greeted = greetings["Grace"] == "Hello, Grace!";
    bool apart = std::strcmp(shortageText(), SHORTAGE_TEXT) == 0 &&
                 std::strcmp(std::strerror(ENOMEM), SHORTAGE_TEXT) != 0;
    return greeted && apart ? 0 : 1;
}
