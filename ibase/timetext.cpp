#include "timetext.hpp"
#include <string>

// The run time answers 0 for an empty text as well as for one that does not fit. With a blank
// behind it, none is empty.
IString timeText(const char* format, const runtel::tm& time)
{
    const std::string extended = std::string(format ? format : "") + ' ';
    std::string text(extended.size() + 32, '\0');
    size_t length;
    while (!(length = runtel::strftime(text.data(), text.size(), extended.c_str(), &time)))
        text.resize(2 * text.size());
    return IString(text.data(), static_cast<unsigned>(length - 1));
}
