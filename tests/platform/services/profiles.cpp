#include "platform/services/profiles.h"
#include "tests/check.h"
#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <signal.h>
#include <stdlib.h>
#include <string.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/time.h>
#include <sys/wait.h>
#include <unistd.h>

// A place for the test's profiles.
struct Folder
{
    char name[24] = "/tmp/profiles-XXXXXX";
    const std::string path = mkdtemp(name);
    Folder() { setenv("ORVIK_PROFILES", name, 1); }
    ~Folder() { std::filesystem::remove_all(path); }
};

static std::string get(ProfileHandle profile, const char* application, const char* key)
{
    uint32_t size;
    if (!PrfQueryProfileSize(profile, application, key, &size))
        return "none";
    std::string value(size, '?');
    if (key)
        CHECK(PrfQueryProfileData(profile, application, key, value.data(), &size));
    else // a list fills the buffer but for its last NUL
        PrfQueryProfileString(profile, application, key, nullptr, value.data(), size + 1);
    std::ranges::replace(value, '\0', '.');
    return value;
}

TEST("profiles keep values of any bytes in the order in which they were written")
{
    const Folder folder;
    const std::string path = folder.path + '/' + std::string(254, 'p'); // one more is the longest
    const ProfileHandle profile = PrfOpenProfile(0, path.c_str());
    CHECK(profile && get(profile, nullptr, nullptr) == "" && get(profile, "A", nullptr) == "");
    CHECK(get(profile, "A", "k") == "none" && PrfWriteProfileString(profile, "A", "k", nullptr));

    std::string bytes;
    for (int byte = 0; byte < 256; ++byte)
        bytes += static_cast<char>(byte);
    CHECK(PrfWriteProfileString(profile, "[B] 50%", "=k%41", "first"));
    CHECK(PrfWriteProfileData(profile, "A", "all", bytes.data(), 256));
    CHECK(PrfWriteProfileString(profile, "A", "", "Grüße"));
    CHECK(PrfWriteProfileString(profile, "[B] 50%", "=k%41", " 2nd "));
    CHECK(PrfWriteProfileData(profile, "A", "empty", "", 0));

    // Another handle, and the file as another process would read it.
    std::filesystem::copy_file(path, path + "2");
    for (const std::string& name : {path, path + "2"}) {
        const ProfileHandle other = PrfOpenProfile(0, name.c_str());
        CHECK(other && other != profile);
        CHECK_EQUAL(get(other, nullptr, nullptr), "[B] 50%.A..");
        CHECK_EQUAL(get(other, "A", nullptr), "all..empty..");
        CHECK(get(other, "A", "") == "Grüße" && get(other, "[B] 50%", "=k%41") == " 2nd ");
        CHECK_EQUAL(get(other, "A", "empty"), "");
        char read[256];
        uint32_t size = 255;
        CHECK(!PrfQueryProfileData(other, "A", "all", read, &size));
        CHECK_EQUAL(size, 256);
        CHECK(PrfQueryProfileData(other, "A", "all", read, &size) && !memcmp(read, &bytes[0], 256));
        CHECK(PrfCloseProfile(other) && !PrfCloseProfile(other));
    }
    CHECK(PrfWriteProfileString(profile, "[B] 50%", "=k%41", nullptr));
    CHECK_EQUAL(get(profile, nullptr, nullptr), "A..");
    CHECK(PrfWriteProfileString(profile, "A", nullptr, nullptr));
    CHECK_EQUAL(get(profile, nullptr, nullptr), "");
}

