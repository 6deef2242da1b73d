// A help file is a text that also reads well as it is:
//
//   # Letters {1000 general}
//   This program writes letters. See [printing](1010).
//
//   ## Printing {1010 print}
//   Choose "Print" in the menu "Letter".
//
// Each heading begins a page, with the page's id and maybe a name in braces. More # stand for pages
// further down in the contents.
#pragma once
#include <filesystem>
#include <stdint.h>
#include <string>
#include <string_view>
#include <vector>

struct HelpLink
{
    std::string text, target; // a page's id or name, or "inform" and a number for the program
};

struct HelpPage
{
    uint32_t id = 0;
    std::string name, title;
    int level = 0;    // in the contents, from 0
    std::string text; // without the marks of links
    std::vector<HelpLink> links;
};

class HelpBook
{
public:
    // False when the file can't be read or has no pages.
    bool add(const std::string& fileName);

    const HelpPage* find(uint32_t id) const;
    const HelpPage* find(const std::string& target) const; // an id in digits or a name
    const std::vector<HelpPage>& all() const { return pages; }

private:
    std::vector<HelpPage> pages;
};
std::vector<HelpPage> helpPagesIn(std::string_view text);
// Where files are looked for: here, where HELP says, and beside the program.
std::vector<std::filesystem::path> helpFolders();
