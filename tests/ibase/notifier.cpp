/*
 * Checks how a notifier delivers events to its observers: in which order, with which data, and
 * what happens when the list changes, an observer throws or several threads take part. An Observer
 * appends what it hears to a string that the test owns, so one comparison shows both the order and
 * the number of calls. Its optional reaction runs inside the delivery and can change the list or
 * the notifier from there. The later tests use thousands of notifiers or use up the named locks,
 * and the last one walks a list with a cursor.
 */
#include "check.h"
#include "iexcept.hpp"
#include "iobservr.hpp"
#include "ireslock.hpp"
#include <algorithm>
#include <barrier>
#include <cstdlib>
#include <functional>
#include <memory>
#include <string>
#include <thread>
#include <vector>

// The process keeps its named locks to itself, so that no other program lacks any.
static const int ownLocks = setenv("XDG_RUNTIME_DIR", "/proc/self", true);

static constinit const INotificationId changedId = "Test::changed";

// Notes each event as its name and data, then does what the test wants.
struct Observer : IObserver
{
    Observer(std::string& log, std::function<void()> reaction = {}) : log(log), reaction(reaction)
    {}
    IObserver& dispatchNotificationEvent(const INotificationEvent& event) override
    {
        log += event.id() == IStandardNotifier::deleteId ? "deleted" : "";
        // The data is the character given at the registration, so the log tells two registrations
        // of the same observer apart.
        log += event.observerData().byte1();
        if (reaction)
            reaction();
        return *this;
    }
    std::string& log;
    std::function<void()> reaction;
};

TEST("observers hear of events in the order of their registrations, each with its own data")
{
    std::string log;
    Observer one(log), two(log);
    {
        IStandardNotifier notifier;
        one.handleNotificationsFor(notifier, 'a');
        two.handleNotificationsFor(notifier, 'b');
        one.handleNotificationsFor(notifier, 'c');
        notifier.notifyObservers(changedId);
        CHECK_EQUAL(log, "");
        notifier.enableNotification().notifyObservers(changedId);
        CHECK_EQUAL(log, "abc");
        // Takes away only the earlier of the two registrations: 'a' goes and 'c' stays, so the
        // next delivery adds "bc".
        one.stopHandlingNotificationsFor(notifier);
        notifier.notifyObservers(changedId);
        CHECK_EQUAL(log, "abcbc");
        // Emptied while the notifier still lives, so that the log then holds just what its
        // destructor sends to the two registrations left.
        log.clear();
    }
    CHECK_EQUAL(log, "deletedbdeletedc");
}

TEST("what observers change during a delivery counts at once for those who wait")
{
    std::string log;
    auto notifier = std::make_unique<IStandardNotifier>();
    notifier->enableNotification();
    auto last = std::make_unique<Observer>(log);
    std::function<void()> reaction;
    Observer first(log, [&] {
        // Takes the reaction out before it runs. A nested delivery calls this observer again and
        // would otherwise repeat the reaction without end; it also lets a running reaction set the
        // next one.
        if (reaction)
            std::exchange(reaction, {})();
    });
    auto notify = [&](std::function<void()> change) {
        log.clear();
        notifier->removeAllObservers().addObserver(first, 'a').addObserver(*last, 'b');
        reaction = std::move(change);
        notifier->notifyObservers(changedId);
        return log;
    };

    CHECK_EQUAL(notify([&] { notifier->removeObserver(*last); }), "a");
    CHECK_EQUAL(notify([&] { notifier->removeAllObservers(); }), "a");
    // An observer added during a delivery is not called by that delivery, so no 'c' appears.
    CHECK_EQUAL(notify([&] { notifier->addObserver(first, 'c'); }), "ab");
    // The nested delivery runs to its end, "ab", between the outer calls of first and last: a, ab,
    // b.
    CHECK_EQUAL(notify([&] { notifier->notifyObservers(changedId); }), "aabb");
    // Gone in a nested delivery: the outer one does not call it either.
    CHECK_EQUAL(notify([&] {
                    reaction = [&] {
                        notifier->removeObserver(*last);
                        // Destroys the observer that the outer delivery has yet to reach; a call
                        // to it would use a dead object. The new one is not registered.
                        last = std::make_unique<Observer>(log);
                    };
                    notifier->notifyObservers(changedId);
                }),
                "aa");
    // Must stay the last check, as notify() needs the notifier. Its destructor tells both
    // observers from within the delivery, and the interrupted delivery then ends without calling
    // last with the 'b' of the change.
    CHECK_EQUAL(notify([&] { notifier.reset(); }), "adeletedadeletedb");
}

