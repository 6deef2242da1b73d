// Telling 1, 10 and 100 observers, against a list of functions under a mutex.
#include "bench/race.h"
#include "iobservr.hpp"
#include <functional>
#include <mutex>
#include <string>
#include <vector>

// Sends one event to a growing number of observers and, for comparison, calls as many functions
// from a vector while a lock is held. Each receiver on either side adds 1 to a count of its own,
// so the work at the end of the call is the same and the difference lies in the delivery.
struct Counter : IObserver
{
    Counter& dispatchNotificationEvent(const INotificationEvent& event) override
    {
        count += event.eventData();
        return *this;
    }
    unsigned long count = 0;
};

int main()
{
    for (std::size_t observers : {0, 1, 10, 100}) {
        // Made before the notifier and so destroyed after it, and never resized, so the registered
        // observers stay in place.
        std::vector<Counter> counters(observers);
        IStandardNotifier notifier;
        notifier.enableNotification();
        for (Counter& counter : counters)
            counter.handleNotificationsFor(notifier);

        std::recursive_mutex mutex;
        std::vector<std::function<void(unsigned long)>> functions;
        std::vector<unsigned long> counts(observers);
        // The functions hold references into counts, which must not grow from here on.
        for (unsigned long& count : counts)
            functions.push_back([&count](unsigned long data) { count += data; });

        const std::string name = "notify " + std::to_string(observers);
        raceOften(
            name.c_str(),
            [&] { notifier.notifyObservers(INotificationEvent("bench", notifier, true, 1)); },
            [&] {
                std::lock_guard lock(mutex);
                for (const auto& function : functions)
                    function(1);
            });
        keep(counts);
    }
}
