/*
 * Gives a device's message window its notification handler; a null one is reported through
 * assertState() before the base class sees it.
 */
#include "immowin.hpp"
#include "iexcept.hpp"

IMMMessageWindow& IMMMessageWindow::setNotificationHandler(IWindowNotifyHandler* notifyHandler)
{
    if (!notifyHandler)
        IException::assertState(
            "notifyHandler!=0",
            IExceptionLocation::in(
                "immowin", "IMMMessageWindow::setNotificationHandler(IWindowNotifyHandler*)"));
    IObjectWindow::setNotificationHandler(notifyHandler);
    return *this;
}
