// The text that was cut or copied last.
#pragma once
#include <string>

void setClipboardText(std::string text);
std::string clipboardText();
