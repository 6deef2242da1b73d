/*
 * Runs the layer's Dos file calls on real files of the host, and reads results back by other
 * means, such as contentOf, where the call's own answer proves too little. Most tests begin with a
 * Folder, which makes a fresh directory current, so that relative names stay inside it. What needs
 * a second process, a lowered limit or another environment is put in a CHILD, which check::run
 * starts and whose exit code the test compares. Current directory and environment belong to the
 * whole process, so a test that changes them puts them back.
 */
#include "platform/kernel/files.h"
#include "check.h"
#include "platform/kernel/programs.h"
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <ctime>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <string>
#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

// A directory of its own, current while the object lives.
class Folder
{
public:
    Folder() : before(std::filesystem::current_path())
    {
        // mkdtemp makes the directory and writes its real name over the six X's, so place is a
        // usable path from here on.
        std::filesystem::current_path(mkdtemp(place));
    }
    ~Folder()
    {
        // The process must leave the directory first, or it would be left standing in one that no
        // longer exists.
        std::filesystem::current_path(before);
        std::filesystem::remove_all(place);
    }
    const char* path() const { return place; }
    std::string inLetters() const // as the layer reports it
    {
        std::string name = std::string("C:") + place;
        for (char& c : name)
            c = c == '/' ? '\\' : c;
        return name;
    }

private:
    std::filesystem::path before;
    char place[30] = "/tmp/filesXXXXXX";
};

static ReturnCode openFile(const char* name, OpenAction action, uint32_t mode, uint32_t* file,
                           uint32_t* taken = nullptr)
{
    uint32_t ignored;
    return DosOpen(name, file, taken ? taken : &ignored, FILE_NORMAL, action, mode);
}

static void makeFile(const char* name, const char* text = "text") { std::ofstream(name) << text; }

// A file that cannot be opened gives an empty string, just as an empty file does.
static std::string contentOf(const char* name)
{
    std::ifstream file(name);
    return {std::istreambuf_iterator<char>(file), {}};
}

TEST("each open action does what it says with files that exist and files that do not")
{
    Folder folder;
    const struct
    {
        const char* label;
        OpenAction action;
        ReturnCode existing, missing;
        uint32_t takenExisting;
    } cases[] = {
        {"existing", OPEN_EXISTING, NO_ERROR, ERROR_OPEN_FAILED, FILE_EXISTED},
        {"or create", OPEN_OR_CREATE, NO_ERROR, NO_ERROR, FILE_EXISTED},
        {"replace or create", REPLACE_OR_CREATE, NO_ERROR, NO_ERROR, FILE_REPLACED},
        {"replace", REPLACE_EXISTING, NO_ERROR, ERROR_OPEN_FAILED, FILE_REPLACED},
        {"new", CREATE_NEW, ERROR_OPEN_FAILED, NO_ERROR, 0},
    };
    for (auto& expected : cases) {
        check::Case label(expected.label);
        uint32_t file, taken = 0;
        // Written anew for each row, because a row that replaces leaves the file empty.
        makeFile("there");
        ReturnCode code =
            openFile("there", expected.action, ACCESS_WRITE | DENY_NONE, &file, &taken);
        CHECK_EQUAL(code, expected.existing);
        if (code == NO_ERROR) {
            CHECK_EQUAL(taken, expected.takenExisting);
            DosClose(file);
        }
        // An open that replaces empties the file, and nothing is written through the handle here.
        // After other outcomes, refusal included, the old text must still stand.
        CHECK_EQUAL(contentOf("there"), taken == FILE_REPLACED ? "" : "text");

        code = openFile("missing", expected.action, ACCESS_WRITE | DENY_NONE, &file, &taken);
        CHECK_EQUAL(code, expected.missing);
        if (code == NO_ERROR) {
            CHECK_EQUAL(taken, FILE_CREATED);
            DosClose(file);
            unlink("missing");
        }
    }
    uint32_t file;
    // The missing part is the folder, so even an action that creates gets the path error and not
    // ERROR_OPEN_FAILED.
    CHECK_EQUAL(openFile("no\\such", OPEN_OR_CREATE, ACCESS_WRITE, &file), ERROR_PATH_NOT_FOUND);
    CHECK_EQUAL(openFile(folder.path(), OPEN_EXISTING, ACCESS_READ, &file), ERROR_ACCESS_DENIED);
    CHECK_EQUAL(openFile("", OPEN_EXISTING, ACCESS_READ, &file), ERROR_INVALID_NAME);
    std::string longName(300, 'x');
    CHECK_EQUAL(openFile(longName.c_str(), OPEN_OR_CREATE, ACCESS_WRITE, &file),
                ERROR_FILENAME_EXCED_RANGE);
}

