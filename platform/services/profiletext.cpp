/*
 * Parses a profile into applications and lines, answers queries from them and writes the text
 * again. Each line keeps its original text beside the decoded key and value, so text() merely
 * joins the pieces, and only lines that set() touches are written in a new form. Lists hold the
 * order, while hash maps find applications and keys by iterators into those lists. List iterators
 * survive insertions and the removal of other elements, which is what allows this; a list element
 * and its map entry must come and go together.
 */
#include "platform/services/profiletext.h"
#include <algorithm>
#include <ctype.h>
#include <string.h>

// ---- Bytes

static std::string escaped(const std::string& bytes, const char* special)
{
    static constexpr char digits[] = "0123456789ABCDEF";
    std::string text;
    for (const char c : bytes) {
        const auto byte = static_cast<unsigned char>(c);
        // Bytes from 0x80 on stay as they are, which keeps UTF-8 readable. A NUL fails the first
        // test, so strchr(), which would find it at the end of special, never sees it.
        if (byte >= ' ' && byte != 0x7F && !strchr(special, c))
            text += c;
        else
            text.append({'%', digits[byte >> 4], digits[byte & 0xF]});
    }
    return text;
}

// The low four bits of 'A' (0x41) and 'a' (0x61) are both 1, and 1 + 9 is 10.
static int digitOf(char c) { return isdigit(c) ? c - '0' : isxdigit(c) ? (c & 0xF) + 9 : -1; }

static std::string plain(std::string_view text)
{
    std::string bytes;
    for (size_t i = 0; i < text.size(); ++i) {
        // A % without two hexadecimal digits behind it stands for itself, so "50%" written by hand
        // stays "50%".
        const bool isCode = text[i] == '%' && i + 2 < text.size() && digitOf(text[i + 1]) >= 0 &&
                            digitOf(text[i + 2]) >= 0;
        bytes +=
            isCode ? static_cast<char>(digitOf(text[i + 1]) << 4 | digitOf(text[i + 2])) : text[i];
        i += isCode ? 2 : 0;
    }
    return bytes;
}

// ---- Lines

static std::string_view withoutEnd(std::string_view line)
{
    // The order matters: the \r of "\r\n" is at the end only once the \n is gone.
    for (const char end : {'\n', '\r'})
        if (line.ends_with(end))
            line.remove_suffix(1);
    return line;
}

static bool isBlank(std::string_view line) { return withoutEnd(line).empty(); }
static bool isSilent(std::string_view line)
{
    return isBlank(line) || line.starts_with('#') || line.starts_with(';');
}

ProfileText::ProfileText(std::string_view text)
{
    // The first line decides which ending new and rewritten lines get.
    if (text.substr(0, text.find('\n')).ends_with('\r'))
        lineEnd = "\r\n";
    Application* application = nullptr;
    while (!text.empty()) {
        std::string line(text.substr(0, text.find('\n') + 1)); // npos + 1 is 0
        // A last line without an ending gets one, so that a line added later doesn't run into it.
        // It is then longer than the rest of the text, hence the min() below.
        if (line.empty())
            line = std::string(text) + lineEnd;
        text.remove_prefix(std::min(line.size(), text.size()));
        // Looks into line, so name, key and value have to be decoded before line is moved away.
        const std::string_view content = withoutEnd(line);
        const size_t separator = content.find('=');
        if (content.starts_with('[') && content.ends_with(']')) {
            const std::string name = plain(content.substr(1, content.size() - 2));
            // When a name comes again, add() gives the first application and drops this heading,
            // so the lines below join those of the first.
            application = &add(name, std::move(line));
        } else if (!application) {
            linesBefore.push_back(std::move(line));
        } else if (separator == content.npos) {
            application->lines.push_back({std::move(line)});
        } else if (std::string key = plain(content.substr(0, separator));
                   !application->keys.contains(key)) { // the first one counts
            std::string value = plain(content.substr(separator + 1));
            application->lines.push_back({std::move(line), true, key, std::move(value)});
            application->keys.emplace(std::move(key), std::prev(application->lines.end()));
        }
    }
}

