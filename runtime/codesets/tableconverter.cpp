// Converters between code sets of single bytes, read from files.
#include "runtime/codesets/converters.hpp"
#include "runtime/codesets/datafile.hpp"
#include "runtime/codesets/translationtable.hpp"
#include "runtime/core/crtlocaldata.hpp"
#include <errno.h>
#include <stdlib.h>
#include <string.h>

struct TableConverter : Converter
{
    // translate adds PLAIN and SUBSTITUTED to its count as 0 and 1, so their values matter.
    enum Special : uint8_t { PLAIN, SUBSTITUTED, INVALID };
    uint8_t output[256];
    Special special[256];
};

static size_t stopAt(TableConverter* converter, uint8_t byte)
{
    // Looks at the first byte not done. An invalid one gives EILSEQ even when the output is full
    // as well; otherwise only a lack of room can have stopped translate.
    const bool isInvalid = converter->special[byte] == TableConverter::INVALID;
    return failConversion(converter, isInvalid ? EILSEQ : E2BIG);
}

// Answers how many bytes it has done, which ends at an invalid one.
static size_t translate(const TableConverter& table, char* out, const char* in, size_t count,
                        size_t& substitutes)
{
    for (size_t i = 0; i < count; ++i) {
        const uint8_t byte = in[i];
        if (table.special[byte] == TableConverter::INVALID)
            return i;
        substitutes += table.special[byte];
        out[i] = table.output[byte];
    }
    return count;
}

static size_t convert(Converter* self, char** in, size_t* inLeft, char** out, size_t* outLeft)
{
    // The tables keep no state between calls, so a reset has nothing to do.
    if (!in || !*in)
        return 0;
    auto* const converter = static_cast<TableConverter*>(self);
    size_t substitutes = 0;
    const size_t room = *inLeft < *outLeft ? *inLeft : *outLeft;
    const size_t done = translate(*converter, *out, *in, room, substitutes);
    *in += done;
    *inLeft -= done;
    *out += done;
    *outLeft -= done;
    // With input left, the next byte can be read and is the one that stopped the work. Pointers
    // and counts have already moved, so the caller can resume there.
    return *inLeft ? stopAt(converter, **in) : substitutes;
}

static int close(Converter* converter)
{
    free(converter);
    return 0;
}

// Copies the object that readTable made, with its functions and tables, so that closing a copy
// leaves the original for further opens.
static Converter* openTable(Converter* object, const char*, const char*)
{
    auto* const converter = static_cast<TableConverter*>(malloc(sizeof(TableConverter)));
    if (!converter) {
        errno = ENOMEM;
        return NO_CONVERTER;
    }
    *converter = *static_cast<TableConverter*>(object);
    return converter;
}

// Only tables of the second kind tell bytes with a meaning of their own.
static void setTable(TableConverter& converter, const TranslationTable& table)
{
    const bool isChecked = table.kind == TranslationTable::CHECKED;
    for (int i = 0; i < 256; ++i) {
        const uint8_t output = table.output[i];
        // The flag is needed because a marker of 0 without it would match the output of byte 0.
        const bool isInvalid = isChecked && table.hasInvalid && output == table.invalid;
        const bool isMissing = isChecked && table.countsSubstitutes && output == table.missing;
        converter.special[i] = isInvalid   ? TableConverter::INVALID
                               : isMissing ? TableConverter::SUBSTITUTED
                                           : TableConverter::PLAIN;
        // Puts in the substitute here, so that translate needs no further test. The marker of an
        // invalid byte stays but is never written.
        converter.output[i] = isMissing ? table.substitute : output;
    }
}

Converter* readTable(const char* path)
{
    const OwnMemory memory; // the table is kept
    const DataFile file(path, sizeof(TranslationTable));
    // A longer file is accepted, as only its start is used. Null means that the file holds no
    // usable table, while NO_CONVERTER stands for a lack of memory.
    if (file.size() < sizeof(TranslationTable))
        return nullptr;
    TranslationTable table;
    memcpy(&table, file.content(), sizeof table);
    if (table.kind != TranslationTable::PLAIN && table.kind != TranslationTable::CHECKED)
        return nullptr;
    auto* const converter = static_cast<TableConverter*>(malloc(sizeof(TableConverter)));
    if (!converter) {
        errno = ENOMEM;
        return NO_CONVERTER;
    }
    static_cast<Converter&>(*converter) = {.open = openTable, .convert = convert, .close = close};
    setTable(*converter, table);
    return converter;
}
