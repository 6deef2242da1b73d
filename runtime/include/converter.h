/* For C++: what turns text of one code set into another. It lies in a library iconv/FROM_TO.so, in
   a folder with locales, whose function

       extern "C" Converter* instantiate();

   answers it, or answers a function that does. */
#ifndef ORVIK_CONVERTER_H
#define ORVIK_CONVERTER_H
#include <iconv.h>
#include <localeobjects.h>

enum ConverterVersion : uint32_t { CONVERTER_VERSION = 0x40000000, TAKES_MODIFIERS = 1 };

struct __converter
{
    ObjectHeader header = {CONVERTER_OBJECT, ObjectHeader::MAGIC, CONVERTER_VERSION,
                           sizeof(__converter)};
    /* Names are in capitals. An empty one means wide characters; the one to convert to keeps its
       modifier, as in "NAME@modifier". */
    iconv_t (*open)(iconv_t, const char* to, const char* from) = nullptr;
    size_t (*convert)(iconv_t, char** in, size_t* inLeft, char** out, size_t* outLeft);
    int (*close)(iconv_t);
    int error = 0; /* of the last failure */
};
using Converter = __converter;

static Converter* const NO_CONVERTER = reinterpret_cast<Converter*>(-1);
enum : size_t { CONVERSION_FAILED = size_t(-1) };

inline size_t failConversion(Converter* converter, int error)
{
    converter->error = error;
    return CONVERSION_FAILED;
}

#endif
