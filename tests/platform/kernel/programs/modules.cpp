/*
 * Loads modules by name and checks the handle, the file name, the entries and the resources that
 * come with them. The module TestModule sets the variable TEST_MODULE when it is attached and
 * detached, and since it lives in this process the tests read its state with getenv. Loads are
 * counted, so a test has to free a module as often as it loaded it, or the next one finds it still
 * attached. Broken files are written to /tmp, loaded and removed, and a library that ends its
 * process is loaded in a child.
 */
#include "platform/kernel/modules.h"
#include "check.h"
#include "platform/kernel/resourcefile.h"
#include <atomic>
#include <cstdlib>
#include <cstring>
#include <dlfcn.h>
#include <fstream>
#include <string>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

// Fills fault, if it is wanted, with the text that DosLoadModule left in the buffer. The buffer
// starts as an empty string, so fault is empty if nothing was written.
static ReturnCode load(const char* name, ModuleHandle* module, std::string* fault = nullptr)
{
    char buffer[100] = "";
    ReturnCode code = DosLoadModule(buffer, sizeof buffer, name, module);
    if (fault)
        *fault = buffer;
    return code;
}

// Two loads under different spellings give one handle and count as two uses. The first free
// therefore leaves the module attached, the second detaches it, and a third meets an invalid
// handle.
TEST("a module is found by its bare name in any case, and goes with its last use")
{
    ModuleHandle module, again;
    CHECK_EQUAL(load("TESTMODULE", &module), NO_ERROR);
    CHECK_EQUAL(getenv("TEST_MODULE"), "attached");
    CHECK_EQUAL(load("testmodule.so", &again), NO_ERROR);
    CHECK_EQUAL(again, module);

    char name[512];
    CHECK_EQUAL(DosQueryModuleName(module, sizeof name, name), NO_ERROR);
    CHECK_EQUAL(strrchr(name, '/'), "/TestModule.so");
    // A size of strlen(name) is one byte short, as the null at the end needs room, too.
    CHECK_EQUAL(DosQueryModuleName(module, strlen(name), name), ERROR_BUFFER_OVERFLOW);

    CHECK_EQUAL(DosFreeModule(module), NO_ERROR);
    CHECK_EQUAL(getenv("TEST_MODULE"), "attached");
    CHECK_EQUAL(DosFreeModule(module), NO_ERROR);
    CHECK_EQUAL(getenv("TEST_MODULE"), "detached");
    CHECK_EQUAL(DosFreeModule(module), ERROR_INVALID_HANDLE);
    CHECK(!findResource(module, RESOURCE_STRING, 7));
}

// The host's loader has a lock of its own, which it holds while a module makes its resources known.
TEST("threads load and free modules at the same time")
{
    // Each round loads two modules and frees both, so that the attaching and detaching of one
    // thread meets that of the other. TestModule must show its resource between its own load and
    // free, whatever the other thread does: 2 threads with 500 rounds make 1000 finds.
    const auto loadAndFree = [](std::atomic<int>& found) {
        for (int i = 0; i < 500; ++i) {
            ModuleHandle module, other;
            load("TestModule", &module);
            load("testpictures", &other);
            found += findResource(module, RESOURCE_STRING, 7) != nullptr;
            DosFreeModule(other);
            DosFreeModule(module);
        }
    };
    std::atomic<int> found = 0;
    std::thread one(loadAndFree, std::ref(found)), two(loadAndFree, std::ref(found));
    one.join();
    two.join();
    CHECK_EQUAL(found.load(), 1000);
}

TEST("a debugger that opens a trusted module by its name meets no file of its own")
{
    ModuleHandle module;
    void* address;
    CHECK_EQUAL(loadTrustedModule("TestModule", &module), NO_ERROR);
    CHECK_EQUAL(DosQueryProcAddr(module, 0, "timesTwo", &address), NO_ERROR);
    // dladdr tells the path under which the host's loader knows the module, which is what a
    // debugger would open.
    Dl_info host;
    CHECK(dladdr(address, &host));

    const pid_t debugger = fork();
    if (debugger == 0) {
        // The child stands in for the debugger. Its handles 3 to 19 now all lead to its standard
        // input, so a path that goes through the number of a handle would meet a file here. The
        // child ends with 0 only if the path leads nowhere.
        for (int file = 3; file < 20; ++file)
            dup2(0, file);
        // _exit leaves out the destructors and exit handlers that the child has copied from the
        // test program.
        _exit(access(host.dli_fname, F_OK) == 0);
    }
    int status;
    CHECK_EQUAL(waitpid(debugger, &status, 0), debugger);
    CHECK_EQUAL(status, 0);
    CHECK_EQUAL(DosFreeModule(module), NO_ERROR);
}

