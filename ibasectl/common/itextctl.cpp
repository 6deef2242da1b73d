#include "itextctl.hpp"
#include "hiddenwhileempty.h"
#include "iexcept.hpp"
#include "ireslib.hpp"
#include "ithread.hpp"
#include "platform/services/clipboard.h"
#include "windowtext.h"

constinit const INotificationId ITextControl::textId = "ITextControl::text";

// A window takes its mnemonic from the text, so a text with one is always set anew.
ITextControl& ITextControl::setText(const char* newText)
{
    const IString next = newText;
    const IWindowWatch self(*this);
    const bool hasMnemonic = next.includes("~");
    if (!hasMnemonic && !hadMnemonic && (next == text() || self.isGone()))
        return *this;

    const IWindowHandle window = handle();
    changesText = true;
    {
        HiddenWhileEmpty hidden(*this);
        WinSetWindowText(window, next);
    }
    if (self.isGone()) // a handler of the change may have deleted the control
        return *this;
    changesText = false;
    hadMnemonic = hasMnemonic;
    notifyObservers(INotificationEvent(textId, *this)); // an observer may delete the control
    return *this;
}

ITextControl& ITextControl::setText(const IResourceId& newText)
{
    return setText(newText.resourceLibrary().loadString(newText.id()));
}

unsigned long ITextControl::textLength() const { return WinQueryWindowTextLength(handle()); }

IString ITextControl::text() const { return windowText(*this); }

ISize ITextControl::displaySize(const char* text) const
{
    static constexpr long margin = 5;
    const IWindowWatch self(*this);
    const IString measured =
        (text ? IString(text) : this->text()).change("\n", " "); // as it is drawn
    if (self.isGone()) // a handler that was asked for the text may have deleted the control
        return {};
    return textExtent(*this, measured,
                      IExceptionLocation::in("itextctl",
                                             "ITextControl::displaySize(const char*) const", 210)) +
           ISize(margin, margin);
}

IBase::Boolean ITextControl::clipboardHasTextFormat()
{
    return WinQueryClipbrdFmtInfo(IThread::current().anchorBlock(), CLIPBOARD_TEXT, nullptr);
}

ITextControl& ITextControl::setLayoutChanged(unsigned long flags, unsigned long flagsToClear)
{
    if (flags & fontChanged)
        flags |= minimumSizeChanged;
    IControl::setLayoutChanged(flags, flagsToClear);
    return *this;
}