bool ProfileText::isProfile() const
{
    // Without any application, only blank lines and comments pass. An empty text is thus a
    // profile, too.
    return !all.empty() || std::ranges::all_of(linesBefore, isSilent);
}

std::string ProfileText::text() const
{
    std::string text;
    for (const std::string& line : linesBefore)
        text += line;
    for (const Application& application : all) {
        text += application.heading;
        for (const Line& line : application.lines)
            text += line.text;
    }
    return text;
}

// ---- Asking

std::vector<std::string> ProfileText::applications() const
{
    std::vector<std::string> names;
    for (const Application& application : all)
        names.push_back(application.name);
    return names;
}

std::vector<std::string> ProfileText::keysOf(const std::string& application) const
{
    std::vector<std::string> names;
    if (const auto found = byName.find(application); found != byName.end())
        for (const Line& line : found->second->lines)
            if (line.isKey)
                names.push_back(line.key);
    return names;
}

const std::string* ProfileText::valueOf(const std::string& application,
                                        const std::string& key) const
{
    const auto found = byName.find(application);
    if (found == byName.end())
        return nullptr;
    const auto& keys = found->second->keys;
    const auto line = keys.find(key);
    return line == keys.end() ? nullptr : &line->second->value;
}

// ---- Changing

// The one of that name, if there is one.
ProfileText::Application& ProfileText::add(const std::string& name, std::string heading)
{
    const auto known = byName.find(name);
    if (known != byName.end())
        return *known->second;
    all.push_back({name, std::move(heading)});
    byName.emplace(name, std::prev(all.end()));
    return all.back();
}

bool ProfileText::endsWithBlankLine() const
{
    // An empty text counts as ending blank, so the first heading gets no blank line above it.
    if (all.empty())
        return linesBefore.empty() || isBlank(linesBefore.back());
    return !all.back().lines.empty() && isBlank(all.back().lines.back().text);
}

void ProfileText::set(const std::string& application, const std::string& key,
                      const std::string& value)
{
    const std::string heading = "[" + escaped(application, "%]") + "]" + lineEnd;
    Application& its = add(application, endsWithBlankLine() ? heading : lineEnd + heading);
    const auto [known, isNew] = its.keys.try_emplace(key);
    if (isNew) {
        const auto isMeant = [](const Line& line) { return !isBlank(line.text); };
        // A new key goes behind the last line that isn't blank, so blank lines before the next
        // heading stay there. With only blank lines, or none, it goes to the front.
        const auto end = std::find_if(its.lines.rbegin(), its.lines.rend(), isMeant).base();
        known->second = its.lines.insert(end, {{}, true, key});
    }
    Line& line = *known->second;
    line.value = value;
    // A raw = would end the key early, and a [ could make the line a heading. Key "a=b" with the
    // value "50%" and a NUL becomes a%3Db=50%25%00.
    line.text = escaped(key, "%=[") + "=" + escaped(value, "%") + lineEnd;
}

void ProfileText::remove(const std::string& application, const std::string& key)
{
    const auto found = byName.find(application);
    if (found == byName.end())
        return;
    Application& its = *found->second;
    if (const auto line = its.keys.find(key); line != its.keys.end()) {
        // The line goes first, as its iterator is in the map entry erased next.
        its.lines.erase(line->second);
        its.keys.erase(line);
    }
    // Comments inside the application go with it.
    if (its.keys.empty())
        remove(application);
}

void ProfileText::remove(const std::string& application)
{
    const auto found = byName.find(application);
    if (found == byName.end())
        return;
    all.erase(found->second);
    byName.erase(found);
    if (all.empty()) // what is left has to be known as a profile again
        std::erase_if(linesBefore, [](const std::string& line) { return !isSilent(line); });
}
