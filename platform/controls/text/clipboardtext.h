// Cutting, copying and pasting of text.
#pragma once
#include <string>

// False when another thread keeps the clipboard to itself.
bool setClipboardText(const std::string& text);
std::string clipboardText();
