#include "platform/dialogs/dialogitems.h"
#include "platform/controls/listbox.h"
#include "platform/window/words.h"

std::string textOf(WindowHandle window)
{
    std::string text(WinQueryWindowTextLength(window) + 1, '\0');
    text.resize(WinQueryWindowText(window, static_cast<int32_t>(text.size()), text.data()));
    return text;
}

std::string textOfItem(WindowHandle dialog, uint16_t item)
{
    return textOf(WinWindowFromID(dialog, item));
}
void setTextOfItem(WindowHandle dialog, uint16_t item, const std::string& text)
{
    WinSetWindowText(WinWindowFromID(dialog, item), text.c_str());
}
MessageWord tellItem(WindowHandle dialog, uint16_t item, uint32_t message, MessageWord p1,
                     MessageWord p2)
{
    return WinSendMsg(WinWindowFromID(dialog, item), message, p1, p2);
}
void showItem(WindowHandle dialog, uint16_t item, bool isShown)
{
    WinShowWindow(WinWindowFromID(dialog, item), isShown);
}

bool addText(WindowHandle dialog, uint16_t item, const std::string& text)
{
    return tellItem(dialog, item, LM_INSERTITEM, signedWord(LIST_END),
                    reinterpret_cast<MessageWord>(text.c_str())) != signedWord(LIST_FULL);
}

std::string listText(WindowHandle dialog, uint16_t item, int32_t index)
{
    const auto length = static_cast<int32_t>(tellItem(dialog, item, LM_QUERYITEMTEXTLENGTH, index));
    if (length <= 0)
        return {};
    std::string text(length + 1, '\0');
    tellItem(dialog, item, LM_QUERYITEMTEXT, halves(index, length + 1),
             reinterpret_cast<MessageWord>(text.data()));
    text.resize(length);
    return text;
}

int32_t selectedAfter(WindowHandle dialog, uint16_t item, int32_t index)
{
    return static_cast<int32_t>(tellItem(dialog, item, LM_QUERYSELECTION, signedWord(index)));
}

static void translate(WindowHandle window)
{
    const std::string english = textOf(window), own = inUsersLanguage(english.c_str());
    if (own != english)
        WinSetWindowText(window, own.c_str());
}

void speakUsersLanguage(WindowHandle dialog)
{
    translate(dialog);
    const uint32_t items = WinBeginEnumWindows(dialog);
    while (const WindowHandle item = WinGetNextWindow(items))
        translate(item);
    WinEndEnumWindows(items);
}
