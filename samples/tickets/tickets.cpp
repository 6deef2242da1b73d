// A thread that reports to a window, and a number that programs share: start this one several
// times, and no two of them sell the same ticket.
#include <atomic>
#include <iapp.hpp>
#include <icmdhdr.hpp>
#include <iexcept.hpp>
#include <iframe.hpp>
#include <iobservr.hpp>
#include <iprofile.hpp>
#include <ipushbut.hpp>
#include <ireslock.hpp>
#include <isetcv.hpp>
#include <istattxt.hpp>
#include <ithread.hpp>
#include <optional>

enum { frameId = 1, canvasId, textId, sellId, pauseId };

// Takes the next number for all programs. One that ended with the lock is reported once; what the
// lock guards is whole all the same, since a profile changes as a whole.
static long nextTicket()
{
    ISharedResource tickets("tickets");
    std::optional<IResourceLock> lock;
    while (!lock)
        try {
            lock.emplace(tickets);
        } catch (const IAccessError& error) {
            if (error.errorId() != ISharedResource::ownerDied)
                throw;
        }
    IProfile book = IProfile::userProfile();
    book.setDefaultApplicationName("Tickets");
    const long number = book.containsKeyName("last") ? book.integerWithKey("last") + 1 : 1;
    book.addOrReplaceElementWithKey("last", number);
    return number;
}

// Sells on a thread of its own, and tells whoever wants to know. It knows no window.
class Counter : public IThreadFn
{
public:
    static constexpr char soldId[] = "Counter::sold", failedId[] = "Counter::failed";

    Counter() { news.enableNotification(); }
    void run() override
    {
        try {
            for (; isOpen; IThread::current().sleep(500))
                news.notifyObservers(INotificationEvent(soldId, news, true, nextTicket()));
        } catch (const IException&) { // out of here it would end the program
            news.notifyObservers(failedId);
        }
    }

    IStandardNotifier news;
    std::atomic<bool> isOpen = true;
};

class TicketWindow : public IFrameWindow, public ICommandHandler, public IObserver
{
public:
    TicketWindow()
        : IFrameWindow("Tickets", frameId), canvas(canvasId, this, this),
          text(textId, &canvas, &canvas), sell(sellId, &canvas, &canvas),
          pause(pauseId, &canvas, &canvas)
    {
        text.setText("Every program sells its own numbers.");
        sell.setText("~Sell tickets").enableTabStop();
        pause.setText("~Pause").enableTabStop().disable();
        canvas.setDeckOrientation(ISetCanvas::vertical).setMargin({20, 20}).setPad({10, 10});
        setClient(&canvas);
        handleEventsFor(this);
        sell.setFocus();
        show();
    }
    ~TicketWindow()
    {
        stopSelling();
        stopHandlingEventsFor(this);
    }

protected:
    Boolean command(ICommandEvent& event) override
    {
        switch (event.commandId()) {
        case sellId:
            startSelling();
            return true;
        case pauseId:
            stopSelling();
            return true;
        }
        return false;
    }

    // On the counter's thread, which must not touch the window: a message of our own passes the
    // news on. The user may have closed the window meanwhile, and then nobody wants it.
    IObserver& dispatchNotificationEvent(const INotificationEvent& event) override
    {
        try {
            postEvent(event.id() == Counter::soldId ? ticketSold : counterFailed,
                      event.eventData().word());
        } catch (const IInvalidRequest&) {
        }
        return *this;
    }

    // On the window's thread.
    Boolean dispatchHandlerEvent(IEvent& event) override
    {
        switch (event.eventId()) {
        case ticketSold:
            text.setText("Ticket " + IString(event.parameter1().word()) + " is sold.");
            return true;
        case counterFailed:
            stopSelling();
            text.setText("The book of tickets can't be written.");
            return true;
        }
        return ICommandHandler::dispatchHandlerEvent(event);
    }

private:
    // Numbers that are free for messages of a program.
    static constexpr unsigned long ticketSold = 0x1000, counterFailed = 0x1001;

    void startSelling()
    {
        counter = new Counter;
        handleNotificationsFor(counter->news);
        IThread seller(counter);
        showState();
    }
    void stopSelling()
    {
        if (!counter)
            return;
        counter->isOpen = false;
        stopHandlingNotificationsFor(counter->news);
        counter = {};
        showState();
    }
    void showState()
    {
        if (!isValid())
            return;
        sell.enable(!counter);
        pause.enable(bool(counter));
        (counter ? pause : sell).setFocus();
    }

    IReference<Counter> counter;
    ISetCanvas canvas;
    IStaticText text;
    IPushButton sell, pause;
};

int main()
{
    TicketWindow window;
    IApplication::current().run();
}
