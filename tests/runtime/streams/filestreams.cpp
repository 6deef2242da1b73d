/*
 * Checks file streams, C streams wrapped as streams, and buffers of a program's own class, mostly
 * by comparing the bytes left on disk with what was written. Each test that needs files makes a
 * Scratch first and then uses plain names such as "file". Streams are closed, flushed or destroyed
 * before their file is compared, since text may still wait in a buffer. Several tests switch
 * between reading, writing, putting back and seeking on one stream, where the buffer and the place
 * in the file must keep in step.
 */
#include "check.h"
#include "tests/runtime/randomvalues.h"
#include "tests/runtime/scratch.h"
#include <ctype.h>
#include <fcntl.h>
#include <fstream.h>
#include <initializer_list>
#include <io.h>
#include <stdiostream.h>
#include <string.h>
#include <sys/stat.h>

static void checkFile(const char* name, const char* expected)
{
    // The comparison needs a terminated text, so one byte of the array is kept back from getFile.
    char bytes[1000];
    getFile(name, bytes, sizeof bytes - 1);
    CHECK_EQUAL(bytes, expected);
}

// The stream writes "new" over what the mode has left. With in and out together nothing is cut
// off, so "old text" becomes "new text", while trunc leaves just "new".
TEST("the mode decides what happens to a file that is there or is not")
{
    struct
    {
        int mode;
        const char* found; // null without a file
        const char* left;  // null when it cannot be opened
    } cases[] = {
        {ios::out, nullptr, "new"},
        {ios::out, "old text", "new"},
        {ios::app, "old ", "old new"},
        {ios::out | ios::ate, "old ", "old new"},
        {ios::out | ios::existing, nullptr, nullptr},
        {ios::out | ios::existing, "old", "new"},
        {ios::out | ios::newonly, "old", nullptr},
        {ios::out | ios::newonly, nullptr, "new"},
        {ios::out | ios::existing | ios::newonly, nullptr, nullptr},
        {ios::in | ios::out, "old text", "new text"},
        {ios::in | ios::out | ios::trunc, "old text", "new"},
        {ios::in | ios::out | ios::existing, nullptr, nullptr},
        {ios::binary, "old", nullptr},
    };
    Scratch scratch;
    int number = 0;
    for (const auto& row : cases) {
        check::Case name(number++);
        // Takes away what the row before has left, so that a null in found really means no file.
        _unlink("file");
        if (row.found)
            putFile("file", row.found, strlen(row.found));
        fstream file("file", row.mode);
        CHECK_EQUAL(file.fail() == 0, row.left != nullptr);
        if (!row.left)
            continue;
        file << "new";
        file.close();
        CHECK(file.good());
        checkFile("file", row.left);
    }
}

TEST("a stream tells when its file cannot be opened, closed or written")
{
    Scratch scratch;
    ifstream file("missing", ios::existing);
    CHECK(file.fail());
    file.close();
    CHECK(file.fail());
    putFile("there", "x", 1);
    file.open("there");
    CHECK(file.good());
    // The buffer already has the file open, and a second open answers null instead of changing
    // files.
    CHECK(file.rdbuf()->open("there", ios::in) == nullptr);

    ofstream full("/dev/full");
    // Opening succeeds and the four characters fit in the buffer, so the error shows only when
    // flush makes the device take them.
    full << "lost" << flush;
    CHECK(full.bad());
}

extern "C" int sigignore(int signal);
extern "C" int setrlimit(int resource, const long* limit);

