/*
 * Reads folders and turns what users type into patterns and paths. contentsOf sifts the entries of
 * a folder with matches and sorts them for the lists, while wholeName makes a full path from a
 * folder and typed text. Names cross between the process's text and the host's through hostText
 * and processText.
 */
#include "platform/dialogs/filenames.h"
#include "platform/controls/listbox.h"
#include "platform/kernel/characters.h"
#include <algorithm>
#include <fnmatch.h>
#include <stdlib.h>

bool matches(const std::string& name, const std::string& patterns)
{
    const std::string hostName = hostText(name);
    for (size_t start = 0; start <= patterns.size();) {
        // The last pattern ends at the size of the text; start then passes it, and the loop ends.
        const size_t end = std::min(patterns.find(';', start), patterns.size());
        const std::string pattern = hostText(patterns.substr(start, end - start));
        // FNM_PERIOD keeps "*" from fitting ".profile"; ".p*" does fit.
        if (fnmatch(pattern.c_str(), hostName.c_str(), FNM_PERIOD | FNM_CASEFOLD) == 0)
            return true;
        start = end + 1;
    }
    return false;
}

static void sort(std::vector<std::string>& names)
{
    using Keyed = std::pair<std::string, std::string>;
    std::vector<Keyed> keyed;
    // Keys are made once for each name instead of at each comparison.
    for (std::string& name : names)
        keyed.emplace_back(listKey(name), std::move(name));
    std::ranges::sort(keyed, isListedBefore, &Keyed::first);
    std::ranges::transform(keyed, names.begin(),
                           [](Keyed& each) { return std::move(each.second); });
}

FolderContents contentsOf(const std::filesystem::path& folder, const std::string& patterns)
{
    FolderContents contents;
    std::error_code error; // what can't be read is not there
    for (std::filesystem::directory_iterator next(folder, error), end; !error && next != end;
         next.increment(error)) {
        const std::string name = processText(next->path().filename());
        std::error_code unknown;
        if (next->is_directory(unknown)) {
            // Folders needn't fit the pattern, or the user couldn't pass through them.
            if (matches(name, "*"))
                contents.folders.push_back(name);
        } else if (matches(name, patterns)) {
            contents.files.push_back(name);
        }
    }
    sort(contents.folders);
    sort(contents.files);
    return contents;
}

std::filesystem::path wholeName(const std::filesystem::path& folder, const std::string& typed)
{
    const char* home = getenv("HOME");
    if (home && (typed == "~" || typed.starts_with("~/")))
        return std::filesystem::path(home + hostText(typed.substr(1))).lexically_normal();
    const bool hasDrive = typed.size() > 1 && typed[1] == ':' && isalpha(typed[0]);
    char path[4096];
    // If the drive can't be resolved, the text counts as an ordinary name.
    if (hasDrive && hostPathAsGiven(typed.c_str(), path, sizeof path) == NO_ERROR)
        return path;
    // A typed path that begins at the root replaces the folder.
    return (folder / hostText(typed)).lexically_normal();
}
