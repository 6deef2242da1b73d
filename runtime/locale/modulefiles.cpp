#include "runtime/locale/modulefiles.hpp"
#include "runtime/processes/environment.hpp"
#include <ctype.h>
#include <string.h>

ModulePath& ModulePath::add(const char* part, size_t length)
{
    isWhole &= used + length < sizeof text;
    if (isWhole) {
        memcpy(text + used, part, length);
        used += length;
    }
    text[isWhole ? used : 0] = '\0';
    return *this;
}

ModulePath& ModulePath::addUpper(const char* part, size_t length)
{
    for (; length; --length, ++part) {
        char upper = toupper(static_cast<unsigned char>(*part));
        add(&upper, 1);
    }
    return *this;
}

const char* listedLocaleFolders()
{
    const char* const list = placeInEnvironment("LOCPATH");
    return list ? list : "";
}

LocaleFolders::LocaleFolders() : listed(listedLocaleFolders())
{
    if (installedModulesFolder(installed, sizeof installed) != NO_ERROR)
        *installed = '\0';
}

bool LocaleFolders::next()
{
    if (listed.nextEntry())
        return true;
    const bool isFirst = !isAtInstalled && *installed;
    isAtInstalled = true;
    return isFirst;
}

ModulePath LocaleFolders::pathOf(const char* file) const
{
    ModulePath path;
    if (isAtInstalled)
        path.add(installed).add("locale");
    else if (listed.length())
        path.add(listed.directory(), listed.length());
    else
        path.add(".");
    return path.add("/").add(file);
}

bool loadModuleFile(const char* name, ModuleHandle* module)
{
    char whole[PATH_LIMIT];
    return DosQueryFullName(name, whole, sizeof whole) == NO_ERROR &&
           loadTrustedModule(whole, module) == NO_ERROR;
}
