#include "platform/kernel/system/messagefiles.h"
#include "platform/kernel/files/drives.h"
#include "platform/kernel/modules.h"
#include <atomic>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <iterator>
#include <pthread.h>
#include <unistd.h>

constexpr size_t LARGEST_MESSAGE_FILE = 16 << 20;

// The layer's own messages are asked for in this directory of the boot drive.
static constexpr char systemDirectory[] = ":\\HALVEX\\SYSTEM\\";

static int openReadOnly(const char* path) { return open(path, O_RDONLY | O_CLOEXEC); }

// With a drive letter or backslashes, perhaps, and in any case.
static int openInAnyForm(const char* name)
{
    char path[PATH_LIMIT];
    if (hostPath(name, path, sizeof path) == NO_ERROR)
        return openReadOnly(path);
    errno = ENOENT;
    return -1;
}

static int openIn(const char* hostFolder, const char* name)
{
    char host[PATH_LIMIT], joined[PATH_LIMIT];
    const HostText hostName(name);
    const int length =
        snprintf(host, sizeof host, "%s/%s", hostFolder, static_cast<const char*>(hostName));
    const bool fits =
        length < int(sizeof host) && processText(host, joined, sizeof joined) < sizeof joined;
    return openInAnyForm(fits ? joined : "");
}

// Installed files lie beside the modules of their version.
static char installedFolder[PATH_LIMIT];
static void findInstalledFolder()
{
    installedModulesFolder(installedFolder, sizeof installedFolder);
    const HostText folder(installedFolder);
    if (access(folder, F_OK) != 0)
        dprintf(STDERR_FILENO, "Errors have no texts: there is no folder %s.\n",
                static_cast<const char*>(folder));
}

static int openInstalled(const char* name)
{
    static pthread_once_t isFound = PTHREAD_ONCE_INIT;
    pthread_once(&isFound, findInstalledFolder);
    char path[PATH_LIMIT];
    int length = snprintf(path, sizeof path, "%s%s", installedFolder, name);
    return length < int(sizeof path) ? openReadOnly(HostText(path)) : -1;
}

// Installed files are read once and stay, and nobody looks for others of their names from then on.
// No lock guards them: a program may fail in here, too.
struct KeptFile
{
    char name[32];
    std::atomic<const char*> text; // null until the name is complete
};
static constinit KeptFile keptFiles[16] = {};
static constinit std::atomic<uint32_t> keptCount = 0;

static const char* findKept(const char* name)
{
    for (KeptFile& file : keptFiles) {
        const char* text = file.text.load(std::memory_order_acquire);
        if (text && strcmp(file.name, name) == 0)
            return text;
    }
    return nullptr;
}

static bool keep(const char* name, const char* text)
{
    if (strlen(name) >= sizeof KeptFile::name || keptCount >= std::size(keptFiles))
        return false;
    uint32_t place = keptCount++;
    if (place >= std::size(keptFiles))
        return false;
    strcpy(keptFiles[place].name, name);
    keptFiles[place].text.store(text, std::memory_order_release);
    return true;
}

void MessageTexts::read(int file)
{
    if (file < 0) {
        bool isMissing = errno == ENOENT || errno == ENOTDIR;
        code = isMissing ? ERROR_MESSAGE_FILE_NOT_FOUND : ERROR_MESSAGE_FILE_UNREADABLE;
        return;
    }
    own = readWholeFile(file, LARGEST_MESSAGE_FILE);
    close(file);
    text = own.bytes;
    code = text ? ReturnCode{NO_ERROR} : ERROR_MESSAGE_FILE_UNREADABLE;
}

void MessageTexts::readInstalled(const char* name)
{
    read(openInstalled(name));
    if (text && keep(name, text))
        own = {};
}

static int openOwn(const char* name)
{
    int file = openReadOnly(HostText(name));
    const char* folder = secure_getenv("ORVIK_MESSAGES");
    return file < 0 && errno == ENOENT && folder ? openIn(folder, name) : file;
}

MessageTexts::MessageTexts(const char* name, Place place)
{
    // Not kept, or nobody would look for the file before it any more.
    if (place == INSTALLED) {
        read(openInstalled(lastPartOf(name)));
        return;
    }
    constexpr size_t length = sizeof systemDirectory - 1;
    if (*name && strncmp(name + 1, systemDirectory, length) == 0)
        name += 1 + length;
    text = findKept(name);
    if (text)
        return;
    bool isPath = strpbrk(HostText(name), "/\\:");
    int file = isPath ? openInAnyForm(name) : openOwn(name);
    bool mayBeInstalled = !isPath && file < 0 && errno == ENOENT;
    if (mayBeInstalled)
        readInstalled(name);
    else
        read(file);
}
