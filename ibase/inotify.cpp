/*
 * Implements a notifier whose observer list comes into being at first use. Registration and
 * delivery reach that list through observerList(), and delivery happens only while the notifier is
 * enabled. Destruction sends a last notification before the list goes. Copies take over the
 * enabled state but not the observers.
 */
#include "inotify.hpp"
#include "iobservr.hpp"
#include <memory>

constinit const INotificationId IStandardNotifier::deleteId = "IStandardNotifier::delete";
constinit const INotificationId IPartCollectionNotification::addedId =
    "IPartCollectionNotification::addedId";
constinit const INotificationId IPartCollectionNotification::removedId =
    "IPartCollectionNotification::removedId";
constinit const INotificationId IPartCollectionNotification::modifiedId =
    "IPartCollectionNotification::modifiedId";
constinit const INotificationId IPartCollectionNotification::replacedId =
    "IPartCollectionNotification::replacedId";

IStandardNotifier::IStandardNotifier(const IStandardNotifier& other)
    : INotifier(), isEnabled(other.isEnabled)
{}

IStandardNotifier& IStandardNotifier::operator=(const IStandardNotifier& other)
{
    if (this != &other) {
        isEnabled = other.isEnabled;
        delete observers.exchange(nullptr);
    }
    return *this;
}

IStandardNotifier::~IStandardNotifier()
{
    // Without a list there is nobody to tell, and asking for one would only create it.
    if (isEnabled && observers) {
        // An exception that left the destructor would end the program.
        try {
            // Derived parts are already destroyed here, so observers can use the sender only as an
            // IStandardNotifier.
            IStandardNotifier::notifyObservers(deleteId);
        } catch (IException& exception) {
            exception.addLocation(IEXCEPTION_LOCATION()).logExceptionData();
        } catch (...) {
        }
    }
    delete observers;
}

IStandardNotifier& IStandardNotifier::enableNotification(Boolean enable)
{
    isEnabled = enable;
    return *this;
}

IStandardNotifier& IStandardNotifier::disableNotification() { return enableNotification(false); }

IBase::Boolean IStandardNotifier::isEnabledForNotification() const { return isEnabled; }

IStandardNotifier& IStandardNotifier::notifyObservers(const INotificationEvent& event)
{
    if (isEnabled)
        observerList().notifyObservers(event);
    return *this;
}

IStandardNotifier& IStandardNotifier::notifyObservers(const INotificationId& id)
{
    // The qualified call passes by an override of the event version in a derived class.
    return IStandardNotifier::notifyObservers(INotificationEvent(id, *this));
}

IStandardNotifier& IStandardNotifier::addObserver(IObserver& observer, const IEventData& data)
{
    observerList().add(observer, data);
    return *this;
}

IStandardNotifier& IStandardNotifier::removeObserver(IObserver& observer)
{
    observerList().remove(observer);
    return *this;
}

IStandardNotifier& IStandardNotifier::removeAllObservers()
{
    observerList().removeAll();
    return *this;
}

IObserverList& IStandardNotifier::observerList()
{
    if (IObserverList* const known = observers)
        return *known;
    auto fresh = std::make_unique<IObserverList>();
    IObserverList* first = nullptr;
    // When two threads meet here, one exchange succeeds and release() leaves its list to the
    // notifier. The other thread gets the winner's list in first, and its own is deleted with
    // fresh.
    return observers.compare_exchange_strong(first, fresh.get()) ? *fresh.release() : *first;
}
