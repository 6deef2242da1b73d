// The places where a message catalogue may be.
#pragma once
#include "runtime/files/pathlist.hpp"

struct PathPart
{
    const char* text;
    size_t length;
};

class CatalogPaths
{
public:
    // Templates are separated as in PATH. In them %N is the catalogue's name, %L the locale's, and
    // %l, %t and %c are the locale's language, territory and code set. An empty one is the name.
    CatalogPaths(const char* templates, const char* locale, const char* name);

    // Goes to the next place, the name itself being the last. False when there is none.
    bool next();
    const char* path() const { return current; }

private:
    bool expand(const char* start, const char* end);
    PathPart meaningOf(char letter) const;
    bool put(PathPart part);

    PathList templates;
    bool hasEnded = false;
    const char* const name;
    PathPart locale, language, territory, codeSet;
    const char* current = nullptr;
    char buffer[1024];
    size_t length = 0;
};
