// What streams do at their limits: wrong use, full disks, closed pipes, several threads, the end of
// the program.
#include "check.h"
#include "platform/kernel/exceptions.h"
#include "platform/kernel/threads.h"
#include "tests/runtime/scratch.h"
#include <errno.h>
#include <fcntl.h>
#include <fstream.h>
#include <initializer_list>
#include <io.h>
#include <process.h>
#include <signal.h>
#include <stdio.h>
#include <string.h>
#include <sys/stat.h>

extern "C" int pipe(int* ends);
extern "C" int kill(int process, int signal);
extern "C" int mkfifo(const char* name, unsigned mode);
extern "C" int sigignore(int signal);
extern "C" int setrlimit(int resource, const long* limit);
enum { FILE_SIZE = 1, LIMIT_REACHED = 25 }; // the host's numbers

// One way to misuse a stream, with the mode to open it in and what has to be found afterwards.
struct Misuse
{
    const char* name;
    const char* mode;
    // Has to give -1 when the use is refused. Calls that report failure otherwise are bent to fit:
    // setvbuf's 1 is negated, and fread's count of 0 is lowered by one.
    int (*use)(FILE* file);
    int error;
    // Whether ferror gives 2 afterwards. A use can be refused with an errno and still leave the
    // stream without a mark.
    bool marksStream;
};

TEST("wrong use is refused, and the stream says so")
{
    static char buffer[10];
    static constexpr Misuse cases[] = {
        {"read after write", "r+", [](FILE* f) { return fputc('x', f), fgetc(f); }, EREADAFTER,
         true},
        {"write after read", "r+", [](FILE* f) { return fgetc(f), fputc('x', f); }, EWRITEAFTER,
         true},
        {"read a stream for writing", "w", fgetc, ENOTREAD, true},
        {"write a stream for reading", "r", [](FILE* f) { return fputs("text", f); }, ENOTWRITE,
         false},
        {"third pushback", "r",
         [](FILE* f) { return ungetc('a', f), ungetc('b', f), ungetc('c', f); }, EPUSHBACK, false},
        {"pushback of the end", "r", [](FILE* f) { return ungetc(EOF, f); }, EPUSHEOF, false},
        {"pushback after write", "r+", [](FILE* f) { return fputc('x', f), ungetc('a', f); },
         EPUSHWRITE, true},
        {"end of file", "r", [](FILE* f) { return fseek(f, 0, SEEK_END), fgetc(f); }, EENDOFFILE,
         false},
        {"relative seek in text", "r", [](FILE* f) { return fseek(f, 1, SEEK_CUR); }, ESEEK, false},
        {"seek before the start", "rb", [](FILE* f) { return fseek(f, -1, SEEK_SET); }, ESEEK,
         false},
        {"seek far before the end", "rb", [](FILE* f) { return fseek(f, -100, SEEK_END); }, ESEEK,
         true},
        {"late buffer", "r", [](FILE* f) { return fgetc(f), -setvbuf(f, buffer, _IOFBF, 10); },
         EBUFLATE, false},
        {"buffer without size", "r", [](FILE* f) { return -setvbuf(f, buffer, _IOFBF, 0); },
         EBUFSIZE, false},
        {"unknown buffering", "r", [](FILE* f) { return -setvbuf(f, buffer, 4, 10); }, EBUFMODE,
         false},
        {"blocks without end", "r",
         [](FILE* f) { return int(fread(buffer, size_t(1) << 40, size_t(1) << 40, f)) - 1; },
         EINVAL, false},
    };
    Scratch scratch;
    for (const Misuse& row : cases) {
        check::Case name(row.name);
        // Written anew for each row, because the rows that open with "w" or write through "r+"
        // change it.
        putFile("file", "some bytes", 10);
        FILE* file = fopen("file", row.mode);
        errno = 0;
        CHECK_EQUAL(row.use(file), -1);
        CHECK_EQUAL(errno, row.error);
        CHECK_EQUAL(ferror(file), row.marksStream ? 2 : 0);
        CHECK_EQUAL(fclose(file), 0);
        CHECK_EQUAL(fclose(file), EOF);
    }
}

