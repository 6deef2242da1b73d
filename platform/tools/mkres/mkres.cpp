// The resource compiler: mkres [-d DEPENDENCIES] SOURCE TARGET
//
// The source has been through the C++ preprocessor. The dependencies are a make rule, to which the
// files that the source names are added.
#include "compile.h"
#include "platform/kernel/modules.h"
#include "platform/kernel/resourcefile.h"
#include "platform/services/filereplacement.h"
#include "writer.h"
#include <filesystem>
#include <fstream>
#include <sstream>
#include <string.h>

// In the order of their numbers in the file.
using Resources = std::map<std::pair<ResourceKind, uint32_t>, std::string>;

// Filled by readNamedFile while entries are compiled, and read by addDependencies at the end.
static std::vector<std::string> namedFiles;

// A missing file, a folder and an empty file all give an empty string, which the callers take for
// unreadable.
static std::string readFile(const std::string& name)
{
    std::ostringstream bytes;
    bytes << std::ifstream(name, std::ios::binary).rdbuf(); // a folder gives none
    return bytes.str();
}

std::string readNamedFile(Script& script)
{
    const Place place = script.place();
    // Names are relative to the folder of the .resdef file that holds them, which the token's
    // place tells: "open.png" in ui/main.resdef gives ui/open.png. An absolute name replaces the
    // folder.
    const std::string name =
        (std::filesystem::path(*place.file).parent_path() / script.quoted()).string();
    namedFiles.push_back(name);
    std::string bytes = readFile(name);
    if (bytes.empty())
        script.error(place, "cannot read " + name);
    return bytes;
}

std::string compileData(Script& script) { return readNamedFile(script); }

// The map keeps the first resource of a kind and id. The error lets the reading go on, so that
// later mistakes are told in the same run.
static void add(Script& script, const Place& place, Resources& resources, ResourceKind kind,
                uint32_t id, std::string data)
{
    if (!resources.emplace(std::pair(kind, id), std::move(data)).second)
        script.error(place,
                     "there is a resource of this kind with id " + std::to_string(id) + " already");
}

static void readTexts(Script& script, Resources& resources, ResourceKind kind)
{
    script.expect("{");
    while (script.inBlock()) {
        const Place place = script.place();
        // Texts have 32-bit ids, where other entries have 16-bit ones. The cast makes -1 and
        // 0xFFFFFFFF the same id, so these two clash.
        const auto id = static_cast<uint32_t>(script.number(INT32_MIN, UINT32_MAX));
        const std::string text = script.text();
        if (text.empty())
            script.error(place, "an empty text would count as missing");
        add(script, place, resources, kind, id, text);
    }
}

// ICON and POINTER share a kind, so an icon and a pointer with the same id clash.
static constexpr struct
{
    const char* word;
    ResourceKind kind;
    std::string (*compile)(Script& script);
} entries[] = {
    {"MENU", RESOURCE_MENU, compileMenu},
    {"ACCELERATORS", RESOURCE_ACCELERATORS, compileAccelerators},
    {"DIALOG", RESOURCE_DIALOG, compileDialog},
    {"ICON", RESOURCE_POINTER, compileIcon},
    {"POINTER", RESOURCE_POINTER, compilePointer},
    {"BITMAP", RESOURCE_BITMAP, compileBitmap},
    {"HELPTABLE", RESOURCE_HELP_TABLE, compileHelpTable},
    {"DATA", RESOURCE_DATA, compileData},
};

static void readEntry(Script& script, Resources& resources)
{
    // STRINGS and MESSAGES take no id of their own: each text inside is a resource by itself, so
    // two STRINGS blocks share one range of ids.
    if (script.take("STRINGS"))
        return readTexts(script, resources, RESOURCE_STRING);
    if (script.take("MESSAGES"))
        return readTexts(script, resources, RESOURCE_MESSAGE);
    for (const auto& entry : entries) {
        // Copied before take() moves on, so that a duplicate is told at the entry's first word.
        const Place place = script.place();
        if (!script.take(entry.word))
            continue;
        const uint16_t id = script.id();
        return add(script, place, resources, entry.kind, id, entry.compile(script));
    }
    script.unexpected("a kind of resource");
}