// Nothing fits into a file behind its limit, as on a full disk.
CHILD(findsRoomLater)
{
    enum { FILE_SIZE = 1, LIMIT_REACHED = 25 }; // the host's numbers
    // The first number is the limit in force, the second the highest it may be raised to. Keeping
    // the second at 65536 lets the child lift the limit again.
    static constexpr long small[] = {3000, 65536}, large[] = {65536, 65536};
    // Reaching the limit would otherwise end the process by this signal; ignored, the write just
    // fails.
    sigignore(LIMIT_REACHED);
    static constexpr int modes[] = {ios::out, ios::out | ios::binary};
    for (int mode : modes) {
        setrlimit(FILE_SIZE, small);
        ofstream file("file", mode);
        // A thousand lines of 5 bytes are 5000, or 6000 with carriage returns, so either mode runs
        // into the limit of 3000.
        for (int line = 1000; line < 2000; ++line)
            file << line << '\n';
        CHECK(!file.flush());
        setrlimit(FILE_SIZE, large);
        // The failed flush has set the state; it is cleared so that close can write the rest and
        // start from a good stream.
        file.clear();
        file.close();
        ifstream written("file");
        int number = 0, expected = 1000;
        // A line that is missing or comes twice stops the count before 2000, so both lost and
        // repeated text are noticed.
        while (written >> number && number == expected)
            ++expected;
        CHECK_EQUAL(expected, 2000);
    }
    return 0;
}

TEST("what found no room in a file is written when there is some, and only that")
{
    Scratch scratch;
    CHECK_EQUAL(check::run(findsRoomLater).errors, "");
}

TEST("lines of text have carriage returns in disk files, those of binary files have none")
{
    Scratch scratch;
    // The temporary stream is destroyed at the end of the statement, which closes the file before
    // it is checked.
    ofstream("text") << "one" << endl << "two\n";
    checkFile("text", "one\r\ntwo\r\n");
    ofstream("binary", ios::binary) << "one\ntwo\n";
    checkFile("binary", "one\ntwo\n");
    char line[20];
    ifstream text("text");
    text.getline(line, sizeof line);
    CHECK_EQUAL(line, "one");
}

// Reads, writes and moves at random, beside an array that must end up the same.
static void useAtRandom(bool isBuffered)
{
    constexpr int SIZE = 30'000;
    static char model[SIZE], file[SIZE + 1];
    Random random;
    for (char& byte : model)
        byte = static_cast<char>(random.word());
    putFile("file", model, SIZE);
    {
        // The block ends the stream before getFile looks at the file, as the last changes may
        // still be in the buffer.
        fstream stream;
        if (!isBuffered)
            stream.setbuf(nullptr, 0);
        stream.open("file", ios::in | ios::out | ios::binary);
        // Reading and writing share this one place, so either of them moves it for both.
        long at = 0;
        for (int step = 0; step < 3000; ++step) {
            char bytes[9000];
            int size = random.below(random.below(10) ? 40 : sizeof bytes);
            if (at + size > SIZE || random.below(4) == 0) {
                // Starting below 21,000 leaves room for the largest transfer of 9,000, so the file
                // never grows past the model.
                at = random.below(SIZE - sizeof bytes);
                // Both ways lead to the same place: with at 12,000 the second goes 18,000 back
                // from the end.
                if (random.below(2))
                    stream.seekg(at);
                else
                    stream.seekp(at - SIZE, ios::end);
            }
            if (random.below(2)) {
                stream.read(bytes, size);
                CHECK(memcmp(bytes, model + at, size) == 0);
            } else {
                for (int i = 0; i < size; ++i)
                    bytes[i] = static_cast<char>(random.word());
                stream.write(bytes, size);
                memcpy(model + at, bytes, size);
            }
            at += size;
            if (random.below(8) == 0)
                CHECK_EQUAL(stream.tellg(), at);
        }
        CHECK(stream.good());
    }
    getFile("file", file, SIZE);
    CHECK(memcmp(file, model, SIZE) == 0);
}

TEST("reading, writing and moving mix in any order")
{
    Scratch scratch;
    useAtRandom(true);
    useAtRandom(false);
}

