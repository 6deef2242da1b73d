/*
 * Runs small programs in child processes, most of them on a pseudo-terminal, and checks what they
 * show, how they end and that the terminal gets its old modes back. The test types into the
 * driver's side and reads from it; the program's side stays open here too, so that its modes can
 * be watched. Where echo or control keys matter, a test waits for the right mode before it types.
 * The Japanese case nests a Session in a child of its own, which is started with another code page
 * in its environment.
 */
#include "check.h"
#include "platform/kernel/exceptions.h"
#include "platform/kernel/files.h"
#include "platform/kernel/system.h"
#include "platform/kernel/threads.h"
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <poll.h>
#include <string>
#include <sys/ioctl.h>
#include <sys/wait.h>
#include <termios.h>
#include <unistd.h>

// A terminal with a program in it, driven from outside.
class Session
{
public:
    enum Input { NO_INPUT, TERMINAL_INPUT };
    explicit Session(int (*program)(), Input input = NO_INPUT)
    {
        // O_NOCTTY keeps the test process from getting this terminal as its own controlling one.
        driver = posix_openpt(O_RDWR | O_NOCTTY | O_CLOEXEC);
        grantpt(driver);
        unlockpt(driver);
        terminal = open(ptsname(driver), O_RDWR | O_NOCTTY | O_CLOEXEC);
        // Taken before the fork, so the program cannot have changed anything yet.
        before = modes();
        process = fork();
        if (process == 0) {
            // TIOCSCTTY needs a session leader without a controlling terminal. Only after both
            // steps do keys such as Ctrl-C become signals for the program.
            setsid();
            ioctl(terminal, TIOCSCTTY, 0);
            // Keys come from the terminal whatever standard input is.
            dup2(input == NO_INPUT ? open("/dev/null", O_RDWR) : terminal, 0);
            // Leaves here, or the child would go on with the rest of the tests.
            exit(program());
        }
    }
    ~Session()
    {
        close(driver);
        close(terminal);
    }

    // Everything that the program shows up to and with the text.
    std::string awaitText(const char* text)
    {
        std::string seen;
        pollfd output = {driver, POLLIN, 0};
        // The five seconds apply to each wait for output. After that the text so far is returned,
        // so the comparison fails and the test does not hang.
        while (seen.find(text) == seen.npos && poll(&output, 1, 5000) > 0) {
            char part[100];
            // One byte at a time, so that nothing behind the text is taken away from the next
            // call.
            ssize_t got = read(driver, part, 1);
            if (got <= 0)
                break;
            seen.append(part, got);
        }
        return seen;
    }
    void type(const char* keys)
    {
        if (write(driver, keys, strlen(keys)) < 0)
            std::perror("typing");
    }
    // A cleared ICANON is the sign that the program now reads single keys. There is no time limit.
    void awaitKeyMode()
    {
        while (modes().c_lflag & ICANON)
            usleep(1000);
    }
    void awaitUsualMode()
    {
        while (!isAsBefore())
            usleep(1000);
    }
    // Returns the raw wait status: exit code 3 comes back as 3 << 8, a signal in the low bits.
    int end()
    {
        int status;
        waitpid(process, &status, 0);
        return status;
    }
    // Compares the modes that govern input and the control characters; output modes are left out.
    bool isAsBefore() const
    {
        termios now = modes();
        return now.c_lflag == before.c_lflag && now.c_iflag == before.c_iflag &&
               memcmp(now.c_cc, before.c_cc, sizeof now.c_cc) == 0;
    }

private:
    termios modes() const
    {
        termios now;
        tcgetattr(terminal, &now);
        return now;
    }
    int driver, terminal;
    termios before;
    pid_t process;
};

static void show(const char* text) { VioWrtTTY(text, strlen(text)); }

// The blank at the end closes a record, so that a wait for it cannot stop halfway through a
// number.
static void showKey(const KeyRecord& key)
{
    char text[40];
    snprintf(text, sizeof text, "%d/%x/%x ", key.character, key.scanCode, key.status);
    show(text);
}

static int readKeys()
{
    KeyRecord key;
    do {
        if (KbdCharIn(&key, 1) != NO_ERROR)
            return 1;
        showKey(key);
    } while (key.character != 'q');
    return 0;
}