TEST("a file can be written, positioned, cut, grown and read")
{
    Folder folder;
    uint32_t file;
    CHECK_EQUAL(openFile("f", CREATE_NEW, ACCESS_READ_WRITE | DENY_ALL, &file), NO_ERROR);
    size_t count;
    int64_t position;
    char text[8] = "";
    CHECK_EQUAL(DosWrite(file, "abcdef", 6, &count), NO_ERROR);
    CHECK_EQUAL(count, 6);
    // Cuts abcdef to abcd, so two back from the end is position 2, and the read that asks for 7
    // bytes gets the two that are left, c and d.
    CHECK_EQUAL(DosSetFileSize(file, 4), NO_ERROR);
    CHECK_EQUAL(DosSetFilePtr(file, -2, SEEK_FROM_END, &position), NO_ERROR);
    CHECK_EQUAL(position, 2);
    CHECK_EQUAL(DosRead(file, text, 7, &count), NO_ERROR);
    CHECK_EQUAL(text, "cd");
    CHECK_EQUAL(DosRead(file, text, 7, &count), NO_ERROR);
    CHECK_EQUAL(count, 0);
    CHECK_EQUAL(DosSetFilePtr(file, -1, SEEK_FROM_START, &position), ERROR_NEGATIVE_SEEK);
    CHECK_EQUAL(DosClose(file), NO_ERROR);
    CHECK_EQUAL(DosClose(file), ERROR_INVALID_HANDLE);
    CHECK_EQUAL(DosRead(file, text, 1, &count), ERROR_INVALID_HANDLE);

    int ends[2];
    CHECK_EQUAL(pipe(ends), 0);
    // The host's descriptors serve as handles as they are, so a pipe made without the layer can be
    // asked about. It has no position to set.
    CHECK_EQUAL(DosSetFilePtr(ends[0], 0, SEEK_FROM_START, &position), ERROR_SEEK_ON_DEVICE);
    uint32_t type = 77;
    CHECK_EQUAL(DosQueryHType(ends[0], &type), NO_ERROR);
    CHECK_EQUAL(type, HANDLE_PIPE);
    close(ends[0]);
    close(ends[1]);
}

