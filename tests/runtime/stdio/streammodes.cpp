// Modes with options, names from the environment, files in memory, temporary files.
#include "check.h"
#include "tests/runtime/scratch.h"
#include <errno.h>
#include <fcntl.h>
#include <io.h>
#include <string.h>
#include <sys/stat.h>

TEST("modes are letters and options, and all else is refused")
{
    // Blanks may stand before the letters and around the options, but a comma must come before
    // each option, and neither an option nor its value may be missing. With recfm=vb, an lrecl of
    // 32756 is still taken and one more is not.
    struct
    {
        const char* mode;
        int error; // 0 for a mode that opens
    } cases[] = {
        {"r", 0},
        {" rb+", 0},
        {"r+b", 0},
        {"r, blksize=8192", 0},
        {"rb blksize = 8192 , RECFM=FB", 0},
        {"w, type=memory", 0},
        {"w, recfm=vb, lrecl=32756", 0},
        {"", EMODE},
        {"rt", EMODE},
        {"R", EMODE},
        {"rb+b", EMODE},
        {"rblksize=8192", EMODE},
        {"r,", EMODE},
        {"r,, blksize=1", EMODE},
        {"r, blksize=", EMODE},
        {"r, size=1", EMODE},
        {"w, recfm=vb, lrecl=32757", EBLOCKSIZE},
        {"w, blksize=99999999999999999999", EBLOCKSIZE},
        {"w, lrecl=100, blksize=80", ERECORDLENGTH},
        {"w, blksize=0, lrecl=10", ERECORDLENGTH},
    };
    Scratch scratch;
    // Gives the reading modes something to open. The row with type=memory makes a second file of
    // this name, which hides this one from the rows after it.
    putFile("file", "text", 4);
    for (auto& [mode, error] : cases) {
        check::Case name(mode);
        // Also shows that a mode that opens leaves errno alone.
        errno = 0;
        FILE* file = fopen("file", mode);
        CHECK_EQUAL(!file, error != 0);
        CHECK_EQUAL(errno, error);
        if (file)
            fclose(file);
    }
    CHECK_EQUAL(remove("file"), 0); // the one in memory, which hid the other
    CHECK_EQUAL(remove("file"), 0);
}

TEST("a variable names the file and how to open it")
{
    Scratch scratch;
    putFile("one, two", "first", 5);
    putFile("three", "second", 6);
    // The value holds a name and then options, parted by commas. Quotes let the name have a comma
    // of its own, but nothing except options may follow them. Values out of range give the same
    // errors as in a mode.
    struct
    {
        const char* variable;
        const char* text; // null when it is refused
        int error;
    } cases[] = {
        {"DD:INPUT=  \"one, two\" , share(all), memory(n)", "first", 0},
        {"DD:INPUT=three  , BLKSIZE( 100 ), writethru(y)", "second", 0},
        {"DD:INPUT=three", "second", 0},
        {"DD:INPUT=", nullptr, EFILENAME},
        {"DD:INPUT=\"three", nullptr, EFILENAME},
        {"DD:INPUT=\"three\" more", nullptr, EFILENAME},
        {"DD:INPUT=three, share(some)", nullptr, EFILENAME},
        {"DD:INPUT=three, share(all),", nullptr, EFILENAME},
        {"DD:INPUT=three, blksize(40000)", nullptr, EBLOCKSIZE},
        {"DD:INPUT=three, lrecl(9), blksize(8)", nullptr, ERECORDLENGTH},
        {"DD:INPUT", nullptr, EFILENAME},
    };
    for (auto& [variable, text, error] : cases) {
        check::Case name(variable);
        // Static, as the environment may go on pointing to it after the call. Each row overwrites
        // the entry before it.
        static char entry[100];
        _putenv(strcpy(entry, variable));
        char found[20] = "";
        // Not the name of a file: the part after dd: is looked up in capitals, as DD:INPUT.
        FILE* file = fopen("dd:input", "r");
        CHECK_EQUAL(!file, !text);
        if (file) {
            CHECK_EQUAL(fgets(found, sizeof found, file), text);
            fclose(file);
        } else {
            CHECK_EQUAL(errno, error);
        }
    }
}

