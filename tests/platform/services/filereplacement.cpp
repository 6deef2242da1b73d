#include "platform/services/filereplacement.h"
#include "tests/check.h"
#include <algorithm>
#include <errno.h>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <linux/filter.h>
#include <linux/seccomp.h>
#include <signal.h>
#include <stddef.h>
#include <stdlib.h>
#include <sys/prctl.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <sys/xattr.h>
#include <unistd.h>
#include <vector>

namespace fs = std::filesystem;

// An empty folder, the current one meanwhile.
struct Folder
{
    char name[24] = "/tmp/replaced-XXXXXX";
    Folder() { fs::current_path(mkdtemp(name)); }
    ~Folder()
    {
        fs::current_path("/");
        fs::remove_all(name);
    }
};

static std::string textOf(const fs::path& path)
{
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

static std::string names()
{
    std::vector<std::string> found;
    for (const auto& entry : fs::directory_iterator("."))
        found.push_back(entry.path().filename());
    std::ranges::sort(found);
    std::string list;
    for (const std::string& name : found)
        list += name + ' ';
    return list;
}

static bool save(const std::string& path, const char* text)
{
    return writeTextAnew(path.c_str(), 0640, text);
}

// From now on a call of the host's fails in this process, if a parameter has all these bits.
static void refuseCall(uint32_t number, uint32_t parameter, uint32_t bits, uint32_t error)
{
    const uint32_t place = offsetof(seccomp_data, args) + parameter * sizeof(uint64_t);
    sock_filter steps[] = {
        BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, nr)),
        BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, number, 0, 4),
        BPF_STMT(BPF_LD | BPF_W | BPF_ABS, place),
        BPF_STMT(BPF_ALU | BPF_AND | BPF_K, bits),
        BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, bits, 0, 1),
        BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | error),
        BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW),
    };
    const sock_fprog program{std::size(steps), steps};
    CHECK(prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0) == 0);
    CHECK(prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &program) == 0);
}

static void replacesFiles()
{
    const Folder folder;
    CHECK(save("new", "one") && save("new", "two"));
    CHECK_EQUAL(textOf("new"), "two");

    // Its rights are those of the old one: here also user 7 may read it.
    static constexpr char list[] = "system.posix_acl_access";
    const uint32_t rights[] = {2,          6 << 16 | 1, UINT32_MAX, 4 << 16 | 2,
                               7,          4 << 16 | 4, UINT32_MAX, 4 << 16 | 16,
                               UINT32_MAX, 32,          UINT32_MAX};
    const bool hasLists = setxattr("new", list, rights, sizeof rights, 0) == 0;
    struct stat before, after;
    stat("new", &before);
    CHECK(save("new", "three") && stat("new", &after) == 0);
    CHECK_EQUAL(after.st_mode, before.st_mode);
    uint32_t found[std::size(rights)] = {};
    if (hasLists)
        CHECK(getxattr("new", list, found, sizeof found) == sizeof found &&
              std::ranges::equal(found, rights));

    const std::string longest = std::string(253, 'a') + "é";
    CHECK(save(longest, "long") && save(longest, "longer"));
    CHECK_EQUAL(textOf(longest), "longer");
    remove(longest.c_str());

    fs::create_symlink("below/../target", "link");
    CHECK(!save("link", "nowhere")); // there is no such folder
    fs::create_directory("below");
    CHECK(save("link", "first") && save("link", "second"));
    CHECK_EQUAL(textOf("target"), "second");
    CHECK(fs::is_symlink("link"));

    CHECK(!writeFileAnew("new", 0640, [](int file) { return writeAll(file, "half") && false; }));
    CHECK_EQUAL(textOf("new"), "three");
    CHECK_EQUAL(names(), "below link new target ");
}

CHILD(hasNamesForAllFiles)
{
    refuseCall(SYS_openat, 2, O_TMPFILE, EOPNOTSUPP);
    replacesFiles();
    return 0;
}

CHILD(givesNoNamesLater)
{
    refuseCall(SYS_linkat, 0, 0, EPERM);
    replacesFiles();
    return 0;
}

TEST("a file is replaced as a whole, with its rights, where links lead, on any file system")
{
    replacesFiles();
    CHECK_EQUAL(check::run(hasNamesForAllFiles).errors, "");
    CHECK_EQUAL(check::run(givesNoNamesLater).errors, "");
}

CHILD(dies)
{
    writeFileAnew("letter", 0600, [](int file) {
        writeAll(file, "new text");
        return raise(SIGKILL) == 0;
    });
    return 0;
}

TEST("a program that is killed while it saves leaves the old file and nothing else")
{
    const Folder folder;
    CHECK(save("letter", "old text"));
    CHECK_EQUAL(check::run(dies).signal, SIGKILL);
    CHECK_EQUAL(textOf("letter"), "old text");
    CHECK_EQUAL(names(), "letter ");
}
