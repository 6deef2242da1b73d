/*
 * Runs random reads, writes, seeks, pushbacks and flushes on a stream and on a plain array side by
 * side. Session owns the stream, does each step on both and compares the results. Model holds the
 * bytes and the place that are expected, and must outlive the Session that refers to it. The
 * places are compared after every step, and the whole file once the stream is closed. Two further
 * tests pin down what a stream sees, and what it leaves, when others use its file.
 */
#include "check.h"
#include "tests/runtime/randomvalues.h"
#include "tests/runtime/scratch.h"
#include <errno.h>
#include <io.h>
#include <process.h>
#include <stdio.h>
#include <string.h>

static Random random;

// What a stream must do, on an array.
class Model
{
public:
    Model(bool isText, const char* bytes, size_t size) : isText(isText), size(size)
    {
        memcpy(file, bytes, size);
    }

    // Pushed bytes come first, the last one in front. In text a return before a newline is
    // skipped, so "\r\n" moves two bytes and gives one. A Ctrl-Z as the last byte is the end, and
    // the place stays before it.
    int get()
    {
        if (pushed)
            return pushedBack[--pushed];
        if (at == size)
            return EOF;
        int byte = static_cast<unsigned char>(file[at]);
        if (isText && byte == 0x1A && at + 1 == size)
            return EOF;
        ++at;
        if (isText && byte == '\r' && at < size && file[at] == '\n')
            return file[at++];
        return byte;
    }
    void giveBack(int byte) { pushedBack[pushed++] = byte; }
    // Needs pushed to be 0, which holds because Session gets from reading to writing only through
    // a seek or a flush, and both drop what was pushed.
    void put(char byte)
    {
        if (isText && byte == '\n')
            putRaw('\r');
        putRaw(byte);
    }
    // Each pushed byte counts one back: at 5 with two pushed, the place is 3.
    size_t tell() const { return at - pushed; }
    void seek(size_t position)
    {
        at = position;
        pushed = 0;
    }

    bool isText;
    char file[60000];
    size_t size, at = 0;
    int pushed = 0;

private:
    void putRaw(char byte)
    {
        file[at++] = byte;
        size = at > size ? at : size;
    }
    int pushedBack[2];
};

class Session
{
public:
    // Sizes from 100 up leave the stream the buffer it has. Smaller ones use the member below, and
    // 0 means none.
    Session(const char* mode, Model& model, int bufferSize) : model(model)
    {
        stream = fopen("file", mode);
        if (bufferSize < 100)
            setvbuf(stream, bufferSize ? buffer : nullptr, bufferSize ? _IOFBF : _IONBF,
                    bufferSize);
    }
    ~Session() { fclose(stream); }

    void read()
    {
        turn(READING);
        char text[300];
        int count = random.below(8) ? random.below(20) : random.below(300);
        switch (random.below(3)) {
        case 0:
            for (int i = 0; i < count; ++i)
                CHECK_EQUAL(fgetc(stream), model.get());
            break;
        case 1:
            // When fread returns less than asked for, the model must be at its end exactly there.
            for (size_t i = 0, got = fread(text, 1, count, stream); i < size_t(count); ++i) {
                int expected = model.get();
                CHECK_EQUAL(i < got ? static_cast<unsigned char>(text[i]) : EOF, expected);
                if (expected == EOF)
                    break;
            }
            break;
        default:
            bool isThere = fgets(text, count + 2, stream);
            int byte = 0;
            for (int i = 0; i <= count && byte != '\n'; ++i) {
                byte = model.get();
                if (byte == EOF) {
                    CHECK_EQUAL(isThere, i > 0);
                    break;
                }
                CHECK_EQUAL(static_cast<unsigned char>(text[i]), byte);
            }
        }
    }

    void giveBack()
    {
        turn(READING);
        int byte = random.below(256);
        // A third pushback would be refused, and one near the start would put the place before 0.
        if (model.pushed == 2 || model.at < 2)
            return;
        CHECK_EQUAL(ungetc(byte, stream), byte);
        model.giveBack(byte);
    }

    void write()
    {
        turn(WRITING);
        char text[300];
        int count = random.below(8) ? random.below(20) : random.below(300);
        for (int i = 0; i < count; ++i)
            model.put(text[i] = "ab\n\r"[random.below(4)]);
        if (random.below(2))
            CHECK_EQUAL(fwrite(text, 1, count, stream), count);
        else
            for (int i = 0; i < count; ++i)
                CHECK_EQUAL(fputc(text[i], stream), text[i]);
    }

    void seek()
    {
        fpos_t place;
        size_t position = random.below(model.size + 1);
        // The last two kinds move by any distance from the place or the end, which a text stream
        // refuses.
        switch (random.below(model.isText ? 3 : 5)) {
        case 0:
            CHECK_EQUAL(fseek(stream, position, SEEK_SET), 0);
            model.seek(position);
            break;
        case 1:
            CHECK_EQUAL(fseek(stream, 0, SEEK_END), 0);
            model.seek(model.size);
            break;
        case 2:
            CHECK_EQUAL(fgetpos(stream, &place), 0);
            CHECK_EQUAL(fsetpos(stream, &place), 0);
            // Pushed bytes are dropped, but the place goes back by their number.
            model.seek(model.tell());
            break;
        case 3:
            CHECK_EQUAL(fseek(stream, long(position - model.tell()), SEEK_CUR), 0);
            model.seek(position);
            break;
        default:
            // The difference wraps around without a sign and becomes negative as a long: place 3
            // of 10 gives -7.
            CHECK_EQUAL(fseek(stream, long(position - model.size), SEEK_END), 0);
            model.seek(position);
        }
        use = EITHER;
    }

