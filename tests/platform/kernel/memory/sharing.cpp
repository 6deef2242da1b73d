// What processes hand each other: memory, queue elements, and the ways in which files are open.
#include "check.h"
#include "platform/kernel/exceptions.h"
#include "platform/kernel/files.h"
#include "platform/kernel/memory.h"
#include "platform/kernel/queues.h"
#include "platform/kernel/semaphores.h"
#include "platform/kernel/threads.h"
#include "platform/kernel/windowprograms.h"
#include <atomic>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <sched.h>
#include <string>
#include <sys/mount.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

constexpr uint32_t SHARED = MEMORY_READ | MEMORY_WRITE | MEMORY_COMMIT | MEMORY_GIVEABLE;

// Holds the process id, so that runs at the same time don't clash and a child can work the name
// out from its PARENT.
static std::string queueName(uint32_t processId)
{
    return "\\QUEUES\\TEST" + std::to_string(processId);
}

// Writes an element to the queue of the process whose id it is given, and frees its own use.
CHILD(writesToQueue)
{
    uint32_t owner, queue;
    const uint32_t parent = atoi(getenv("PARENT"));
    if (DosOpenQueue(&owner, &queue, queueName(parent).c_str()) || owner != parent)
        return 1;
    void* text;
    if (DosAllocSharedMem(&text, nullptr, 1033, SHARED))
        return 2;
    strcpy(static_cast<char*>(text), "ORVIK: a line");
    // The order matters: the reader is given its use before it can see the element, and the
    // sender's own use goes last, when the reader's already holds the block.
    if (DosGiveSharedMem(text, owner, MEMORY_READ) || DosWriteQueue(queue, 12345, -14, text, 0) ||
        DosFreeMem(text))
        return 3;
    printf("%p %d", text, getpid());
    return 0;
}

TEST("a queue element reaches another process at the same address, and outlives its sender")
{
    uint32_t queue;
    CHECK_EQUAL(DosCreateQueue(&queue, queueName(getpid()).c_str()), NO_ERROR);
    const std::string parent = "PARENT=" + std::to_string(getpid());
    const char* variables[] = {parent.c_str(), nullptr};
    check::Ending child = check::run(writesToQueue, "", variables);
    CHECK_EQUAL(child.exitCode, 0);

    QueueElement element;
    // The child has ended by now, so the element and its block must have outlived it. No waiting
    // is needed, as both are already there.
    CHECK_EQUAL(DosReadQueue(queue, &element, 0), NO_ERROR);
    CHECK_EQUAL(element.request, 12345);
    CHECK_EQUAL(element.size, -14);
    CHECK_EQUAL(static_cast<const char*>(element.address), "ORVIK: a line");
    char expected[40];
    snprintf(expected, sizeof expected, "%p %u", element.address, element.senderId);
    CHECK_EQUAL(child.output, expected);

    CHECK_EQUAL(DosFreeMem(element.address), NO_ERROR);
    CHECK_EQUAL(DosFreeMem(element.address), ERROR_INVALID_ADDRESS);
    CHECK_EQUAL(DosReadQueue(queue, &element, 1), ERROR_TIMEOUT);
    CHECK_EQUAL(DosCloseQueue(queue), NO_ERROR);
    CHECK_EQUAL(DosWriteQueue(queue, 0, 0, nullptr, 0), ERROR_QUEUE_NOT_FOUND);
}

TEST("a queue gives elements by priority, then in the order of writing")
{
    uint32_t queue;
    CHECK_EQUAL(DosCreateQueue(&queue, queueName(getpid()).c_str()), NO_ERROR);
    CHECK_EQUAL(DosCreateQueue(&queue, queueName(getpid()).c_str()), ERROR_DUPLICATE_NAME);
    // Requests 0 to 5 get the priorities 0, 1, 2, 0, 1, 2. The highest goes first, so 2 and 5 are
    // read before 1 and 4, and 0 and 3 come last.
    for (uint32_t request = 0; request < 6; ++request)
        CHECK_EQUAL(DosWriteQueue(queue, request, 0, nullptr, request % 3), NO_ERROR);
    for (uint32_t expected : {2, 5, 1, 4, 0, 3}) {
        QueueElement element;
        CHECK_EQUAL(DosReadQueue(queue, &element, 0), NO_ERROR);
        CHECK_EQUAL(element.request, expected);
    }
    CHECK_EQUAL(DosCloseQueue(queue), NO_ERROR);
}

