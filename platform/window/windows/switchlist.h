// The program windows that the user can switch to, for those who show them.
#pragma once
#include "platform/window/records.h"
#include <string>
#include <vector>

std::vector<SwitchEntry> listedWindows();
bool isListed(WindowHandle window);
// Without what pads it.
std::string titleOf(const SwitchEntry& entry);
