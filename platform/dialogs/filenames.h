// Names and patterns that users type, and what a folder holds. Paths are the host's, texts the
// process's.
#pragma once
#include <filesystem>
#include <string>
#include <vector>

inline bool isPattern(const std::string& name) { return name.find_first_of("*?") != name.npos; }

// One of several patterns with semicolons between. Capitals don't count.
bool matches(const std::string& name, const std::string& patterns);

struct FolderContents
{
    std::vector<std::string> folders, files; // in order
};
// Hidden ones only for a pattern that begins with a point.
FolderContents contentsOf(const std::filesystem::path& folder, const std::string& patterns);

// Drive letters and a ~ for the user's own folder are understood.
std::filesystem::path wholeName(const std::filesystem::path& folder, const std::string& typed);
