// Texts in files that users may keep anywhere. What goes wrong is a std::runtime_error that tells
// the reason.
#pragma once
#include <string>

std::string readText(const std::string& name);
// The old text stays until the new one is whole, wherever the user may add files to its folder.
void writeText(const std::string& name, const std::string& text);
