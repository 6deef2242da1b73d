#include "textfile.h"
#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <sys/stat.h>
#include <system_error>
#include <unistd.h>

static std::system_error reason() { return {errno, std::generic_category()}; }

// A pipe would let the program wait for ever, and what goes to a device is lost.
static void refuseOthers(const std::string& name)
{
    std::error_code unknown; // comes again when the file is opened
    const std::filesystem::file_status status = std::filesystem::status(name, unknown);
    if (exists(status) && !is_regular_file(status))
        throw std::runtime_error("This is no file.");
}

std::string readText(const std::string& name)
{
    refuseOthers(name);
    std::ifstream file(name, std::ios::binary);
    std::string text;
    std::getline(file, text, '\0');
    if (!file.is_open() || file.bad())
        throw reason();
    if (!file.eof()) // there is a NUL
        throw std::runtime_error("This is no text.");
    return text;
}

// False also where a disk tells only at the end that it is full. Here and below, errno says why.
static bool fill(std::FILE* file, const std::string& text)
{
    if (!file)
        return false;
    const bool isWhole = std::fwrite(text.data(), 1, text.size(), file) == text.size();
    return std::fclose(file) == 0 && isWhole;
}

// An empty file beside the other one. Mode "x" leaves files and links of that name alone.
static std::string createDraft(const std::string& name)
{
    for (int number = 1;; ++number) {
        const std::string draft = name + "." + std::to_string(number);
        if (std::FILE* const file = std::fopen(draft.c_str(), "wx"))
            return std::fclose(file), draft;
        if (errno != EEXIST)
            return "";
    }
}

// Whoever may use the old file may use the new one.
static bool takeRights(const std::string& draft, const std::string& old)
{
    struct stat rights;
    return stat(old.c_str(), &rights) == 0 &&
           chown(draft.c_str(), rights.st_uid, rights.st_gid) == 0 &&
           chmod(draft.c_str(), rights.st_mode) == 0;
}

static bool replace(const std::string& name, const std::string& text)
{
    const std::string draft = createDraft(name);
    if (draft.empty())
        return false;
    if (takeRights(draft, name) && fill(std::fopen(draft.c_str(), "w"), text) &&
        std::rename(draft.c_str(), name.c_str()) == 0)
        return true;
    const int error = errno;
    std::remove(draft.c_str());
    errno = error;
    return false;
}

void writeText(const std::string& name, const std::string& text)
{
    refuseOthers(name);
    std::error_code error;
    const std::string file = std::filesystem::weakly_canonical(name, error); // behind a link
    if (error)
        throw std::system_error(error);
    if (access(file.c_str(), W_OK) == 0 && replace(file, text))
        return;
    // A new file, or one that the user may change, but not its folder or its owner.
    const bool isWrittenOver =
        errno == ENOENT || errno == EACCES || errno == EPERM || errno == ENAMETOOLONG;
    if (!isWrittenOver || !fill(std::fopen(file.c_str(), "w"), text))
        throw reason();
}