TEST("entries are found by exact name and by number, in the module itself only")
{
    ModuleHandle module;
    CHECK_EQUAL(load("TestModule", &module), NO_ERROR);
    // A row gives either a name, with the number 0, or a number, with a null name. DosLoadModule
    // exists in the process but not in the module, so a search that went on into other libraries
    // would wrongly find it.
    const struct
    {
        uint32_t ordinal;
        const char* name;
        ReturnCode code;
    } cases[] = {{0, "timesTwo", NO_ERROR},
                 {306, nullptr, NO_ERROR},
                 {0, "TIMESTWO", ERROR_PROCEDURE_NOT_FOUND},
                 {0, "DosLoadModule", ERROR_PROCEDURE_NOT_FOUND},
                 {307, nullptr, ERROR_PROCEDURE_NOT_FOUND}};
    for (auto& entry : cases) {
        check::Case name(entry.name ? entry.name : "by number");
        void* address;
        uint32_t type;
        CHECK_EQUAL(DosQueryProcAddr(module, entry.ordinal, entry.name, &address), entry.code);
        CHECK_EQUAL(DosQueryProcType(module, entry.ordinal, entry.name, &type), entry.code);
        if (entry.code == NO_ERROR) {
            // Both ways must lead to timesTwo, which makes 42 of 21.
            CHECK_EQUAL(reinterpret_cast<int (*)(int)>(address)(21), 42);
            CHECK_EQUAL(type, 1);
        }
    }
    void* own;
    // A variable is found by its name like a function; the address is then that of the variable.
    CHECK_EQUAL(DosQueryProcAddr(module, 0, "ownHandle", &own), NO_ERROR);
    CHECK_EQUAL(*static_cast<ModuleHandle*>(own), module); // as its attach was told
    CHECK_EQUAL(DosFreeModule(module), NO_ERROR);
}

TEST("missing and broken modules are told apart")
{
    ModuleHandle module;
    std::string fault;
    CHECK_EQUAL(load("NoSuchModule", &module, &fault), ERROR_FILE_NOT_FOUND);
    CHECK_EQUAL(fault, "NoSuchModule");
    CHECK_EQUAL(load("/tmp/none/such.so", &module), ERROR_FILE_NOT_FOUND);

    char path[] = "/tmp/moduleXXXXXX";
    // mkstemp creates the file and opens it; only the file is needed, so the handle is closed at
    // once.
    close(mkstemp(path));
    std::ofstream(path) << "no library";
    CHECK_EQUAL(load(path, &module, &fault), ERROR_BAD_FORMAT);
    CHECK_EQUAL(fault, "It cannot be read, or is damaged.");
    unlink(path);
    // A library of the host's, by the host's own search.
    CHECK_EQUAL(load("libm.so.6", &module), NO_ERROR);
    CHECK_EQUAL(DosFreeModule(module), NO_ERROR);
}

// Else two versions of the libraries would work on the same objects.
TEST("a module that was built for another version of the libraries is refused")
{
    ModuleHandle module;
    char installed[512];
    // This load serves only to learn where the module is installed, so that its file can be
    // copied.
    CHECK_EQUAL(load("TestModule", &module), NO_ERROR);
    CHECK_EQUAL(DosQueryModuleName(module, sizeof installed, installed), NO_ERROR);
    CHECK_EQUAL(DosFreeModule(module), NO_ERROR);

    std::ifstream file(installed, std::ios::binary);
    std::string content(std::istreambuf_iterator<char>(file), {});
    // The place of the first character of the version, within the name of the kernel library that
    // the module asks for.
    const size_t version =
        content.find("libplatform_kernel.so.") + strlen("libplatform_kernel.so.");
    // One character replaces another, so nothing in the file moves. The copy stays a well-formed
    // library and differs only in the version that it names.
    content[version] = '0';
    char path[] = "/tmp/moduleXXXXXX";
    close(mkstemp(path));
    std::ofstream(path, std::ios::binary) << content;
    std::string fault;
    CHECK_EQUAL(load(path, &module, &fault), ERROR_BAD_FORMAT);
    CHECK(fault.starts_with("It was built for another version"));
    unlink(path);
}

CHILD(loadsModuleThatRefuses)
{
    ModuleHandle module;
    load("TestModule", &module);
    // Reached only if the refusal did not end the process; the exit code 0 would then fail the
    // test, which expects 1.
    return 0;
}

TEST("a library that refuses to attach ends the process")
{
    const char* refuses[] = {"TEST_MODULE_REFUSES=1", nullptr};
    check::Ending ending = check::run(loadsModuleThatRefuses, "", refuses);
    CHECK_EQUAL(ending.exitCode, 1);
    CHECK(ending.wrote("TestModule.so could not start."));
}

static const Resource programsOwn[] = {{RESOURCE_STRING, 7, "mine", 4}};
// Number 7 is in both tables and the one registered first wins, so the program's 7 is "mine" and
// not "late". Number 8 shows that the second table is searched as well.
static const Resource programsSecond[] = {{RESOURCE_STRING, 7, "late", 4},
                                          {RESOURCE_STRING, 8, "eight", 5}};

// Takes the length from the resource, since its data need not end with a null: "seven" is
// registered with 5 bytes.
static std::string textOf(ModuleHandle module, ResourceKind kind, uint32_t number)
{
    const Resource* found = findResource(module, kind, number);
    return found ? std::string(static_cast<const char*>(found->data), found->size) : "none";
}

