// Files by their handles and by their names.
#include "check.h"
#include "tests/runtime/scratch.h"
#include <errno.h>
#include <fcntl.h>
#include <io.h>
#include <share.h>
#include <string.h>
#include <sys/stat.h>
#include <sys/utime.h>

TEST("flags that make no sense are refused, and each failure has its error")
{
    struct
    {
        const char* name;
        int flags, share, permission;
        int error; // 0 when it opens
    } cases[] = {
        {"file", O_RDONLY, SH_DENYNO, 0, 0},
        {"file", O_RDWR | O_APPEND | O_BINARY, SH_DENYRW, 0, 0},
        {"new", O_WRONLY | O_CREAT | O_EXCL, SH_DENYWR, S_IWRITE, 0},
        {"file", 0, SH_DENYNO, 0, EINVAL},
        {"file", O_RDONLY | O_WRONLY, SH_DENYNO, 0, EINVAL},
        {"file", O_RDONLY | O_TRUNC, SH_DENYNO, 0, EINVAL},
        {"file", O_RDONLY | O_TEXT | O_BINARY, SH_DENYNO, 0, EINVAL},
        {"file", O_WRONLY | O_CREAT, SH_DENYNO, 0, EINVAL},
        {"file", O_RDONLY, 0, 0, EINVAL},
        {"", O_RDONLY, SH_DENYNO, 0, ENOENT},
        {"missing", O_RDONLY, SH_DENYNO, 0, ENOENT},
        {"missing/file", O_WRONLY | O_CREAT, SH_DENYNO, S_IWRITE, ENOENT},
        {"file", O_WRONLY | O_CREAT | O_EXCL, SH_DENYNO, S_IWRITE, EEXIST},
        {".", O_WRONLY, SH_DENYNO, 0, EACCES},
    };
    Scratch scratch;
    // The rows share this directory, so "file" exists for all of them, while "new" can be created
    // exclusively just once.
    putFile("file", "text", 4);
    for (auto& row : cases) {
        check::Case name(row.name);
        check::Case flags(row.flags);
        // A successful call need not clear errno, and the rows that open expect 0.
        errno = 0;
        int handle = _sopen(row.name, row.flags, row.share, row.permission);
        CHECK_EQUAL(errno, row.error);
        CHECK_EQUAL(handle < 0, row.error != 0);
        if (handle >= 0)
            CHECK_EQUAL(_close(handle), 0);
    }
    int first = _open("file", O_RDONLY);
    // The first handle is still open and keeps writers out, even from the same program.
    CHECK_EQUAL(_open("file", O_WRONLY), -1);
    CHECK_EQUAL(errno, EACCES);
    _close(first);
}

TEST("text handles translate line ends and know where a text ends")
{
    // A carriage return vanishes with or without a line feed after it. \x1A ends the text only as
    // the last byte; with a space behind it, it is an ordinary character.
    struct
    {
        const char *bytes, *text;
    } cases[] = {
        {"a\r\nb\rc", "a\nbc"}, {"a\r", "a"}, {"text\x1A", "text"},
        {"a\x1A ", "a\x1A "},   {"\r", ""},
    };
    Scratch scratch;
    for (auto& [bytes, expected] : cases)
        for (unsigned size = 1; size < 10; ++size) {
            check::Case name(expected);
            putFile("file", bytes, strlen(bytes));
            int handle = _open("file", O_RDONLY);
            char text[30] = "";
            int length = 0, got;
            while ((got = _read(handle, text + length, size)) > 0)
                length += got;
            CHECK_EQUAL(got, 0);
            text[length] = '\0';
            CHECK_EQUAL(text, expected);
            _close(handle);
        }

    putFile("file", "old\x1A", 4);
    int handle = _open("file", O_WRONLY | O_APPEND);
    // Opening for appending took the end mark off, 4 bytes becoming 3; otherwise the new text
    // would stand behind the end.
    CHECK_EQUAL(_filelength(handle), 3);
    static char line[4097];
    memset(line, 'x', 4096);
    line[4095] = '\n';
    // The result counts the caller's 4096 bytes, though the line end grows to two and the file
    // gains 4097.
    CHECK_EQUAL(_write(handle, line, 4096), 4096);
    CHECK_EQUAL(_filelength(handle), 3 + 4097);
    CHECK_EQUAL(_setmode(handle, O_BINARY), O_TEXT);
    // In binary mode the line feed stays one byte, which makes 4098 together with the line before.
    CHECK_EQUAL(_write(handle, "\n", 1), 1);
    CHECK_EQUAL(_setmode(handle, 7), -1);
    CHECK_EQUAL(errno, EINVAL);
    CHECK_EQUAL(_filelength(handle), 3 + 4098);
    _close(handle);
}

