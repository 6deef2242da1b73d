#include "iobservr.hpp"
#include "ireslock.hpp"
#include "platform/kernel/threads.h"
#include <algorithm>

IObserver& IObserver::handleNotificationsFor(INotifier& notifier, const IEventData& data)
{
    notifier.addObserver(*this, data);
    return *this;
}

IObserver& IObserver::stopHandlingNotificationsFor(INotifier& notifier)
{
    notifier.removeObserver(*this);
    return *this;
}

IBase::Boolean IObserverList::Cursor::setToFirst() { return position.setToFirst(); }
IBase::Boolean IObserverList::Cursor::setToNext() { return position.setToNext(); }
IBase::Boolean IObserverList::Cursor::setToLast() { return position.setToLast(); }
IBase::Boolean IObserverList::Cursor::setToPrevious() { return position.setToPrevious(); }
IBase::Boolean IObserverList::Cursor::isValid() const { return position.isValid(); }
void IObserverList::Cursor::invalidate() { position.invalidate(); }

// Lives on the stack of notifyObservers. Removed observers and a dead list are noted here, so that
// the delivery touches neither.
struct IObserverList::Delivery
{
    explicit Delivery(IObserverList& list)
        : list(&list), outer(list.deliveries), receivers(list.currentReceivers())
    {
        list.deliveries = this;
    }
    ~Delivery()
    {
        if (list)
            list->deliveries = outer;
    }

    IObserverList* list; // null once it is deleted
    Delivery* outer;
    const std::shared_ptr<Receivers> receivers;
    bool ended = false;
};

// All processes share a limited number of named locks. So only the first lists keep theirs open;
// the others open it each time.
enum { MOST_KEPT_RESOURCES = 100 };
static constinit std::atomic<int> keptResources = 0;

// Holds the list's resource for a scope, in which the list may be deleted.
class IObserverList::Hold
{
public:
    explicit Hold(IObserverList& list) : resource(resourceOf(list)), lock(*resource) {}

private:
    static std::shared_ptr<ISharedResource> resourceOf(IObserverList& list)
    {
        std::call_once(list.resourceIsChosen, [&] {
            if (keptResources >= MOST_KEPT_RESOURCES)
                return;
            list.keptResource = std::make_shared<ISharedResource>(list.key);
            ++keptResources;
        });
        return list.keptResource ? list.keptResource : std::make_shared<ISharedResource>(list.key);
    }

    std::shared_ptr<ISharedResource> resource;
    IResourceLock lock;
};

// "corvel\OBSLOCK\", the list's address in hexadecimal, "\" and the process.
static IString lockKeyFor(const IObserverList* list)
{
    ProcessInfo* process;
    DosGetInfoBlocks(nullptr, &process);
    return "corvel\\OBSLOCK\\" + IString(reinterpret_cast<unsigned long>(list)).decimalToHex() +
           "\\" + IString(process->id);
}

IObserverList::IObserverList() : key(lockKeyFor(this)) {}

IObserverList::~IObserverList()
{
    if (keptResource)
        --keptResources;
    endDeliveries();
    for (Delivery* delivery = deliveries; delivery; delivery = delivery->outer)
        delivery->list = nullptr;
}

IBase::Boolean IObserverList::add(IObserver& observer, const IEventData& data)
{
    const Hold hold(*this);
    entries.add({data, &observer});
    ++count;
    unchangedReceivers.reset();
    return true;
}

IObserver& IObserverList::observerAt(const Cursor& cursor) const
{
    return *entries.elementAt(cursor.position).observer;
}

void IObserverList::removeAt(Cursor& cursor)
{
    const Hold hold(*this);
    removeEntry(cursor.position);
}

void IObserverList::remove(IObserver& observer)
{
    const Hold hold(*this);
    Entries::Cursor cursor(entries);
    for (bool more = cursor.setToFirst(); more; more = cursor.setToNext())
        if (cursor.element().observer == &observer)
            return removeEntry(cursor);
}

void IObserverList::removeAll()
{
    const Hold hold(*this);
    entries.removeAll();
    count = 0;
    unchangedReceivers.reset();
    endDeliveries();
}

void IObserverList::removeEntry(Entries::Cursor& cursor)
{
    withdraw(entries.elementAt(cursor).observer);
    entries.removeAt(cursor);
    --count;
    unchangedReceivers.reset();
}

// Keeps the deliveries in progress from calling an observer that goes.
void IObserverList::withdraw(const IObserver* observer)
{
    const Receivers* done = nullptr;
    for (Delivery* delivery = deliveries; delivery; delivery = delivery->outer) {
        Receivers& receivers = *delivery->receivers;
        auto entry = std::find_if(receivers.begin(), receivers.end(),
                                  [=](const Entry& entry) { return entry.observer == observer; });
        if (&receivers != done && entry != receivers.end())
            entry->observer = nullptr;
        done = &receivers;
    }
}

const std::shared_ptr<IObserverList::Receivers>& IObserverList::currentReceivers()
{
    if (!unchangedReceivers)
        unchangedReceivers = std::make_shared<Receivers>(entries.begin(), entries.end());
    return unchangedReceivers;
}

void IObserverList::endDeliveries()
{
    for (Delivery* delivery = deliveries; delivery; delivery = delivery->outer)
        delivery->ended = true;
}

void IObserverList::notifyObservers(const INotificationEvent& event)
{
    if (isEmpty())
        return;
    const Hold hold(*this);
    Delivery delivery(*this);
    INotificationEvent delivered(event);
    for (const Entry& entry : *delivery.receivers) {
        if (delivery.ended)
            return;
        if (!entry.observer)
            continue;
        delivered.setObserverData(entry.data);
        entry.observer->dispatchNotificationEvent(delivered);
    }
}
