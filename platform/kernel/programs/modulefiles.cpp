#include "platform/kernel/files/drives.h"
#include "platform/kernel/programs/module.h"
#include <algorithm>
#include <atomic>
#include <cctype>
#include <cstdio>
#include <cstring>
#include <dlfcn.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

// What a module's file may be called, by the last part of the module's name.
struct Form
{
    const char *before, *after;
};
using Forms = Form[4];
static constexpr Forms forms = {{"", ".so"}, {"lib", ".so"}, {"", ""}, {"", ".res"}};
// A path with an extension most likely is the file's own.
static constexpr Forms formsOfFile = {{"", ""}, {"", ".so"}, {"lib", ".so"}, {"", ".res"}};

static bool isExact(const Form& form) { return !*form.before && !*form.after; }

static bool findIn(const char* folder, const char* name, char* path, size_t size)
{
    const char* last = lastPartOf(name);
    // A bare name as it stands may well be the program's own.
    const bool hasFolder = last > name, hasExtension = strchr(last, '.');
    const bool mayBeExact = hasFolder || hasExtension, isFile = hasFolder && hasExtension;
    for (const Form& form : isFile ? formsOfFile : forms) {
        if (isExact(form) && !mayBeExact)
            continue;
        char file[PATH_LIMIT];
        int length = snprintf(file, sizeof file, "%s%.*s%s%s%s", folder, int(last - name), name,
                              form.before, last, form.after);
        FileInfo info;
        if (length < int(sizeof file) && DosFindFirst(file, &info) == NO_ERROR)
            return hostPath(file, path, size) == NO_ERROR;
    }
    return false;
}

static void folderOf(const char* hostFile, char* folder, size_t size)
{
    if (processText(hostFile, folder, size) >= size)
        *folder = '\0';
    *const_cast<char*>(lastPartOf(folder)) = '\0';
}

static void programFolder(char* folder, size_t size)
{
    char file[PATH_LIMIT];
    ssize_t length = readlink("/proc/self/exe", file, sizeof file - 1);
    file[length > 0 ? length : 0] = '\0';
    folderOf(file, folder, size);
}

static void libraryFolder(char* folder, size_t size)
{
    Dl_info self;
    dladdr(reinterpret_cast<void*>(libraryFolder), &self);
    folderOf(self.dli_fname, folder, size);
}

#define MODULES_FOLDER "orvik-" ORVIK_VERSION "/"

ReturnCode installedModulesFolder(char* folder, size_t size)
{
    char libraries[PATH_LIMIT];
    libraryFolder(libraries, sizeof libraries);
    int length = snprintf(folder, size, "%s" MODULES_FOLDER, libraries);
    return length < int(size) ? NO_ERROR : ERROR_BUFFER_OVERFLOW;
}

bool isOurs(std::string_view file)
{
    static constexpr std::string_view starts[] = {
        MODULES_FOLDER, "libplatform_kernel.", "libplatform_window.", "libruntel.",
        "libcorvel.",   "libpanelix.",         "libmediox."};
    return std::ranges::any_of(starts, [&](auto start) { return file.starts_with(start); });
}

// In the program's folder, beside the libraries, and in the folder of their modules. Only a name
// that tells a folder is looked for in the current directory.
bool findModuleFile(const char* name, char* path, size_t size)
{
    bool namesFolder = lastPartOf(name) > name;
    if (namesFolder && findIn("", name, path, size))
        return true;
    if (isSeparator(*name) || driveOfName(name))
        return false;

    char folder[PATH_LIMIT];
    programFolder(folder, sizeof folder);
    if (findIn(folder, name, path, size))
        return true;
    libraryFolder(folder, sizeof folder);
    if (findIn(folder, name, path, size))
        return true;
    return installedModulesFolder(folder, sizeof folder) == NO_ERROR &&
           findIn(folder, name, path, size);
}