TEST("share modes hold between all handles")
{
    Folder folder;
    makeFile("f");
    const struct
    {
        // The second open is refused when either side denies what the other one wants to do. In
        // the third row the first handle denies writing and the second asks for it; the fourth has
        // the same clash the other way round. In the fifth, a writer that denies reading admits
        // another writer.
        uint32_t first, second;
        ReturnCode code;
    } cases[] = {
        {ACCESS_READ | DENY_NONE, ACCESS_READ_WRITE | DENY_NONE, NO_ERROR},
        {ACCESS_READ | DENY_WRITE, ACCESS_READ | DENY_WRITE, NO_ERROR},
        {ACCESS_READ | DENY_WRITE, ACCESS_WRITE | DENY_NONE, ERROR_SHARING_VIOLATION},
        {ACCESS_WRITE | DENY_NONE, ACCESS_READ | DENY_WRITE, ERROR_SHARING_VIOLATION},
        {ACCESS_WRITE | DENY_READ, ACCESS_WRITE | DENY_NONE, NO_ERROR},
        {ACCESS_WRITE | DENY_READ, ACCESS_READ | DENY_NONE, ERROR_SHARING_VIOLATION},
        {ACCESS_READ | DENY_ALL, ACCESS_READ | DENY_NONE, ERROR_SHARING_VIOLATION},
    };
    for (auto& expected : cases) {
        check::Case number(&expected - cases);
        uint32_t first, second, mode;
        CHECK_EQUAL(openFile("f", OPEN_EXISTING, expected.first, &first), NO_ERROR);
        CHECK_EQUAL(openFile("f", OPEN_EXISTING, expected.second, &second), expected.code);
        CHECK_EQUAL(DosQueryFHState(first, &mode), NO_ERROR);
        CHECK_EQUAL(mode, expected.first);
        if (expected.code == NO_ERROR)
            DosClose(second);

        // A copy holds the file on; one that was closed by other ways does not.
        uint32_t copy = 0xFFFFFFFF;
        CHECK_EQUAL(DosDupHandle(first, &copy), NO_ERROR);
        CHECK_EQUAL(DosClose(first), NO_ERROR);
        // The handle that opened the file is closed, but its copy still stands for the same mode,
        // so the answer stays the same.
        CHECK_EQUAL(openFile("f", OPEN_EXISTING, expected.second, &second), expected.code);
        if (expected.code == NO_ERROR)
            DosClose(second);
        // The host's own close, of which the layer isn't told. The next open must succeed even in
        // the rows that clashed, so what is held can't be judged by calls of DosClose alone.
        close(copy);
        CHECK_EQUAL(openFile("f", OPEN_EXISTING, expected.second, &second), NO_ERROR);
        DosClose(second);
    }
    // A file that is held is not replaced.
    uint32_t first, second;
    CHECK_EQUAL(openFile("f", OPEN_EXISTING, ACCESS_READ | DENY_WRITE, &first), NO_ERROR);
    CHECK_EQUAL(openFile("f", REPLACE_EXISTING, ACCESS_WRITE | DENY_NONE, &second),
                ERROR_SHARING_VIOLATION);
    // The refusal has to come before the file is cut to nothing, or the text would be gone
    // although the open failed.
    CHECK_EQUAL(contentOf("f"), "text");
    DosClose(first);
}

// Ends with 1 if the file is held against writers and with 0 for any other outcome, other errors
// included. SHARED_FILE must be set.
CHILD(opensForWriting)
{
    uint32_t file;
    return openFile(getenv("SHARED_FILE"), OPEN_EXISTING, ACCESS_WRITE | DENY_NONE, &file) ==
           ERROR_SHARING_VIOLATION;
}

TEST("share modes hold between processes, and children hold what they inherit")
{
    Folder folder;
    makeFile("f");
    std::string variable = std::string("SHARED_FILE=") + folder.path() + "/f";
    const char* variables[] = {variable.c_str(), nullptr};

    uint32_t file, other, ended;
    CHECK_EQUAL(openFile("f", OPEN_EXISTING, ACCESS_READ | DENY_WRITE, &file), NO_ERROR);
    CHECK_EQUAL(check::run(opensForWriting, "", variables).exitCode, 1);

    ProgramResult result;
    // The arguments are strings that end in a NUL each, and one more NUL ends the list: the
    // literal's own, after the 60. The call returns while sleep runs on.
    CHECK_EQUAL(DosExecPgm(nullptr, 0, EXEC_ASYNC_RESULT,
                           "sleep\0"
                           "60\0",
                           nullptr, &result, "/bin/sleep"),
                NO_ERROR);
    uint32_t child = result.reason;
    DosClose(file);
    // This process has closed its handle, but sleep inherited it and still denies writing.
    CHECK_EQUAL(openFile("f", OPEN_EXISTING, ACCESS_WRITE, &other), ERROR_SHARING_VIOLATION);
    kill(child, SIGKILL);
    // kill may return before the process has gone, so its end is awaited before the file is
    // expected to be free.
    CHECK_EQUAL(DosWaitChild(CHILD_PROCESS, 1, &result, &ended, child), NO_ERROR);
    CHECK_EQUAL(openFile("f", OPEN_EXISTING, ACCESS_WRITE, &other), NO_ERROR);
    DosClose(other);
    CHECK_EQUAL(check::run(opensForWriting, "", variables).exitCode, 0);
}