TEST("blanks at the end of a name count where a file has them")
{
    // Blanks and line ends are dropped from the end of a name only as far as is needed to find a
    // file. "Report  " with two blanks leads to the one with a single blank, and "Report\r\n" to
    // the one with none.
    struct
    {
        const char *name, *text;
    } cases[] = {
        {"Report ", "blank"},   {"Report", "none"},    {"Report\r\n", "none"},
        {"Report \n", "blank"}, {"Report  ", "blank"}, {"dd:report", "blank"},
    };
    Scratch scratch;
    static char variable[] = "DD:REPORT=Report , share(read)";
    _putenv(variable);
    // The link leads nowhere, but its name is there all the same, so remove must take the link and
    // not shorten the name to "Report".
    system("printf none > Report; printf blank > 'Report '; ln -s missing 'Report\t'");
    char found[20];
    for (auto& [name, text] : cases) {
        check::Case label(name);
        getFile(name, found, sizeof found - 1);
        CHECK_EQUAL(found, text);
    }
    // The empty name opens the stream's own file again, now for appending, so "blank" becomes
    // "blanks". The blank in its name must not get lost on the way.
    FILE* file = freopen("", "a", fopen("Report ", "r"));
    fputs("s", file);
    fclose(file);
    CHECK_EQUAL(remove("Report\t"), 0); // the link
    // The old name loses only its newline, as a file with the blank exists. The new one loses its
    // newline too and becomes "Reports".
    CHECK_EQUAL(rename("Report \n", "Reports\n"), 0);
    getFile("Reports", found, sizeof found - 1);
    CHECK_EQUAL(found, "blanks");
    // The file with the blank has been renamed, so the same name now falls back to "Report", and
    // nothing is left for the next call.
    CHECK_EQUAL(remove("Report "), 0); // now the other one
    CHECK_EQUAL(remove("Report"), -1);
}

TEST("a file in memory keeps its data until it is removed")
{
    Scratch scratch;
    static char block[5000];
    memset(block, 'x', sizeof block);
    CHECK(!fopen("memory", "r, type=memory"));
    CHECK_EQUAL(errno, EOPEN);

    // While this stream is open for writing, the name can be neither opened for writing nor
    // removed, just as on a disk.
    FILE* file = fopen("memory", "wb+, type=memory");
    CHECK_EQUAL(fwrite(block, 1, sizeof block, file), sizeof block);
    CHECK_EQUAL(ftell(file), 5000);
    CHECK(!fopen("memory", "w"));
    CHECK_EQUAL(errno, EBUSY);
    CHECK_EQUAL(remove("memory"), -1);
    CHECK_EQUAL(errno, EBUSY);
    fpos_t middle;
    CHECK_EQUAL(fseek(file, 4088, SEEK_SET), 0);
    CHECK_EQUAL(fgetpos(file, &middle), 0);
    // In binary a place behind the end is allowed. The 4 bytes go to 5100, the gap of 100 is
    // zeros, and the file grows to 5104.
    CHECK_EQUAL(fseek(file, 100, SEEK_END), 0); // filled with zeros
    CHECK_EQUAL(fputs("end\n", file), 4);
    CHECK_EQUAL(fsetpos(file, &middle), 0);
    CHECK_EQUAL(ftell(file), 4088);
    fclose(file);

    CHECK_EQUAL(rename("memory", "renamed"), 0);
    file = fopen("renamed", "r");
    char text[200];
    CHECK_EQUAL(fseek(file, 4998, SEEK_SET), 0);
    // From 4998 to 5104 there are 106 bytes: two x, a hundred zeros and the four of the last text.
    CHECK_EQUAL(fread(text, 1, sizeof text, file), 106);
    CHECK_EQUAL(text[1], 'x');
    CHECK_EQUAL(text[2], 0);
    CHECK_EQUAL(text[101], 0);
    CHECK(memcmp(text + 102, "end\n", 4) == 0);
    // This stream is a text stream, which can't move behind the end.
    CHECK_EQUAL(fseek(file, 6000, SEEK_SET), -1);
    CHECK_EQUAL(errno, ESEEK);
    fclose(file);

    // Needs no type=memory: the name leads to the file in memory, which is emptied.
    fclose(fopen("renamed", "w"));
    file = fopen("renamed", "a+");
    CHECK_EQUAL(fgetc(file), EOF);
    CHECK_EQUAL(fputs("fresh", file), 5);
    rewind(file);
    CHECK_EQUAL(fgets(text, sizeof text, file), "fresh");
    // Two streams may append to the file at once, and each keeps its own place: 5 bytes of "fresh"
    // and 3 of "one" make 8, whatever the other adds.
    FILE* other = fopen("renamed", "a");
    fputs("one", file);
    fputs("another", other);
    CHECK_EQUAL(ftell(file), 8);
    fclose(other);
    // A file in memory has no handle below it.
    CHECK_EQUAL(_fileno(file), -1);
    CHECK_EQUAL(errno, EMEMFILE);
    fclose(file);
    CHECK_EQUAL(remove("renamed"), 0);
    CHECK(!fopen("renamed", "r"));
}

