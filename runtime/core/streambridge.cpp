// The standard streams without buffers, until ours are there. Then this file goes.
#include "platform/kernel/files.h"
#include "runtime/core/crtlocaldata.hpp"
#include "runtime/core/streamaccess.hpp"

// A strong definition of the same name elsewhere replaces a weak one at link time, name by name,
// so these serve only where no other exists.
#define UNTIL_BUILT [[gnu::weak]]

struct __file
{
    uint32_t handle;
    int pushedBack = EOF;
};

// Only the handle is given, so pushedBack keeps its EOF, which means that nothing is pushed back.
static constinit __file standard[] = {{0}, {1}, {2}};
UNTIL_BUILT FILE* stdin = &standard[0];
UNTIL_BUILT FILE* stdout = &standard[1];
UNTIL_BUILT FILE* stderr = &standard[2];

UNTIL_BUILT bool holdStream(FILE*) { return true; }
UNTIL_BUILT void releaseStream(FILE*) {}

UNTIL_BUILT bool writeHeld(void* stream, const char* text, size_t length)
{
    size_t written;
    ReturnCode code = DosWrite(static_cast<FILE*>(stream)->handle, text, length, &written);
    if (code != NO_ERROR)
        setPlatformError(code);
    return code == NO_ERROR && written == length;
}

UNTIL_BUILT int readHeld(void* stream)
{
    FILE* file = static_cast<FILE*>(stream);
    int character = file->pushedBack;
    // Emptied whether or not a character was there. The slot holds just one, and a second push
    // replaces the first.
    file->pushedBack = EOF;
    if (character != EOF)
        return character;
    // Unsigned, so that byte 255 comes back as 255 and not as EOF, which is negative.
    unsigned char byte;
    size_t count;
    return DosRead(file->handle, &byte, 1, &count) == NO_ERROR && count == 1 ? byte : EOF;
}

UNTIL_BUILT void pushBackHeld(void* stream, int character)
{
    static_cast<FILE*>(stream)->pushedBack = character;
}

// What the compiler puts in the place of printf and fprintf.
UNTIL_BUILT size_t fwrite(const void* data, size_t size, size_t count, FILE* stream)
{
    return writeHeld(stream, static_cast<const char*>(data), size * count) ? count : 0;
}
UNTIL_BUILT int fputs(const char* text, FILE* stream)
{
    size_t length = __builtin_strlen(text);
    return writeHeld(stream, text, length) ? static_cast<int>(length) : EOF;
}
UNTIL_BUILT int fputc(int character, FILE* stream)
{
    char byte = static_cast<char>(character);
    // The cast keeps a written byte 0xFF from looking like EOF: it returns 255.
    return writeHeld(stream, &byte, 1) ? static_cast<unsigned char>(byte) : EOF;
}
UNTIL_BUILT int putchar(int character) { return fputc(character, stdout); }
UNTIL_BUILT int puts(const char* line) { return fputs(line, stdout) + (putchar('\n') != EOF); }