TEST("a full disk is reported")
{
    uint32_t file;
    size_t count;
    CHECK_EQUAL(openFile("/dev/full", OPEN_EXISTING, ACCESS_WRITE, &file), NO_ERROR);
    CHECK_EQUAL(DosWrite(file, "x", 1, &count), ERROR_DISK_FULL);
    CHECK_EQUAL(count, 0);
    DosClose(file);
}

TEST("names are found with letters, backslashes and in any case")
{
    Folder folder;
    std::filesystem::create_directory("Some Dir");
    makeFile("Some Dir/Read.Me");
    std::string full = folder.inLetters() + "\\SOME DIR\\READ.ME";
    FileInfo info;
    // The spellings mix case, both separators, doubled ones and steps up. The third goes into the
    // folder, out and in again; the fourth has a letter with no separator after it, so it starts
    // from that drive's current directory. The size of 4 is that of "text".
    for (const char* name :
         {"Some Dir/Read.Me", "some dir\\read.me", ".\\SOME DIR/../some dir//READ.ME",
          "c:some dir\\read.me", full.c_str()}) {
        check::Case label(name);
        CHECK_EQUAL(DosQueryPathInfo(name, &info), NO_ERROR);
        CHECK_EQUAL(info.size, 4);
    }
    CHECK_EQUAL(DosQueryPathInfo("SOME DIR\\other", &info), ERROR_FILE_NOT_FOUND);
    CHECK_EQUAL(DosQueryPathInfo("other dir\\read.me", &info), ERROR_PATH_NOT_FOUND);
    CHECK_EQUAL(DosQueryPathInfo("q:\\x", &info), ERROR_PATH_NOT_FOUND);

    makeFile("Äpfel.txt");
    CHECK_EQUAL(DosQueryPathInfo("äPFEL.TXT", &info), NO_ERROR);
    CHECK_EQUAL(DosQueryPathInfo("öPFEL.TXT", &info), ERROR_FILE_NOT_FOUND);

    // What a user of the host typed works as it is.
    makeFile("odd\\name:x");
    // Read by the layer's rules this would be a file in a folder odd, but here the backslash and
    // the colon belong to the file's own name.
    CHECK_EQUAL(DosQueryPathInfo("odd\\name:x", &info), NO_ERROR);
}

TEST("files whose names differ in case are two when one is made, replaced, renamed or deleted")
{
    Folder folder;
    std::filesystem::create_directory("Dir");
    makeFile("Dir/notes", "old");
    makeFile("one", "1");
    uint32_t file;
    // The folder is matched in any case but the last part exactly: even CREATE_NEW succeeds beside
    // notes, where it would fail if Notes counted as the same name.
    for (OpenAction action : {CREATE_NEW, REPLACE_OR_CREATE, OPEN_OR_CREATE}) {
        check::Case number(action);
        CHECK_EQUAL(openFile("dir\\Notes", action, ACCESS_WRITE, &file), NO_ERROR);
        DosClose(file);
        CHECK_EQUAL(contentOf("Dir/notes"), "old");
        CHECK_EQUAL(DosDelete("DIR\\Notes"), NO_ERROR);
    }
    CHECK_EQUAL(openFile("dir\\NOTES", REPLACE_EXISTING, ACCESS_WRITE, &file), ERROR_OPEN_FAILED);
    CHECK_EQUAL(DosDelete("dir\\NOTES"), ERROR_FILE_NOT_FOUND);
    CHECK_EQUAL(DosMove("one", "dir\\Notes"), NO_ERROR);
    CHECK_EQUAL(DosDeleteDir("dir"), ERROR_PATH_NOT_FOUND);
    CHECK_EQUAL(contentOf("Dir/notes"), "old");
}

