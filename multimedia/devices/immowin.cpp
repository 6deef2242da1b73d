#include "immowin.hpp"
#include "iexcept.hpp"

IMMMessageWindow& IMMMessageWindow::setNotificationHandler(IWindowNotifyHandler* notifyHandler)
{
    if (!notifyHandler)
        IException::assertState("notifyHandler!=0",
                                {"immowin",
                                 "IMMMessageWindow::setNotificationHandler(IWindowNotifyHandler*)",
                                 __LINE__});
    IObjectWindow::setNotificationHandler(notifyHandler);
    return *this;
}
