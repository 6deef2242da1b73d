#include "platform/kernel/files/listings.h"
#include "platform/kernel/files.h"
#include "platform/kernel/utf8.h"
#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <ctime>
#include <cwctype>
#include <dirent.h>
#include <fcntl.h>
#include <iterator>
#include <linux/magic.h>
#include <locale.h>
#include <sys/inotify.h>
#include <sys/stat.h>
#include <sys/statfs.h>
#include <unistd.h>
#include <utility>

// A byte that begins no character counts as one.
static char32_t takeLower(const char*& text)
{
    constexpr size_t LONGEST = 4;
    const auto byte = static_cast<unsigned char>(*text);
    char32_t character;
    const int length = decodeUtf8(character, text, LONGEST);
    text += std::max(length, 1);
    if (length <= 1)
        return byte >= 'A' && byte <= 'Z' ? byte | 0x20 : byte;
    static const locale_t utf8 = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    return utf8 ? towlower_l(character, utf8) : character;
}

// Names in any alphabet, of the same length in bytes.
static bool differOnlyInCase(const char* one, const char* other)
{
    if (strlen(one) != strlen(other))
        return false;
    while (*one && *other)
        if (takeLower(one) != takeLower(other))
            return false;
    return *one == *other;
}

// The same for names that differ only in case, and seldom for others.
static uint32_t keyOf(const char* name)
{
    uint32_t key = 0;
    while (*name)
        key = key * 31 + takeLower(name);
    return key;
}

namespace {

struct Name
{
    Name* next;
    uint32_t key;
    char text[];
};

// Plain data, so that tables of it need no start.
struct Listing
{
    bool read(const char* folder);
    void free();
    bool isOf(const struct stat& folder) const;
    const char* find(const char* name) const;

    // Instead of being read again and again, a listing can follow the changes in its folder. What
    // other programs change is known as soon as they have done it.
    bool follow(const char* folder);
    bool isCurrent(const struct stat& folder);

    struct stat status;
    uint32_t count;

private:
    static constexpr uint32_t CHAINS = 4096;
    bool add(const char* name);
    void remove(const char* name);
    bool takeNews();

    Name** chains; // by the names' keys
    int news;      // the handle that tells of changes; 0 when there is none
    pid_t reader;  // of the news; a process that it forks has to look for itself
};

}

bool Listing::read(const char* folder)
{
    DIR* const directory = opendir(folder);
    if (!directory)
        return false;
    chains = static_cast<Name**>(calloc(CHAINS, sizeof *chains));
    bool isWhole = chains;
    while (const dirent* entry = isWhole ? readdir(directory) : nullptr)
        isWhole = add(entry->d_name);
    closedir(directory);
    if (!isWhole)
        free();
    return isWhole;
}

bool Listing::add(const char* text)
{
    const size_t size = strlen(text) + 1;
    auto* const name = static_cast<Name*>(malloc(sizeof(Name) + size));
    if (!name)
        return false;
    name->key = keyOf(text);
    memcpy(name->text, text, size);
    name->next = std::exchange(chains[name->key % CHAINS], name);
    ++count;
    return true;
}

void Listing::remove(const char* text)
{
    Name** place = &chains[keyOf(text) % CHAINS];
    while (*place && strcmp((*place)->text, text) != 0)
        place = &(*place)->next;
    if (!*place)
        return;
    ::free(std::exchange(*place, (*place)->next));
    --count;
}

void Listing::free()
{
    for (uint32_t i = 0; chains && i < CHAINS; ++i)
        while (Name* name = chains[i])
            ::free(std::exchange(chains[i], name->next));
    ::free(chains);
    if (news)
        close(news);
    *this = {};
}

bool Listing::isOf(const struct stat& folder) const
{
    return status.st_ino == folder.st_ino && status.st_dev == folder.st_dev;
}

const char* Listing::find(const char* name) const
{
    const uint32_t key = keyOf(name);
    for (const Name* candidate = chains[key % CHAINS]; candidate; candidate = candidate->next)
        if (candidate->key == key && differOnlyInCase(candidate->text, name))
            return candidate->text;
    return nullptr;
}

// The host tells nothing of what other machines change.
static bool isOnlyOurs(const char* folder)
{
    static constexpr long systems[] = {EXT4_SUPER_MAGIC, XFS_SUPER_MAGIC, BTRFS_SUPER_MAGIC,
                                       F2FS_SUPER_MAGIC, TMPFS_MAGIC,     OVERLAYFS_SUPER_MAGIC};
    struct statfs info;
    return statfs(folder, &info) == 0 && std::ranges::count(systems, info.f_type);
}

bool Listing::follow(const char* folder)
{
    // A program that closes all handles, also those that it doesn't know, gets no such number soon.
    constexpr int HIGH_NUMBER = 900;
    const struct stat expected = status;
    free();
    if (!isOnlyOurs(folder))
        return false;
    const int made = inotify_init1(IN_CLOEXEC | IN_NONBLOCK);
    if (made < 0)
        return false;
    news = std::max(fcntl(made, F_DUPFD_CLOEXEC, HIGH_NUMBER), 0);
    close(made);
    reader = getpid();
    return news && inotify_add_watch(news, folder, IN_CREATE | IN_DELETE | IN_MOVE) >= 0 &&
           stat(folder, &status) == 0 && isOf(expected) && read(folder);
}

// False when some were lost, or the folder is gone.
bool Listing::takeNews()
{
    alignas(inotify_event) char events[4096];
    ssize_t size;
    while ((size = ::read(news, events, sizeof events)) > 0)
        for (const char* place = events; place < events + size;) {
            const auto* event = reinterpret_cast<const inotify_event*>(place);
            place += sizeof *event + event->len;
            if (!event->len)
                return false;
            remove(event->name);
            if (event->mask & (IN_CREATE | IN_MOVED_TO) && !add(event->name))
                return false;
        }
    return errno == EAGAIN;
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

bool Listing::isCurrent(const struct stat& folder)
{
    if (!news)
        return memcmp(&status.st_mtim, &folder.st_mtim, sizeof status.st_mtim) == 0;
    const bool isQuiet = isSettled(folder);
    if (reader != getpid() || !takeNews())
        return false;
    if (isQuiet) {
        close(std::exchange(news, 0));
        status = folder;
    }
    return true;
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
    for (Listing& listing : kept) {
        if (!listing.isOf(folder))
            continue;
        if (listing.isCurrent(folder)) {
            *isFound = take(listing.find(name), name);
            return true;
        }
        listing.free();
    }
    return false;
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
        constexpr uint32_t FEW_NAMES = 200;
        const bool isQuiet = isSettled(listing.status);
        if (!listing.read(folder))
            return errno == EMFILE ? ERROR_TOO_MANY_OPEN_FILES : ERROR_FILE_NOT_FOUND;
        isFound = take(listing.find(lastPart), lastPart);
        if (isQuiet || (listing.count > FEW_NAMES && listing.follow(folder)))
            keep(listing);
        listing.free();
    }
    return isFound ? NO_ERROR : ERROR_FILE_NOT_FOUND;
}