TEST("a shared block goes with its last use")
{
    void* block;
    CHECK_EQUAL(DosAllocSharedMem(&block, nullptr, 5000, SHARED), NO_ERROR);
    // Giving the block to the process that has it counts as a second use, so the first DosFreeMem
    // leaves it readable and the second takes it away. The 5000 bytes fill two pages, which is why
    // 8192 can be written.
    CHECK_EQUAL(DosGiveSharedMem(block, getpid(), MEMORY_READ), NO_ERROR);
    memset(block, 0xAA, 8192);
    CHECK_EQUAL(DosFreeMem(block), NO_ERROR);
    CHECK_EQUAL(*static_cast<unsigned char*>(block), 0xAA);
    CHECK_EQUAL(DosFreeMem(block), NO_ERROR);
    CHECK_EQUAL(DosFreeMem(block), ERROR_INVALID_ADDRESS);

    CHECK_EQUAL(DosAllocSharedMem(&block, nullptr, 8192, SHARED), NO_ERROR);
    for (int i = 0; i < 8192; ++i)
        CHECK_EQUAL(static_cast<char*>(block)[i], 0);
    CHECK_EQUAL(DosGiveSharedMem(block, 0x7FFFFFFF, MEMORY_READ), ERROR_INVALID_PARAMETER);
    CHECK_EQUAL(DosFreeMem(block), NO_ERROR);
}

// The block is reserved without being committed, so its size costs addresses rather than memory.
// The text goes 100 bytes before the end, far from the pages at the start.
constexpr size_t LARGE = 200'000'000;
static char* endOf(void* largeBlock) { return static_cast<char*>(largeBlock) + LARGE - 100; }

CHILD(leavesBlockBehind)
{
    void* block;
    if (DosAllocSharedMem(&block, nullptr, LARGE, SHARED & ~MEMORY_COMMIT))
        return 1;
    strcpy(endOf(block), "cut and pasted");
    printf("%p", block);
    // The child ends without freeing its own use; what keeps the block is the use given to the
    // parent here. The call's code, 0 on success, is the exit code.
    return DosGiveSharedMem(block, getppid(), MEMORY_READ);
}

TEST("a block that was given away stays when its process has ended, and needs no call to be used")
{
    void* own; // this process has the area, but not what the other makes there
    CHECK_EQUAL(DosAllocSharedMem(&own, nullptr, 1, SHARED), NO_ERROR);
    CHECK_EQUAL(DosFreeMem(own), NO_ERROR);
    check::Ending child = check::run(leavesBlockBehind);
    CHECK_EQUAL(child.exitCode, 0);
    void* block = nullptr;
    CHECK_EQUAL(sscanf(child.output, "%p", &block), 1);
    // Read with no call of DosGetSharedMem first: the address alone must do, though the block was
    // made in another process.
    CHECK_EQUAL(endOf(block), "cut and pasted");
    CHECK_EQUAL(DosFreeMem(block), NO_ERROR);
}

// Does all that changes what processes share, until it is killed.
[[noreturn]] static void shareForever(const std::string& mutexName)
{
    for (;;) {
        uint32_t mutex, event;
        void* block;
        createOrOpenMutexSem(mutexName.c_str(), &mutex);
        WinRequestMutexSem(mutex, WAIT_FOREVER);
        DosCreateEventSem(nullptr, &event, SEMAPHORE_SHARED, false);
        DosAllocSharedMem(&block, nullptr, 10000, SHARED);
        DosGiveSharedMem(block, getppid(), MEMORY_READ);
        DosFreeMem(block);
        DosCloseEventSem(event);
        DosReleaseMutexSem(mutex);
        DosCloseMutexSem(mutex);
    }
}

