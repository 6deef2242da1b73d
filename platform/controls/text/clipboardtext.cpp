/*
 * Puts text on the system clipboard and reads it back, holding the clipboard open only for the
 * length of one call.
 */
#include "platform/controls/text/clipboardtext.h"
#include "platform/services/clipboard.h"
#include "platform/services/clipboardformats.h"

bool setClipboardText(const std::string& text)
{
    if (!WinOpenClipbrd(0))
        return false;
    void* const memory = sharedCopy(text);
    // What was copied before stays when there is no room.
    const bool isSet = memory && WinEmptyClipbrd(0) &&
                       WinSetClipbrdData(0, reinterpret_cast<MessageWord>(memory), CLIPBOARD_TEXT,
                                         CLIPBOARD_MEMORY);
    WinCloseClipbrd(0);
    return isSet;
}

std::string clipboardText()
{
    if (!WinOpenClipbrd(0))
        return {};
    // The clipboard owns this memory, so the text is copied out before closing; with no text
    // there, the result is empty.
    const auto* text = reinterpret_cast<const char*>(WinQueryClipbrdData(0, CLIPBOARD_TEXT));
    const std::string copy = text ? text : "";
    WinCloseClipbrd(0);
    return copy;
}
