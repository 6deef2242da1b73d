/*
 * Gives a control its text, which the window itself stores: text() and textLength() ask the window
 * each time, and only the presence of a mnemonic is remembered here. setText() skips a text that
 * changes nothing and tells observers of any other.
 */
#include "itextctl.hpp"
#include "iexcept.hpp"
#include "itextext.h"
#include "platform/window/window.h"
#include <string>

constinit const INotificationId ITextControl::textId = "ITextControl::text";

// A window takes its mnemonic from the text, so a text with one is always set anew.
ITextControl& ITextControl::setText(const char* newText)
{
    const IString next = newText;
    const bool hasMnemonic = next.includes("~");
    // With the old text "~Open", even "Open" is set anew, as hadMnemonic is still true.
    if (!hasMnemonic && !hadMnemonic && next == text())
        return *this;

    const ISize now = size();
    const bool isHidden = isVisible() && (now.width() == 0 || now.height() == 0);
    changesText = true;
    if (isHidden)
        hide();
    WinSetWindowText(handle(), next);
    if (isHidden)
        show();
    changesText = false;
    hadMnemonic = hasMnemonic;
    notifyObservers(INotificationEvent(textId, *this)); // an observer may delete the control
    return *this;
}

unsigned long ITextControl::textLength() const { return WinQueryWindowTextLength(handle()); }

IString ITextControl::text() const
{
    // The reported length sizes the buffer, and the number copied then cuts it. The + 1 makes room
    // for the terminating null, which std::string keeps behind its characters.
    std::string buffer(textLength(), '\0');
    buffer.resize(WinQueryWindowText(handle(), buffer.size() + 1, buffer.data()));
    return buffer.c_str();
}

ISize ITextControl::displaySize(const char* text) const
{
    static constexpr long margin = 5;
    const ISize extent =
        textExtent(*this, text ? IString(text) : this->text(),
                   {"itextctl", "ITextControl::displaySize(const char*) const", 210});
    return extent + ISize(margin, margin);
}

ITextControl& ITextControl::setLayoutChanged(unsigned long flags, unsigned long flagsToClear)
{
    // The extent of the text depends on the font, so the minimum size changes with it.
    if (flags & fontChanged)
        flags |= minimumSizeChanged;
    IControl::setLayoutChanged(flags, flagsToClear);
    return *this;
}
