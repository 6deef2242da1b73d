// A thread that works, shows how far it is and can be stopped. It never touches the window: a timer
// asks it how far it is, and both hold the work as long as they need it.
#include <atomic>
#include <iapp.hpp>
#include <icmdhdr.hpp>
#include <iframe.hpp>
#include <iprogind.hpp>
#include <ipushbut.hpp>
#include <isetcv.hpp>
#include <istattxt.hpp>
#include <ithread.hpp>
#include <itimer.hpp>

enum { frameId = 1, canvasId, textId, progressId, startId, stopId };

// Counts the prime numbers below ten million.
class Search : public IThreadFn
{
public:
    static constexpr unsigned end = 10'000'000;

    // The flag is read before each number, so a stop takes effect after the one at hand. When
    // nobody stops it, done ends at exactly ten million, by which the window knows the end.
    void run() override
    {
        for (unsigned number = 2; number < end && !isStopped; ++number) {
            primes += isPrime(number);
            // Set after the number is counted: once 2 is through, there is 1 prime below 3.
            done = number + 1;
        }
    }

    // The working thread writes these two and the window's thread reads them, hence the atomics.
    std::atomic<unsigned> done = 0, primes = 0;
    std::atomic<bool> isStopped = false;

private:
    // The number must be at least 2, as 0 and 1 would pass for primes. For 25 the factors go up to
    // 5, which divides it. Squares stay near ten million, so they fit.
    static bool isPrime(unsigned number)
    {
        for (unsigned factor = 2; factor * factor <= number; ++factor)
            if (number % factor == 0)
                return false;
        return true;
    }
};

class WorkerWindow : public IFrameWindow, public ICommandHandler
{
public:
    WorkerWindow()
        : IFrameWindow("Worker", frameId), canvas(canvasId, this, this),
          text(textId, &canvas, &canvas), progress(progressId, &canvas, &canvas, {}, 101),
          start(startId, &canvas, &canvas), stop(stopId, &canvas, &canvas)
    {
        text.setText("How many prime numbers are there below ten million?");
        start.setText("~Count them").enableTabStop();
        stop.setText("~Stop").enableTabStop().disable();
        canvas.setDeckOrientation(ISetCanvas::vertical).setMargin({20, 20}).setPad({10, 10});
        setClient(&canvas);
        handleEventsFor(this);
        start.setFocus();
        show();
    }
    ~WorkerWindow()
    {
        // There is no search before the first start. A running one is told to stop, or it would go
        // on counting for nobody.
        timer.stop();
        if (search)
            search->isStopped = true;
        stopHandlingEventsFor(this);
    }

protected:
    Boolean command(ICommandEvent& event) override
    {
        switch (event.commandId()) {
        case startId:
            startSearch();
            break;
        case stopId:
            // The button is disabled until startSearch() has made a search.
            search->isStopped = true;
            break;
        default:
            return false;
        }
        // Sets the buttons at once instead of at the next tick.
        showProgress();
        return true;
    }

private:
    void startSearch()
    {
        // A new object starts from zero, while a thread that was stopped just now can finish its
        // number on the old one.
        search = new Search;
        IThread worker(search);
        timer.start(new Look(*this), 50);
    }
    struct Look : public ITimerFn
    {
        explicit Look(WorkerWindow& window) : window(window) {}
        void run(unsigned long) override { window.showProgress(); }
        WorkerWindow& window;
    };
    void showProgress()
    {
        // Read once, so that the text, the bar and the buttons go by the same number.
        const unsigned done = search->done;
        text.setText("There are " + IString(search->primes) + " below " + IString(done) + ".");
        // A tick is 100,000 numbers: 2,500,000 gives 25, and the end gives 100, the last of the
        // 101 ticks.
        progress.moveArmToTick(done / (Search::end / 100));

        const bool isRunning = done < Search::end && !search->isStopped;
        start.enable(!isRunning);
        stop.enable(isRunning);
        // The final numbers are already shown above, so no further tick is needed.
        if (!isRunning)
            timer.stop();
    }

    IReference<Search> search;
    ITimer timer;
    ISetCanvas canvas;
    IStaticText text;
    IProgressIndicator progress;
    IPushButton start, stop;
};

int main()
{
    WorkerWindow window;
    IApplication::current().run();
}