TEST("keys come one by one, without echo, with scan codes for the special ones")
{
    Session session(readKeys);
    session.awaitKeyMode();
    // A lone escape is a key, and escape before x makes two. The longer sequences that begin with
    // the same byte give one record with character 0 and a scan code.
    const struct
    {
        const char *keys, *records;
    } cases[] = {{"a", "97/0/40 "},        {"\r", "13/0/40 "},
                 {"\x1a", "26/0/40 "},     {"\x7f", "8/0/40 "},
                 {"\x1b[A", "0/48/42 "},   {"\x1bOP", "0/3b/42 "},
                 {"\x1b[15~", "0/3f/42 "}, {"\x1b[1;5C", "0/4d/42 "},
                 {"\x1b", "27/0/40 "},     {"\x1bx", "27/0/40 120/0/40 "},
                 {"q", "113/0/40 "}};
    for (auto& expected : cases) {
        check::Case keys(expected.records);
        session.type(expected.keys);
        // Compares everything seen, so an echoed key before the record would fail. Waiting here
        // also keeps the lone escape from running together with the keys of the next case.
        CHECK_EQUAL(session.awaitText(expected.records), expected.records);
    }
    CHECK_EQUAL(session.end(), 0);
    CHECK(session.isAsBefore());
}

static int peekAndReadLine()
{
    KeyRecord key;
    while (KbdPeek(&key) == NO_ERROR && !(key.status & KEY_COMPLETE))
        usleep(1000);
    // Peeking takes nothing away, so the same key is there again and later begins the line.
    KbdPeek(&key);
    showKey(key);
    char line[6];
    size_t count;
    KbdStringIn(line, sizeof line, &count, 1);
    show("<");
    VioWrtTTY(line, count);
    show(">");
    return 0;
}

TEST("a line can be edited, starts with the key that was peeked at, and never grows too long")
{
    Session session(peekAndReadLine);
    session.type("x");
    session.awaitText("120/0/40 ");
    session.type("yä\x7fzabcdef\r");
    // The delete removes both bytes of ä. Then x, y, z, a, b and c fill the six bytes, and d, e
    // and f are dropped. There is no room for a terminator, so the program goes by the count.
    CHECK(session.awaitText(">").find("<xyzabc>") != std::string::npos);
    CHECK_EQUAL(session.end(), 0);
    CHECK(session.isAsBefore());
}

// The first call switches the terminal to single keys; DosRead on handle 0 has to bring lines and
// echo back.
static int readKeyThenLine()
{
    KeyRecord key;
    KbdCharIn(&key, 1);
    show("now ");
    char line[20];
    size_t count;
    DosRead(0, line, sizeof line, &count);
    VioWrtTTY(line, count);
    return 0;
}

TEST("a program that reads the terminal as a file gets lines with echo again")
{
    Session session(readKeyThenLine, Session::TERMINAL_INPUT);
    session.awaitKeyMode();
    session.type("k");
    session.awaitText("now ");
    // Typed any earlier, the delete would not be handled by the terminal's own line editing.
    session.awaitUsualMode();
    session.type("li\x7fine\r");
    // The terminal echoes the delete as back, blank, back. Its echo therefore never contains
    // "line" in one piece, and the wait goes on to the program's own output.
    CHECK_EQUAL(session.awaitText("line\r\n"), "li\b \bine\r\nline\r\n");
    CHECK_EQUAL(session.end(), 0);
}

static int32_t exitFromHandler(ExceptionReport* report, ExceptionRegistration*, ExceptionContext*,
                               void*)
{
    // Reports with flags, such as those of unwinding, are passed on; only the signal itself ends
    // the process.
    if (report->flags)
        return XCPT_CONTINUE_SEARCH;
    show("interrupted");
    leaveProcess(3);
}

static int readKeyForEver()
{
    DosSetSignalExceptionFocus(1);
    KeyRecord key;
    return KbdCharIn(&key, 1);
}

static int leaveByHandler()
{
    ExceptionRegistration registration = {nullptr, exitFromHandler};
    DosSetExceptionHandler(&registration);
    return readKeyForEver();
}

static int abortAfterKey()
{
    KeyRecord key;
    KbdCharIn(&key, 1);
    abort();
}

