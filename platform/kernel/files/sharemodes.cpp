/*
 * Keeps the share modes of open files in a table that processes have in common. Claims hang in
 * chains chosen by device and file number; opening compares the new mode with the claims on the
 * same file, then adds its own in front. Chains and free entries are linked through the same
 * field, so they change only under AreaLocked. Closing usually needs no lock: it just clears the
 * claim's process, and a later walk along the chain frees the entry.
 */
#include "platform/kernel/files/sharemodes.h"
#include "platform/kernel/files.h"
#include "platform/kernel/memory/area.h"
#include "platform/kernel/threads/processinfo.h"
#include <atomic>
#include <cerrno>
#include <cstdio>
#include <fcntl.h>
#include <iterator>
#include <sys/stat.h>

static ClaimTable& table() { return area().claims; }

// Higher handles claim nothing, so that one process cannot take the room of all others.
constexpr int HANDLES_OF_PROCESS = 0x10000;
// With one claim for each handle, a process fills at most a quarter of the table: 4 * 65536 =
// 262144.
static_assert(ClaimTable::LIMIT >= 4 * HANDLES_OF_PROCESS);

// The claim that was made last for a handle of this process, so that closing it need ask neither
// the host which file it is, nor others for the lock; 0 where that is not known.
static std::atomic<uint32_t>& claimOf(int handle)
{
    static constinit std::atomic<uint32_t> claims[HANDLES_OF_PROCESS];
    // Handle 65541 shares the slot of handle 5, so whoever uses the number must compare the handle
    // in the claim.
    return claims[uint32_t(handle) % HANDLES_OF_PROCESS];
}

// Where there is no memory to keep claims in, nobody has any.
static bool canBeClaimed(const struct stat& file) { return S_ISREG(file.st_mode) && hasArea(); }

// Needs the handle to be open still. False for pipes, devices and folders, which have no claims.
static bool identify(int handle, FileNumber* file)
{
    struct stat status;
    if (fstat(handle, &status) != 0 || !canBeClaimed(status))
        return false;
    *file = {status.st_dev, status.st_ino};
    return true;
}

// Whoever ended or closed the file by other ways has left his claim behind. One that can't be
// looked at holds.
static bool isAlive(const Claim& claim)
{
    char path[60];
    snprintf(path, sizeof path, "/proc/%u/fd/%d", claim.process, claim.handle);
    struct stat status;
    if (stat(path, &status) != 0)
        return errno != ENOENT && errno != ESRCH;
    // The number may have been given to another file since, so an open handle alone proves
    // nothing.
    return status.st_dev == claim.file.device && status.st_ino == claim.file.number;
}

static uint32_t* chainOf(const FileNumber& file)
{
    return &table().chains[(file.device * 31 + file.number) % ClaimTable::CHAINS];
}

// Takes the link that leads to the entry, be it the chain's head or the next field of the claim
// before, so both are unlinked alike. The lock must be held.
static void removeAt(uint32_t* place)
{
    uint32_t removed = *place;
    Claim& claim = table().entries[removed];
    *place = claim.next;
    // Zero keeps passClaimsTo and giveUp, which reach entries without a chain, from taking this
    // one for their own.
    claim.process = 0;
    claim.next = table().firstFree;
    table().firstFree = removed;
}

enum : uint32_t { READS = 1, WRITES = 2 };

static uint32_t usesOf(uint32_t mode)
{
    // Access modes are numbers, not bits: 0 reads, 1 writes, 2 does both.
    static constexpr uint32_t uses[] = {READS, WRITES, READS | WRITES};
    return uses[mode & ACCESS_MASK];
}

static uint32_t denialsOf(uint32_t mode)
{
    switch (mode & DENY_MASK) {
    case DENY_ALL:
        return READS | WRITES;
    case DENY_WRITE:
        return WRITES;
    case DENY_READ:
        return READS;
    default:
        return 0;
    }
}

static bool collide(uint32_t one, uint32_t other)
{
    // Both directions count. A reader that denies writing collides with a writer that denies
    // nothing, whichever came first.
    return (denialsOf(one) & usesOf(other)) | (denialsOf(other) & usesOf(one));
}

static bool isRefused(const FileNumber& file, uint32_t mode)
{
    uint32_t* place = chainOf(file);
    while (*place) {
        const Claim& claim = table().entries[*place];
        // A chain can hold claims on several files, so the file is compared too. The host is asked
        // about a claim only when it collides, as that is the slow part.
        bool collides = claim.process && claim.file == file && collide(claim.mode, mode);
        if (collides && isAlive(claim))
            return true;
        // After a removal the same place already leads to the next claim, so it must not move on.
        if (collides || !claim.process)
            removeAt(place);
        else
            place = &table().entries[*place].next;
    }
    return false;
}

// Asks the host about each claim in the chains, so add does it only when the table is full. Claims
// that were given up go as well, as there is no process 0.
static void removeDeadClaims()
{
    for (uint32_t& chain : table().chains)
        for (uint32_t* place = &chain; *place;)
            if (isAlive(table().entries[*place]))
                place = &table().entries[*place].next;
            else
                removeAt(place);
}

