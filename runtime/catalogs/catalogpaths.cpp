#include "runtime/catalogs/catalogpaths.hpp"
#include <ctype.h>
#include <string.h>

CatalogPaths::CatalogPaths(const char* templates, const char* localeName, const char* name)
    : rest(templates),
      name(name), locale{localeName, strlen(localeName)}, language{localeName,
                                                                   strcspn(localeName, "_.")}
{
    const char* end = localeName + language.length;
    territory = {end, 0};
    if (*end == '_') {
        territory = {end + 1, strcspn(end + 1, ".")};
        end = territory.text + territory.length;
    }
    codeSet = {end + (*end == '.'), strlen(end + (*end == '.'))};
}

bool CatalogPaths::next()
{
    while (rest) {
        const char* const start = rest;
        const bool hasDrive = isalpha(static_cast<unsigned char>(*start)) && start[1] == ':';
        const char* const behind = start + (hasDrive ? 2 : 0);
        const char* const end = behind + strcspn(behind, ";:");
        rest = *end ? end + 1 : nullptr;
        if (start != end && expand(start, end))
            return true;
    }
    const bool isFirst = current != name;
    current = name;
    return isFirst;
}

// False for a template that names neither the catalogue nor the locale. A path that grows too long
// ends early.
bool CatalogPaths::expand(const char* start, const char* end)
{
    bool isNamed = false, hasRoom = true;
    length = 0;
    for (const char* at = start; at < end && hasRoom; ++at) {
        const bool isSign = *at == '%' && ++at < end;
        isNamed |= isSign && (*at == 'N' || *at == 'L');
        if (at < end)
            hasRoom = put(isSign ? meaningOf(*at) : TextPart{at, 1});
    }
    buffer[length] = '\0';
    current = buffer;
    return isNamed;
}

TextPart CatalogPaths::meaningOf(char letter) const
{
    switch (letter) {
    case 'N':
        return {name, strlen(name)};
    case 'L':
        return locale;
    case 'l':
        return language;
    case 't':
        return territory;
    case 'c':
        return codeSet;
    default:
        return {"%", letter == '%'};
    }
}

bool CatalogPaths::put(TextPart part)
{
    if (length + part.length >= sizeof buffer - 1)
        return false;
    memcpy(buffer + length, part.text, part.length);
    length += part.length;
    return true;
}
