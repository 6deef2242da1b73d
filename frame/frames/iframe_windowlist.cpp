#include "iframe_windowlist.h"
#include "iapp.hpp"
#include "iexcept.hpp"
#include "iframe.hpp"
#include "ithread.hpp"
#include "windowtext.h"
#include <cstring>

// Titles are cut or padded with blanks to one length; no character is cut in two.
void setTitle(SwitchEntry& entry, const IString& title)
{
    static constexpr unsigned titleLength = 60;
    static_assert(titleLength < sizeof entry.title);
    std::strcpy(entry.title, IString::leftJustify(title, titleLength));
}

IFrameWindow& IFrameWindow::addToWindowList()
{
    static constexpr IExceptionLocation location =
        IExceptionLocation::in("iframe", "IFrameWindow::addToWindowList()", 0);
    if (!frameControlHandle(titleBar))
        IException::throwGUIError("", location);

    SwitchEntry entry{};
    if (const uint32_t existing = WinQuerySwitchHandle(handle(), 0)) {
        WinQuerySwitchEntry(existing, &entry);
        setTitle(entry, windowText(*this));
        if (WinChangeSwitchEntry(existing, &entry))
            IException::throwGUIError("WinChangeSwitchEntry", location);
        return *this;
    }
    entry.window = handle();
    entry.icon = icon();
    entry.process = IApplication::current().id();
    entry.visibility = SWITCH_VISIBLE;
    entry.jump = SWITCH_JUMPABLE;
    setTitle(entry, windowText(*this));
    if (!WinCreateSwitchEntry(IThread::current().anchorBlock(), &entry))
        IException::throwGUIError("WinCreateSwitchEntry", location);
    return *this;
}

IFrameWindow& IFrameWindow::enableDBCSInput() { return *this; }

IFrameWindow& IFrameWindow::removeFromWindowList()
{
    const uint32_t entry = WinQuerySwitchHandle(handle(), 0);
    if (entry && WinRemoveSwitchEntry(entry))
        IException::throwGUIError(
            "WinRemoveSwitchEntry",
            IExceptionLocation::in("iframe", "IFrameWindow::removeFromWindowList()"));
    return *this;
}