// The main thread only sleeps, so the modes that another thread changed have to be put back when
// the signal ends the process.
static int exitOnOtherThread()
{
    uint32_t id;
    DosCreateThread(
        &id, [](void*) { readKeyForEver(); }, nullptr, 0, 0);
    show("ready");
    DosSleep(WAIT_FOREVER - 1);
    return 0;
}

TEST("the terminal is put back on every way out")
{
    const struct
    {
        const char* name;
        int (*program)();
        const char* keys;
        int status;
    } cases[] = {{"signal", readKeyForEver, "\x03", SIGINT},
                 {"handler", leaveByHandler, "\x03", 3 << 8},
                 {"abort", abortAfterKey, "k", SIGABRT},
                 {"other thread reads", exitOnOtherThread, "\x1c", SIGQUIT}};
    for (auto& way : cases) {
        check::Case name(way.name);
        Session session(way.program);
        session.awaitKeyMode();
        session.type(way.keys);
        int status = session.end();
        // WTERMSIG drops the core dump bit: an abort with a dump has status 134, which gives 6,
        // SIGABRT.
        CHECK_EQUAL(WIFSIGNALED(status) ? WTERMSIG(status) : status, way.status);
        CHECK(session.isAsBefore());
    }
}

CHILD(readsWithoutTerminal)
{
    // A new session has no controlling terminal, so the keys can only come from standard input.
    setsid();
    KeyRecord key;
    KbdCharIn(&key, 1);
    char line[10];
    size_t count = 0;
    ReturnCode code = KbdStringIn(line, sizeof line, &count, 1);
    char first = key.character;
    bool hasEnded = KbdCharIn(&key, 1) != NO_ERROR;
    printf("%c,%.*s,%d,%d", first, int(count), line, int(code), int(hasEnded));
    return 0;
}

TEST("without a terminal keys come from standard input")
{
    // The first key takes a, the line takes bc and swallows the line break, and the next key finds
    // the end of the input.
    CHECK_EQUAL(check::run(readsWithoutTerminal, "abc\n").output, "a,bc,0,1");
}

// "漢" is 8A BF in its code page, "表" 95 5C.
static int talkJapanese()
{
    char line[20] = "";
    size_t count;
    // The first byte is only half a character and has to be held back until the second one comes.
    for (const char byte : {'\x95', '\x5C', '\n'})
        VioWrtTTY(&byte, 1);
    // The buffer has room for just the first character. The rest stays for the next call, where é,
    // which the code page lacks, has become a question mark.
    DosRead(0, line, 2, &count);
    if (count != 2 || strcmp(line, "\x8A\xBF") != 0)
        return 1;
    DosRead(0, line, sizeof line, &count);
    if (count != 4 || memcmp(line, "?\x8A\xBF\n", 4) != 0)
        return 2;
    // Tells the test that the lines have been read and the keys can follow.
    VioWrtTTY("keys\n", 5);
    KeyRecord first, second;
    KbdCharIn(&first, 1);
    KbdCharIn(&second, 1);
    // One character of two bytes comes as two key records, lead byte first.
    if (first.character != 0x95 || second.character != 0x5C)
        return 3;
    KbdStringIn(line, sizeof line, &count, 1);
    // The backspace took both bytes of 漢, so only the last 表 is left.
    return count == 2 && memcmp(line, "\x95\x5C", 2) == 0 ? 0 : 4;
}

CHILD(hasJapaneseTerminal)
{
    Session session(talkJapanese, Session::TERMINAL_INPUT);
    CHECK(session.awaitText("\n").starts_with("表"));
    session.type("漢é漢\n");
    session.awaitText("keys");
    session.awaitKeyMode();
    session.type("表漢\b表\r");
    CHECK_EQUAL(session.end(), 0);
    return 0;
}

TEST("a terminal has other texts than a program in a classic code page")
{
    const char* const japanese[] = {"ORVIK_CODEPAGE=932", nullptr};
    const check::Ending ending = check::run(hasJapaneseTerminal, "", japanese);
    CHECK_EQUAL(ending.exitCode, 0);
    // The child returns 0 whatever its checks find, so its error output counts as well.
    CHECK_EQUAL(ending.errors, "");
}
