// Each of these reads what follows the keyword of an entry and its id, and answers the data that
// the loaders expect; resourcefile.h tells how it lies.
#pragma once
#include "script.h"
#include <span>

std::string compileMenu(Script& script);
std::string compileAccelerators(Script& script);
std::string compileDialog(Script& script);
std::string compileHelpTable(Script& script);
std::string compileIcon(Script& script);
std::string compilePointer(Script& script);
std::string compileBitmap(Script& script);
std::string compileData(Script& script);

// Words that set bits.
struct Option
{
    const char* word;
    uint32_t bits;
};
inline bool takeOption(Script& script, std::span<const Option> options, uint32_t& bits)
{
    for (const Option& option : options)
        if (script.take(option.word)) {
            bits |= option.bits;
            return true;
        }
    return false;
}

// A file beside the resource file. Not found: an error, and empty.
std::string readNamedFile(Script& script);