TEST("a name in another case is found as soon as it is there, also in a folder searched before")
{
    Folder folder;
    const timespec longAgo[] = {{1000, 0}, {1000, 0}};
    FileInfo info;
    for (int round = 0; round < 2; ++round) {
        // Puts the folder's times back to one distant moment, so the second round meets a folder
        // that was searched before and looks unchanged since. What was learnt from it then must
        // still give way once read.me is made.
        utimensat(AT_FDCWD, ".", longAgo, 0);
        CHECK_EQUAL(DosQueryPathInfo("READ.ME", &info), ERROR_FILE_NOT_FOUND);
    }
    makeFile("read.me");
    CHECK_EQUAL(DosQueryPathInfo("READ.ME", &info), NO_ERROR);

    for (int i = 0; i < 400; ++i) { // as when an archive is unpacked
        check::Case number(i);
        const std::string name = "file" + std::to_string(i), asked = "FILE" + std::to_string(i);
        // Changes follow so closely that the folder's time of change may be the same after several
        // of them, so a remembered listing can't rely on that time alone.
        CHECK_EQUAL(DosQueryPathInfo(asked.c_str(), &info), ERROR_FILE_NOT_FOUND);
        makeFile(name.c_str());
        CHECK_EQUAL(DosQueryPathInfo(asked.c_str(), &info), NO_ERROR);
        if (i % 8)
            continue;
        std::filesystem::remove(name);
        CHECK_EQUAL(DosQueryPathInfo(asked.c_str(), &info), ERROR_FILE_NOT_FOUND);
    }
}

TEST("full names and current directories carry letters and backslashes")
{
    Folder folder;
    std::filesystem::create_directories("drive/sub");
    std::string root = std::string(folder.path()) + "/drive";
    // Pairs of letter and folder, split by semicolons. The slash after D's folder must make no
    // difference, nor must E's folder, which isn't there.
    setenv("ORVIK_DRIVES", ("E=/nowhere;D=" + root + "/").c_str(), 1);

    const std::string here = folder.inLetters();
    // Names such as a and x don't exist and are worked out all the same. In the third row . falls
    // away and .. takes back b, which leaves a\c. In the fourth the second .. is already at the
    // root and stays there. The last lies in the folder that is drive D, so it is reported under D
    // and not under C.
    const struct
    {
        const char* name;
        std::string full;
    } cases[] = {
        {".", here},
        {"c:", here},
        {"a/./b//../c", here + "\\a\\c"},
        {"\\x\\..\\..\\y", "C:\\y"},
        {"c:\\", "C:\\"},
        {"d:sub", "D:\\sub"},
        {"D:\\", "D:\\"},
        {"drive/sub", "D:\\sub"},
    };
    char text[300];
    for (auto& expected : cases) {
        check::Case name(expected.name);
        CHECK_EQUAL(DosQueryFullName(expected.name, text, sizeof text), NO_ERROR);
        CHECK_EQUAL(text, expected.full);
    }
    CHECK_EQUAL(DosQueryFullName(".", text, here.size()), ERROR_BUFFER_OVERFLOW);
    CHECK_EQUAL(DosQueryFullName(".", text, here.size() + 1), NO_ERROR);

    // With no room the call fails but reports the size it needs, which the next call passes back
    // unchanged. For C:\tmp\filesab12cd, 18 characters long, that is 18 - 3 + 1 = 16. Drive 0
    // means the current one and 3 is C.
    size_t size = 0;
    CHECK_EQUAL(DosQueryCurrentDir(0, text, &size), ERROR_BUFFER_OVERFLOW);
    CHECK_EQUAL(size, here.size() - 2); // without letter, colon and backslash, with its NUL
    CHECK_EQUAL(DosQueryCurrentDir(3, text, &size), NO_ERROR);
    CHECK_EQUAL(text, here.substr(3));

    // Each drive keeps a current directory of its own.
    uint32_t drive;
    CHECK_EQUAL(DosSetCurrentDir("d:\\sub"), NO_ERROR);
    CHECK_EQUAL(DosQueryCurrentDisk(&drive), NO_ERROR);
    // Drives count from 1 for A, so this is still C: setting a directory on D doesn't switch to D.
    CHECK_EQUAL(drive, 3);
    CHECK_EQUAL(DosSetDefaultDisk(4), NO_ERROR);
    size = sizeof text;
    CHECK_EQUAL(DosQueryCurrentDir(0, text, &size), NO_ERROR);
    CHECK_EQUAL(text, "sub");
    size = sizeof text;
    CHECK_EQUAL(DosQueryCurrentDir(3, text, &size), NO_ERROR);
    CHECK_EQUAL(text, here.substr(3));
    CHECK_EQUAL(DosSetDefaultDisk(7), ERROR_PATH_NOT_FOUND);
    CHECK_EQUAL(DosSetCurrentDir("\\missing"), ERROR_PATH_NOT_FOUND);
    CHECK_EQUAL(DosSetDefaultDisk(3), NO_ERROR);
    // The host's own current directory follows the current drive, so going back to C brings it
    // back to the folder.
    CHECK(std::filesystem::current_path() == folder.path());
    unsetenv("ORVIK_DRIVES");
}