TEST("handles are positioned, cut, grown and copied")
{
    Scratch scratch;
    int handle = _creat("file", S_IREAD | S_IWRITE);
    _setmode(handle, O_BINARY);
    CHECK_EQUAL(_write(handle, "0123456789", 10), 10);
    CHECK_EQUAL(__eof(handle), 1);
    CHECK_EQUAL(_lseek(handle, -3, SEEK_END), 7);
    CHECK_EQUAL(__eof(handle), 0);
    // From 7, eight back would be -1. The refused move leaves the position at 7, as _tell confirms
    // below.
    CHECK_EQUAL(_lseek(handle, -8, SEEK_CUR), -1);
    CHECK_EQUAL(errno, EINVAL);
    CHECK_EQUAL(_lseek(handle, 0, 3), -1);
    CHECK_EQUAL(_chsize(handle, 8), 0);
    // The file was cut to 8 bytes first, so what lies from 8 on is new and must read as zeros.
    CHECK_EQUAL(_chsize(handle, 5000), 0);
    // Neither cutting nor growing moves the position.
    CHECK_EQUAL(_tell(handle), 7);

    int copy = _dup(handle);
    char bytes[3];
    // A copy shares its position with the original: three bytes read here take both from 7 to 10.
    CHECK_EQUAL(_read(copy, bytes, 3), 3);
    CHECK(memcmp(bytes, "7\0\0", 3) == 0);
    CHECK_EQUAL(_tell(handle), 10);
    CHECK_EQUAL(_dup2(handle, -1), -1);
    CHECK_EQUAL(errno, EBADF);
    // Success is 0, not the number of the handle. The copy was open and is replaced.
    CHECK_EQUAL(_dup2(handle, copy), 0);
    CHECK_EQUAL(_isatty(copy), 0);
    _close(copy);
    _close(handle);
    CHECK_EQUAL(_close(handle), -1);
    CHECK_EQUAL(errno, EBADF);
    CHECK_EQUAL(_read(70000, bytes, 1), -1);
}

