#include "runtime/locale/localemodules.hpp"
#include "platform/kernel/system.h"
#include "runtime/core/crtglobaldata.hpp"
#include "runtime/locale/modulefiles.hpp"
#include "runtime/locale/ownlocale.hpp"
#include <stdio.h>
#include <stdlib.h>
#include <string.h>

static LocaleObject* instantiate(ModuleHandle module, const LocaleMirror** mirror)
{
    static const RuntimeCallbacks callbacks = {malloc, free, _fcvt, atoi, &crtGlobal};
    void* entry;
    if (DosQueryProcAddr(module, 0, "instantiate", &entry) != NO_ERROR)
        return nullptr;
    LocaleObject* locale = reinterpret_cast<InstantiateLocale>(entry)(&callbacks, mirror);
    if (!locale || locale->header.magic != ObjectHeader::MAGIC)
        return nullptr;
    locale->init(locale);
    return locale;
}

static LoadedLocale loadFile(const char* name)
{
    ModuleHandle module;
    if (!loadModuleFile(name, &module))
        return {};
    LoadedLocale loaded = {};
    loaded.locale = instantiate(module, &loaded.mirror);
    if (loaded.locale)
        return loaded;
    DosFreeModule(module);
    return {};
}

// In the directories of LOCPATH and among the installed modules. The current one comes last: others
// may write there.
static LoadedLocale searchFile(const char* name)
{
    LoadedLocale found = {};
    for (LocaleFolders folders; !found.locale && folders.next();)
        found = loadFile(folders.pathOf(name));
    return found.locale ? found : loadFile(ModulePath().add("./").add(name));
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
    found = searchFile(ModulePath().addUpper(name, language).add(folder).add(file));
    if (!found.locale && !isUtf8())
        found = searchFile(ModulePath().addUpper(name, language).add(folder).add("UTF-8.LCL"));
    return {inOwnCodePage(found.locale), found.mirror};
}
