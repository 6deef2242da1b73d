// Notifiers tell their observers what happens to them. What happened is named by an id, the address
// of a constant text like "IWindow::size". An id of your own is an array, which has one address in
// the whole program; a literal may have one in each source:
//
//   static constexpr char paidId[] = "Account::paid"; // in a class
//
//   #include <iobservr.hpp>
//   struct Clerk : IObserver
//   {
//       Clerk& dispatchNotificationEvent(const INotificationEvent& event) override
//       {
//           return total += event.eventData().word(), *this;
//       }
//       unsigned long total = 0;
//   } clerk;
//   struct Account : IStandardNotifier
//   {
//       void pay(long sum) { notifyObservers({"Account::pay", *this, true, sum}); }
//   } account;
//   clerk.handleNotificationsFor(account); // until he stops that; he has to outlive it
//   account.enableNotification();
//   account.pay(100);
#pragma once
#include "ivbase.hpp"
#include <atomic>
#include <type_traits>

class INotifier;
class IObserver;
class IObserverList;

using INotificationId = const char*;

// One word that travels with a notification or an event: a number, a pointer, or small parts.
class IEventData : public IBase
{
public:
    constexpr IEventData() = default;
    constexpr IEventData(long value) : data(static_cast<unsigned long>(value)) {}
    constexpr IEventData(unsigned long value) : data(value) {}
    constexpr IEventData(int value) : IEventData(static_cast<long>(value)) {}
    constexpr IEventData(unsigned value) : data(value) {}
    IEventData(const void* pointer) : data(reinterpret_cast<unsigned long>(pointer)) {}
    constexpr IEventData(char character) : data(static_cast<unsigned char>(character)) {}
    constexpr IEventData(unsigned short low, unsigned short high)
        : data(low | static_cast<unsigned long>(high) << 16)
    {}
    constexpr IEventData(unsigned short low, unsigned char third, unsigned char fourth)
        : IEventData(low, static_cast<unsigned short>(third | fourth << 8))
    {}

    constexpr unsigned long word() const { return data; }
    constexpr operator unsigned long() const { return data; }
    constexpr unsigned short lowHalf() const { return static_cast<unsigned short>(data); }
    constexpr unsigned short highHalf() const { return static_cast<unsigned short>(data >> 16); }
    constexpr unsigned char byte1() const { return static_cast<unsigned char>(data); }
    constexpr unsigned char byte2() const { return static_cast<unsigned char>(data >> 8); }
    constexpr unsigned char byte3() const { return static_cast<unsigned char>(data >> 16); }
    constexpr unsigned char byte4() const { return static_cast<unsigned char>(data >> 24); }

private:
    unsigned long data = 0;
};

class INotificationEvent
{
public:
    INotificationEvent(const INotificationId& id, INotifier& notifier, IBase::Boolean flag = true,
                       const IEventData& eventData = {}, const IEventData& observerData = {})
        : what(id), sender(&notifier), truth(flag), data(eventData), receiverData(observerData)
    {}

    const INotificationId& id() const { return what; }
    INotifier& notifier() const { return *sender; }
    IBase::Boolean flag() const { return truth; }
    const IEventData& eventData() const { return data; }
    // What the observer that receives the event registered with.
    const IEventData& observerData() const { return receiverData; }

    void setFlag(IBase::Boolean flag) { truth = flag; }
    void setEventData(const IEventData& eventData) { data = eventData; }
    void setObserverData(const IEventData& observerData) { receiverData = observerData; }

private:
    INotificationId what;
    INotifier* sender;
    IBase::Boolean truth;
    IEventData data, receiverData;
};

class INotifier : public IVBase
{
public:
    virtual INotifier& enableNotification(Boolean enable = true) = 0;
    virtual INotifier& disableNotification() = 0;
    virtual Boolean isEnabledForNotification() const = 0;
    virtual INotifier& notifyObservers(const INotificationEvent& event) = 0;
    virtual INotifier& notifyObservers(const INotificationId& id) = 0;
    // Observers are not owned; they leave before they are destroyed.
    virtual INotifier& addObserver(IObserver& observer, const IEventData& data = {}) = 0;
    virtual INotifier& removeObserver(IObserver& observer) = 0;
    virtual INotifier& removeAllObservers() = 0;
    virtual IObserverList& observerList() = 0;
};

// A notifier to derive from. Delivers nothing until it is enabled.
class IStandardNotifier : public INotifier
{
public:
    static const INotificationId deleteId;

    IStandardNotifier() = default;
    // A copy has no observers.
    IStandardNotifier(const IStandardNotifier& other);
    IStandardNotifier& operator=(const IStandardNotifier& other);
    ~IStandardNotifier() override;

    IStandardNotifier& enableNotification(Boolean enable = true) override;
    IStandardNotifier& disableNotification() override;
    Boolean isEnabledForNotification() const override;
    IStandardNotifier& notifyObservers(const INotificationEvent& event) override;
    IStandardNotifier& notifyObservers(const INotificationId& id) override;
    IStandardNotifier& addObserver(IObserver& observer, const IEventData& data = {}) override;
    IStandardNotifier& removeObserver(IObserver& observer) override;
    IStandardNotifier& removeAllObservers() override;
    IObserverList& observerList() override;

private:
    std::atomic<IObserverList*> observers = nullptr; // made by whichever thread comes first
    Boolean isEnabled = false;
};

// What collections of parts tell about their members.
class IPartCollectionNotification
{
public:
    static const INotificationId addedId;
    static const INotificationId removedId;
    static const INotificationId modifiedId;
    static const INotificationId replacedId;
};