TEST("a profile follows what others do to its file")
{
    const Folder folder;
    CHECK(PrfWriteProfileString(PROFILE_USER, "Player", "volume", "50"));
    CHECK_EQUAL(get(PROFILE_SYSTEM, nullptr, nullptr), "");
    const std::string path = folder.path + "/user.profile", link = folder.path + "/link";
    std::filesystem::create_symlink(path, link);
    CHECK(PrfWriteProfileString(PrfOpenProfile(0, link.c_str()), "Player", "volume", "60"));
    CHECK(get(PROFILE_USER, "Player", "volume") == "60" && std::filesystem::is_symlink(link));
    std::ofstream(path) << "lost=1\nnonsense\n[Player]\nvolume=7%5\n\n[Player two]\n";
    CHECK_EQUAL(get(PROFILE_USER, "Player", "volume"), "7%5");
    CHECK_EQUAL(get(PROFILE_USER, nullptr, nullptr), "Player.Player two..");
    std::filesystem::remove(path);
    CHECK_EQUAL(get(PROFILE_USER, nullptr, nullptr), "");
    CHECK(PrfWriteProfileString(PROFILE_USER, "New", "k", "v"));
    CHECK_EQUAL(get(PROFILE_USER, nullptr, nullptr), "New..");

    CHECK(!PrfOpenProfile(0, "/dev/null") && !PrfOpenProfile(0, "/no/such/folder/x"));
    CHECK(!PrfWriteProfileString(99, "A", "k", "v") && !PrfWriteProfileString(-1, "", "k", "v"));
    char text[3];
    CHECK_EQUAL(PrfQueryProfileString(PROFILE_USER, "New", "none", "standard", text, 3), 2);
    CHECK_EQUAL(text, "st");
}