static std::string layOut(const Resources& resources)
{
    Writer directory, data;
    for (const uint32_t value :
         {RESOURCE_FILE_MAGIC, RESOURCE_FILE_VERSION, static_cast<uint32_t>(resources.size()), 0u})
        directory.put32(value);
    // Offsets count from the start of the file, so the size of the directory has to be known
    // before the first resource is placed. The sum holds while ResourceFileHeader and
    // ResourceFileEntry are as large as the four 32-bit values written for each.
    const size_t start = sizeof(ResourceFileHeader) + resources.size() * sizeof(ResourceFileEntry);
    for (const auto& [key, bytes] : resources) {
        const size_t offset = start + data.bytes().size();
        for (const size_t value : {size_t{key.first}, size_t{key.second}, offset, bytes.size()})
            directory.put32(static_cast<int64_t>(value));
        data.putBytes(bytes);
        // Unsigned wraparound gives the missing bytes for an alignment that is a power of two: at
        // 4, 10 bytes get 2 more and 12 get none. The size in the directory leaves this padding
        // out.
        data.putBytes(std::string(-bytes.size() % RESOURCE_ALIGNMENT, '\0'));
    }
    return directory.bytes() + data.bytes();
}

static void tellError(const std::string& file, const char* what)
{
    fprintf(stderr, "%s: error: %s\n", file.c_str(), what);
}

// A file's name as rules spell it.
static std::string inRule(const std::string& file)
{
    std::string spelled;
    for (const char letter : file) {
        if (letter == ' ' || letter == '#')
            spelled += '\\';
        if (letter == '$')
            spelled += '$';
        spelled += letter;
    }
    return spelled;
}

static bool addDependencies(const char* ruleFile, const std::string& target)
{
    std::string rule;
    // Make joins the prerequisites of several rules for one target, so appended lines add to the
    // rule that the file holds already.
    for (const std::string& file : namedFiles)
        rule += inRule(target) + ": " + inRule(file) + '\n';
    std::ofstream file(ruleFile, std::ios::app);
    // Flushing brings a failed write to light before the state is tested.
    file << rule << std::flush;
    if (!file)
        tellError(ruleFile, "cannot write the file");
    return static_cast<bool>(file);
}

int main(int count, char** arguments)
{
    const char* ruleFile = nullptr;
    if (count == 5 && strcmp(arguments[1], "-d") == 0) {
        ruleFile = arguments[2];
        // Skipping two words puts SOURCE and TARGET at 1 and 2 in both forms of the call.
        arguments += 2;
        count -= 2;
    }
    if (count != 3) {
        fputs("usage: mkres [-d DEPENDENCIES] SOURCE TARGET\n", stderr);
        return 2;
    }
    const std::string source = arguments[1], target = arguments[2];

    const std::string preprocessed = readFile(source);
    if (preprocessed.empty()) {
        tellError(source, "cannot read the file");
        return 1;
    }
    Script script(preprocessed);
    if (!script.isPreprocessed()) {
        tellError(source, "this is no .resdef file that has been through the C++ preprocessor");
        return 1;
    }
    Resources resources;
    try {
        while (!script.atEnd())
            readEntry(script, resources);
    } catch (SyntaxError) {
        return 1;
    }
    // Errors that let the reading go on end the run here, before the target is touched.
    if (script.hasErrors())
        return 1;
    const std::string bytes = layOut(resources);
    if (!writeTextAnew(target.c_str(), 0666, bytes)) {
        tellError(target, "cannot write the file");
        return 1;
    }
    return !ruleFile || addDependencies(ruleFile, target) ? 0 : 1;
}
