#include "platform/services/profiles.h"
#include "platform/window/errors.h"
#include "tests/check.h"
#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <stdlib.h>
#include <string.h>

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
    const std::string path = folder.path + "/own.ini";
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
        size = 256;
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
