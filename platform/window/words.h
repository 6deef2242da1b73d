// What menus, message boxes and dialogs of the layer say to users.
#pragma once
#include "platform/kernel/calls.h"
#include "platform/kernel/characters.h"

LAYER_CALLS_BEGIN
// In UTF-8; null when the user's language is English or isn't known.
const char* wordInUsersLanguage(const char* english);
LAYER_CALLS_END

// A classic code page may lack the letters: then the text stays English.
inline std::string inUsersLanguage(const char* english)
{
    const char* const word = wordInUsersLanguage(english);
    const std::string text = inProcessCodePage(word ? word : english);
    return !word || inUtf8(text) == word ? text : english;
}
