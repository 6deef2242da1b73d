/*
 * Reads help files into pages and finds them again by id or name. HelpBook::add looks for the file
 * in the help folders, has helpPagesIn cut the text into pages at its headings, converts the
 * strings to the process's code page and appends the pages to the book. Both find methods hand out
 * pointers into that vector, so a later add may leave them dangling.
 */
#include "platform/help/helpbook.h"
#include "platform/kernel/characters.h"
#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <stdlib.h>

// ---- Text

static std::string_view takeLine(std::string_view& text)
{
    const std::string_view line = text.substr(0, text.find('\n'));
    // The last line may lack its newline, and then there is no further character to remove.
    text.remove_prefix(std::min(line.size() + 1, text.size()));
    return line.ends_with('\r') ? line.substr(0, line.size() - 1) : line;
}

static std::string_view trimmed(std::string_view text)
{
    const size_t first = text.find_first_not_of(" \t"), last = text.find_last_not_of(" \t");
    // With nothing but blanks both positions are npos, so this case has to go first.
    return first == text.npos ? std::string_view() : text.substr(first, last - first + 1);
}

// "## Printing {1010 print}"
static HelpPage pageOf(std::string_view heading)
{
    // The example gives level 1, id 1010, name "print" and title "Printing".
    HelpPage page;
    const size_t marks = std::min(heading.find_first_not_of('#'), heading.size());
    page.level = static_cast<int>(marks) - 1;
    heading = trimmed(heading.substr(marks));
    if (const size_t brace = heading.rfind('{'); heading.ends_with('}') && brace != heading.npos) {
        // The copy ends with a zero, which strtoul needs. Base 0 also takes numbers such as 0x3F2.
        // For "{print}" nothing is converted, so the id stays 0 and the whole is the name.
        const std::string braces(heading.substr(brace + 1, heading.size() - brace - 2));
        char* name;
        page.id = static_cast<uint32_t>(strtoul(braces.c_str(), &name, 0));
        page.name = trimmed(name);
        heading = trimmed(heading.substr(0, brace));
    }
    page.title = heading;
    return page;
}

// "See [printing](1010)." reads "See printing."
static void addText(HelpPage& page, std::string_view line)
{
    while (!line.empty()) {
        // In the example start is 4, middle 13 and end 19: the text is the 8 characters from 5,
        // the target the 4 from 15. If a part is missing, end becomes npos and the rest is plain
        // text.
        const size_t start = line.find('['), middle = line.find("](", start);
        const size_t end = middle == line.npos ? line.npos : line.find(')', middle);
        if (end == line.npos) {
            page.text += line;
            return;
        }
        const std::string_view text = line.substr(start + 1, middle - start - 1);
        page.text.append(line.substr(0, start)).append(text);
        page.links.push_back(
            {std::string(text), std::string(trimmed(line.substr(middle + 2, end - middle - 2)))});
        line.remove_prefix(end + 1);
    }
}

// The lines of a paragraph become one, which the window breaks where it likes.
std::vector<HelpPage> helpPagesIn(std::string_view text)
{
    std::vector<HelpPage> pages;
    // Text before the first heading belongs to no page and is dropped.
    bool isInParagraph = false;
    while (!text.empty()) {
        const std::string_view line = trimmed(takeLine(text));
        if (line.starts_with('#')) {
            pages.push_back(pageOf(line));
            isInParagraph = false;
        } else if (!pages.empty() && line.empty()) {
            isInParagraph = false;
        } else if (!pages.empty()) {
            std::string& whole = pages.back().text;
            if (!whole.empty())
                whole += isInParagraph ? " " : "\n\n";
            addText(pages.back(), line);
            isInParagraph = true;
        }
    }
    return pages;
}

// ---- Files

namespace fs = std::filesystem;

std::vector<fs::path> helpFolders()
{
    std::error_code error;
    std::vector<fs::path> folders{fs::current_path(error)};
    const char* listed = secure_getenv("HELP");
    // "a:b" gives "a", then "b". The erase takes the colon too, and past the last entry it simply
    // stops at the end.
    for (std::string list = listed ? listed : ""; !list.empty();) {
        folders.emplace_back(list.substr(0, list.find(':')));
        list.erase(0, folders.back().native().size() + 1);
    }
    const fs::path own = fs::read_symlink("/proc/self/exe", error).parent_path();
    if (std::ranges::find(folders, own) == folders.end())
        folders.push_back(own);
    return folders;
}

static std::string findFile(const std::string& name)
{
    std::error_code error;
    char path[4096];
    if (hostPath(name.c_str(), path, sizeof path) != NO_ERROR)
        return {};
    // The first hit wins, folder by folder. An absolute path replaces the folder when the two are
    // joined.
    for (const fs::path& folder : helpFolders())
        for (const char* ending : {".help", ""}) // a program may have the same name
            if (const fs::path file = folder / (std::string(path) + ending);
                fs::is_regular_file(file, error))
                return file;
    return {};
}

static void takeIntoProcess(HelpPage& page)
{
    for (std::string* text : {&page.name, &page.title, &page.text})
        *text = inProcessCodePage(*text);
    for (HelpLink& link : page.links)
        link = {inProcessCodePage(link.text), inProcessCodePage(link.target)};
}

bool HelpBook::add(const std::string& fileName)
{
    // When nothing was found the name is empty, the stream doesn't open and the text is empty,
    // which makes no pages.
    std::ifstream file(findFile(fileName), std::ios::binary);
    const std::string text{std::istreambuf_iterator<char>(file), {}};
    std::vector<HelpPage> found = helpPagesIn(text);
    std::ranges::for_each(found, takeIntoProcess);
    std::ranges::move(found, std::back_inserter(pages));
    // Moving the pages out leaves the vector's size as it was, so this still tells whether there
    // were some.
    return !found.empty();
}

const HelpPage* HelpBook::find(uint32_t id) const
{
    const auto found = std::ranges::find(pages, id, &HelpPage::id);
    // Id 0 marks a page without one and never matches. Of pages with the same id the first is
    // found.
    return id && found != pages.end() ? &*found : nullptr;
}

const HelpPage* HelpBook::find(const std::string& target) const
{
    char* end;
    const auto id = static_cast<uint32_t>(strtoul(target.c_str(), &end, 0));
    // Only a target that is a number to its end counts as an id: "1010" does, "1010x" is looked up
    // as a name.
    if (!*end && id)
        return find(id);
    const auto found = std::ranges::find(pages, target, &HelpPage::name);
    return found == pages.end() ? nullptr : &*found;
}
