// Makes what converters need to know of the code sets, as the host's iconv knows them:
//
//   makecodesets                 prints tables for the module of converters
//   makecodesets DIRECTORY       writes the lists of names and the translation tables
#include "runtime/codesets/numberedcodeset.hpp"
#include "runtime/codesets/translationtable.hpp"
#include "runtime/locale/tables/printblocks.hpp"
#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <iconv.h>
#include <string>
#include <vector>

struct CodeSet
{
    const char* hostName; // null for those that need no table
    int number;
    // The first name also stands for the number in ccsid.tbl and builds the names of the .XLT
    // files, so the order matters.
    std::vector<std::string> names; // the usual one first
};
// Not in codeSets, so the lists that need it add it themselves, and the module's table of names
// does not hold it.
static const CodeSet wide = {nullptr, 1200, {"UCS-2", "UCS2", "UTF-16LE", "Mirex-1200"}};
static const CodeSet utf8 = {nullptr, 1208, {"UTF-8", "UTF8", "Mirex-1208"}};
// Copies utf8, which must stay defined above: objects in one source file are initialised in the
// order of their definitions.
static const CodeSet codeSets[] = {
    utf8,
    {"ASCII", 367, {"US-ASCII", "ASCII", "Mirex-367"}},
    {"ISO-8859-1",
     819,
     {"ISO8859-1", "ISO-8859-1", "ISO_8859-1", "ISO88591", "LATIN1", "L1", "IBM819", "CP819",
      "Mirex-819"}},
    {"ISO-8859-15",
     923,
     {"ISO8859-15", "ISO-8859-15", "ISO_8859-15", "ISO885915", "LATIN9", "LATIN-9", "L9",
      "Mirex-923"}},
    {"CP437", 437, {"Mirex-437", "CP437", "IBM437"}},
    {"CP850", 850, {"Mirex-850", "CP850", "IBM850"}},
    {"CP1252", 1252, {"Mirex-1252", "CP1252", "windows-1252", "x-cp1252"}},
    {"CP932",
     932,
     {"Shift_JIS", "Shift-JIS", "SJIS", "x-sjis", "MS_Kanji", "windows-31j", "MS932", "CP932",
      "Mirex-932"}},
};

static std::string inCapitals(std::string name)
{
    std::transform(name.begin(), name.end(), name.begin(), toupper);
    return name;
}

// Converts one character between a code set and UCS-2, both as numbers. 0 when there is none.
class HostConverter
{
public:
    HostConverter(const char* to, const char* from) : converter(iconv_open(to, from))
    {
        if (converter != iconv_t(-1))
            return;
        std::fprintf(stderr, "The host cannot convert from %s to %s.\n", from, to);
        std::exit(EXIT_FAILURE);
    }
    ~HostConverter() { iconv_close(converter); }

    std::string convert(std::string text)
    {
        char result[4];
        char *in = text.data(), *out = result;
        size_t inLeft = text.size(), outLeft = sizeof result;
        // Puts the descriptor back into its initial state, so that a failed or incomplete
        // character before leaves nothing behind.
        iconv(converter, nullptr, nullptr, nullptr, nullptr);
        // iconv returns the number of irreversible conversions, or -1 as a size_t on failure. Only
        // 0 is accepted, so a host's approximation counts as no character, like a lone lead byte.
        const bool isExact = iconv(converter, &in, &inLeft, &out, &outLeft) == 0;
        return isExact ? std::string(result, out) : std::string();
    }

private:
    iconv_t converter;
};

// Goes both ways between one code set and UTF-16. The host name must not be null.
class HostCodeSet
{
public:
    explicit HostCodeSet(const CodeSet& codeSet)
        : toWide("UTF-16LE", codeSet.hostName), fromWide(codeSet.hostName, "UTF-16LE")
    {}

