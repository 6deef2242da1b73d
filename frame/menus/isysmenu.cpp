#include "isysmenu.hpp"
#include "iexcept.hpp"
#include "iframe.hpp"

ISystemMenu::ISystemMenu(IFrameWindow* owner)
{
    if (!owner)
        IException::assertParameter("owner != 0", IEXCEPTION_LOCATION());
    const IWindowHandle menu = owner->frameControlHandle(IFrameWindow::systemMenu);
    if (!menu)
        IException::throwLibraryError(143, IEXCEPTION_LOCATION());
    setAutoDestroyWindow(false);
    startHandlingEventsFor(menu);
}