// The host would load those libraries as well, and two versions would work on the same objects.
// Linkers put the names where addresses are places in the file.
static bool needsOtherVersion(int file, uint64_t place, size_t size)
{
    ElfW(Dyn) entries[200] = {};
    if (pread(file, entries, std::min(size, sizeof entries), place) <= 0)
        return false;
    uint64_t names = 0;
    for (const auto& entry : entries)
        if (entry.d_tag == DT_STRTAB)
            names = entry.d_un.d_ptr;
    return std::ranges::any_of(entries, [=](const auto& entry) {
        char name[50] = "";
        return entry.d_tag == DT_NEEDED &&
               pread(file, name, sizeof name - 1, names + entry.d_un.d_val) > 0 && isOurs(name) &&
               !std::string_view(name).ends_with(".so." ORVIK_VERSION);
    });
}

// Null for a file that can be loaded. The host also loads one that was cut off, and the program
// dies when it reads what is missing.
static const char* faultOf(int file)
{
    static constexpr char damaged[] = "It cannot be read, or is damaged.";
    struct stat status;
    ElfW(Ehdr) header;
    if (fstat(file, &status) != 0 || pread(file, &header, sizeof header, 0) != sizeof header)
        return damaged;
    const uint64_t size = status.st_size;
    for (size_t i = 0; i < header.e_phnum; ++i) {
        ElfW(Phdr) part;
        if (pread(file, &part, sizeof part, header.e_phoff + i * sizeof part) != sizeof part ||
            part.p_offset > size || part.p_filesz > size - part.p_offset)
            return damaged;
        if (part.p_type == PT_DYNAMIC && needsOtherVersion(file, part.p_offset, part.p_filesz))
            return "It was built for another version of the libraries than " ORVIK_VERSION ".";
    }
    return nullptr;
}

static HostModule openByName(const char* name)
{
    void* opened = dlopen(name, RTLD_NOW | RTLD_LOCAL);
    return {opened, opened ? nullptr : dlerror()};
}

HostModule openModuleFile(const char* path)
{
    const int file = open(path, O_RDONLY | O_CLOEXEC);
    const char* const fault = faultOf(file);
    close(file);
    return fault ? HostModule{nullptr, fault} : openByName(path);
}

HostModule openModuleFile(const char* path, int file)
{
    if (const char* fault = faultOf(file))
        return {nullptr, fault};
    if (void* known = dlopen(path, RTLD_NOW | RTLD_NOLOAD))
        return {known, nullptr};
    // A debugger reads the same name, where "/proc/self" means the debugger: one that has such a
    // file of its own, as a pipe, waits for ever. It has no thread with the number of this one.
    char thread[50] = {};
    if (readlink("/proc/thread-self", thread, sizeof thread - 1) <= 0)
        return {nullptr, path};
    // A name that the host has seen before means the module that it loaded then, so each is spelt
    // in a way of its own.
    static constinit std::atomic<uint32_t> count = 0;
    char name[150], *end = name + sprintf(name, "/proc/self/task%s/fd", strrchr(thread, '/'));
    for (uint32_t bits = ++count; bits; bits /= 2)
        end = stpcpy(end, bits % 2 ? "/." : "//");
    sprintf(end, "/%d", file);
    return openByName(name);
}

static HostModule openInAnyForm(const char* name)
{
    for (const Form& form : forms) {
        char file[PATH_LIMIT];
        if (isExact(form) && !strchr(name, '.'))
            continue;
        int length = snprintf(file, sizeof file, "%s%s%s", form.before, name, form.after);
        HostModule module = openByName(file);
        // The host names a file that it found with its folder.
        if (module.opened || strncmp(module.fault, file, length) != 0)
            return module;
    }
    return {nullptr, nullptr};
}

HostModule openFromHost(const char* name)
{
    if (lastPartOf(name) > name || strlen(name) > 255)
        return {nullptr, nullptr};
    HostModule module = openInAnyForm(name);
    if (module.opened || module.fault)
        return module;
    char lower[256];
    char* end = lower;
    while (*name)
        *end++ = tolower(static_cast<unsigned char>(*name++));
    *end = '\0';
    return openInAnyForm(lower);
}