TEST("a rename never replaces")
{
    Folder folder;
    makeFile("one", "1");
    makeFile("two", "2");
    std::filesystem::create_directory("dir");
    // The host's plain rename would replace two without a word, so the layer has to refuse, and
    // the contents show that it did.
    CHECK_EQUAL(DosMove("one", "two"), ERROR_ACCESS_DENIED);
    CHECK_EQUAL(contentOf("two"), "2");
    CHECK_EQUAL(DosMove("one", "DIR\\three"), NO_ERROR);
    CHECK_EQUAL(contentOf("dir/three"), "1");
    CHECK_EQUAL(DosMove("two", "TWO"), NO_ERROR);
    CHECK_EQUAL(contentOf("TWO"), "2");
    CHECK_EQUAL(DosMove("one", "four"), ERROR_FILE_NOT_FOUND);
    CHECK_EQUAL(DosMove("TWO", "/proc/two"), ERROR_NOT_SAME_DEVICE);
}

TEST("attributes and times")
{
    Folder folder;
    makeFile("f");
    FileInfo info;
    CHECK_EQUAL(DosSetPathAttributes("f", FILE_READ_ONLY), NO_ERROR);
    CHECK_EQUAL(DosQueryPathInfo("f", &info), NO_ERROR);
    CHECK_EQUAL(info.attributes, FILE_READ_ONLY);
    uint32_t file;
    CHECK_EQUAL(openFile("f", OPEN_EXISTING, ACCESS_WRITE, &file), ERROR_ACCESS_DENIED);
    CHECK_EQUAL(DosSetPathAttributes("f", FILE_NORMAL), NO_ERROR);

    CHECK_EQUAL(openFile("f", OPEN_EXISTING, ACCESS_READ_WRITE, &file), NO_ERROR);
    // The 28th of February 1999, 13:59:31 local time: months count from 0 and years from 1900. The
    // -1 leaves it to mktime to find out about summer time.
    tm moment = {.tm_sec = 31,
                 .tm_min = 59,
                 .tm_hour = 13,
                 .tm_mday = 28,
                 .tm_mon = 1,
                 .tm_year = 99,
                 .tm_isdst = -1};
    CHECK_EQUAL(DosQueryFileInfo(file, &info), NO_ERROR);
    info.writtenUtc = mktime(&moment);
    CHECK_EQUAL(DosSetFileInfo(file, &info), NO_ERROR);
    CHECK_EQUAL(DosQueryFileInfo(file, &info), NO_ERROR);
    // The day takes the low 5 bits, the month the next 4 and the years since 1980 the rest: 28 +
    // 64 + 19 * 512 = 9820. The time below counts seconds in twos, so 31 becomes 15 and would read
    // back as 30.
    CHECK_EQUAL(info.written.date, 28 | 2 << 5 | 19 << 9);
    CHECK_EQUAL(info.written.time, 15 | 59 << 5 | 13 << 11);
    CHECK_EQUAL(info.attributes, FILE_NORMAL);
    DosClose(file);

    CHECK_EQUAL(DosQueryPathInfo("/dev/null", &info), NO_ERROR);
    CHECK(info.attributes & FILE_NEITHER);
    CHECK_EQUAL(DosQueryPathInfo(".", &info), NO_ERROR);
    CHECK(info.attributes & FILE_DIRECTORY);
}

