// What turns text of one code set into another. Modules with converters are built apart from the
// run time, so the layout is an interface.
#pragma once
#include "runtime/locale/localeobjects.hpp"
#include <iconv.h>

enum ConverterVersion : uint32_t { CONVERTER_VERSION = 0x40000000, TAKES_MODIFIERS = 1 };

struct __converter
{
    ObjectHeader header = {CONVERTER_OBJECT, ObjectHeader::MAGIC, CONVERTER_VERSION,
                           sizeof(__converter)};
    // Names are in capitals. An empty one means wide characters; the one to convert to keeps its
    // modifier, as in "NAME@modifier".
    iconv_t (*open)(iconv_t, const char* to, const char* from) = nullptr;
    size_t (*convert)(iconv_t, char** in, size_t* inLeft, char** out, size_t* outLeft);
    int (*close)(iconv_t);
    int error = 0; // of the last failure
};
using Converter = __converter;

static Converter* const NO_CONVERTER = reinterpret_cast<Converter*>(-1);
enum : size_t { CONVERSION_FAILED = size_t(-1) };

inline size_t failConversion(Converter* converter, int error)
{
    converter->error = error;
    return CONVERSION_FAILED;
}

// A module's function "instantiate" answers its converter, or a function that does.
using InstantiateConverter = Converter* (*)();
