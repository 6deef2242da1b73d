// The observers of a window.
#include "iwindow_data.h"
#include "iwinnhdr.hpp"

// Made on first use: most windows have no observers.
static INotificationRecord& recordOf(IWindowData& data)
{
    if (!data.notification)
        data.notification = std::make_unique<INotificationRecord>();
    return *data.notification;
}

IWindow& IWindow::enableNotification(Boolean enable)
{
    INotificationRecord& record = recordOf(*data);
    record.isEnabled = enable;
    // A handler chosen earlier with setNotificationHandler is kept; the default one only fills the
    // gap.
    if (!record.handler)
        record.handler = &IWindowNotifyHandler::defaultHandler();
    return *this;
}

IWindow& IWindow::disableNotification()
{
    // Without a record notification is off already, so none is made for this.
    if (data->notification)
        data->notification->isEnabled = false;
    return *this;
}

IBase::Boolean IWindow::isEnabledForNotification() const
{
    return data->notification && data->notification->isEnabled;
}

IWindow& IWindow::notifyObservers(const INotificationEvent& event)
{
    // Also makes sure that there is a record, which the next line needs.
    if (isEnabledForNotification())
        data->notification->observers.notifyObservers(event);
    return *this;
}

IWindow& IWindow::notifyObservers(const INotificationId& id)
{
    // The qualified name stays with the version of this class, even if a derived class has its
    // own.
    return IWindow::notifyObservers(INotificationEvent(id, *this));
}

IWindow& IWindow::addObserver(IObserver& observer, const IEventData& observerData)
{
    observerList().add(observer, observerData);
    return *this;
}

IWindow& IWindow::removeObserver(IObserver& observer)
{
    // Goes through observerList(), which makes the record if there is none yet.
    observerList().remove(observer);
    return *this;
}

IWindow& IWindow::removeAllObservers()
{
    observerList().removeAll();
    return *this;
}

IObserverList& IWindow::observerList() { return recordOf(*data).observers; }

IWindow& IWindow::setNotificationHandler(IWindowNotifyHandler* handler)
{
    // The former handler is replaced, not deleted. With null, dispatching skips the handler until
    // enableNotification puts in the default one.
    recordOf(*data).handler = handler;
    return *this;
}

IWindowNotifyHandler* IWindow::notificationHandler() const
{
    return data->notification ? data->notification->handler : nullptr;
}
