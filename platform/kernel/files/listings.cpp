#include "platform/kernel/files/listings.h"
#include "platform/kernel/files.h"
#include <cerrno>
#include <climits>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <ctime>
#include <cwchar>
#include <cwctype>
#include <dirent.h>
#include <iterator>
#include <locale.h>
#include <strings.h>
#include <sys/stat.h>
#include <utility>

static wchar_t nextLower(const char** text, locale_t utf8)
{
    wchar_t character = 0;
    mbstate_t state = {};
    size_t length = mbrtowc(&character, *text, MB_LEN_MAX, &state);
    bool isDamaged = length > MB_LEN_MAX;
    if (isDamaged)
        character = static_cast<unsigned char>(**text);
    *text += isDamaged ? 1 : length;
    return towlower_l(character, utf8);
}

// Names in any alphabet, of the same length in bytes.
static bool differOnlyInCase(const char* one, const char* other)
{
    if (strcasecmp(one, other) == 0)
        return true;
    if (strlen(one) != strlen(other))
        return false;
    static const locale_t utf8 = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    if (!utf8)
        return false;
    locale_t previous = uselocale(utf8);
    bool isSame = true;
    while (isSame && *one && *other)
        isSame = nextLower(&one, utf8) == nextLower(&other, utf8);
    uselocale(previous);
    return isSame;
}

// The same for names that differ only in case, and seldom for others.
static uint32_t keyOf(const char* name)
{
    uint32_t key = 0;
    for (; *name; ++name)
        key = key * 31 + (*name & 0x80 ? 0x80 : *name | 0x20);
    return key;
}

// Plain data, so that tables of it need no start.
struct Listing
{
    bool read(const char* folder);
    void free();
    bool isOf(const struct stat& folder) const;
    const char* find(const char* name) const;

    struct stat status;
    dirent** entries;
    uint32_t* keys;
    int count;
};

bool Listing::read(const char* folder)
{
    count = scandir(folder, &entries, nullptr, nullptr);
    if (count < 0)
        return false;
    keys = static_cast<uint32_t*>(malloc(count * sizeof *keys));
    for (int i = 0; keys && i < count; ++i)
        keys[i] = keyOf(entries[i]->d_name);
    return true;
}

void Listing::free()
{
    while (count > 0)
        ::free(entries[--count]);
    ::free(entries);
    ::free(keys);
}

bool Listing::isOf(const struct stat& folder) const
{
    return count && status.st_ino == folder.st_ino && status.st_dev == folder.st_dev &&
           memcmp(&status.st_mtim, &folder.st_mtim, sizeof status.st_mtim) == 0;
}

const char* Listing::find(const char* name) const
{
    uint32_t key = keyOf(name);
    for (int i = 0; i < count; ++i)
        if ((!keys || keys[i] == key) && differOnlyInCase(entries[i]->d_name, name))
            return entries[i]->d_name;
    return nullptr;
}

static bool take(const char* found, char* name)
{
    if (found)
        memcpy(name, found, strlen(name));
    return found;
}

static Listing kept[32];
Lock listingsLock;

// False when the folder has to be read. What was found there goes into the name.
static bool askKept(const struct stat& folder, char* name, bool* isFound)
{
    Locked lock(listingsLock);
    for (const Listing& listing : kept) {
        if (listing.isOf(folder)) {
            *isFound = take(listing.find(name), name);
            return true;
        }
    }
    return false;
}

// A further change shows only in a later time. Hosts count in steps of at most 10 milliseconds, or
// of two seconds when they know no fractions.
static bool isSettled(const struct stat& folder)
{
    timespec now;
    clock_gettime(CLOCK_REALTIME_COARSE, &now);
    const timespec& change = folder.st_mtim;
    const int64_t milliseconds =
        (now.tv_sec - change.tv_sec) * 1000L + (now.tv_nsec - change.tv_nsec) / 1'000'000;
    return milliseconds > (change.tv_nsec ? 20 : 2000);
}

static void keep(Listing& listing)
{
    static size_t next;
    Locked lock(listingsLock);
    std::swap(kept[next++ % std::size(kept)], listing);
}

ReturnCode adoptCase(const char* path, char* lastPart)
{
    char folder[PATH_LIMIT] = ".";
    if (lastPart > path)
        snprintf(folder, sizeof folder, "%.*s", int(lastPart - path), path);
    Listing listing = {};
    if (stat(folder, &listing.status) != 0)
        return ERROR_FILE_NOT_FOUND;

    bool isFound;
    if (!askKept(listing.status, lastPart, &isFound)) {
        const bool mayKeep = isSettled(listing.status);
        if (!listing.read(folder))
            return errno == EMFILE ? ERROR_TOO_MANY_OPEN_FILES : ERROR_FILE_NOT_FOUND;
        isFound = take(listing.find(lastPart), lastPart);
        if (mayKeep)
            keep(listing);
        listing.free();
    }
    return isFound ? NO_ERROR : ERROR_FILE_NOT_FOUND;
}