TEST("a stream stays where it was when it can't be moved")
{
    static constexpr const char* modes[] = {"r", "rb+", "r+, type=memory"};
    Scratch scratch;
    putFile("file", "some bytes", 10);
    // Made in memory first, so that putFile, which opens the same name without the option, fills
    // this file and not one on the disk.
    fclose(fopen("memory", "w, type=memory"));
    putFile("memory", "some bytes", 10);
    for (const char* mode : modes) {
        check::Case name(mode);
        FILE* file = fopen(strstr(mode, "memory") ? "memory" : "file", mode);
        CHECK_EQUAL(fgetc(file), 's');
        // Only the two modes without a b refuse a place behind the end, so the binary one skips
        // this check.
        if (!strchr(mode, 'b'))
            CHECK(fseek(file, 100, SEEK_SET) != 0);
        clearerr(file);
        CHECK_EQUAL(fgetc(file), 'o');
        // The file has 10 bytes, so this would lead to -90. The reads around the failed moves give
        // s, o and m, the first three bytes in order, which shows that the place was kept.
        CHECK(fseek(file, -100, SEEK_END) != 0);
        clearerr(file);
        CHECK_EQUAL(fgetc(file), 'm');
        fclose(file);
    }
}

TEST("after the end of a file it can be written, and a mark can be taken away")
{
    Scratch scratch;
    putFile("file", "ab", 2);
    FILE* file = fopen("file", "r+");
    // Having met the end, the stream may turn to writing without a seek between.
    while (fgetc(file) != EOF)
        ;
    CHECK_EQUAL(feof(file), 1);
    CHECK_EQUAL(fputc('c', file), 'c');
    // Reading straight after the write is wrong use and marks the stream. The second read then
    // fails because of the mark, with ESTREAM, until clearerr takes it away. The next text follows
    // the c.
    CHECK_EQUAL(fgetc(file), EOF);
    CHECK_EQUAL(fgetc(file), EOF);
    CHECK_EQUAL(errno, ESTREAM);
    clearerr(file);
    CHECK_EQUAL(fputs("de", file), 2);
    rewind(file);
    char text[10];
    CHECK_EQUAL(fgets(text, sizeof text, file), "abcde");
    fclose(file);
}

TEST("text is read with both kinds of line end and without a Ctrl-Z at its end")
{
    // Only a return directly before a newline goes, so "\r\r\n" keeps its first return, and a lone
    // one stays. A Ctrl-Z counts as the end only when it is the last byte of the file.
    struct
    {
        const char *bytes, *text;
    } cases[] = {
        {"a\r\nb\rc\n\r\r\n", "a\nb\rc\n\r\n"},
        {"end\r", "end\r"},
        {"end\x1A", "end"},
        {"\x1A", ""},
        {"in\x1A the middle", "in\x1A the middle"},
        {"\r\n\x1A", "\n"},
    };
    // Unbuffered, tiny and usual. With 2 bytes, the first filling of "a\r\nb" can end between the
    // return and its newline, and the pair must still be recognised.
    static constexpr int bufferSizes[] = {0, 2, 3, BUFSIZ};
    Scratch scratch;
    for (auto& [bytes, expected] : cases)
        for (int bufferSize : bufferSizes) {
            check::Case name(expected);
            putFile("file", bytes, strlen(bytes));
            char text[30] = "";
            FILE* file = fopen("file", "r");
            // Must come before the first read, since a buffer given later is refused.
            setvbuf(file, nullptr, bufferSize ? _IOFBF : _IONBF, bufferSize);
            text[fread(text, 1, sizeof text - 1, file)] = '\0';
            CHECK_EQUAL(text, expected);
            CHECK_EQUAL(feof(file), 1);
            fclose(file);
            // Reading as text has changed nothing in the file itself: all returns and the Ctrl-Z
            // are still there.
            getFile("file", text, sizeof text - 1);
            CHECK_EQUAL(text, bytes);
        }

    // Appending takes away the Ctrl-Z at the end, for otherwise the new line would stand behind
    // it. The newline written goes out as two bytes.
    putFile("file", "old\r\n\x1A", 6);
    char bytes[30];
    FILE* file = fopen("file", "a");
    fputs("new\n", file);
    fclose(file);
    getFile("file", bytes, sizeof bytes - 1);
    CHECK_EQUAL(bytes, "old\r\nnew\r\n");
}

