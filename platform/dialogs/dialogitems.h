// Asking and telling the items of a dialog. Items may be missing in a program's own template.
#pragma once
#include "platform/window/window.h"
#include <string>

std::string textOf(WindowHandle window);
std::string textOfItem(WindowHandle dialog, uint16_t item);
void setTextOfItem(WindowHandle dialog, uint16_t item, const std::string& text);
MessageWord tellItem(WindowHandle dialog, uint16_t item, uint32_t message, MessageWord p1 = 0,
                     MessageWord p2 = 0);
void showItem(WindowHandle dialog, uint16_t item, bool isShown);

// Of lists and combo boxes.
bool addText(WindowHandle dialog, uint16_t item, const std::string& text); // false: it is full
std::string listText(WindowHandle dialog, uint16_t item, int32_t index);
// -1: none.
int32_t selectedAfter(WindowHandle dialog, uint16_t item, int32_t index = -1);

// For the layer's own dialogs: their titles and items are made with the English words.
void speakUsersLanguage(WindowHandle dialog);
