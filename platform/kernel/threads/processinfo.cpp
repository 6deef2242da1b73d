#include "platform/kernel/threads/processinfo.h"
#include "platform/kernel/base/fork.h"
#include "platform/kernel/files.h"
#include "platform/kernel/system.h"
#include "platform/kernel/threads/thread.h"
#include "platform/kernel/windowhooks.h"
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <pthread.h>
#include <unistd.h>

static ProcessInfo info;

// One text of its own: the host's may be changed or moved by the program later.
static const char* copyEnvironment()
{
    static const char shell[] = "COMSPEC=/bin/sh";
    constexpr size_t vector = 64; // the run time reads by these; memory checkers would complain
    size_t size = sizeof shell + 1 + vector;
    for (char** variable = environ; variable && *variable; ++variable)
        size += processText(*variable, nullptr, 0) + 1;

    char* block = static_cast<char*>(malloc(size));
    char* end = block;
    for (char** variable = environ; variable && *variable; ++variable)
        end += processText(*variable, end, SIZE_MAX) + 1;
    if (!getenv("COMSPEC"))
        end = stpcpy(end, shell) + 1;
    *end = 0;
    return block;
}

// The program's name and its NUL, then the arguments joined by blanks, and two NULs.
static const char* readCommandLine()
{
    size_t room = 4096, size = 0;
    char* text = static_cast<char*>(malloc(room + 2));
    int file = open("/proc/self/cmdline", O_RDONLY | O_CLOEXEC);
    for (ssize_t count; (count = read(file, text + size, room - size)) > 0;) {
        size += count;
        if (size == room)
            text = static_cast<char*>(realloc(text, (room *= 2) + 2));
    }
    close(file);
    text[size] = text[size + 1] = 0;

    char* arguments = text + strlen(text) + 1;
    for (char* end = text + size - 1; arguments < end; ++arguments)
        if (!*arguments)
            *arguments = ' ';
    return text;
}

static const char* copyCommandLine()
{
    const char* const host = readCommandLine();
    if (isUtf8())
        return host;
    const char* const arguments = host + strlen(host) + 1;
    const size_t nameSize = processText(host, nullptr, 0) + 1;
    const size_t size = processText(arguments, nullptr, 0) + 1;
    char* text = static_cast<char*>(calloc(nameSize + size + 1, 1));
    processText(host, text, nameSize);
    processText(arguments, text + nameSize, size);
    free(const_cast<char*>(host));
    return text;
}

// In a classic code page, main gets its arguments in that one.
[[gnu::constructor]] static void convertArguments(int count, char** arguments)
{
    for (int i = 0; i < count && !isUtf8(); ++i) {
        const size_t size = processText(arguments[i], nullptr, 0) + 1;
        if (char* text = static_cast<char*>(malloc(size))) {
            processText(arguments[i], text, size);
            arguments[i] = text;
        }
    }
}

static void fillInfo()
{
    info.commandLine = copyCommandLine();
    info.environment = copyEnvironment();
    info.type = windowHooks() ? PROCESS_WINDOWS : PROCESS_TEXT;
    renewProcessId();
}

void renewProcessId() { info.id = getpid(); }

ProcessInfo& processInfo()
{
    static pthread_once_t filled = PTHREAD_ONCE_INIT;
    pthread_once(&filled, fillInfo);
    return info;
}

ReturnCode DosGetInfoBlocks(ThreadInfo** thread, ProcessInfo** process)
{
    if (thread)
        *thread = &currentThread().info;
    if (process)
        *process = &processInfo();
    return NO_ERROR;
}