TEST("a full disk is noticed at the latest when the stream is closed")
{
    // Every write to this device of the host fails for want of space. The newline sends the text
    // out at once, so fputs itself fails here, while the same call without a newline, below, still
    // returns its 7.
    FILE* file = fopen("/dev/full", "w");
    CHECK_EQUAL(fputs("a line\n", file), EOF);
    CHECK_EQUAL(errno, EPLATFORM);
    CHECK_EQUAL(_doserrno, ERROR_DISK_FULL);
    CHECK_EQUAL(ferror(file), 2);
    // Cleared so that the values checked next can only come from fclose.
    errno = _doserrno = 0;
    CHECK_EQUAL(fclose(file), EOF);
    CHECK_EQUAL(errno, EPLATFORM);
    CHECK_EQUAL(_doserrno, ERROR_DISK_FULL);

    file = fopen("/dev/full", "w");
    CHECK_EQUAL(fputs("no line", file), 7);
    CHECK_EQUAL(fflush(file), EOF);
    clearerr(file); // has been heard
    CHECK_EQUAL(fclose(file), 0);

    file = fopen("/dev/full", "w");
    // Nothing has failed yet, as the text still waits in the buffer. The first write happens in
    // fclose, which is the last chance to report it.
    CHECK_EQUAL(fputs("no line", file), 7);
    CHECK_EQUAL(fclose(file), EOF);

    // Below the streams the same failure has its own number, ENOSPC, where a stream sets EPLATFORM
    // and leaves the detail to _doserrno.
    int handle = _open("/dev/full", O_WRONLY | O_BINARY);
    CHECK_EQUAL(_write(handle, "x", 1), -1);
    CHECK_EQUAL(errno, ENOSPC);
    _close(handle);
}