CHILD(makesTemporaryFiles)
{
    FILE* files[3];
    // All three are written before one is read, so files that shared their data would show the
    // wrong digit. The return before the newline comes back as well, as these streams are binary.
    for (int i = 0; i < 3; ++i) {
        files[i] = tmpfile();
        fprintf(files[i], "%d\r\n", i);
        rewind(files[i]);
    }
    for (int i = 0; i < 3; ++i) {
        char text[10];
        CHECK(fgets(text, sizeof text, files[i]));
        CHECK_EQUAL(text[0], '0' + i);
        CHECK_EQUAL(text + 1, "\r\n");
    }
    CHECK_EQUAL(fclose(files[1]), 0);
    // Closes the two that are still open and returns their number.
    CHECK_EQUAL(_rmtmp(), 2);

    char first[L_tmpnam], second[L_tmpnam];
    CHECK(tmpnam(first));
    // Copied, because without an argument tmpnam returns storage of its own.
    strcpy(second, tmpnam(nullptr));
    CHECK(strcmp(first, second) != 0);
    CHECK_EQUAL(strlen(first), strlen(second));
    CHECK_EQUAL(first + strlen(first) - 4, ".CTN");
    // Handed to the parent, which checks the directory the name begins with.
    puts(first);

    char* name = _tempnam("missing", "abc");
    // The directory asked for does not exist, so only the end of the name is certain: the prefix,
    // five letters or digits and the ending. The text measured here matters only for its length,
    // 9.
    const char* letters = name + strlen(name) - strlen("12345.C2T");
    CHECK(strncmp(letters - 4, "\\abc", 4) == 0);
    CHECK_EQUAL(strspn(letters, "ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789"), 5);
    CHECK_EQUAL(letters + 5, ".C2T");
    free(name);
    return 0;
}

TEST("temporary files are apart from each other, on disk and in memory")
{
    // Blanks and the semicolon around a directory are dropped. One that is missing or empty gives
    // way to the next variable and at last to /tmp. A backslash is added unless the directory ends
    // in a separator, so "./" stays and "." becomes ".\".
    struct
    {
        const char *directory, *next, *memory, *start;
    } cases[] = {
        {"TMP= ./; ", "TMPDIR=/tmp", "TEMPMEM=ON  ", "./"},
        {"TMP=/missing", "TMPDIR=.", "TEMPMEM=no", ".\\"},
        {"TMP=", "TMPDIR=", "TEMPMEM=no", "/tmp\\"},
    };
    Scratch scratch;
    for (auto& [directory, next, memory, start] : cases) {
        const char* variables[] = {directory, next, memory, nullptr};
        check::Ending ending = check::run(makesTemporaryFiles, "", variables);
        CHECK_EQUAL(ending.errors, "");
        CHECK(strncmp(ending.output, start, strlen(start)) == 0);
    }
}

CHILD(findsNoPlaceForTemporaryFiles)
{
    CHECK(!tmpfile());
    return errno;
}

TEST("where no file can be made there is no temporary one")
{
    // The directory exists, but the host lets nobody make a file in it.
    const char* variables[] = {"TMP=/proc", nullptr};
    CHECK_EQUAL(check::run(findsNoPlaceForTemporaryFiles, "", variables).exitCode, EOPEN);
}

TEST("a stream on an open handle must suit it")
{
    Scratch scratch;
    putFile("file", "text", 4);
    int reader = _open("file", O_RDONLY);
    CHECK(!_fdopen(reader, "w"));
    CHECK_EQUAL(errno, EBADF);
    CHECK(!_fdopen(reader, "r, type=memory"));
    CHECK_EQUAL(errno, EMODE);
    // The two refusals above have left the handle open. From here on it belongs to the stream, and
    // after fclose there is nothing left for _close.
    FILE* file = _fdopen(reader, "r");
    CHECK_EQUAL(_fileno(file), reader);
    CHECK_EQUAL(fgetc(file), 't');
    CHECK_EQUAL(fclose(file), 0);
    CHECK_EQUAL(_close(reader), -1);

    int both = _open("file", O_RDWR | O_BINARY);
    _lseek(both, 2, SEEK_SET);
    // Cuts nothing off, but goes back to the start although the handle stood at 2: the n replaces
    // the first t, and "text" becomes "next".
    file = _fdopen(both, "wb");
    CHECK_EQUAL(fputs("n", file), 1);
    fclose(file);
    char text[10];
    getFile("file", text, sizeof text - 1);
    CHECK_EQUAL(text, "next");
}

TEST("a stream is opened again under its own or another name")
{
    Scratch scratch;
    putFile("file", "text", 4);
    FILE* file = fopen("file", "r+");
    _mkdir("below");
    _chdir("below");
    // The current directory has changed, so the stream must know its file by more than the name it
    // was given.
    file = freopen("", "a", file); // the same file, seen from elsewhere
    CHECK_EQUAL(fputs("s", file), 1);
    // The refused mode does not use up the stream, which the next line opens again.
    CHECK(!freopen("", "x", file));
    file = freopen("other", "w+", file);
    CHECK_EQUAL(fputs("new", file), 3);
    // Counts the one stream opened here and not the standard ones. Once closed, it can't be opened
    // again.
    CHECK_EQUAL(_fcloseall(), 1);
    CHECK(!freopen("file", "r", file));
    char text[10];
    getFile("../file", text, sizeof text - 1);
    CHECK_EQUAL(text, "texts");
    getFile("other", text, sizeof text - 1);
    CHECK_EQUAL(text, "new");
}