static std::string contentsOf(const std::string& path)
{
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

TEST("what people wrote into a profile stays, whatever line ends it has")
{
    const Folder folder;
    const std::string path = folder.path + "/own.ini";
    std::ofstream(path)
        << "; mine\r\n[A]\r\n# loud\r\nvolume=50\r\n\r\n[B]\r\nnonsense\r\nk=v\r\nlast=";
    const ProfileHandle profile = PrfOpenProfile(0, path.c_str());
    CHECK_EQUAL(get(profile, "A", "volume"), "50");
    CHECK(PrfWriteProfileString(profile, "A", "volume", "60"));
    CHECK(PrfWriteProfileString(profile, "A", "side", "left"));
    CHECK(PrfWriteProfileString(profile, "B", "k", nullptr));
    CHECK(PrfWriteProfileString(profile, "C", "k", "v"));
    CHECK_EQUAL(
        contentsOf(path),
        "; mine\r\n[A]\r\n# loud\r\nvolume=60\r\nside=left\r\n\r\n[B]\r\nnonsense\r\nlast=\r\n"
        "\r\n[C]\r\nk=v\r\n");
    for (const char* application : {"A", "B", "C"})
        CHECK(PrfWriteProfileString(profile, application, nullptr, nullptr));
    CHECK_EQUAL(contentsOf(path), "; mine\r\n");
    CHECK(PrfOpenProfile(0, path.c_str()));
}

TEST("a file with other text is no profile and stays as it is, unlike one of zeros")
{
    const Folder folder;
    const std::string path = folder.path + "/notes.txt";
    std::ofstream(path) << "# notes\nMilk, bread\n";
    CHECK(!PrfOpenProfile(0, path.c_str()));
    CHECK_EQUAL(contentsOf(path), "# notes\nMilk, bread\n");

    std::ofstream(path) << std::string(100, '\0'); // after a power failure
    const ProfileHandle profile = PrfOpenProfile(0, path.c_str());
    CHECK(PrfWriteProfileString(profile, "A", "k", "v"));
    CHECK_EQUAL(contentsOf(path), "[A]\nk=v\n");
}

CHILD(startsWithoutSettings)
{
    CHECK_EQUAL(get(PROFILE_USER, nullptr, nullptr), "");
    return PrfWriteProfileString(PROFILE_USER, "A", "k", "v") ? 0 : 2;
}

TEST("programs start when the user's profile holds other text, and where there can't be one")
{
    const Folder folder;
    const std::string path = folder.path + "/user.profile", damaged(100, 'x');
    std::ofstream(path) << damaged;
    const check::Ending afterDamage = check::run(startsWithoutSettings);
    CHECK(afterDamage.exitCode == 0 && strstr(afterDamage.errors, (path + ".damaged").c_str()));
    CHECK_EQUAL(contentsOf(path), "[A]\nk=v\n");
    CHECK_EQUAL(contentsOf(path + ".damaged"), damaged);

    const char* const variables[] = {"ORVIK_PROFILES=/proc/none", nullptr};
    CHECK_EQUAL(check::run(startsWithoutSettings, "", variables).exitCode, 2);
}

CHILD(startsWithoutRights)
{
    CHECK(geteuid() != 0 || setuid(12345) == 0);
    return startsWithoutSettings();
}

TEST("programs start when the user's profile belongs to somebody else, and leave it alone")
{
    const Folder folder;
    const std::string path = folder.path + "/user.profile";
    std::ofstream(path) << "[A]\nk=old\n";
    const struct
    {
        mode_t folder, file;
    } cases[] = {{0755, 0}, {0, 0600}};
    for (const auto& modes : cases) {
        CHECK(chmod(path.c_str(), modes.file) == 0 && chmod(folder.name, modes.folder) == 0);
        CHECK_EQUAL(check::run(startsWithoutRights).exitCode, 2);
        CHECK(chmod(folder.name, 0700) == 0 && chmod(path.c_str(), 0600) == 0);
        CHECK_EQUAL(contentsOf(path), "[A]\nk=old\n");
    }
    const std::string fileAsFolder = "ORVIK_PROFILES=" + path;
    const char* const variables[] = {fileAsFolder.c_str(), nullptr};
    CHECK_EQUAL(check::run(startsWithoutSettings, "", variables).exitCode, 2);
}

TEST("settings that can't be read now are not taken for none")
{
    const Folder folder;
    const std::string path = folder.path + "/own.ini";
    const ProfileHandle profile = PrfOpenProfile(0, path.c_str());
    CHECK(PrfWriteProfileString(profile, "A", "old", "1"));
    std::ofstream(path, std::ios::app) << "other=2\n";
    rlimit handles;
    getrlimit(RLIMIT_NOFILE, &handles);
    const rlimit none{0, handles.rlim_max};
    setrlimit(RLIMIT_NOFILE, &none);
    uint32_t size;
    CHECK(!PrfQueryProfileSize(profile, "A", "old", &size));
    CHECK(!PrfWriteProfileString(profile, "A", "new", "3"));
    setrlimit(RLIMIT_NOFILE, &handles);
    CHECK(PrfWriteProfileString(profile, "A", "new", "3"));
    CHECK_EQUAL(get(profile, "A", nullptr), "old.other.new..");
}

TEST("an administrator who saves a user's profile doesn't lock the user out")
{
    const Folder folder;
    const std::string path = folder.path + "/own.ini";
    std::ofstream(path) << "[A]\n";
    const uid_t user = geteuid() == 0 ? 12345 : geteuid();
    CHECK(chown(path.c_str(), user, getegid()) == 0);
    CHECK(PrfWriteProfileString(PrfOpenProfile(0, path.c_str()), "A", "k", "v"));
    struct stat info;
    CHECK(stat((path + ".lock").c_str(), &info) == 0 && info.st_uid == user);

    CHECK(chown(folder.name, user, getegid()) == 0);
    const std::string fresh = folder.path + "/new.ini";
    CHECK(PrfOpenProfile(0, fresh.c_str()));
    CHECK(stat(fresh.c_str(), &info) == 0 && info.st_uid == user);
}

// Each in a process of its own, with signals all the time.
static void saveKeys(ProfileHandle profile, int first, int count)
{
    struct sigaction ignored = {};
    ignored.sa_handler = [](int) {};
    sigaction(SIGALRM, &ignored, nullptr);
    const itimerval often{{0, 700}, {0, 700}};
    setitimer(ITIMER_REAL, &often, nullptr);
    bool isDone = true;
    for (int key = first; key < first + count; ++key)
        isDone &= PrfWriteProfileString(profile, "A", std::to_string(key).c_str(), "v");
    _exit(isDone ? 0 : 1);
}

TEST("programs that save at the same time lose nothing, also when signals arrive")
{
    const Folder folder;
    const ProfileHandle profile = PrfOpenProfile(0, (folder.path + "/own.ini").c_str());
    constexpr int programs = 4, keys = 50;
    for (int program = 0; program < programs; ++program)
        if (fork() == 0)
            saveKeys(profile, program * keys, keys);
    for (int status, program = 0; program < programs; ++program) {
        wait(&status);
        CHECK_EQUAL(status, 0);
    }
    const std::string list = get(profile, "A", nullptr);
    CHECK_EQUAL(std::ranges::count(list, '.'), programs * keys + 1);
}
