// Other names for code sets and converters, read from texts. Words are separated by white space and
// a # starts a comment.
#pragma once

// The word behind another in a list of pairs, one on each line and ended by a semicolon. Empty
// without such a pair, or without a list.
class Alias
{
public:
    Alias(const char* list, const char* key);
    operator const char*() const { return text; }

private:
    char text[256] = "";
};

// Whether a name in capitals stands for wide characters. The list ucs.als tells how such names
// begin.
bool isWideCodeSet(const char* name);
