#include "platform/services/profilefile.h"
#include "platform/services/filereplacement.h"
#include <algorithm>
#include <ctype.h>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string.h>
#include <sys/file.h>
#include <unistd.h>

// ---- The text

static std::string escaped(const std::string& bytes, const char* special)
{
    static constexpr char digits[] = "0123456789ABCDEF";
    std::string text;
    for (const char c : bytes) {
        const auto byte = static_cast<unsigned char>(c);
        if (byte >= ' ' && byte != 0x7F && !strchr(special, c))
            text += c;
        else
            text.append({'%', digits[byte >> 4], digits[byte & 0xF]});
    }
    return text;
}

static int digitOf(char c) { return isdigit(c) ? c - '0' : isxdigit(c) ? (c & 0xF) + 9 : -1; }

static std::string plain(std::string_view text)
{
    std::string bytes;
    for (size_t i = 0; i < text.size(); ++i) {
        const bool isCode = text[i] == '%' && i + 2 < text.size() && digitOf(text[i + 1]) >= 0 &&
                            digitOf(text[i + 2]) >= 0;
        bytes +=
            isCode ? static_cast<char>(digitOf(text[i + 1]) << 4 | digitOf(text[i + 2])) : text[i];
        i += isCode ? 2 : 0;
    }
    return bytes;
}

static std::string textOf(const ProfileApplications& applications)
{
    std::string text;
    for (const ProfileApplication& application : applications) {
        text += (text.empty() ? "[" : "\n[") + escaped(application.name, "%]") + "]\n";
        for (const ProfileKey& key : application.keys)
            text += escaped(key.name, "%=[") + "=" + escaped(key.value, "%") + "\n";
    }
    return text;
}

// Lines that mean nothing are left out.
static ProfileApplications applicationsIn(std::string_view text)
{
    ProfileApplications applications;
    while (!text.empty()) {
        const std::string_view line = text.substr(0, text.find('\n'));
        text.remove_prefix(std::min(line.size() + 1, text.size()));
        const size_t separator = line.find('=');
        if (line.starts_with('[') && line.ends_with(']'))
            applications.push_back({plain(line.substr(1, line.size() - 2)), {}});
        else if (separator != line.npos && !applications.empty())
            applications.back().keys.push_back(
                {plain(line.substr(0, separator)), plain(line.substr(separator + 1))});
    }
    return applications;
}

// ---- The file

static bool isSameFile(const struct stat& one, const struct stat& other)
{
    return one.st_ino == other.st_ino && one.st_size == other.st_size &&
           one.st_mtim.tv_sec == other.st_mtim.tv_sec &&
           one.st_mtim.tv_nsec == other.st_mtim.tv_nsec;
}

const ProfileApplications& ProfileFile::read()
{
    struct stat now
    {};
    stat(path.c_str(), &now);
    if (!isSameFile(now, known)) {
        std::ifstream file(path, std::ios::binary);
        const std::string text{std::istreambuf_iterator<char>(file), {}};
        applications = applicationsIn(text);
        known = now;
    }
    return applications;
}

// Other processes that write into the folder wait until the scope ends.
class FolderLock
{
public:
    explicit FolderLock(const std::string& path)
        : folder(open(std::filesystem::path(path).parent_path().c_str(), O_RDONLY | O_CLOEXEC))
    {
        flock(folder, LOCK_EX);
    }
    ~FolderLock() { close(folder); }
    FolderLock(const FolderLock&) = delete;

private:
    const int folder;
};

bool ProfileFile::save() const
{
    const std::string text = textOf(applications);
    return writeFileAnew(path.c_str(), 0600, [&](int file) {
        return ::write(file, text.data(), text.size()) == ssize_t(text.size());
    });
}

bool ProfileFile::makeIfMissing()
{
    std::error_code error;
    std::filesystem::create_directories(std::filesystem::path(path).parent_path(), error);
    const int file = open(path.c_str(), O_RDONLY | O_CREAT | O_CLOEXEC, 0600);
    if (file < 0)
        return false;
    struct stat kind;
    const bool isFile = fstat(file, &kind) == 0 && S_ISREG(kind.st_mode);
    close(file);
    return isFile;
}

template <class Change>
bool ProfileFile::change(const Change& change)
{
    const FolderLock lock(path);
    read();
    change();
    const bool isSaved = save() && stat(path.c_str(), &known) == 0;
    if (!isSaved)
        known.st_size = -1; // as no file has, so it is read again
    return isSaved;
}

bool ProfileFile::write(const std::string& application, const std::string& key,
                        const std::optional<std::string>& value)
{
    return change([&] {
        auto place = std::ranges::find(applications, application, &ProfileApplication::name);
        if (place == applications.end()) {
            if (!value)
                return;
            place = applications.insert(place, {application, {}});
        }
        auto& keys = place->keys;
        const auto old = std::ranges::find(keys, key, &ProfileKey::name);
        if (value && old == keys.end())
            keys.push_back({key, *value});
        else if (value)
            old->value = *value;
        else if (old != keys.end())
            keys.erase(old);
        if (keys.empty())
            applications.erase(place);
    });
}

bool ProfileFile::remove(const std::string& application)
{
    return change([&] {
        std::erase_if(applications,
                      [&](const ProfileApplication& each) { return each.name == application; });
    });
}
