/*
 * Turns paths into a list of percent-encoded file URIs and such a list back into paths. On the way
 * out a path is made absolute and normal, then encoded byte by byte. On the way in the list is cut
 * into lines, and a line loses its scheme and machine name, is decoded and goes through
 * processText. One line that can't be taken empties the whole answer, so callers never get part of
 * a list.
 */
#include "platform/services/fileuris.h"
#include "platform/kernel/characters.h"
#include <ctype.h>
#include <filesystem>
#include <optional>
#include <string.h>
#include <string_view>
#include <unistd.h>

static constexpr std::string_view scheme = "file:";

static std::string wholePath(const std::string& file)
{
    char path[PATH_LIMIT];
    const bool isFound = hostPath(file.c_str(), path, sizeof path) == NO_ERROR;
    std::error_code ignored;
    return std::filesystem::absolute(isFound ? path : hostText(file), ignored).lexically_normal();
}

std::string uriListOf(const std::vector<std::string>& files)
{
    constexpr char digits[] = "0123456789ABCDEF", plain[] = "/-._~";
    std::string list;
    for (const std::string& file : files) {
        list.append(scheme).append("//");
        // A space, 0x20, becomes %20. Bytes from 0x80 on are encoded one by one, whatever the
        // locale takes for a letter.
        for (const unsigned char byte : wholePath(file))
            if (byte < 0x80 && (isalnum(byte) || (byte && strchr(plain, byte))))
                list += static_cast<char>(byte);
            else
                (list += '%').append({digits[byte >> 4], digits[byte & 15]});
        list += "\r\n";
    }
    return list;
}

static int valueOf(char digit)
{
    // For F: 0x46 | 0x20 is f, and 5 + 10 gives 15.
    return isdigit(digit) ? digit - '0' : isxdigit(digit) ? (digit | 0x20) - 'a' + 10 : -1;
}

static std::optional<std::string> decoded(std::string_view text)
{
    std::string bytes;
    for (; !text.empty(); text.remove_prefix(1)) {
        char byte = text[0];
        if (byte == '%') {
            if (text.size() < 3 || valueOf(text[1]) < 0 || valueOf(text[2]) < 0)
                return {};
            byte = static_cast<char>(valueOf(text[1]) << 4 | valueOf(text[2]));
            // The loop's own step removes the third character.
            text.remove_prefix(2);
        }
        // A zero would end the path early wherever it is used as a C string.
        if (!byte)
            return {};
        bytes += byte;
    }
    return bytes;
}

static bool isThisMachine(std::string_view name)
{
    char own[256] = "";
    gethostname(own, sizeof own - 1);
    return name.empty() || name == "localhost" || name == own;
}

// Both "file:///path" and "file:/path" are in use.
static std::optional<std::string> fileOf(std::string_view uri)
{
    if (!uri.starts_with(scheme))
        return {};
    uri.remove_prefix(scheme.size());
    if (uri.starts_with("//")) {
        // In "//localhost/tmp/a" the slash is at 11, so the name has 11 - 2 = 9 characters. In
        // "///tmp/a" it is at 2 and the name is empty.
        const size_t path = uri.find('/', 2);
        if (path == uri.npos || !isThisMachine(uri.substr(2, path - 2)))
            return {};
        uri.remove_prefix(path);
    }
    return uri.starts_with('/') ? decoded(uri) : std::nullopt;
}

std::vector<std::string> filesOf(const std::string& uriList)
{
    constexpr size_t mostFiles = 0xFFFF; // in one drag
    std::vector<std::string> files;
    std::string_view rest = uriList;
    while (!rest.empty()) {
        // The length 3 makes the zero count as a line end too. Between \r and \n lies an empty
        // line, which is skipped.
        const std::string_view line =
            rest.substr(0, rest.find_first_of(std::string_view("\r\n\0", 3)));
        rest.remove_prefix(std::min(line.size() + 1, rest.size()));
        if (line.empty() || line[0] == '#')
            continue;
        const auto file = fileOf(line);
        if (!file || files.size() == mostFiles)
            return {};
        files.push_back(processText(*file));
    }
    return files;
}