// Nothing fits into a file behind its limit, as on a full disk.
CHILD(writesTooMuch)
{
    static constexpr long limit[] = {65536, 65536};
    static char text[100'000];
    for (size_t i = 0; i < sizeof text; ++i)
        text[i] = i % 10 == 9 ? '\n' : 'x';
    // The host sends this signal to a process that writes behind its limit, and by default it ends
    // the process. Ignored, it lets the write fail, so that fwrite can return its count.
    sigignore(LIMIT_REACHED);
    setrlimit(FILE_SIZE, limit);
    static constexpr const char* modes[] = {"wb", "w"};
    for (const char* mode : modes) {
        FILE* file = fopen("file", mode);
        // In binary the count is the limit itself, 65536. As text, each line of 10 bytes takes 11:
        // 5957 lines fill 65527 bytes, the 9 left take nine letters of the next line, and 59570 +
        // 9 makes 59579.
        printf("%d ", int(fwrite(text, 1, sizeof text, file)));
        fclose(file);
    }
    return 0;
}

TEST("who fills a disk learns how much of his text is there")
{
    Scratch scratch;
    // Of text with returns, 10 bytes take 11.
    CHECK_EQUAL(check::run(writesTooMuch).output, "65536 59579 ");
}

CHILD(writesForNobody)
{
    int ends[2];
    pipe(ends);
    // With the only reading end closed, the write raises the signal that ends the child, so the
    // return below is not expected to be reached.
    _close(ends[0]);
    return _write(ends[1], "x", 1);
}

TEST("a pipe that nobody reads any more ends the program, or is an error where that is asked for")
{
    constexpr int HOST_PIPE_SIGNAL = 13;
    CHECK_EQUAL(check::run(writesForNobody).signal, HOST_PIPE_SIGNAL);
    // Called only after the child has shown the signal. From here on a closed pipe has to come
    // back as an error, or the test program itself would end.
    endureClosedPipes();
    int ends[2];
    pipe(ends);
    FILE* file = _fdopen(ends[1], "w");
    CHECK_EQUAL(fputs("text\n", file), 5);
    // A pipe has no places to move to. The failed seek must not lose the text that was written,
    // which the read below still finds.
    CHECK_EQUAL(fseek(file, 0, SEEK_END), -1);
    CHECK_EQUAL(errno, ESPIPE);
    CHECK_EQUAL(fflush(file), 0);
    char text[6] = "";
    CHECK_EQUAL(_read(ends[0], text, 5), 5); // without a carriage return
    CHECK_EQUAL(text, "text\n");
    _close(ends[0]);
    // Without a newline the text waits in the buffer, so it is the flush that meets the closed
    // pipe.
    fputs("text", file);
    CHECK_EQUAL(fflush(file), EOF);
    CHECK_EQUAL(_doserrno, ERROR_BROKEN_PIPE);
    fclose(file);
}

TEST("a file that has gone cannot be opened, and one in use is neither shared for writing nor "
     "removed")
{
    Scratch scratch;
    CHECK(!fopen("gone", "r"));
    CHECK_EQUAL(errno, EOPEN);
    FILE* writer = fopen("file", "w");
    CHECK(!fopen("file", "r+"));
    CHECK_EQUAL(errno, EBUSY);
    CHECK_EQUAL(remove("file"), -1);
    CHECK_EQUAL(errno, EBUSY);
    // A rename that fails returns 1, where remove returns -1.
    CHECK_EQUAL(rename("file", "other"), 1);
    CHECK_EQUAL(errno, EBUSY);
    CHECK_EQUAL(fclose(writer), 0);
    CHECK_EQUAL(remove("file"), 0);
    CHECK_EQUAL(remove("file"), -1);
    CHECK_EQUAL(errno, ENOENT);
}

// The stream that a test or child shares with its threads or its signal handler. It is set before
// either can run, as they use it without asking whether it is there.
static FILE* shared;

// Returns when all the threads have ended. DosWaitThread takes the address of an unsigned id,
// hence the copy of each.
static void waitForThreads(const int* threads, int count)
{
    for (int i = 0; i < count; ++i) {
        uint32_t id = threads[i];
        DosWaitThread(&id, WAIT_UNTIL_ENDED);
    }
}

TEST("ten threads that write to one stream lose and tear no line")
{
    enum { THREADS = 10, LINES = 2000 };
    Scratch scratch;
    shared = fopen("file", "w");
    // Each thread gets the address of its own element, because i goes on changing while the
    // threads start.
    static int numbers[THREADS], threads[THREADS];
    for (int i = 0; i < THREADS; ++i) {
        numbers[i] = i;
        threads[i] = _beginthread(
            [](void* number) {
                // The mark is set in a field 1 to 70 wide, so the lines differ in length and end
                // at many different places in the buffer.
                for (int line = 0; line < LINES; ++line)
                    fprintf(shared, "thread %d says %d and %*c\n", *static_cast<int*>(number), line,
                            1 + line % 70, '!');
            },
            nullptr, 0, &numbers[i]);
    }
    // The stream may be closed only when nobody writes to it any more.
    waitForThreads(threads, THREADS);
    fclose(shared);

    int next[THREADS] = {}, whole = 0;
    char line[200];
    shared = fopen("file", "r");
    while (fgets(line, sizeof line, shared)) {
        int thread, number;
        char mark = 0;
        // A line counts when it is whole and has the next number of its thread. The lines of
        // different threads may mix, but one that is lost or torn also spoils all later ones of
        // its thread, because next stays where it is.
        if (sscanf(line, "thread %d says %d and %c", &thread, &number, &mark) == 3 && mark == '!' &&
            number == next[thread])
            whole += ++next[thread] > 0;
    }
    fclose(shared);
    CHECK_EQUAL(whole, THREADS * LINES);
}

TEST("flushing all streams does not wait for one that waits for input")
{
    int ends[2];
    pipe(ends);
    shared = _fdopen(ends[0], "r");
    int thread = _beginthread([](void*) { CHECK_EQUAL(fgetc(shared), 'x'); }, nullptr, 0, nullptr);
    // Done several times with pauses, since the thread may not have reached its read at the first
    // flush. Its byte comes only after the loop, so a flush that waited for the stream would never
    // return.
    for (int i = 0; i < 5; ++i) {
        CHECK_EQUAL(fflush(nullptr), 0);
        DosSleep(1);
    }
    CHECK_EQUAL(_write(ends[1], "x", 1), 1);
    waitForThreads(&thread, 1);
    fclose(shared);
    _close(ends[1]);
}

// Tells the interrupting thread to stop. It is read and written atomically, as two threads use it.
static bool isDone;

// Sets itself again first, because C allows a delivered signal to fall back to its default action,
// and the next one would then end the process.
static void onInterrupt(int)
{
    signal(SIGINT, onInterrupt);
    clearerr(shared); // needs the stream for itself
}

// Sends signals until isDone is set. A single one could arrive before the main thread waits in the
// call to be interrupted, and that call would then last for ever.
static void interruptAgainAndAgain(void*)
{
    while (!__atomic_load_n(&isDone, __ATOMIC_RELAXED)) {
        kill(_getpid(), 2);
        DosSleep(5);
    }
}

// Nobody writes to the pipe, so opening it would last for ever.
CHILD(isInterruptedWhileItOpens)
{
    mkfifo("pipe", 0600);
    // There is no other stream yet that the handler could clear. Later this is also the very
    // stream that freopen works on when the signal arrives.
    shared = stdin;
    signal(SIGINT, onInterrupt);
    int thread = _beginthread(interruptAgainAndAgain, nullptr, 0, nullptr);
    CHECK(!fopen("pipe", "r"));
    CHECK_EQUAL(_doserrno, ERROR_INTERRUPT);
    CHECK(!freopen("pipe", "r", stdin));
    CHECK_EQUAL(_doserrno, ERROR_INTERRUPT);
    __atomic_store_n(&isDone, true, __ATOMIC_RELAXED);
    waitForThreads(&thread, 1);
    return 0;
}

CHILD(isInterruptedWhileItReads)
{
    int ends[2];
    pipe(ends);
    shared = _fdopen(ends[0], "r");
    signal(SIGINT, onInterrupt);
    int thread = _beginthread(interruptAgainAndAgain, nullptr, 0, nullptr);
    errno = 0;
    // The pipe is empty and its other end is open, so only a signal can bring this read back.
    CHECK_EQUAL(fgetc(shared), EOF);
    __atomic_store_n(&isDone, true, __ATOMIC_RELAXED);
    CHECK_EQUAL(_doserrno, ERROR_INTERRUPT);
    waitForThreads(&thread, 1);
    // The interrupted stream is still good: once the handler has cleared the mark, the byte comes
    // through.
    CHECK_EQUAL(_write(ends[1], "x", 1), 1);
    while (fgetc(shared) != 'x') // the last signal may come late
        ;
    return 0;
}

CHILD(isInterruptedBetweenWords)
{
    // Static, because the thread's function can't capture anything.
    static int ends[2];
    pipe(ends);
    shared = stdin;
    signal(SIGINT, onInterrupt);
    int thread = _beginthread(
        [](void*) {
            // These signals are meant for the time in which the main thread waits for its word,
            // and the extraction has to go on waiting through them.
            for (int i = 0; i < 5; ++i) {
                kill(_getpid(), 2);
                DosSleep(5);
            }
            // The blank ends the word. Without it the extraction would wait for more, as the pipe
            // stays open.
            _write(ends[1], "word ", 5);
        },
        nullptr, 0, nullptr);
    ifstream input(ends[0]);
    char word[6] = "";
    input >> word;
    CHECK_EQUAL(word, "word");
    waitForThreads(&thread, 1);
    return 0;
}

TEST("a signal ends an opening or a read, but no stream of C++, and its handler may use the stream")
{
    Scratch scratch;
    for (auto* child :
         {isInterruptedWhileItOpens, isInterruptedWhileItReads, isInterruptedBetweenWords}) {
        check::Ending ending = check::run(child);
        CHECK_EQUAL(ending.errors, "");
        CHECK_EQUAL(ending.exitCode, 0);
    }
}

// Leaves text in two streams, without a flush or a close, while a thread still sits in a read on a
// third. The end of the program must write the two without waiting for that read.
CHILD(leavesDataInBuffers)
{
    FILE* file = fopen("data", "w");
    fputs("kept", file);
    fputs("also kept", stdout);
    int ends[2];
    pipe(ends);
    shared = _fdopen(ends[0], "r");
    _beginthread([](void*) { fgetc(shared); }, nullptr, 0, nullptr);
    // Gives the thread time to get into its read before the program ends.
    DosSleep(1);
    return 0;
}

TEST("what waits in streams is written when the program ends, whoever still reads")
{
    Scratch scratch;
    CHECK_EQUAL(check::run(leavesDataInBuffers).output, "also kept");
    char text[20];
    getFile("data", text, sizeof text - 1);
    CHECK_EQUAL(text, "kept");
}

// The host lets no process catch signal 9, so nothing can be cleaned up at the end. The file must
// already be out of the directory while it is still in use.
CHILD(diesWithTemporaryFiles)
{
    FILE* file = tmpfile();
    fputs("text", file);
    // Sends the text out of the buffer, so that the file really has to hold something.
    fflush(file);
    rewind(file);
    CHECK_EQUAL(fgetc(file), 't');
    kill(_getpid(), 9);
    return 0;
}

TEST("a killed program leaves no temporary file")
{
    Scratch scratch;
    // Puts the temporary file into the scratch directory, where ls would show it if it stayed.
    const char* variables[] = {"TMP=.", nullptr};
    check::Ending ending = check::run(diesWithTemporaryFiles, "", variables);
    CHECK_EQUAL(ending.signal, 9);
    CHECK_EQUAL(ending.errors, "");
    CHECK_EQUAL(system("test -z \"$(ls)\""), 0);
}

CHILD(redirectsItself)
{
    CHECK(freopen("output", "w", stdout));
    printf("a line\n");
    // Must come before the command, which writes to the same file by itself. Otherwise "another"
    // would stand before "a line".
    fflush(stdout);
    system("echo another");
    CHECK(!freopen("", "a", stdin)); // the access cannot change
    CHECK_EQUAL(errno, EMODE);
    // An empty name means the same file with another mode. Now binary, stdin gives the return that
    // text mode would have dropped before the newline.
    CHECK(freopen("", "rb", stdin));
    CHECK_EQUAL(fgetc(stdin), '\r');
    fclose(stdin);
    // stdin was binary on this handle and the new stream is text, so its one newline must still
    // take 2 bytes.
    FILE* file = fopen("text", "w"); // has its handle
    fputs("\n", file);
    fclose(file);
    char text[10];
    CHECK_EQUAL(getFile("text", text, sizeof text - 1), 2);

    int handle = _open("copied", O_WRONLY | O_CREAT, S_IREAD | S_IWRITE);
    // Changes only the handle below stdout. The stream goes on unaware, and both its text and that
    // of the next command land in "copied".
    CHECK_EQUAL(_dup2(handle, _fileno(stdout)), 0);
    printf("first\n");
    fflush(stdout);
    system("echo second");
    return 0;
}

TEST("standard streams lead elsewhere, and programs started from here follow")
{
    Scratch scratch;
    CHECK_EQUAL(check::run(redirectsItself, "\r\n").errors, "");
    char text[40];
    getFile("output", text, sizeof text - 1);
    // stdout was opened again as text, yet there is no return before its newline, unlike in the
    // file "text".
    CHECK_EQUAL(text, "a line\nanother\n");
    getFile("copied", text, sizeof text - 1);
    CHECK_EQUAL(text, "first\nsecond\n");
}
