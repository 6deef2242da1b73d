/*
 * Turns templates, one after the other, into candidate paths for a catalogue, and at last offers
 * the bare name. The constructor cuts the locale's name into parts, next() walks the templates,
 * and expand() puts a path together in the one buffer. So what path() gives holds only until
 * next() is called again.
 */
#include "runtime/catalogs/catalogpaths.hpp"
#include <string.h>

CatalogPaths::CatalogPaths(const char* templates, const char* localeName, const char* name)
    : templates(templates),
      name(name), locale{localeName, strlen(localeName)}, language{localeName,
                                                                   strcspn(localeName, "_.")}
{
    // For "en_US.UTF-8" the language is "en", the territory "US" and the code set "UTF-8". A part
    // that is absent is empty, like the territory in "en.UTF-8".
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
    while (templates.nextEntry()) {
        const char* const start = templates.directory();
        if (templates.length() == 0) {
            current = name;
            return true;
        }
        if (expand(start, start + templates.length()))
            return true;
    }
    const bool isFirst = !hasEnded;
    hasEnded = true;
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
        // A % takes the letter behind it along; one at the very end of a template adds nothing.
        const bool isSign = *at == '%' && ++at < end;
        isNamed |= isSign && (*at == 'N' || *at == 'L');
        if (at < end)
            hasRoom = put(isSign ? meaningOf(*at) : PathPart{at, 1});
    }
    buffer[length] = '\0';
    current = buffer;
    return isNamed;
}

PathPart CatalogPaths::meaningOf(char letter) const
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
        // %% gives one %, while an unknown letter gives a part of length 0.
        return {"%", letter == '%'};
    }
}

bool CatalogPaths::put(PathPart part)
{
    if (length + part.length >= sizeof buffer - 1)
        return false;
    memcpy(buffer + length, part.text, part.length);
    length += part.length;
    return true;
}