// Notes the place before each character, then checks that seeking there gives exactly the rest of
// the text. Places can't be had by counting characters, since a "\r\n" gives one character but
// takes two bytes.
static void checkPlaces(const char* text)
{
    putFile("text", text, strlen(text));
    ifstream file("text");
    char characters[40], again[40];
    long places[40];
    int count = 0;
    // The comma stores the place before the character is read, so places also gets the one at the
    // end, and the loop stops when get fails.
    for (char next; places[count] = file.tellg(), file.get(next);)
        characters[count++] = next;
    for (int i = 0; i < count; ++i) {
        file.clear();
        file.seekg(places[i]);
        CHECK_EQUAL(file.tellg(), places[i]);
        file.read(again, count - i);
        CHECK_EQUAL(file.gcount(), count - i);
        CHECK(memcmp(again, characters + i, count - i) == 0);
    }
    for (bool isBuffered : {true, false}) {
        ifstream other;
        if (!isBuffered)
            other.setbuf(nullptr, 0);
        other.open("text");
        int i = isBuffered ? count : 4; // behind the end of a line
        other.read(again, i);
        // Reading past the end sets the state that the clear below has to remove before anything
        // can be put back.
        if (isBuffered)
            CHECK_EQUAL(other.get(), EOF);
        // With a buffer three characters go back, over a line end in some texts; without one there
        // is only a single step.
        for (int putBack = 0; putBack < (isBuffered ? 3 : 1); ++putBack) {
            other.clear();
            other.putback(characters[--i]);
            CHECK_EQUAL(other.tellg(), places[i]);
        }
    }
}

TEST("places in a text are exact, whatever its line ends")
{
    Scratch scratch;
    for (const char* text : {"one\ntwo\n\nthree", "one\r\ntwo\r\n\r\nthree",
                             "one\r\r\ntwo\nthree\r", "one\r\ntwo\nthree\r\n\r\n\nfour\x1a"}) {
        check::Case label(text);
        checkPlaces(text);
    }
    // The file still holds the last text of the loop. After one character and sync, the handle
    // itself must stand at 1.
    ifstream file("text");
    file.get();
    file.sync(); // gives back what was read ahead
    CHECK_EQUAL(_lseek(file.rdbuf()->fd(), 0, SEEK_CUR), 1);
}

TEST("characters that were put back make way for others")
{
    struct
    {
        const char *text, *result;
    } cases[] = {
        {"one\r\ntwo\r\n", "one\r\ntwX\r\n"},
        {"one\ntwo\n", "one\ntwX\n"},
    };
    Scratch scratch;
    for (auto& [text, result] : cases) {
        check::Case label(text);
        putFile("file", text, strlen(text));
        {
            fstream file("file", ios::in | ios::out);
            while (file.get() != EOF)
                ;
            file.clear();
            // Both characters of the end of "two" go back, so the next one is the 'o' and the X
            // replaces it. The line end behind it stays as it was, with or without a carriage
            // return.
            file.putback('\n').putback('o');
            file << "X";
        }
        checkFile("file", result);
        ifstream moved("file");
        while (moved.get() != EOF)
            ;
        moved.clear();
        moved.putback('\n').putback('X').putback('w');
        // Counts from the 'w' just put back, so one step forward arrives at the 'X'.
        moved.seekg(1, ios::cur);
        CHECK_EQUAL(moved.get(), 'X');
    }
}

// Keeps all letters in the file as the next ones of the alphabet.
class SecretFile : public filebuf
{
public:
    // Changes the waiting characters in place between pbase and pptr, just before the base class
    // writes them out.
    int overflow(int character = EOF) override
    {
        for (char* next = pbase(); next < pptr(); ++next)
            ++*next;
        return filebuf::overflow(character);
    }
    // The base class fills the buffer first, then its characters are turned back in place. Its own
    // result is from before that, so the first character is taken anew from gptr.
    int underflow() override
    {
        if (filebuf::underflow() == EOF)
            return EOF;
        for (char* next = gptr(); next < egptr(); ++next)
            --*next;
        return byte(*gptr());
    }
    int xsputn(const char* text, int count) override
    {
        // Counts what is handed over in blocks, which shows that the stream calls the override and
        // does not go round it.
        heard += count;
        return filebuf::xsputn(text, count);
    }
    int heard = 0;
};

class Shouter : public stdiobuf
{
public:
    using stdiobuf::stdiobuf;
    // toupper leaves EOF as it is, so a call without a character stays one.
    int overflow(int character = EOF) override { return stdiobuf::overflow(toupper(character)); }
};