TEST("directories are made and removed, and files are searched along lists of them")
{
    Folder folder;
    CHECK_EQUAL(DosCreateDir("a"), NO_ERROR);
    CHECK_EQUAL(DosCreateDir("a"), ERROR_ACCESS_DENIED);
    CHECK_EQUAL(DosCreateDir("b\\c"), ERROR_PATH_NOT_FOUND);
    makeFile("a/Tool.EXE");
    CHECK_EQUAL(DosDeleteDir("a"), ERROR_ACCESS_DENIED);
    CHECK_EQUAL(DosDeleteDir("b"), ERROR_PATH_NOT_FOUND);

    char found[300];
    FileInfo info;
    std::string place = folder.path();
    // The lists are split by semicolons or, in the host's way, by colons, and may end in a
    // separator. In the second the x: might be taken for a drive, which must not spoil the search.
    for (const std::string& list :
         {"/usr;" + place + "/a", "x:/usr:" + place + "/a:", folder.inLetters() + "\\A\\;/usr"}) {
        check::Case label(list.c_str());
        CHECK_EQUAL(DosSearchPath(0, list.c_str(), "tool.exe", found, sizeof found), NO_ERROR);
        CHECK_EQUAL(DosFindFirst(found, &info), NO_ERROR);
    }
    CHECK_EQUAL(DosSearchPath(SEARCH_CURRENT_FIRST, "", "tool.exe", found, sizeof found),
                ERROR_FILE_NOT_FOUND);
    CHECK_EQUAL(DosFindFirst("a", &info), ERROR_NO_MORE_FILES);
    CHECK_EQUAL(DosDelete("A\\Tool.EXE"), NO_ERROR);
    CHECK_EQUAL(DosDelete("a\\Tool.EXE"), ERROR_FILE_NOT_FOUND);
    CHECK_EQUAL(DosDeleteDir("a"), NO_ERROR);
}

TEST("handles are duplicated")
{
    // All ones ask for any free handle, while 200 names the very one that is wanted.
    uint32_t copy = 0xFFFFFFFF, target = 200;
    CHECK_EQUAL(DosDupHandle(1, &copy), NO_ERROR);
    CHECK(copy > 2);
    CHECK_EQUAL(DosDupHandle(copy, &target), NO_ERROR);
    CHECK_EQUAL(DosClose(copy), NO_ERROR);
    CHECK_EQUAL(DosDupHandle(copy, &target), ERROR_INVALID_HANDLE);
    CHECK_EQUAL(DosClose(target), NO_ERROR);
    target = 0xFFFFFFF0;
    CHECK_EQUAL(DosDupHandle(1, &target), ERROR_INVALID_TARGET_HANDLE);
}