TEST("each module has resources of its own, and the program has handle 0")
{
    registerResources(programsOwn, programsOwn, 1);
    registerResources(programsSecond, programsSecond, 2);
    ModuleHandle module;
    CHECK_EQUAL(load("TestModule", &module), NO_ERROR);
    CHECK_EQUAL(textOf(module, RESOURCE_STRING, 7), "seven");
    CHECK_EQUAL(textOf(module, RESOURCE_MENU, 7), "m");
    CHECK_EQUAL(textOf(module, RESOURCE_STRING, 8), "none");
    CHECK_EQUAL(textOf(0, RESOURCE_STRING, 7), "mine");
    CHECK_EQUAL(textOf(0, RESOURCE_STRING, 8), "eight");
    // The menu 7 is the module's, and the program must not see it.
    CHECK_EQUAL(textOf(0, RESOURCE_MENU, 7), "none");
    CHECK_EQUAL(DosFreeModule(module), NO_ERROR);
}

// Header and entries take 48 bytes, so "one" lies at 48 to 50, zeros fill up to 56, and "two" ends
// at 59. The offsets in the entries count from the start of the file and have to be changed with
// the layout.
struct SmallResourceFile
{
    ResourceFileHeader header = {RESOURCE_FILE_MAGIC, RESOURCE_FILE_VERSION, 2, 0};
    ResourceFileEntry entries[2] = {{RESOURCE_STRING, 1, 48, 3}, {RESOURCE_STRING, 2, 56, 3}};
    char data[11] = {'o', 'n', 'e', 0, 0, 0, 0, 0, 't', 'w', 'o'};
};

TEST("a file of resources is a module without entries; a damaged one is refused")
{
    using Damage = void (*)(SmallResourceFile&);
    // Each row damages a sound file or cuts it to size bytes. The large numbers are chosen to wrap
    // in 32 bits: 0x10000001 entries of 16 bytes would come to 16 bytes, offset 0xFFFFFFFF with
    // size 3 would end at 2, and offset 48 with size 0xFFFFFFFF at 47. A check that adds or
    // multiplies in 32 bits would let them pass. Offset 49 lies within the file but is no multiple
    // of four.
    const struct
    {
        const char* name;
        Damage damage;
        size_t size;
        ReturnCode code;
    } cases[] = {
        {"sound", [](SmallResourceFile&) {}, 59, NO_ERROR},
        {"empty", [](SmallResourceFile&) {}, 0, ERROR_BAD_FORMAT},
        {"cut in the header", [](SmallResourceFile&) {}, 10, ERROR_BAD_FORMAT},
        {"cut in the entries", [](SmallResourceFile&) {}, 40, ERROR_BAD_FORMAT},
        {"cut in the data", [](SmallResourceFile&) {}, 58, ERROR_BAD_FORMAT},
        {"other kind of file", [](SmallResourceFile& f) { f.header.magic = 1; }, 59,
         ERROR_BAD_FORMAT},
        {"too many entries", [](SmallResourceFile& f) { f.header.count = 0x10000001; }, 59,
         ERROR_BAD_FORMAT},
        {"data outside", [](SmallResourceFile& f) { f.entries[1].offset = 0xFFFFFFFF; }, 59,
         ERROR_BAD_FORMAT},
        {"data between two numbers", [](SmallResourceFile& f) { f.entries[0].offset = 49; }, 59,
         ERROR_BAD_FORMAT},
        {"data too long", [](SmallResourceFile& f) { f.entries[0].size = 0xFFFFFFFF; }, 59,
         ERROR_BAD_FORMAT},
    };
    for (auto& expected : cases) {
        check::Case name(expected.name);
        char path[] = "/tmp/resourcesXXXXXX.res";
        // The 4 is the length of ".res", which must stay behind the random letters.
        close(mkstemps(path, 4));
        SmallResourceFile file;
        expected.damage(file);
        // The stream is a temporary, so the file is written and closed before the load. The size
        // comes from the row because sizeof would count padding after the 59 bytes.
        std::ofstream(path).write(reinterpret_cast<char*>(&file), expected.size);

        ModuleHandle module;
        // The name is given without ".res", so the loader has to add it by itself.
        std::string withoutExtension(path, strlen(path) - 4);
        CHECK_EQUAL(load(withoutExtension.c_str(), &module), expected.code);
        // The file is gone before the resources are read, so the module must not need its name any
        // more.
        unlink(path);
        // After a refusal there is no module to look into or to free.
        if (expected.code != NO_ERROR)
            continue;
        CHECK_EQUAL(textOf(module, RESOURCE_STRING, 2), "two");
        void* address;
        CHECK_EQUAL(DosQueryProcAddr(module, 0, "one", &address), ERROR_PROCEDURE_NOT_FOUND);
        CHECK_EQUAL(DosFreeModule(module), NO_ERROR);
        CHECK_EQUAL(textOf(module, RESOURCE_STRING, 2), "none");
    }
}