TEST("permissions and the state of files")
{
    Scratch scratch;
    CHECK_EQUAL(_umask(S_IWRITE), 0);
    // The mask takes the write permission from the new file but not from this handle, which can
    // still write the five bytes.
    int handle = _open("Prog.Exe", O_WRONLY | O_CREAT, S_IREAD | S_IWRITE);
    CHECK_EQUAL(_umask(S_IREAD), S_IWRITE);
    // A mask with other bits than the two permissions is refused.
    CHECK_EQUAL(_umask(1), -1);
    _write(handle, "12345", 5);
    _close(handle);

    struct stat status;
    CHECK_EQUAL(_stat("Prog.Exe", &status), 0);
    CHECK_EQUAL(status.st_mode, S_IFREG | S_IREAD | S_IEXEC);
    CHECK_EQUAL(status.st_size, 5);
    CHECK_EQUAL(status.st_dev, 2); // C
    CHECK_EQUAL(_access("Prog.Exe", 0), 0);
    CHECK_EQUAL(_access("Prog.Exe", 4), 0);
    CHECK_EQUAL(_access("Prog.Exe", 6), -1);
    CHECK_EQUAL(errno, EACCES);
    CHECK_EQUAL(_access("Prog.Exe", 1), -1);
    CHECK_EQUAL(errno, EINVAL);
    // A null name has to fail like an empty or a missing one, in each of these functions.
    const char* const missing[] = {"missing", "", nullptr};
    for (const char* name : missing) {
        errno = 0;
        CHECK(_access(name, 0) == -1 && _access(name, 4) == -1 && _chmod(name, S_IREAD) == -1 &&
              _chdir(name) == -1 && _rmdir(name) == -1 && _utime(name, nullptr) == -1);
        CHECK(_stat(name, &status) == -1 && errno == ENOENT);
    }
    // A file cannot be made unreadable, so a mode without either permission is refused.
    CHECK_EQUAL(_chmod("Prog.Exe", 0), -1);
    CHECK_EQUAL(_chmod("PROG.EXE", S_IREAD), -1); // another file
    CHECK_EQUAL(errno, ENOENT);
    CHECK_EQUAL(_chmod("Prog.Exe", S_IREAD | S_IWRITE), 0);
    CHECK_EQUAL(_access("Prog.Exe", 6), 0);

    // The access time comes first, then the modification time, which is the one checked below.
    struct utimbuf times = {0, 1'000'000'000};
    CHECK_EQUAL(_utime("Prog.Exe", &times), 0);
    handle = _open("Prog.Exe", O_RDONLY);
    CHECK_EQUAL(_fstat(handle, &status), 0);
    CHECK_EQUAL(status.st_mtime, 1'000'000'000);
    // Through its handle the file shows no S_IEXEC, though _stat by name reported it above.
    CHECK_EQUAL(status.st_mode, S_IFREG | S_IREAD | S_IWRITE);
    _close(handle);
    CHECK_EQUAL(_utime("Prog.Exe", nullptr), 0);
    CHECK_EQUAL(_stat("Prog.Exe", &status), 0);
    // Null stands for the present time; the margin of 1000 seconds allows for a slow run.
    CHECK(time(nullptr) - status.st_mtime < 1000);

    CHECK_EQUAL(_stat(".", &status), 0);
    CHECK_EQUAL(status.st_mode, 0x41C0);
    CHECK_EQUAL(_fstat(_open("/dev/null", O_RDWR), &status), 0);
    CHECK_EQUAL(status.st_mode & S_IFCHR, S_IFCHR);
}

TEST("files are deleted and renamed, but never replaced by that")
{
    Scratch scratch;
    putFile("one", "1", 1);
    putFile("two", "2", 1);
    // A failed rename answers 1, whereas remove answers -1.
    CHECK_EQUAL(rename("one", "two"), 1);
    CHECK_EQUAL(errno, EACCES);
    CHECK_EQUAL(rename("missing", "three"), 1);
    CHECK_EQUAL(errno, ENOENT);
    // The target is on another file system. "one" must survive the refusal, since it is renamed
    // next.
    CHECK_EQUAL(rename("one", "/dev/shm/three"), 1);
    CHECK_EQUAL(errno, EXDEV);
    CHECK_EQUAL(rename("one", "three"), 0);
    CHECK_EQUAL(_unlink("three"), 0);
    CHECK_EQUAL(remove("three"), -1);
    CHECK_EQUAL(errno, ENOENT);
    CHECK_EQUAL(remove(""), -1);
    CHECK_EQUAL(errno, ENOENT);
}

TEST("directories, and paths with drives")
{
    Scratch scratch;
    CHECK_EQUAL(_mkdir("below"), 0);
    CHECK_EQUAL(_mkdir("below"), -1);
    CHECK_EQUAL(errno, EACCES);
    CHECK_EQUAL(_mkdir("missing/below"), -1);
    CHECK_EQUAL(errno, ENOENT);
    CHECK_EQUAL(_chdir("below"), 0);
    // The name is relative, and from inside the directory it no longer leads anywhere, which shows
    // that the first call took effect.
    CHECK_EQUAL(_chdir("below"), -1);
    CHECK_EQUAL(errno, ENOENT);

    // Without a buffer the function allocates one, which is freed at the end of the test.
    char* here = _getcwd(nullptr, 0);
    CHECK(strncmp(here, "C:\\tmp\\orvik-test-", 18) == 0);
    char path[300];
    CHECK(!_getcwd(path, 3));
    CHECK_EQUAL(errno, ERANGE);
    // Drives count from 1 for A, so 3 is C.
    CHECK_EQUAL(_getdcwd(3, path, sizeof path), here);
    CHECK_EQUAL(_getdrive(), 3);
    // A drive without a path means the current directory on it.
    CHECK_EQUAL(_fullpath(path, "c:", sizeof path), here);
    // The separator at the end is dropped, but the root in the next check keeps its own.
    CHECK_EQUAL(_fullpath(path, "../below/", sizeof path), here);
    CHECK_EQUAL(_fullpath(path, "C:\\", sizeof path), "C:\\");
    CHECK(!_fullpath(path, "x", 5));
    CHECK_EQUAL(errno, ERANGE);
    // Steps out first, so that the relative name "below" is found again for its removal.
    CHECK_EQUAL(_chdir(".."), 0);
    CHECK_EQUAL(_rmdir("below"), 0);
    CHECK_EQUAL(_rmdir("below"), -1);
    free(here);
}

TEST("paths fall into their parts and are made of them")
{
    // The last dot after the last separator begins the extension: "f.tar.gz" gives "f.tar" and
    // ".gz", the dot in "a.b" belongs to the directory, and ".profile" is all extension.
    struct
    {
        const char *path, *drive, *directory, *name, *extension;
    } cases[] = {
        {"C:\\a.b\\c", "C:", "\\a.b\\", "c", ""},       {"c:f.tar.gz", "c:", "", "f.tar", ".gz"},
        {"/usr/lib/x.so", "", "/usr/lib/", "x", ".so"}, {"", "", "", "", ""},
        {".profile", "", "", "", ".profile"},
    };
    for (auto& row : cases) {
        check::Case label(row.path);
        char drive[10], directory[20], name[20], extension[20], path[50];
        _splitpath(row.path, drive, directory, name, extension);
        CHECK_EQUAL(drive, row.drive);
        CHECK_EQUAL(directory, row.directory);
        CHECK_EQUAL(name, row.name);
        CHECK_EQUAL(extension, row.extension);
        // Null pointers mark parts the caller does not want.
        _splitpath(row.path, nullptr, nullptr, nullptr, nullptr);
        _makepath(path, drive, directory, name, extension);
        CHECK_EQUAL(path, row.path);
    }
    char path[50];
    // Only the first letter of the drive counts; the colon, the separator after the directory and
    // the dot are added where they are missing.
    _makepath(path, "Cx", "dir", "f", "txt");
    CHECK_EQUAL(path, "C:dir\\f.txt");
}

CHILD(joinsJapanese)
{
    char path[50];
    // Both characters end in the byte 5C, which is also the backslash. The directory therefore
    // still needs a separator, and the name must keep its last byte.
    _makepath(path, "C", "\x95\x5C", "\x83\x5C", "");
    CHECK_EQUAL(path, "C:\x95\x5C\\\x83\x5C");
    CHECK(_fullpath(path, "/\x83\x5C", sizeof path));
    CHECK_EQUAL(path, "C:\\\x83\x5C");
    return 0;
}

TEST("second bytes are no separators")
{
    // The code page is handed over in the child's environment, so the other tests keep theirs.
    const char* const japanese[] = {"ORVIK_CODEPAGE=932", nullptr};
    CHECK_EQUAL(check::run(joinsJapanese, "", japanese).exitCode, 0);
}
