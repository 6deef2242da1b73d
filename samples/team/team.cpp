// Several threads on one piece of work: each takes the next row of a picture until none is left.
// The threads and the window share the work, which goes with the last of them.
#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>
#include <complex>
#include <iapp.hpp>
#include <icanvas.hpp>
#include <iframe.hpp>
#include <igrafctx.hpp>
#include <igshapes.hpp>
#include <ipainhdr.hpp>
#include <ithread.hpp>
#include <itimer.hpp>
#include <thread>

enum { frameId = 1, sheetId };

// How long each point resists before it escapes to infinity.
class Picture : public IThreadFn
{
public:
    static constexpr int width = 360, height = 240, longest = 50'000;
    // One thread fills the times and then sets the flag; the window reads the times only after it
    // has seen the flag. That order is what lets both use a row without a lock.
    struct Row
    {
        std::array<int, width> times;
        std::atomic<bool> isDone = false; // and not changed any more
    };

    // Runs on all threads at once. The atomic increment hands each row to one thread only, and a
    // thread ends when it draws a number past the last row.
    void run() override
    {
        for (int y; (y = nextRow++) < height;) {
            for (int x = 0; x < width; ++x)
                rows[y].times[x] = timeOf({x * 3.0 / width - 2.2, y * 2.0 / height - 1.0});
            rows[y].isDone = true;
        }
    }
    // No thread gets another row after this; each finishes the one it has. Rows that nobody took
    // stay undone.
    void stop() { nextRow = height; }
    bool isDone() const
    {
        for (const Row& row : rows)
            if (!row.isDone)
                return false;
        return true;
    }

    std::array<Row, height> rows;

private:
    // The norm is the square of the distance, so 4 stands for a distance of 2. The point 1 goes 0,
    // 1, 2 and gives 2; the point 0 never moves and gives the longest time. The result is at least
    // 1, as z starts at 0, so shadeOf() needs no logarithm of 0.
    static int timeOf(std::complex<double> point)
    {
        std::complex<double> z;
        int time = 0;
        while (time < longest && std::norm(z) < 4) {
            z = z * z + point;
            ++time;
        }
        return time;
    }

    std::atomic<int> nextRow = 0;
};

// Shows the rows that are done, in the size of the window.
class Sheet : public ICanvas, public IPaintHandler
{
public:
    Sheet(IWindow* frame, const IReference<Picture>& picture)
        : ICanvas(sheetId, frame, frame), picture(picture)
    {
        handleEventsFor(this);
    }
    ~Sheet() { stopHandlingEventsFor(this); }

protected:
    Boolean paintWindow(IPaintEvent& event) override
    {
        // Rows that aren't done yet show this color.
        event.clearBackground(colorOf(0));
        IGraphicContext context(event.presSpaceHandle());
        context.setDrawOperation(IGraphicBundle::fill);
        for (int y = 0; y < Picture::height; ++y)
            if (picture->rows[y].isDone)
                drawRow(context, y, picture->rows[y].times);
        return true;
    }

private:
    // Neighbours of one color at once.
    void drawRow(IGraphicContext& context, int y, const std::array<int, Picture::width>& times)
    {
        // x runs one past the end to draw the last stretch; the test for the width comes first, so
        // no time is read there.
        for (int start = 0, x = 1; x <= Picture::width; ++x)
            if (x == Picture::width || shadeOf(times[x]) != shadeOf(times[start])) {
                context.setFillColor(colorOf(shadeOf(times[start])));
                context.draw(IGRectangle(IRectangle(cornerOf(start, y), cornerOf(x, y + 1))));
                start = x;
            }
    }
    IPoint cornerOf(int x, int y) const
    {
        // Multiplied before it is divided, or the fractions would be lost: in a window 500 wide,
        // column 359 begins at 498 and the right edge is 500.
        return {x * size().width() / Picture::width, y * size().height() / Picture::height};
    }

    static constexpr int shades = 16;
    static int shadeOf(int time)
    {
        // A time of 1 gives 0, 8 gives 7, and from 64 on it is 15. Black is left to points that
        // never escaped.
        return time == Picture::longest ? shades : std::min<int>(std::log2(time) * 2.5, shades - 1);
    }
    // From the night over the flames to black.
    static IColor colorOf(int shade)
    {
        if (shade == shades)
            return IColor::black;
        // Red is full from shade 10 on, where light is 0.625.
        const double light = double(shade) / shades;
        return IColor(255 * std::min(1.0, light * 1.6), 225 * light, 60 + 90 * light);
    }

    const IReference<Picture> picture;
};

class TeamWindow : public IFrameWindow
{
public:
    TeamWindow() : IFrameWindow("Team", frameId), sheet(this, picture)
    {
        // The number of processors may be unknown, which is told as 0; one thread works then.
        for (unsigned i = 0; i < std::max(std::thread::hardware_concurrency(), 1u); ++i)
            IThread worker(picture);
        timer.start(new Look(*this), 50);
        setClient(&sheet);
        show();
    }
    ~TeamWindow()
    {
        timer.stop();
        picture->stop();
    }

private:
    struct Look : public ITimerFn
    {
        explicit Look(TeamWindow& window) : window(window) {}
        void run(unsigned long) override
        {
            // Asked before the refresh, so the last refresh comes when all rows are done and shows
            // the whole picture.
            if (window.picture->isDone())
                window.timer.stop();
            window.sheet.refresh();
        }
        TeamWindow& window;
    };

    // Declared before the sheet, whose constructor takes it.
    const IReference<Picture> picture = new Picture;
    ITimer timer;
    Sheet sheet;
};

int main()
{
    TeamWindow window;
    IApplication::current().run();
}