TEST("all that a stream writes and reads passes through the functions of a buffer's own class")
{
    static char plain[20'001], found[sizeof plain];
    Scratch scratch;
    memset(plain, 'a', sizeof plain - 1);
    SecretFile file;
    iostream stream(&file);
    file.open("secret", ios::in | ios::out | ios::binary);
    stream.write(plain, 10'000);
    file.sync();
    stream << "a"
           << "a";
    // Goes back over the two letters just written, which the next 10,000 replace. The file ends at
    // 20,000 bytes although 20,002 were heard.
    stream.seekp(10'000);
    stream.write(plain, 10'000);
    CHECK_EQUAL(file.heard, 20'002);
    stream.seekg(0);
    stream.read(found, sizeof plain - 1);
    CHECK(stream.good());
    CHECK(strcmp(found, plain) == 0);
    file.close();
    getFile("secret", found, sizeof found - 1);
    // Every byte on disk has to be a 'b', the letter after 'a'; one that missed overflow would end
    // the span early.
    CHECK_EQUAL(strspn(found, "b"), sizeof plain - 1);

    FILE* shouted = fopen("shouted", "w");
    Shouter shouter(shouted);
    ostream(&shouter) << "hello";
    fclose(shouted);
    checkFile("shouted", "HELLO");
}

TEST("a buffer may know its places by seekpos alone")
{
    struct : streambuf
    {
        long place = 0;
        long seekpos(long position, int) override { return place = position; }
    } places;
    iostream stream(&places);
    CHECK(stream.seekg(5).good());
    CHECK_EQUAL(places.place, 5);
    CHECK(stream.seekp(7).good());
    CHECK_EQUAL(places.place, 7);
}

TEST("a handle can be lent to a stream")
{
    Scratch scratch;
    int handle = _open("file", O_RDWR | O_CREAT | O_BINARY, S_IREAD | S_IWRITE);
    ofstream file(handle);
    file << "lent";
    CHECK_EQUAL(file.detach(), handle);
    // The handle is still open after detach, and the "!" lands behind "lent" only if detach has
    // written the buffer first.
    CHECK_EQUAL(_write(handle, "!", 1), 1);
    CHECK_EQUAL(_close(handle), 0);
    checkFile("file", "lent!");
    file.attach(handle);
    CHECK(file.fail());
    {
        ostream own(_open("file", O_WRONLY | O_TRUNC));
        own << "owned ";
        ostream twoNames(_dup(1));
        // From here both names write to the same buffer, so "once" follows "owned " in one file.
        twoNames = own;
        twoNames << "once";
    }
    checkFile("file", "owned once");
}

TEST("a stream on a C stream takes turns with it")
{
    Scratch scratch;
    FILE* file = fopen("file", "w+b");
    {
        stdiostream stream(file);
        iostream both(stream.rdbuf());
        both << "one ";
        fputs("two ", file);
        both << 3;
        both.seekg(4);
        CHECK_EQUAL(both.get(), 't');
        // Putting back and syncing returns the 't' to the C stream, whose next fgetc gets it and
        // moves on to 5.
        both.putback('t').sync();
        CHECK_EQUAL(fgetc(file), 't');
        CHECK_EQUAL(both.tellg(), 5);
        both.seekg(0);
        both.get();
        // Looks ahead at the 'n'; the 'O' must still go to place 0, where the 'o' was put back.
        both.peek();
        both.putback('o');
        both << 'O';
    }
    {
        stdiobuf fresh(file);
        fseek(file, 4, SEEK_SET);
        // Puts back from 4 to 3, so the '-' replaces the blank and the 'T' the 't' behind it. The
        // same from 8 gives "One-Two-3".
        CHECK_EQUAL(fresh.sputbackc(' '), ' ');
        CHECK_EQUAL(fresh.sputc('-'), '-');
        CHECK_EQUAL(fresh.sputc('T'), 'T');
        fseek(file, 8, SEEK_SET);
        CHECK_EQUAL(fresh.sputbackc(' '), ' ');
        CHECK_EQUAL(fresh.sputc('-'), '-');
    }
    fclose(file);
    checkFile("file", "One-Two-3");
}