TEST("an exception leaves a delivery, and the list works on")
{
    std::string log;
    bool fails = true;
    Observer one(log, [&] {
        if (fails)
            throw 1;
    });
    IStandardNotifier notifier;
    notifier.enableNotification().addObserver(one, 'a');
    CHECK_THROWS(int, notifier.notifyObservers(changedId));
    fails = false;
    // Sent from another thread, because a lock left held by the failed delivery would block that
    // one, while the same thread could take it again and hide the mistake.
    std::thread([&] { notifier.notifyObservers(changedId); }).join();
    CHECK_EQUAL(log, "aa");
}

TEST("threads may share a list")
{
    IStandardNotifier notifier;
    notifier.enableNotification().observerList();
    std::vector<std::thread> threads;
    for (int number = 0; number < 8; ++number)
        threads.emplace_back([&] {
            std::string log;
            // A delivery from one thread can reach the observers of the others. As this observer
            // ends with its thread, no delivery may still use it once its last removal has
            // returned.
            Observer observer(log);
            for (int round = 0; round < 200; ++round) {
                notifier.addObserver(observer, 'x');
                notifier.notifyObservers(changedId);
                notifier.removeObserver(observer);
            }
        });
    for (std::thread& thread : threads)
        thread.join();
    CHECK(notifier.observerList().isEmpty());
}

TEST("no observer is lost when another thread uses a fresh notifier at the same time")
{
    std::string log;
    Observer observer(log);
    std::vector<IStandardNotifier> notifiers(5000);
    std::barrier together(2);
    std::thread sender([&] {
        for (IStandardNotifier& notifier : notifiers) {
            // Lets both threads start on the same notifier together, so that its first delivery
            // and its first registration meet. The log is not checked, since either may come
            // first.
            together.arrive_and_wait();
            notifier.enableNotification().notifyObservers(changedId);
        }
    });
    for (IStandardNotifier& notifier : notifiers) {
        together.arrive_and_wait();
        notifier.addObserver(observer, 'x');
    }
    sender.join();
    CHECK(
        std::ranges::none_of(notifiers, [](auto& each) { return each.observerList().isEmpty(); }));
}

TEST("there may be more lists than the system has named locks")
{
    std::string log;
    Observer observer(log);
    // Declared after the observer and so destroyed before it: a notifier that ends still calls its
    // observers.
    std::vector<IStandardNotifier> notifiers(5000);
    for (IStandardNotifier& notifier : notifiers)
        notifier.enableNotification().addObserver(observer, 'x').notifyObservers(changedId);
    CHECK_EQUAL(log.size(), notifiers.size());
}

TEST("a list works when others have all named locks")
{
    std::vector<std::unique_ptr<ISharedResource>> others;
    const auto takeAll = [&] {
        // Ends only by the exception of the constructor that finds no lock left. The locks taken
        // so far stay in others, outside the lambda, and so remain in use.
        for (;;)
            others.push_back(std::make_unique<ISharedResource>(IString(others.size())));
    };
    CHECK_THROWS(IAccessError, takeAll());
    std::string log;
    Observer observer(log);
    IStandardNotifier notifier;
    notifier.addObserver(observer);
    others.clear();
    // By now named locks are free again, but the list must go on with what it chose when there
    // were none, and for another thread as well.
    std::thread([&] { notifier.removeObserver(observer); }).join();
    CHECK(notifier.observerList().isEmpty());
}

TEST("cursors walk the observers and remove them")
{
    std::string log;
    Observer one(log), two(log);
    IObserverList list;
    list.add(one);
    list.add(two);
    IObserverList::Cursor cursor(list);
    CHECK(cursor.setToLast() && &list.observerAt(cursor) == &two);
    list.removeAt(cursor);
    CHECK(!cursor.isValid() && list.numberOfObservers() == 1);
    try {
        list.removeAt(cursor);
        // A negated text is false, so getting here without an exception fails the check.
        CHECK(!"removed twice");
    } catch (const ICursorInvalidException& exception) {
        CHECK_EQUAL(exception.locationAtIndex(0)->fileName(), "..\\icollect\\ilnseq");
    }
}
