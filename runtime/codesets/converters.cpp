/*
 * Finds what converts one code set into another and opens it. openConverter() first asks for an
 * object that served the same names before, then lets findConverter() search the directories for a
 * module or a table, and at last joins two converters with openPair(). Null and NO_CONVERTER
 * differ on the way: after null the next possibility is tried, while NO_CONVERTER from
 * findConverter() is a failure that ends the search.
 */
#include "runtime/codesets/converters.hpp"
#include "runtime/codesets/aliases.hpp"
#include "runtime/codesets/datafile.hpp"
#include "runtime/codesets/knownmodules.hpp"
#include "runtime/locale/modulefiles.hpp"
#include <errno.h>

static Converter* failToOpen(int error)
{
    errno = error;
    return NO_CONVERTER;
}

static bool canNameFile(const char* to, const char* from)
{
    // BESIDES counts the five characters of "_.XLT", so both names may have 250 together.
    enum : size_t { LONGEST_FILE_NAME = 255, BESIDES = sizeof "_.XLT" - 1 };
    return strlen(to) + strlen(from) + BESIDES <= LONGEST_FILE_NAME;
}

// The names of a conversion in capitals. Its files are named FROM_TO.
struct ConversionNames
{
    ConversionNames(const char* toName, const char* fromName);
    static bool isFileName(const char* name)
    {
        return *name && !strpbrk(name, "\\/") && !strstr(name, "..");
    }

    ModulePath to, modifier, from; // the modifier begins with an @
    bool isToWide, isFromWide;
    ModulePath key;  // as the program named the code sets
    ModulePath file; // with "UCS-2" for all that means it
};

ConversionNames::ConversionNames(const char* toName, const char* fromName)
{
    static constexpr char wide[] = "UCS-2";
    // Only the target's name is cut at an @. From "latin1" to "utf-8@x" gives the key
    // "LATIN1_UTF-8" and the modifier "@X".
    const size_t length = strcspn(toName, "@");
    to.addUpper(toName, length);
    modifier.addUpper(toName + length, strlen(toName + length));
    from.addUpper(fromName, strlen(fromName));
    isToWide = isWideCodeSet(to);
    isFromWide = isWideCodeSet(from);
    key.add(from).add("_").add(to);
    file.add(isFromWide ? wide : from).add("_").add(isToWide ? wide : to);
}

static Converter* instantiate(void* entry)
{
    using InstantiateConverter = Converter* (*)();
    Converter* object = reinterpret_cast<InstantiateConverter>(entry)();
    // Without the magic number at its start the answer is taken for a function, which is called
    // for the real object.
    if (object && object->header.magic != ObjectHeader::MAGIC)
        object = reinterpret_cast<InstantiateConverter>(object)();
    const bool isConverter = object && object->header.magic == ObjectHeader::MAGIC &&
                             object->header.type == CONVERTER_OBJECT;
    return isConverter ? object : nullptr;
}

static Converter* loadObject(const char* path)
{
    ModuleHandle module;
    void* entry;
    if (!loadModuleFile(path, &module))
        return nullptr;
    // The module stays loaded when it gives a converter, as the converter's functions lie in it.
    if (DosQueryProcAddr(module, 0, "instantiate", &entry) == NO_ERROR)
        if (Converter* object = instantiate(entry))
            return object;
    DosFreeModule(module);
    return nullptr;
}

// Reads a file that is named after the conversion, or as a list in the same directory tells.
static Converter* read(Converter* (*readFile)(const char*), const ModulePath& directory,
                       const char* extension, const ConversionNames& names)
{
    auto pathOf = [&](const char* file) { return ModulePath(directory).add(file); };
    if (Converter* found = readFile(pathOf(names.file).add(extension)))
        return found;
    const DataFile list(pathOf("iconv.lst"));
    // The list is searched with the names as the program gave them, and the file it tells is used
    // without adding the extension. isFileName() turns down an empty answer and one with a
    // directory in it.
    const Alias file(list.content(), names.key);
    return ConversionNames::isFileName(file) ? readFile(pathOf(file)) : nullptr;
}

// Null when the converter refuses.
static Converter* openObject(Converter& object, const ConversionNames& names)
{
    ModulePath to;
    to.add(names.isToWide ? "" : names.to).add(names.modifier);
    Converter* const converter = object.open(&object, to, names.isFromWide ? "" : names.from);
    return converter == NO_CONVERTER ? nullptr : converter;
}

static bool takesModifiers(const Converter& object)
{
    // Both are needed: 0x40000001 passes, but neither 0x40000000, which lacks the flag, nor 1,
    // whose version is too low.
    return object.header.version >= CONVERTER_VERSION && object.header.version & TAKES_MODIFIERS;
}

// Searches all directories. Null when none has anything for the two code sets.
static Converter* findConverter(const ConversionNames& names)
{
    bool hasRefused = false;
    for (LocaleFolders folders; folders.next();) {
        // An empty path means that the parts did not fit.
        if (!*folders.pathOf("iconvTab/").add(names.file).add(".XLT"))
            return failToOpen(ENAMETOOLONG);
        if (Converter* object = read(loadObject, folders.pathOf("iconv/"), "", names)) {
            if (*names.modifier && !takesModifiers(*object))
                return failToOpen(EINVAL);
            if (Converter* converter = openObject(*object, names)) {
                keepKnownModule(names.key, object);
                return converter;
            }
            // A refusal does not end the search, but it is remembered: at the end it gives EINVAL
            // instead of null, so that no pair is tried.
            hasRefused = true;
        }
        if (Converter* table = read(readTable, folders.pathOf("iconvTab/"), ".XLT", names)) {
            if (table == NO_CONVERTER)
                return table;
            if (*names.modifier) {
                table->close(table);
                return failToOpen(EINVAL);
            }
            keepKnownModule(names.key, table);
            return table->open(table, names.to, names.from);
        }
    }
    return hasRefused ? failToOpen(EINVAL) : nullptr;
}

static constinit Converter pairObject = {.open = openPair};

Converter* openConverter(const char* to, const char* from)
{
    if (!canNameFile(to, from))
        return failToOpen(ENAMETOOLONG);
    const ConversionNames names(to, from);
    if (!ConversionNames::isFileName(names.key))
        return failToOpen(EINVAL);
    // A known object is opened without a look at takesModifiers(), so a name with a modifier goes
    // through the search, which does look.
    Converter* const known = *names.modifier ? nullptr : findKnownModule(names.key);
    Converter* converter = known ? openObject(*known, names) : nullptr;
    if (!converter)
        converter = findConverter(names);
    if (converter)
        return converter;
    // A pair goes by way of wide characters, so it is of no use when one side is wide already.
    if (names.isToWide || names.isFromWide)
        return failToOpen(EINVAL);
    converter = openPair(&pairObject, to, from);
    if (converter != NO_CONVERTER && !*names.modifier)
        keepKnownModule(names.key, &pairObject);
    return converter;
}
