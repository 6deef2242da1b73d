// Observers, and the list that a notifier keeps of them. One that throws keeps those behind it from
// hearing: catch what may come, such as the error of postEvent() to a window that was just closed.
//
//   struct Log : IObserver
//   {
//       IObserver& dispatchNotificationEvent(const INotificationEvent& event) override
//       {
//           std::puts(event.id());
//           return *this;
//       }
//   };
#pragma once
#include "ilnseq.hpp"
#include "inotify.hpp"
#include "istring.hpp"
#include <atomic>
#include <memory>
#include <vector>

class IResource;

class IObserver : public IVBase
{
public:
    virtual IObserver& handleNotificationsFor(INotifier& notifier, const IEventData& data = {});
    virtual IObserver& stopHandlingNotificationsFor(INotifier& notifier);
    virtual IObserver& dispatchNotificationEvent(const INotificationEvent& event) = 0;
};

struct IObserverRegistration
{
    IEventData data;
    IObserver* observer;
};
template <>
inline constexpr const char* linkedSequenceFile<IObserverRegistration> = "..\\icollect\\ilnseq";

// Threads may add, remove and notify at the same time: each of them holds the shared resource with
// the list's key meanwhile, or one of the process's own when the system has no more of them.
// Observers may do all that while they are notified, even delete the list. Two notifiers that
// follow each other, each changed by a thread of its own, lock each other up: each thread holds its
// list and waits for the other's.
class IObserverList : public IVBase
{
    using Entry = IObserverRegistration;
    using Entries = ILinkedSequence<Entry>;
    using Receivers = std::vector<Entry>;

public:
    class Cursor : public IVBase
    {
    public:
        explicit Cursor(const IObserverList& list) : position(list.entries) {}
        virtual Boolean setToFirst();
        virtual Boolean setToNext();
        virtual Boolean setToLast();
        virtual Boolean setToPrevious();
        virtual Boolean isValid() const;
        virtual void invalidate();

    private:
        friend IObserverList;
        Entries::Cursor position;
    };

    IObserverList();
    ~IObserverList() override;
    IObserverList(const IObserverList&) = delete;
    IObserverList& operator=(const IObserverList&) = delete;

    // An observer is notified as often as it was added, each time with its own data.
    virtual Boolean add(IObserver& observer, const IEventData& data = {});
    virtual IObserver& observerAt(const Cursor& cursor) const;
    virtual void removeAt(Cursor& cursor);
    // The first registration of the observer.
    virtual void remove(IObserver& observer);
    virtual void removeAll();

    // Calls the observers that are registered now, in the order of their registration.
    void notifyObservers(const INotificationEvent& event);

    const IString& lockKey() const { return key; }
    // Both without waiting for the resource.
    unsigned long numberOfObservers() const { return count; }
    Boolean isEmpty() const { return numberOfObservers() == 0; }

private:
    class Hold;
    struct Delivery;
    void removeEntry(Entries::Cursor& cursor);
    void withdraw(const IObserver* observer);
    Receivers* currentReceivers();
    void observersChange();
    void endDeliveries();

    Entries entries;
    std::atomic<unsigned long> count{0};
    IString key;
    std::atomic<IResource*> keptResource{nullptr}; // null when it is opened each time
    Delivery* deliveries = nullptr;                // in progress, the innermost first
    // What deliveries go through, as long as nobody comes or goes.
    std::unique_ptr<Receivers> receivers;
};
