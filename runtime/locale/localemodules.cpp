#include "runtime/locale/localemodules.hpp"
#include "platform/kernel/files.h"
#include "platform/kernel/modules.h"
#include "platform/kernel/system.h"
#include "runtime/core/crtglobaldata.hpp"
#include "runtime/core/pathlist.hpp"
#include <stdio.h>
#include <stdlib.h>
#include <string.h>

// A path that is put together; one that grows too long stays empty.
class ModulePath
{
public:
    ModulePath& add(const char* part, size_t length)
    {
        isWhole &= used + length < sizeof text;
        if (isWhole) {
            memcpy(text + used, part, length);
            used += length;
        }
        text[isWhole ? used : 0] = '\0';
        return *this;
    }
    ModulePath& add(const char* part) { return add(part, strlen(part)); }
    ModulePath& addUpper(const char* part, size_t length)
    {
        for (; length; --length, ++part) {
            char upper = toupper(static_cast<unsigned char>(*part));
            add(&upper, 1);
        }
        return *this;
    }
    operator const char*() const { return text; }

private:
    char text[PATH_LIMIT] = "";
    size_t used = 0;
    bool isWhole = true;
};

static LocaleObject* instantiate(ModuleHandle module, const LocaleMirror** mirror)
{
    static const RuntimeCallbacks callbacks = {malloc, free, _fcvt, atoi, &crtGlobal};
    void* entry;
    if (DosQueryProcAddr(module, 0, "instantiate", &entry) != NO_ERROR)
        return nullptr;
    LocaleObject* locale = reinterpret_cast<InstantiateLocale>(entry)(&callbacks, mirror);
    return locale && locale->header.magic == ObjectHeader::MAGIC ? locale : nullptr;
}

static LoadedLocale loadFile(const char* name)
{
    char path[PATH_LIMIT];
    ModuleHandle module;
    if (hostPath(name, path, sizeof path) != NO_ERROR || !isOwnedByUserOrSystem(path) ||
        DosLoadModule(nullptr, 0, path, &module) != NO_ERROR)
        return {};
    LoadedLocale loaded = {};
    loaded.locale = instantiate(module, &loaded.mirror);
    if (loaded.locale)
        return loaded;
    DosFreeModule(module);
    return {};
}

// In the current directory, in those of LOCPATH, and among the installed modules.
static LoadedLocale searchFile(const char* name)
{
    LoadedLocale found = loadFile(ModulePath().add("./").add(name));
    PathList folders(getenv("LOCPATH"));
    while (!found.locale && folders.next())
        found =
            loadFile(ModulePath().add(folders.directory(), folders.length()).add("/").add(name));
    char installed[PATH_LIMIT];
    if (!found.locale && installedModulesFolder(installed, sizeof installed) == NO_ERROR)
        found = loadFile(ModulePath().add(installed).add("locale/").add(name));
    return found;
}

static LoadedLocale loadNamedFile(const char* name)
{
    const char* last = name;
    for (const char* c = name; *c; ++c)
        if (*c == '\\' || *c == '/')
            last = c + 1;
    return loadFile(ModulePath().add(name).add(strchr(last, '.') ? "" : ".LCL"));
}

LoadedLocale loadLocale(const char* name)
{
    if (strpbrk(name, "\\/") || (name[0] && name[1] == ':'))
        return loadNamedFile(name);

    size_t language = strcspn(name, ".@");
    const char* codeSet = name + language + (name[language] == '.');
    size_t codeSetLength = name[language] == '.' ? strcspn(codeSet, "@") : 0;
    const char* variant = codeSet + codeSetLength;
    const char* folder = stricmp(variant, "@euro") == 0 ? "/euro/" : "/";
    if (codeSetLength)
        return searchFile(ModulePath()
                              .addUpper(name, language)
                              .add(folder)
                              .addUpper(codeSet, codeSetLength)
                              .add(".LCL"));

    LoadedLocale found = searchFile(ModulePath().addUpper(name, language).add(".LCL"));
    uint32_t codePage;
    if (found.locale || DosQueryCp(&codePage) != NO_ERROR)
        return found;
    char file[30];
    sprintf(file, "Mirex-%03i.LCL", codePage);
    return searchFile(ModulePath().addUpper(name, language).add(folder).add(file));
}
