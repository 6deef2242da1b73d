// Lists of files as programs of all toolkits hand them each other: one "file:///..." a line.
#pragma once
#include <string>
#include <vector>

std::string uriListOf(const std::vector<std::string>& files);
// Their whole paths; none when one is no file of this machine, or when they are too many.
std::vector<std::string> filesOf(const std::string& uriList);
