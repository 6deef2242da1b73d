#include "iobservr.hpp"
#include "ireslock.hpp"
#include "platform/kernel/threads.h"
#include <algorithm>
#include <mutex>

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

// All processes share a limited number of named locks. So only the first lists keep theirs open;
// the others open it each time.
constexpr int MOST_KEPT_RESOURCES = 100;
static constinit std::atomic<int> keptResources = 0;

// Holds the list's resource for a scope.
class IObserverList::Hold
{
public:
    explicit Hold(IObserverList& list) : lock(resourceOf(list)) {}
    // Leaves the resource open for those who come next, if there are not too many already.
    void keepResource(IObserverList& list)
    {
        if (list.keptResource || keptResources >= MOST_KEPT_RESOURCES)
            return;
        ++keptResources;
        list.keptResource = opened.release();
    }

private:
    IResource& resourceOf(IObserverList& list)
    {
        if (IResource* kept = list.keptResource)
            return *kept;
        // All find the same one: a shared resource stays open as long as anybody holds it.
        static constinit std::mutex opening;
        const std::lock_guard guard(opening);
        if (IResource* kept = list.keptResource)
            return *kept;
        opened = ISharedResource::openIfPossible(list.key);
        if (opened)
            return *opened;
        ++keptResources;
        return *(list.keptResource = new IPrivateResource);
    }

    std::unique_ptr<IResource> opened;
    IResourceLock lock;
};

// Lives on the stack of notifyObservers. Observers may change the list meanwhile, or delete it.
// What the delivery still uses then becomes its own.
struct IObserverList::Delivery
{
    explicit Delivery(IObserverList& list)
        : hold(list), list(&list), outer(list.deliveries), receivers(list.currentReceivers())
    {
        list.deliveries = this;
    }
    ~Delivery()
    {
        if (list)
            list->deliveries = outer;
    }

    std::unique_ptr<IResource> leftResource;
    Hold hold;
    IObserverList* list; // null once it is deleted
    Delivery* outer;
    Receivers* receivers;
    std::unique_ptr<Receivers> leftReceivers;
    bool ended = false;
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
    observersChange();
    endDeliveries();
    std::unique_ptr<IResource> resource(keptResource);
    if (resource)
        --keptResources;
    for (Delivery* delivery = deliveries; delivery; delivery = delivery->outer) {
        delivery->list = nullptr;
        if (!delivery->outer)
            delivery->leftResource = std::move(resource);
    }
}

IBase::Boolean IObserverList::add(IObserver& observer, const IEventData& data)
{
    Hold hold(*this);
    hold.keepResource(*this);
    entries.add({data, &observer});
    ++count;
    observersChange();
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
    observersChange();
    endDeliveries();
}

void IObserverList::removeEntry(Entries::Cursor& cursor)
{
    const IObserver* observer = cursor.isValid() ? cursor.element().observer : nullptr;
    entries.removeAt(cursor);
    withdraw(observer);
    --count;
    observersChange();
}

// Keeps the deliveries in progress from calling an observer that goes.
void IObserverList::withdraw(const IObserver* observer)
{
    const Receivers* done = nullptr;
    for (Delivery* delivery = deliveries; delivery; delivery = delivery->outer) {
        Receivers& waiting = *delivery->receivers;
        auto entry = std::find_if(waiting.begin(), waiting.end(),
                                  [=](const Entry& entry) { return entry.observer == observer; });
        if (&waiting != done && entry != waiting.end())
            entry->observer = nullptr;
        done = &waiting;
    }
}

IObserverList::Receivers* IObserverList::currentReceivers()
{
    if (!receivers)
        receivers = std::make_unique<Receivers>(entries.begin(), entries.end());
    return receivers.get();
}

// The next delivery goes through other receivers. The present ones stay until the outermost
// delivery that uses them has ended.
void IObserverList::observersChange()
{
    Delivery* last = nullptr;
    for (Delivery* delivery = deliveries; delivery; delivery = delivery->outer)
        if (delivery->receivers == receivers.get())
            last = delivery;
    if (last)
        last->leftReceivers = std::move(receivers);
    receivers.reset();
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
    const Delivery delivery(*this);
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
