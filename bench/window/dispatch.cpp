// A message through the window procedure to a handler and back, against a callback of FLTK and a
// signal of Qt, where these are installed.
#include "bench/race.h"
#include "ihandler.hpp"
#include "ithread.hpp"
#include "iwindow.hpp"
#include "platform/window/testscreen.h"
#include "platform/window/window.h"
#include <vector>

#ifdef WITH_QT
#include <QObject>
// Times one message sent to a window with 1 or 10 handlers against a Qt signal, an FLTK callback
// and a bare window procedure. Handlers, slots and the callback add to the same count, which goes
// to keep() at the end so that their work has a visible use.
class Sender : public QObject
{
    Q_OBJECT
signals:
    void sent(unsigned long message);
};
#endif
#ifdef WITH_FLTK
#include <FL/Fl_Widget.H>
struct Widget : Fl_Widget
{
    Widget() : Fl_Widget(0, 0, 10, 10) {}
    void draw() override {}
};
#endif

static constexpr unsigned long message = 0x1000;
static unsigned long count;

struct Counter : IHandler
{
    Boolean dispatchHandlerEvent(IEvent& event) override
    {
        // Adds 1 for the measured message and 0 for others, so ten handlers raise the count by ten
        // for each message.
        count += event.eventId() == message;
        return takes;
    }
    Boolean takes = false;
};

struct Window : IWindow
{
    Window() { startHandlingEventsFor(createBare()); }
    // Only the constructor attaches the object to the window it makes. A window from a later call
    // has no handlers and answers with WinDefWindowProc alone.
    IWindowHandle createBare()
    {
        return create(1, "", 0, "BENCH", desktopWindow()->handle(), {}, {0, 0, 9, 9});
    }
};

int main()
{
    testScreenOpen(100, 100);
    WinRegisterClass(0, "BENCH", WinDefWindowProc, 0, 8);
    IThread::current().initializeGUI();

    const IWindowHandle bare = Window().createBare();

    for (const std::size_t handlers : {1, 10}) {
        Window window;
        std::vector<Counter> counters(handlers);
        for (Counter& counter : counters)
            counter.handleEventsFor(&window);
        counters.front().takes = true; // the last one to see it
        const auto ours = [&] { window.sendEvent(message); };

#ifdef WITH_QT
        Sender sender;
        // Qt gets as many slots as there are handlers, while FLTK has one callback in both rounds.
        for (std::size_t i = 0; i < handlers; ++i)
            QObject::connect(&sender, &Sender::sent,
                             [](unsigned long id) { count += id == message; });
        raceOften(handlers == 1 ? "1 handler, 1 Qt slot" : "10 handlers, 10 Qt slots", ours,
                  [&] { emit sender.sent(message); });
#endif
#ifdef WITH_FLTK
        Widget widget;
        widget.callback([](Fl_Widget*, long id) { count += id == message; }, message);
        raceOften(handlers == 1 ? "1 handler, 1 FLTK callback" : "10 handlers, 1 FLTK callback",
                  ours, [&] { widget.do_callback(); });
#endif
        raceOften(handlers == 1 ? "1 handler, a procedure alone" : "10 handlers, a procedure alone",
                  ours, [&] { WinSendMsg(bare, message, 0, 0); });
        // The counters are destroyed before the window, so they must be detached while both still
        // exist.
        for (Counter& counter : counters)
            counter.stopHandlingEventsFor(&window);
    }
    keep(count);
}

#ifdef WITH_QT
#include "dispatch.moc"
#endif
