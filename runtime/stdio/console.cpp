// The keyboard and the screen.
#include "platform/kernel/system.h"
#include "runtime/core/crtglobaldata.hpp"
#include "runtime/core/crtlocaldata.hpp"
#include "runtime/core/messages.hpp"
#include "runtime/exceptions/signalhold.hpp"
#include "runtime/format/scanengine.hpp"
#include <conio.h>
#include <stdio.h>

namespace {

// Owns the console for a call. A signal ends a wait for keys and is raised when the call returns.
class ConsoleGuard
{
public:
    ConsoleGuard(const char* function, int line)
        : function(function), line(line), code(requestSem(&crtGlobal.locks.console, WAIT_FOREVER))
    {
        if (code != NO_ERROR)
            setPlatformError(code);
    }
    ~ConsoleGuard() noexcept(false)
    {
        // Only a guard that got the semaphore releases it.
        if (code == NO_ERROR && releaseSem(&crtGlobal.locks.console) != NO_ERROR)
            internalError(function, line);
    }
    // A copy would release the console twice.
    ConsoleGuard(const ConsoleGuard&) = delete;
    explicit operator bool() const { return code == NO_ERROR; }

private:
    // As the first member it holds signals back before the wait for the semaphore begins. It is
    // destroyed last, after the destructor's body has released the console, so a signal raised
    // then finds the console free.
    SignalHold hold;
    const char* function;
    int line;
    ReturnCode code;
};

// What the next reads give before the keyboard is asked; EOF is nothing.
struct WaitingKeys
{
    int pushedBack = EOF;
    int scanCode = EOF;
};

}

// Shared by all threads, and touched only while the console is owned.
static constinit WaitingKeys waiting;

// Empties the place while answering, so that a key is given out once.
static int take(int& key)
{
    int taken = key;
    key = EOF;
    return taken;
}

static bool succeeds(ReturnCode code)
{
    if (code != NO_ERROR)
        setPlatformError(code);
    return code == NO_ERROR;
}

// What follows expects the caller to own the console.

static int readKey()
{
    if (waiting.scanCode != EOF)
        return take(waiting.scanCode);
    KeyRecord key;
    if (!succeeds(KbdCharIn(&key, true)))
        return EOF;
    // An extended key takes two reads: this one answers the character 0 or 0xE0, the next one the
    // scan code. With character 0 and scan code 59, the caller gets 0 and then 59.
    if (key.status & KEY_EXTENDED && (key.character == 0 || key.character == 0xE0))
        waiting.scanCode = key.scanCode;
    return key.character;
}

static bool show(const char* text, size_t length) { return succeeds(VioWrtTTY(text, length)); }

static int readShownKey()
{
    // A key that _cscanf gave back was shown when it was first read, so it is not shown again.
    if (waiting.pushedBack != EOF)
        return take(waiting.pushedBack);
    int key = readKey();
    char character = static_cast<char>(key);
    return key != EOF && show(&character, 1) ? key : EOF;
}

static int pushBack(int key)
{
    // There is room for one key; a second one is refused until the first has been read.
    if (waiting.pushedBack != EOF)
        return EOF;
    return waiting.pushedBack = key;
}

int _getch()
{
    ConsoleGuard console("_getch", __LINE__);
    if (!console)
        return EOF;
    // The pushed back key goes before a waiting scan code, as it was put in front of all that is
    // still to come.
    return waiting.pushedBack != EOF ? take(waiting.pushedBack) : readKey();
}

int _getche()
{
    ConsoleGuard console("_getche", __LINE__);
    return console ? readShownKey() : EOF;
}

int _ungetch(int key)
{
    // EOF marks an empty place and so cannot be stored as a key.
    if (key == EOF)
        return EOF;
    ConsoleGuard console("_ungetch", __LINE__);
    return console ? pushBack(key) : EOF;
}

int _kbhit()
{
    constexpr int WAITING = 255;
    ConsoleGuard console("_kbhit", __LINE__);
    if (!console)
        return 0;
    // Keys kept here have already left the keyboard, so a peek at it would miss them.
    if (waiting.pushedBack != EOF || waiting.scanCode != EOF)
        return WAITING;
    KeyRecord key;
    return succeeds(KbdPeek(&key)) && key.status & KEY_COMPLETE ? WAITING : 0;
}

int _putch(int character)
{
    ConsoleGuard console("putch", __LINE__);
    char byte = static_cast<char>(character);
    // Through unsigned char the byte 0xFF answers 255 and cannot be mistaken for EOF.
    return console && show(&byte, 1) ? static_cast<unsigned char>(byte) : EOF;
}

int _cputs(const char* text)
{
    ConsoleGuard console("cputs", __LINE__);
    return console && show(text, __builtin_strlen(text)) ? 0 : EOF;
}

char* _cgets(char* buffer)
{
    // The caller puts the limit into buffer[0]. It is read as unsigned, so that 200 does not
    // become negative. The count comes back in buffer[1], and the text starts at buffer[2].
    size_t most = static_cast<unsigned char>(buffer[0]);
    char* text = buffer + 2;
    size_t count = 0;
    if (most > 0) {
        ConsoleGuard console("cgets", __LINE__);
        if (!console || !succeeds(KbdStringIn(text, most, &count, true)))
            return nullptr;
    }
    buffer[1] = static_cast<char>(count);
    text[count] = '\0';
    return text;
}

int _cprintf(const char* format, ...)
{
    ConsoleGuard console("_cprintf", 146);
    if (!console)
        return EOF;
    // Calls show and not _cputs, because the console is already owned, and stays so until the
    // whole text is out.
    auto write = [](void*, const char* text, size_t length) { return show(text, length); };
    va_list arguments;
    va_start(arguments, format);
    int length = printTo({nullptr, write}, format, arguments, IEEE_FLOATS);
    va_end(arguments);
    return length;
}

int _cscanf(const char* format, ...)
{
    ConsoleGuard console("_cscanf", 148);
    if (!console)
        return EOF;
    auto get = [](void*) { return readShownKey(); };
    // The place is free here: readShownKey empties it before it asks the keyboard. A key given
    // back last outlives the call and is what _getch reads next.
    auto giveBack = [](void*, int key) { pushBack(key); };
    va_list arguments;
    va_start(arguments, format);
    int count = scanFrom({nullptr, get, giveBack}, format, arguments, IEEE_FLOATS);
    va_end(arguments);
    return count;
}
