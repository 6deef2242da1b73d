#include "platform/kernel/files.h"
#include "platform/kernel/system.h"
#include "platform/kernel/wholefile.h"
#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <dlfcn.h>
#include <fcntl.h>
#include <unistd.h>

// A message file is plain text: a number, a tab and the text on each line. In the text %1 to %9 are
// places for inserts, %% is a percent sign and \n a line break. Empty lines and lines that start
// with # are remarks.

enum : size_t { LARGEST_MESSAGE_FILE = 16 << 20 };

// The layer's own messages are asked for in this directory of the boot drive.
static constexpr char systemDirectory[] = ":\\HALVEX\\SYSTEM\\";

// Messages are also printed when a program has just failed, perhaps in the middle of malloc or with
// its heap in ruins. So the usual way to one needs no heap.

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

static int openIn(const char* directory, const char* name)
{
    char joined[PATH_LIMIT];
    int length = snprintf(joined, sizeof joined, "%s/%s", directory, name);
    return length < int(sizeof joined) ? openInAnyForm(joined) : -1;
}

// Installed files lie in share/orvik, beside or above the directory of the layer's library.
static int openInstalled(const char* name)
{
    Dl_info self;
    if (!dladdr(reinterpret_cast<void*>(&openInstalled), &self))
        return -1;
    const char* end = strrchr(self.dli_fname, '/');
    while (end) {
        char path[PATH_LIMIT];
        snprintf(path, sizeof path, "%.*s/share/orvik/%s", int(end - self.dli_fname),
                 self.dli_fname, name);
        int file = openReadOnly(path);
        if (file >= 0 || end == self.dli_fname)
            return file;
        end = static_cast<const char*>(memrchr(self.dli_fname, '/', end - self.dli_fname));
    }
    return -1;
}

static bool hasDirectory(const char* name) { return strpbrk(name, "/\\:"); }

static int openMessageFile(const char* name)
{
    int file = hasDirectory(name) ? openInAnyForm(name) : openReadOnly(name);
    if (file >= 0 || errno != ENOENT)
        return file;
    if (*name && strncmp(name + 1, systemDirectory, sizeof systemDirectory - 1) == 0)
        name += sizeof systemDirectory;
    if (hasDirectory(name)) {
        errno = ENOENT;
        return -1;
    }
    const char* own = getenv("ORVIK_MESSAGES");
    file = own ? openIn(own, name) : -1;
    return file >= 0 ? file : openInstalled(name);
}

static ReturnCode readMessageFile(const char* name, WholeFile* texts)
{
    int file = openMessageFile(name);
    if (file < 0)
        return errno == ENOENT || errno == ENOTDIR ? ERROR_MESSAGE_FILE_NOT_FOUND
                                                   : ERROR_MESSAGE_FILE_UNREADABLE;
    *texts = readWholeFile(file, LARGEST_MESSAGE_FILE);
    close(file);
    return texts->bytes ? ReturnCode{NO_ERROR} : ERROR_MESSAGE_FILE_UNREADABLE;
}

// Finds the line of a message. The text goes up to the line's end.
static ReturnCode findMessage(const char* line, uint32_t wanted, const char** text)
{
    while (*line) {
        if (*line != '\n' && *line != '\r' && *line != '#') {
            char* end;
            unsigned long number = strtoul(line, &end, 10);
            if (end == line || *end != '\t')
                return ERROR_MESSAGE_FILE_FORMAT;
            if (number == wanted) {
                *text = end + 1;
                return NO_ERROR;
            }
        }
        line = strchrnul(line, '\n');
        line += *line == '\n';
    }
    return ERROR_MESSAGE_NOT_FOUND;
}

// Of a text that is cut at this length: never half a character.
static size_t wholeCharacters(const char* text, size_t length)
{
    while (length && (text[length] & 0xC0) == 0x80)
        --length;
    return length;
}

// Fills a buffer, and notes when something did not fit.
class MessageBuffer
{
public:
    MessageBuffer(char* buffer, size_t size) : next(buffer), start(buffer), left(size) {}

    void add(const char* text, size_t length)
    {
        if (overrun)
            return;
        size_t room = left ? left - 1 : 0;
        overrun = length > room;
        if (overrun)
            length = wholeCharacters(text, room);
        memcpy(next, text, length);
        next += length;
        left -= length;
    }
    size_t finish()
    {
        if (left)
            *next = '\0';
        return next - start;
    }
    bool isOverrun() const { return overrun; }

private:
    char* next;
    char* start;
    size_t left;
    bool overrun = false;
};

static void expand(const char* text, const char* const* inserts, uint32_t insertCount,
                   MessageBuffer& message)
{
    while (*text && *text != '\n' && *text != '\r') {
        size_t plain = strcspn(text, "%\\\r\n");
        message.add(text, plain);
        text += plain;
        if (*text != '%' && *text != '\\')
            return;

        unsigned insert = text[1] - '1';
        if (*text == '%' && insert < std::min(insertCount, 9u)) {
            if (const char* inserted = inserts[insert])
                message.add(inserted, strlen(inserted));
        } else if (*text == '%' && text[1] == '%') {
            message.add("%", 1);
        } else if (*text == '\\' && text[1] == 'n') {
            message.add("\n", 1);
        } else {
            message.add(text++, 1);
            continue;
        }
        text += 2;
    }
}

ReturnCode DosGetMessage(const char* const* inserts, uint32_t insertCount, char* buffer,
                         size_t size, uint32_t number, const char* file, size_t* length)
{
    *length = 0;
    WholeFile texts;
    ReturnCode code = readMessageFile(file, &texts);
    if (code != NO_ERROR)
        return code;

    const char* text;
    code = findMessage(texts.bytes, number, &text);
    if (code == NO_ERROR) {
        MessageBuffer message(buffer, size);
        expand(text, inserts, insertCount, message);
        *length = message.finish();
        if (message.isOverrun())
            code = ERROR_MESSAGE_TOO_LONG;
    }
    freeWholeFile(texts);
    return code;
}