TEST("processes may die at any moment")
{
    const std::string name = "\\SEM32\\MORTAL" + std::to_string(getpid());
    for (int i = 0; i < 100; ++i) {
        pid_t child = fork();
        if (child == 0)
            shareForever(name);
        CHECK(child > 0);
        if (child < 0) // the signal would reach every process of the user
            break;
        // Grows from 300 to 993 microseconds, so the kills fall on different points of the loop.
        usleep(300 + 7 * i);
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
    }
    uint32_t mutex;
    // With its last holder killed, the name must be gone and free to be made anew. The new mutex
    // is created as owned, which is why it can be released at once.
    CHECK_EQUAL(DosOpenMutexSem(name.c_str(), &mutex), ERROR_SEMAPHORE_NOT_FOUND);
    CHECK_EQUAL(DosCreateMutexSem(name.c_str(), &mutex, 0, true), NO_ERROR);
    CHECK_EQUAL(DosReleaseMutexSem(mutex), NO_ERROR);
    CHECK_EQUAL(DosCloseMutexSem(mutex), NO_ERROR);
}

// Says yes if a block can be taken and freed. It may be held up for as long as a stopped process
// has what it waits for, so the children that call it beside one set an alarm first.
static bool canShare()
{
    void* block;
    return !DosAllocSharedMem(&block, nullptr, 1, SHARED) && !DosFreeMem(block);
}

// Stops others as Ctrl-Z does, in a session with a terminal.
CHILD(stopsOthers)
{
    const int terminal = posix_openpt(O_RDWR | O_NOCTTY);
    // setsid leaves the old terminal behind, and opening the other end without O_NOCTTY makes it
    // the terminal of the new session.
    if (setsid() < 0 || grantpt(terminal) || unlockpt(terminal) ||
        open(ptsname(terminal), O_RDWR) < 0)
        return 1;
    alarm(60); // who is held up waits for ever
    for (int i = 0; i < 50; ++i) {
        const pid_t child = fork();
        if (child == 0)
            shareForever("\\SEM32\\STOPPED" + std::to_string(getpid()));
        // SIGTSTP does not stop a process in an orphaned group. In a group of its own, with a
        // parent in another group of the same session, the child can be stopped.
        if (child < 0 || setpgid(child, child)) // nobody could let the first group go on
            return 2;
        usleep(2000 + 7 * i);
        kill(child, SIGTSTP);
        int status;
        waitpid(child, &status, WUNTRACED);
        const bool works = WIFSTOPPED(status) && canShare();
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        if (!works)
            return 3;
    }
    return 0;
}

TEST("a program that is stopped from its terminal holds up no other")
{
    CHECK_EQUAL(check::run(stopsOthers).exitCode, 0);
}

static int32_t shareAtSignal(ExceptionReport* report, ExceptionRegistration*, ExceptionContext*,
                             void*)
{
    const bool isShared = report->number == XCPT_SIGNAL && canShare();
    return isShared ? XCPT_CONTINUE_EXECUTION : XCPT_CONTINUE_SEARCH;
}