static bool add(const FileNumber& file, uint32_t process, int handle, uint32_t mode)
{
    bool isFull = !table().firstFree && table().highest + 1 == ClaimTable::LIMIT;
    if (isFull)
        removeDeadClaims();
    uint32_t added = table().firstFree;
    // Freed entries are used first. A fresh one must be committed before highest includes it;
    // place 0 is never handed out, since 0 ends the chains.
    if (added)
        table().firstFree = table().entries[added].next;
    else if (table().highest + 1 < ClaimTable::LIMIT &&
             commitMemory(&table().entries[table().highest + 1], sizeof(Claim)))
        added = ++table().highest;
    else
        return false;
    uint32_t* chain = chainOf(file);
    // The new claim becomes the head of its chain; claimFile relies on this to learn its number.
    table().entries[added] = {file, process, handle, mode, *chain};
    *chain = added;
    return true;
}

// The place that leads to the claim of a handle of this process, or to 0.
static uint32_t* findClaim(const FileNumber& file, int handle)
{
    // The result is never null; it leads to 0 when there is no such claim.
    uint32_t* place = chainOf(file);
    for (uint32_t self = processInfo().id; *place; place = &table().entries[*place].next) {
        const Claim& claim = table().entries[*place];
        if (claim.process == self && claim.handle == handle && claim.file == file)
            break;
    }
    return place;
}

ReturnCode claimFile(int handle, const struct stat& status, uint32_t mode)
{
    if (!canBeClaimed(status))
        return NO_ERROR;
    const FileNumber file = {status.st_dev, status.st_ino};
    // Held from the test to the entry, or two processes could both find the file free.
    AreaLocked lock;
    if (isRefused(file, mode))
        return ERROR_SHARING_VIOLATION;
    // Such a handle is still refused where others object, but leaves no claim for them to see.
    if (handle >= HANDLES_OF_PROCESS)
        return NO_ERROR;
    if (!add(file, processInfo().id, handle, mode))
        return ERROR_SHARING_BUFFER_EXCEEDED;
    claimOf(handle) = *chainOf(file);
    return NO_ERROR;
}

bool isOpen(const char* path)
{
    struct stat status;
    if (lstat(path, &status) != 0 || !canBeClaimed(status))
        return false;
    AreaLocked lock;
    // This mode collides with any live claim, as each one reads or writes. Those of this process
    // count too.
    return isRefused({status.st_dev, status.st_ino}, ACCESS_READ_WRITE | DENY_ALL);
}

// The next claim in the chain clears it away. Others may have done so, and use the entry.
static void giveUp(Claim& claim, int handle)
{
    // Without the lock the entry may by now belong to another process; the exchange clears it only
    // while it still names this one.
    uint32_t self = processInfo().id;
    if (claim.handle == handle)
        std::atomic_ref(claim.process).compare_exchange_strong(self, 0);
}

void releaseFile(int handle)
{
    // The exchange lets only one caller use the number. Claims made by copyClaim are not noted
    // there and are searched for by file below.
    if (const uint32_t known = claimOf(handle).exchange(0))
        return giveUp(table().entries[known], handle);
    FileNumber file;
    if (!identify(handle, &file))
        return;
    AreaLocked lock;
    uint32_t* place = findClaim(file, handle);
    if (*place)
        removeAt(place);
}

uint32_t claimedDenials(int handle)
{
    FileNumber file;
    if (!identify(handle, &file))
        return DENY_NONE;
    AreaLocked lock;
    uint32_t claim = *findClaim(file, handle);
    return claim ? table().entries[claim].mode & DENY_MASK : uint32_t{DENY_NONE};
}

void copyClaim(int handle, int copy)
{
    FileNumber file;
    if (copy >= HANDLES_OF_PROCESS || !identify(handle, &file))
        return;
    // No test for collisions here: a copy of a claim that denies all would be refused because of
    // its original.
    AreaLocked lock;
    if (uint32_t claim = *findClaim(file, handle))
        add(file, processInfo().id, copy, table().entries[claim].mode);
}

// A closed handle gives -1, and one marked close-on-exec does not outlive the start of another
// program.
static bool isInherited(int handle)
{
    int flags = fcntl(handle, F_GETFD);
    return flags >= 0 && !(flags & FD_CLOEXEC);
}

void passClaimsTo(pid_t child)
{
    if (!hasArea())
        return;
    AreaLocked lock;
    uint32_t self = processInfo().id;
    // The end is fixed beforehand, since add may raise highest.
    for (uint32_t i = 1, last = table().highest; i <= last; ++i) {
        // A copy, because add may clear dead claims and reuse entries meanwhile.
        const Claim claim = table().entries[i];
        if (claim.process == self && isInherited(claim.handle))
            add(claim.file, child, claim.handle, claim.mode);
    }
}