CHILD(opensTooMany)
{
    // The soft limit is 64 and the hard one 200. Raising by 64 goes to 128 and 192 and then just
    // to 200, and the fourth attempt fails, so the child ends with 3. It has to be a process of
    // its own, since a lowered hard limit can't be raised again without privileges.
    rlimit limit = {64, 200};
    setrlimit(RLIMIT_NOFILE, &limit);
    uint32_t file;
    int raised = 0;
    for (;;) {
        ReturnCode code = openFile("/dev/null", OPEN_EXISTING, ACCESS_READ, &file);
        FileInfo info; // searching a directory takes a handle, too
        // With no handle to read directories, the search for DEV must report that lack and not
        // that the file is missing. 99 sets this failure apart from the counts.
        if (code == ERROR_TOO_MANY_OPEN_FILES && DosQueryPathInfo("/DEV/null", &info) != code)
            _exit(99);
        if (code == ERROR_TOO_MANY_OPEN_FILES && DosSetRelMaxFH(64) != NO_ERROR)
            _exit(raised); // no handle is left for an ordinary end
        raised += code == ERROR_TOO_MANY_OPEN_FILES;
    }
}

TEST("the handle limit rises until it cannot")
{
    CHECK_EQUAL(check::run(opensTooMany).exitCode, 3);
}

// "表" is 95 5C, "ソ" 83 5C; "é" is no character there.
CHILD(namesInJapanese)
{
    Folder folder;
    std::filesystem::create_directories("é");
    std::filesystem::create_directories("e");
    makeFile("é/取引先.adr");
    FileInfo info;
    uint32_t file;
    // The second byte of the character is the code of the backslash, yet it must not split the
    // name.
    CHECK_EQUAL(openFile("\x95\x5C.txt", CREATE_NEW, ACCESS_WRITE, &file), NO_ERROR);
    CHECK_EQUAL(DosClose(file), NO_ERROR);
    CHECK(std::filesystem::exists("表.txt"));
    CHECK_EQUAL(openFile("\x95\x5C.TXT", OPEN_EXISTING, ACCESS_READ, &file), NO_ERROR);
    CHECK_EQUAL(DosClose(file), NO_ERROR);

    char text[300];
    const std::string here = folder.inLetters();
    CHECK_EQUAL(DosCreateDir("\x83\x5C"), NO_ERROR);
    // Of the three bytes 5C in the target, just the middle one separates: the file goes to ソ/表.
    CHECK_EQUAL(DosMove("\x95\x5C.txt", "\x83\x5C\\\x95\x5C"), NO_ERROR);
    CHECK(std::filesystem::exists("ソ/表"));
    CHECK_EQUAL(DosSearchPath(0, "\x83\x5C", "\x95\x5C", text, sizeof text), NO_ERROR);
    CHECK_EQUAL(text, here + "\\\x83\x5C\\\x95\x5C");

    // What the code page lacks leads to the same file all the same.
    std::filesystem::current_path("é");
    CHECK_EQUAL(DosQueryFullName("\x8E\xE6\x88\xF8\x90\xE6.adr", text, sizeof text), NO_ERROR);
    // é is the bytes C3 A9 in UTF-8, and each of them is written as 1A and two hexadecimal digits.
    // The literal is broken up because C3 and A9 would otherwise be read as part of the escape
    // before them.
    CHECK_EQUAL(text, here + "\\\x1A"
                             "C3\x1A"
                             "A9\\\x8E\xE6\x88\xF8\x90\xE6.adr");
    CHECK_EQUAL(DosQueryPathInfo(text, &info), NO_ERROR);
    return 0;
}

TEST("in a classic code page names are the host's, too")
{
    const char* const japanese[] = {"ORVIK_CODEPAGE=932", nullptr};
    const check::Ending ending = check::run(namesInJapanese, "", japanese);
    CHECK_EQUAL(ending.exitCode, 0);
    CHECK_EQUAL(ending.errors, "");
}