// Shares while another is stopped, most often with the lock, and is interrupted meanwhile.
CHILD(sharesInHandler)
{
    ExceptionRegistration handler = {nullptr, shareAtSignal};
    DosSetSignalExceptionFocus(1);
    DosSetExceptionHandler(&handler);
    bool works = canShare();
    alarm(60);
    for (int i = 0; i < 5; ++i) {
        const pid_t child = fork();
        if (child == 0)
            shareForever("\\SEM32\\HALTED");
        if (child < 0)
            return 2;
        usleep(2000 + 7 * i);
        // Unlike SIGTSTP this can't be caught or put off, so the child may stop in the midst of a
        // change that others must wait for.
        kill(child, SIGSTOP);
        waitpid(child, nullptr, WUNTRACED);
        std::atomic<bool> isOver = false;
        // While the main thread goes on sharing, perhaps waiting for the stopped child, this one
        // interrupts the process and, 300 milliseconds later, kills the child so that the wait can
        // end. isOver is atomic because both threads use it.
        std::thread other([&] {
            kill(getpid(), SIGINT);
            usleep(300'000);
            kill(child, SIGKILL);
            isOver = true;
        });
        while (!isOver)
            works = canShare() && works;
        other.join();
        waitpid(child, nullptr, 0);
    }
    // The registration lies on this function's stack, so it must be taken off before the function
    // returns.
    DosUnsetExceptionHandler(&handler);
    return works ? 0 : 1;
}

TEST("a signal's handler may share while its program waits for one that is stopped")
{
    const char* variables[] = {"XDG_RUNTIME_DIR=/proc/self", nullptr}; // disturbs nobody
    CHECK_EQUAL(check::run(sharesInHandler, "", variables).exitCode, 0);
}

CHILD(takesBlock)
{
    void* block = nullptr;
    sscanf(getenv("BLOCK"), "%p", &block);
    return DosGetSharedMem(block, MEMORY_READ);
}

static int shareBlock(const char* takersFolder)
{
    void* block = nullptr;
    if (DosAllocSharedMem(&block, nullptr, 1, SHARED))
        return 1;
    char address[40];
    snprintf(address, sizeof address, "BLOCK=%p", block);
    // If takersFolder is null, it ends the list after the address, and no other folder is set for
    // the taker. The block isn't freed before the taker has run, so it is there to be taken.
    const char* variables[] = {address, takersFolder, nullptr};
    return check::run(takesBlock, "", variables).exitCode;
}

CHILD(sharesBlock) { return shareBlock("XDG_RUNTIME_DIR=/nowhere"); }
CHILD(sharesBlockInOwnFolder) { return shareBlock(nullptr); }

TEST("programs of a user share without a folder that the host gives him, or when that has gone")
{
    // The giver has no folder named and the taker one that doesn't exist, and still both must
    // arrive at the same area.
    const char* const none[] = {"XDG_RUNTIME_DIR=", nullptr};
    CHECK_EQUAL(check::run(sharesBlock, "", none).exitCode, 0);
}

TEST("an area that was damaged is made anew")
{
    char folder[] = "/tmp/areaXXXXXX";
    CHECK(mkdtemp(folder));
    const std::string variable = std::string("XDG_RUNTIME_DIR=") + folder;
    const char* const variables[] = {variable.c_str(), nullptr};
    const auto share = [&] { return check::run(sharesBlockInOwnFolder, "", variables).exitCode; };
    CHECK_EQUAL(share(), 0);
    const std::filesystem::path area = *std::filesystem::directory_iterator(folder);
    const auto size = static_cast<off_t>(std::filesystem::file_size(area));
    for (off_t left : {off_t{0}, off_t{5000}, size}) {
        check::Case number(left);
        // Cutting to nothing first drops the old contents, and growing again gives zeros: the file
        // is empty, too short, or of the right length but blank.
        CHECK(!truncate(area.c_str(), 0) && !truncate(area.c_str(), left)); // all zeros
        CHECK_EQUAL(share(), 0);
    }
    std::filesystem::remove_all(folder);
}

CHILD(opensFile)
{
    uint32_t file, taken;
    return DosOpen("/etc/passwd", &file, &taken, FILE_NORMAL, OPEN_EXISTING, ACCESS_READ);
}

CHILD(worksAlone)
{
    uint32_t mutex, event;
    void* block;
    bool works = !DosAllocSharedMem(&block, nullptr, 10000, SHARED) && !DosFreeMem(block) &&
                 !DosCreateMutexSem("\\SEM32\\ALONE", &mutex, 0, true) &&
                 !DosReleaseMutexSem(mutex) && !DosCloseMutexSem(mutex) &&
                 !DosCreateEventSem(nullptr, &event, SEMAPHORE_SHARED, true) &&
                 !DosWaitEventSem(event, 0);
    return works ? 0 : 1;
}

TEST("everything works inside a process that cannot share, which says so when others would see it")
{
    // No file can be made in /proc/self, so there is no area that other programs could open.
    // Making shared things has to say so in the error output; opening a file for reading must not.
    const char* variables[] = {"XDG_RUNTIME_DIR=/proc/self", nullptr};
    check::Ending ending = check::run(worksAlone, "", variables);
    CHECK_EQUAL(ending.exitCode, 0);
    CHECK(*ending.errors);
    const check::Ending quiet = check::run(opensFile, "", variables);
    CHECK_EQUAL(quiet.exitCode, 0);
    CHECK_EQUAL(quiet.errors, "");
}

static void writeText(const char* path, const std::string& text)
{
    // The kernel takes a map of ids in a single write, so the text must go out in one piece.
    const int file = open(path, O_WRONLY);
    [[maybe_unused]] const ssize_t written = write(file, text.c_str(), text.size());
    close(file);
}

// One that holds a megabyte, and that only this process sees. Some hosts allow it to nobody.
static bool hasSmallFolder()
{
    // Asked before unshare, since in the new namespace the ids have no mapping at first and would
    // read as the overflow id.
    const std::string user = std::to_string(getuid()), group = std::to_string(getgid());
    if (unshare(CLONE_NEWUSER | CLONE_NEWNS))
        return false;
    // Without this a process with no privileges may not write gid_map. The maps then lead the user
    // and the group to themselves, one id each.
    writeText("/proc/self/setgroups", "deny");
    writeText("/proc/self/uid_map", user + " " + user + " 1");
    writeText("/proc/self/gid_map", group + " " + group + " 1");
    return !mount("none", "/tmp", "tmpfs", 0, "size=1m,mode=700") &&
           !setenv("XDG_RUNTIME_DIR", "/tmp", true);
}

// Fills the folder in which programs share, and gives it back page by page.
CHILD(sharesInFullFolder)
{
    if (!hasSmallFolder())
        return 0;
    void *block, *large;
    DosAllocSharedMem(&block, nullptr, 1, SHARED);
    const int filler = open("/tmp/filler", O_WRONLY | O_CREAT, 0600);
    const char page[4096] = {};
    off_t size = 0;
    while (write(filler, page, sizeof page) == sizeof page)
        size += sizeof page;
    uint32_t failed = 0, done = 0;
    for (; size >= 0 && !done; size -= sizeof page) {
        if (ftruncate(filler, size))
            return 1;
        const bool hasLarge = !DosAllocSharedMem(&large, nullptr, LARGE, SHARED & ~MEMORY_COMMIT);
        const bool hasBlock = !DosAllocSharedMem(&block, nullptr, 10000, SHARED);
        if (hasLarge)
            DosFreeMem(large); // others look for a gap where it was
        if (hasBlock) {
            // Writes to the whole block, because room that was promised but isn't there would end
            // the process here and not show in the call.
            memset(block, 1, 10000);
            DosFreeMem(block);
        }
        // Adds one to done if both blocks were had, else to failed. The child ends with 0 if there
        // was a refusal at first and a success later, so both sides must be seen.
        ++(hasLarge && hasBlock ? done : failed);
    }
    return failed && done ? 0 : 2;
}

TEST("where the folder that programs share has no room, a block is refused")
{
    CHECK_EQUAL(check::run(sharesInFullFolder).exitCode, 0);
}

static uint32_t newest; // of what the functions below take
static std::string newName(const char* folder) { return folder + std::to_string(++newest); }

static ReturnCode takeEvent()
{
    return DosCreateEventSem(nullptr, &newest, SEMAPHORE_SHARED, false);
}
static ReturnCode takeMutex()
{
    return DosCreateMutexSem(newName("\\SEM32\\").c_str(), &newest, 0, false);
}
static ReturnCode takeQueue() { return DosCreateQueue(&newest, newName("\\QUEUES\\").c_str()); }
// Blocks of a gigabyte, reserved and not committed, use up addresses rather than memory.
static ReturnCode takeMemory()
{
    void* block;
    return DosAllocSharedMem(&block, nullptr, 1 << 30, MEMORY_READ | MEMORY_WRITE);
}

CHILD(outlivesOthers)
{
    currentThreadId(); // from now on the layer notices forks
    takeEvent();
    // For each kind a child takes until it is refused and is then killed, with no chance to give
    // back. The parent must afterwards get one of each, which needs what the dead child had to be
    // free again.
    for (auto take : {takeEvent, takeMutex, takeQueue, takeMemory}) {
        const pid_t child = fork();
        if (child == 0) {
            while (take() == NO_ERROR)
                ;
            raise(SIGKILL);
        }
        waitpid(child, nullptr, 0);
        if (takeEvent() || takeMutex() || takeQueue() || takeMemory())
            return 1;
    }
    return 0;
}

TEST("what a program had that has died is there for those that run on")
{
    const char* variables[] = {"XDG_RUNTIME_DIR=/proc/self", nullptr}; // disturbs nobody
    CHECK_EQUAL(check::run(outlivesOthers, "", variables).exitCode, 0);
}

CHILD(hasWindows) { return static_cast<int>(ownWindowProgram()); }

TEST("a program's number, which is in its windows' handles, isn't the next program's at once")
{
    // The first child has ended before the next starts, so its number could be used again at once
    // if nothing prevented that. An exit status has 8 bits, so it is low bytes that are compared.
    const int first = check::run(hasWindows).exitCode, next = check::run(hasWindows).exitCode;
    CHECK(first > 0 && next > 0 && first != next);
}