    // Of a byte, or of a lead byte and another.
    uint16_t characterOf(uint16_t bytes)
    {
        // The lead byte goes first: 0x82A0 becomes the bytes 82 A0, while 0x41 stays one byte.
        std::string text = bytes > 0xFF ? std::string(1, bytes >> 8) : std::string();
        const std::string character = toWide.convert(text + char(bytes));
        // The low byte comes first: 42 30 gives 0x3042. A surrogate pair has four bytes and gives
        // 0. The casts keep bytes from 0x80 up from being extended as negative numbers.
        return character.size() == 2 ? uint8_t(character[0]) | uint8_t(character[1]) << 8 : 0;
    }
    uint16_t bytesOf(uint16_t character)
    {
        const std::string bytes = fromWide.convert({char(character), char(character >> 8)});
        uint16_t number = 0;
        // The first byte ends up highest, so 82 A0 gives 0x82A0, the form that characterOf takes.
        // No bytes give 0.
        for (uint8_t byte : bytes)
            number = number << 8 | byte;
        return number;
    }
    bool isLeadByte(uint8_t byte)
    {
        // A byte with a character of its own is no lead byte. Byte 0 must stay out, since 0 << 8 |
        // 0x41 is 0x41, which characterOf would read as a single byte.
        for (int second = 1; second < 256 && byte && !characterOf(byte); ++second)
            if (characterOf(byte << 8 | second))
                return true;
        return false;
    }

private:
    HostConverter toWide, fromWide;
};

static std::string tableName(const CodeSet& codeSet)
{
    return "codeSet" + std::to_string(codeSet.number);
}

static void printTables(const CodeSet& codeSet)
{
    HostCodeSet host(codeSet);
    const std::string name = tableName(codeSet);
    auto isNone = [](uint32_t, uint32_t value) { return !value; };
    // 0xFFFF, which is no Unicode character, marks a lead byte and tells it from an unassigned
    // byte, which gives 0.
    auto characterOf = [&](uint32_t bytes) -> uint32_t {
        return bytes < 0x100 && host.isLeadByte(bytes) ? 0xFFFF : host.characterOf(bytes);
    };
    auto bytesOf = [&](uint32_t character) -> uint32_t { return host.bytesOf(character); };
    printBlocks((name + "Characters").c_str(), "uint16_t", characterOf, isNone);
    printBlocks((name + "Bytes").c_str(), "uint16_t", bytesOf, isNone);
    // The names ending in Index and Blocks must match the arrays that printBlocks prints.
    std::printf("static constexpr CodeSet %s = {{%sCharactersIndex, %sCharactersBlocks}, "
                "{%sBytesIndex, %sBytesBlocks}};\n",
                name.c_str(), name.c_str(), name.c_str(), name.c_str(), name.c_str());
}

static void printModuleTables()
{
    for (const CodeSet& codeSet : codeSets)
        if (codeSet.hostName)
            printTables(codeSet);
    std::printf("static constexpr NamedCodeSet codeSets[] = {\n{\"\", nullptr},\n");
    for (const CodeSet& codeSet : codeSets)
        for (const std::string& name : codeSet.names)
            std::printf("{\"%s\", %s},\n", inCapitals(name).c_str(),
                        codeSet.hostName ? ("&" + tableName(codeSet)).c_str() : "nullptr");
    std::printf("};\n");
}

// Writes who converts between any two names of two code sets.
static void writeConverters(std::ofstream& list, const CodeSet& from, const CodeSet& to,
                            const std::string& file)
{
    for (const std::string& fromName : from.names)
        for (const std::string& toName : to.names)
            list << inCapitals(fromName) << '_' << inCapitals(toName) << ' ' << file << '\n';
}

static void writeLists(const std::string& directory)
{
    std::ofstream converters(directory + "/iconv.lst");
    for (const CodeSet& codeSet : codeSets)
        for (const CodeSet& unicode : {wide, utf8}) {
            writeConverters(converters, codeSet, unicode, "codesets");
            writeConverters(converters, unicode, codeSet, "codesets");
        }
    std::ofstream wideNames(directory + "/ucs.als");
    for (const std::string& name : wide.names)
        wideNames << inCapitals(name) << '\n';
}

