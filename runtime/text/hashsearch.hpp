// Looking for a text by a hash that is kept up while the window moves: slow, but never much slower
// than the text is long. For searches that find too many beginnings.
#pragma once
#include <stddef.h>

const char* findByHash(const char* text, const char* part, size_t length);
const wchar_t* findByHash(const wchar_t* text, const wchar_t* part, size_t length);