    void flush()
    {
        CHECK_EQUAL(fflush(stream), 0);
        // Unlike a seek to the same place, a flush stays behind the pushed bytes it drops: at 5
        // with two pushed, tell gives 3 before and 5 after.
        model.seek(model.at);
        use = EITHER;
    }

    void tell() { CHECK_EQUAL(ftell(stream), model.tell()); }

private:
    enum Use { EITHER, READING, WRITING };
    // C wants a seek or a flush between reading and writing, and chance decides which. Both leave
    // EITHER, after which the wanted use is noted.
    void turn(Use wanted)
    {
        if (use != EITHER && use != wanted)
            random.below(2) ? seek() : flush();
        use = wanted;
    }

    Model& model;
    FILE* stream;
    // The stream may use it until it is closed, which the destructor does before the members go.
    char buffer[100];
    Use use = EITHER;
};

// The order matters: a kind is the index of its mode, and is made from the number of the round.
enum Kind { TEXT, BINARY, IN_MEMORY };

static void compareWithModel(Kind kind, int bufferSize)
{
    static constexpr const char* modes[] = {"r+", "rb+", "rb+, type=memory"};
    static char bytes[20000];
    // Half of the files are shorter than 30 bytes, so that their ends are met often.
    size_t size = random.below(2) ? random.below(30) : random.below(sizeof bytes);
    for (size_t i = 0; i < size; ++i)
        bytes[i] = "abcdefghij\n\n\r\r\x1A"[random.below(15)];
    if (size && kind == TEXT) // would be cut when it is opened
        bytes[size - 1] = 'x';
    // Decides where the file lives. putFile then writes into it by its name alone.
    fclose(fopen("file", kind == IN_MEMORY ? "w, type=memory" : "w"));
    putFile("file", bytes, size);

    // This line takes effect in the first call only. The assignment after it gives every round its
    // own bytes and place.
    static Model model(false, bytes, size);
    model = Model(kind == TEXT, bytes, size);
    {
        Session session(modes[kind], model, bufferSize);
        for (int step = 0; step < 200; ++step) {
            void (Session::*steps[])() = {&Session::read,     &Session::read, &Session::write,
                                          &Session::giveBack, &Session::seek, &Session::flush};
            (session.*steps[random.below(6)])();
            session.tell();
        }
    }
    // One byte more, for the zero that getFile puts behind the data.
    static char result[sizeof model.file + 1];
    CHECK_EQUAL(getFile("file", result, sizeof model.file), model.size);
    CHECK(memcmp(result, model.file, model.size) == 0);
    // A file left in memory would hide the one that the next round makes on the disk.
    remove("file");
}

TEST("reads, writes, seeks and pushbacks in any order do what they do on an array")
{
    static constexpr int sizes[] = {0, 1, 2, 3, 17, BUFSIZ};
    Scratch scratch;
    for (int round = 0; round < 400; ++round) {
        check::Case number(round);
        compareWithModel(Kind(round % 3), sizes[random.below(6)]);
    }
}

TEST("an unbuffered stream leaves to others what is behind its line")
{
    Scratch scratch;
    putFile("file", "one\ntwo\nthree", 13);
    FILE* stream = fopen("file", "r");
    setvbuf(stream, nullptr, _IONBF, 0);
    int handle = _fileno(stream);
    char text[10] = "";
    CHECK_EQUAL(fgets(text, sizeof text, stream), "one\n");
    // The stream has read no further than its newline, so the handle stands at "two". Two bytes of
    // it replace the start of "one\n", which gives "twe\n", and the stream goes on with the rest.
    CHECK_EQUAL(_read(handle, text, 2), 2);
    CHECK_EQUAL(text, "twe\n");
    CHECK_EQUAL(fgets(text, sizeof text, stream), "o\n");
    fclose(stream);
}

TEST("who moves in a file, or waits at its end, sees what others have written")
{
    Scratch scratch;
    char text[10] = "";
    system("printf old > file");
    FILE* stream = fopen("file", "r");
    CHECK_EQUAL(fread(text, 1, 9, stream), 3);
    system("printf newer > file");
    // A move to the same place is enough to drop what was buffered. At 3, the new text "newer" has
    // 2 bytes left.
    CHECK_EQUAL(fseek(stream, 0, SEEK_CUR), 0);
    CHECK_EQUAL(fread(text, 1, 9, stream), 2);
    rewind(stream);
    CHECK_EQUAL(fgetc(stream), 'n');
    system("printf again > file");
    CHECK_EQUAL(fseek(stream, 0, SEEK_SET), 0);
    CHECK_EQUAL(fgetc(stream), 'a');
    system("printf AGAIN > file");
    // Both texts have the same length, and only the case of the letter tells whether the file was
    // read again.
    CHECK_EQUAL(fseek(stream, 2, SEEK_SET), 0);
    CHECK_EQUAL(fgetc(stream), 'A');
    fclose(stream);
}