// Names as they are and in capitals; a number has the usual one.
static void writeNumbers(const std::string& file)
{
    std::vector<NumberedCodeSet> byName, byNumber;
    auto add = [](std::vector<NumberedCodeSet>& list, const std::string& name, int number) {
        NumberedCodeSet record = {"", uint32_t(number)};
        // Copies no terminating zero for a name that fills the field: windows-1252 has exactly 12
        // characters. Longer names are cut off.
        std::memcpy(record.name, name.data(), std::min(name.size(), sizeof record.name));
        list.push_back(record);
    };
    auto addAll = [&](const CodeSet& codeSet) {
        add(byNumber, codeSet.names[0], codeSet.number);
        for (const std::string& name : codeSet.names) {
            add(byName, name, codeSet.number);
            // Keeps a name that is already in capitals, such as CP437, from being listed twice.
            if (inCapitals(name) != name)
                add(byName, inCapitals(name), codeSet.number);
        }
    };
    addAll(wide);
    for (const CodeSet& codeSet : codeSets)
        addAll(codeSet);
    // Compares at most 12 characters, as a full field has no zero at its end. Capitals sort before
    // small letters.
    std::sort(byName.begin(), byName.end(), [](const auto& one, const auto& other) {
        return std::strncmp(one.name, other.name, sizeof one.name) < 0;
    });
    std::sort(byNumber.begin(), byNumber.end(),
              [](const auto& one, const auto& other) { return one.number < other.number; });

    std::ofstream out(file, std::ios::binary);
    auto write = [&](const void* data, size_t size) {
        out.write(static_cast<const char*>(data), size);
    };
    // The header counts names before numbers, but the records follow the other way round. With 9
    // numbers the names start at byte 32 + 9 * 16 = 176.
    const CodeSetNumbersHeader header = {{}, uint32_t(byName.size()), uint32_t(byNumber.size())};
    write(&header, sizeof header);
    write(byNumber.data(), byNumber.size() * sizeof(NumberedCodeSet));
    write(byName.data(), byName.size() * sizeof(NumberedCodeSet));
}

// Values that no character has mark the bytes without a meaning, and those that the other code set
// lacks.
static TranslationTable translation(const CodeSet& from, const CodeSet& to)
{
    HostCodeSet in(from), out(to);
    TranslationTable table = {TranslationTable::PLAIN};
    std::vector<uint8_t> invalid, missing;
    bool isUsed[256] = {};
    // Goes by way of UCS-2. A byte without a character gives 0, and so does its output; byte 0
    // itself is left out of both lists because its character really is 0.
    for (int byte = 0; byte < 256; ++byte) {
        const uint16_t character = in.characterOf(byte);
        table.output[byte] = out.bytesOf(character);
        if (byte && !character)
            invalid.push_back(byte);
        else if (byte && !table.output[byte])
            missing.push_back(byte);
        isUsed[table.output[byte]] = true;
    }
    auto mark = [&](const std::vector<uint8_t>& bytes) -> uint8_t {
        if (bytes.empty())
            return 0;
        // There is a free value: byte 0 and the bytes of each list that is not empty all give 0 at
        // first, so the outputs leave at least one value unused for each marker. From ASCII to
        // ISO8859-1, the outputs 0 to 0x7F are used and 0x80 marks the 128 invalid bytes.
        const uint8_t marker = std::find(isUsed, isUsed + 256, false) - isUsed;
        // Keeps the marker for missing bytes different from the one for invalid bytes.
        isUsed[marker] = true;
        for (uint8_t byte : bytes)
            table.output[byte] = marker;
        return marker;
    };
    table.invalid = mark(invalid);
    table.missing = mark(missing);
    // A marker of 0 is also the proper output of byte 0, so these flags have to tell whether the
    // markers count.
    table.hasInvalid = !invalid.empty();
    table.countsSubstitutes = !missing.empty();
    table.substitute = '?';
    if (table.hasInvalid || table.countsSubstitutes)
        table.kind = TranslationTable::CHECKED;
    return table;
}

static void writeTranslations(const std::string& directory)
{
    std::ofstream list(directory + "/iconv.lst");
    for (const CodeSet& from : codeSets)
        for (const CodeSet& to : codeSets) {
            auto isSingleByte = [](const CodeSet& codeSet) {
                return codeSet.hostName && codeSet.number != 932;
            };
            // Both loops run over the same array, so equal addresses mean the same code set. Six
            // sets remain, which makes 30 files.
            if (!isSingleByte(from) || !isSingleByte(to) || &from == &to)
                continue;
            const std::string file =
                inCapitals(from.names[0]) + '_' + inCapitals(to.names[0]) + ".XLT";
            const TranslationTable table = translation(from, to);
            std::ofstream(directory + '/' + file, std::ios::binary)
                .write(reinterpret_cast<const char*>(&table), sizeof table);
            writeConverters(list, from, to, file);
        }
}

int main(int argc, char** argv)
{
    if (argc < 2) {
        printModuleTables();
        return 0;
    }
    const std::string directory = argv[1];
    // Output streams do not create directories, so these must exist before the writers run.
    std::filesystem::create_directories(directory + "/iconv");
    std::filesystem::create_directories(directory + "/iconvTab");
    writeLists(directory + "/iconv");
    writeNumbers(directory + "/iconv/ccsid.tbl");
    writeTranslations(directory + "/iconvTab");
}
