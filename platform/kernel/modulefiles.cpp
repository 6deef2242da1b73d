/*
 * Finds the file that a module's name means, and has the host's loader open modules.
 * findModuleFile() goes through the folders in turn, and findIn() tries the possible file names in
 * each. openFromHost() leaves the search to the loader instead, with the name as given and then in
 * lower case. Where a HostModule has neither a handle nor a fault, no form of the name led to a
 * file.
 */
#include "platform/kernel/drives.h"
#include "platform/kernel/module.h"
#include <cctype>
#include <cstdio>
#include <cstring>
#include <dlfcn.h>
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

static const char* lastPartOf(const char* name)
{
    const char* last = name + (driveOfName(name) ? 2 : 0);
    for (const char* c = last; *c; ++c)
        if (isSeparator(*c))
            last = c + 1;
    return last;
}

static bool findIn(const char* folder, const char* name, char* path, size_t size)
{
    // A bare "editor" is tried as editor.so, libeditor.so and editor.res, but not as it stands.
    // "editor.x" is tried as it stands too, after the first two, and "sub/editor.x" before all
    // others.
    const char* last = lastPartOf(name);
    // A bare name as it stands may well be the program's own.
    bool hasFolder = last > name, hasExtension = strchr(last, '.');
    bool mayBeExact = hasFolder || hasExtension;
    for (const Form& form : hasFolder&& hasExtension ? formsOfFile : forms) {
        if (isExact(form) && !mayBeExact)
            continue;
        char file[PATH_LIMIT];
        // The prefix belongs to the last part, not to the whole name: "sub/abc" with "lib" and
        // ".so" becomes "sub/libabc.so" behind the folder.
        int length = snprintf(file, sizeof file, "%s%.*s%s%s%s", folder, int(last - name), name,
                              form.before, last, form.after);
        FileInfo info;
        // A path that was cut would name another file, so it isn't looked for. The first hit ends
        // the search, even when its host path can't be had.
        if (length < int(sizeof file) && DosFindFirst(file, &info) == NO_ERROR)
            return hostPath(file, path, size) == NO_ERROR;
    }
    return false;
}

static void programFolder(char* folder, size_t size)
{
    // readlink() writes no ending null, hence the byte kept free for it. A failure leaves an empty
    // text.
    ssize_t length = readlink("/proc/self/exe", folder, size - 1);
    folder[length > 0 ? length : 0] = '\0';
    *const_cast<char*>(lastPartOf(folder)) = '\0';
}

static void libraryFolder(char* folder, size_t size)
{
    Dl_info self;
    // The function's own address leads to the library that this code was linked into.
    dladdr(reinterpret_cast<void*>(libraryFolder), &self);
    snprintf(folder, size, "%s", self.dli_fname);
    *const_cast<char*>(lastPartOf(folder)) = '\0';
}

ReturnCode installedModulesFolder(char* folder, size_t size)
{
    char libraries[PATH_LIMIT];
    libraryFolder(libraries, sizeof libraries);
    int length = snprintf(folder, size, "%sorvik/", libraries);
    return length < int(size) ? NO_ERROR : ERROR_BUFFER_OVERFLOW;
}

// In the program's folder, beside the libraries, and in their folder "orvik". Only a name that
// tells a folder is looked for in the current directory.
bool findModuleFile(const char* name, char* path, size_t size)
{
    bool namesFolder = lastPartOf(name) > name;
    if (namesFolder && findIn("", name, path, size))
        return true;
    // A relative name with a folder goes on: "sub/abc" is looked for below each of the following
    // folders too.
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

HostModule openModuleFile(const char* path)
{
    // RTLD_NOW makes a missing function fail here and not at its first call. The fault's text
    // belongs to the loader, and a later call to it may overwrite the text.
    void* opened = dlopen(path, RTLD_NOW | RTLD_LOCAL);
    return {opened, opened ? nullptr : dlerror()};
}

static HostModule openInAnyForm(const char* name)
{
    for (const Form& form : forms) {
        char file[PATH_LIMIT];
        if (isExact(form) && !strchr(name, '.'))
            continue;
        int length = snprintf(file, sizeof file, "%s%s%s", form.before, name, form.after);
        // A fault that starts with the very name asked for means that nothing was found, so the
        // next form gets its turn. One that starts with "/usr/lib/libabc.so" or with another
        // library's name tells of a file that was found but can't be loaded, and is returned.
        HostModule module = openModuleFile(file);
        // The host names a file that it found with its folder.
        if (module.opened || strncmp(module.fault, file, length) != 0)
            return module;
    }
    return {nullptr, nullptr};
}

HostModule openFromHost(const char* name)
{
    // The limit of 255 lets the lower-case copy and its null fit in 256 bytes.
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
