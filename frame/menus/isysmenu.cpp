/*
 * Wraps the system menu that a frame already has; a null frame or one without such a menu is
 * refused.
 */
#include "isysmenu.hpp"
#include "iexcept.hpp"
#include "iframe.hpp"
#include "librarymessages.h"

ISystemMenu::ISystemMenu(IFrameWindow* owner)
{
    if (!owner)
        IException::assertParameter("owner != 0", IEXCEPTION_LOCATION());
    const IWindowHandle menu = owner->frameControlHandle(IFrameWindow::systemMenu);
    if (!menu)
        IException::throwLibraryError(LibraryMessage::noSystemMenu, IEXCEPTION_LOCATION());
    wrapWindow(menu);
}
