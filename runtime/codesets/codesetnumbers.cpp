/*
 * Translates between names of code sets and their numbers with a table file that is loaded on the
 * first call and then kept. Behind its header the file has entries sorted by number and then
 * entries sorted by name, so both directions are a binary search. Without a usable file the counts
 * stay 0 and nothing is found.
 */
#include "runtime/codesets/datafile.hpp"
#include "runtime/codesets/numberedcodeset.hpp"
#include "runtime/locale/modulefiles.hpp"
#include <iconv.h>
#include <stdlib.h>

constexpr size_t NAME_SIZE = sizeof(NumberedCodeSet::name);

struct CodeSetNumbers
{
    CodeSetNumbers();
    bool read(const char* path);

    CodeSetNumbersHeader header = {};
    const NumberedCodeSet *byNumber = nullptr, *byName = nullptr;
};

CodeSetNumbers::CodeSetNumbers()
{
    for (LocaleFolders folders; folders.next();)
        if (read(folders.pathOf("iconv/ccsid.tbl")))
            return;
}

// False when there is no such file. One that is cut off counts as empty.
bool CodeSetNumbers::read(const char* path)
{
    DataFile file(path);
    CodeSetNumbersHeader found;
    if (file.size() < sizeof found)
        return false;
    memcpy(&found, file.content(), sizeof found);
    const size_t count = size_t(found.nameCount) + found.numberCount;
    // Dividing the room that is left, rather than multiplying the count, keeps the product from
    // wrapping. The counts of this object stay 0 here, and true ends the search of the folders.
    if (count > (file.size() - sizeof found) / sizeof(NumberedCodeSet))
        return true;
    // keep() takes the memory from the file object, whose destructor would otherwise free the
    // entries.
    byNumber = reinterpret_cast<const NumberedCodeSet*>(file.keep() + sizeof found);
    byName = byNumber + found.numberCount;
    header = found;
    return true;
}

static const CodeSetNumbers& codeSetNumbers()
{
    static const CodeSetNumbers numbers;
    return numbers;
}

static int compareNames(const void* name, const void* codeSet)
{
    return strncmp(static_cast<const char*>(name),
                   static_cast<const NumberedCodeSet*>(codeSet)->name, NAME_SIZE);
}

static int compareNumbers(const void* number, const void* codeSet)
{
    const uint32_t one = *static_cast<const uint32_t*>(number);
    const uint32_t other = static_cast<const NumberedCodeSet*>(codeSet)->number;
    // A difference of unsigned numbers would wrap; for 5 and 7 this gives 0 - 1, so -1.
    return (one > other) - (one < other);
}

static const NumberedCodeSet* find(const void* key, const NumberedCodeSet* codeSets, size_t count,
                                   int (*compare)(const void*, const void*))
{
    const void* found = count ? bsearch(key, codeSets, count, sizeof *codeSets, compare) : nullptr;
    return static_cast<const NumberedCodeSet*>(found);
}

int cstoccsid(const char* name)
{
    const CodeSetNumbers& numbers = codeSetNumbers();
    // A longer name could otherwise match an entry by its first NAME_SIZE characters alone.
    const bool mayBeKnown = strlen(name) <= NAME_SIZE;
    const NumberedCodeSet* const found =
        mayBeKnown ? find(name, numbers.byName, numbers.header.nameCount, compareNames) : nullptr;
    return found ? found->number : 0;
}

char* ccsidtocs(int number)
{
    const CodeSetNumbers& numbers = codeSetNumbers();
    const NumberedCodeSet* const found =
        find(&number, numbers.byNumber, numbers.header.numberCount, compareNumbers);
    // The extra byte, zeroed by calloc, ends a name that fills its field. The caller has to free
    // the copy.
    auto* const name = found ? static_cast<char*>(calloc(1, NAME_SIZE + 1)) : nullptr;
    if (name)
        memcpy(name, found->name, NAME_SIZE);
    return name;
}
