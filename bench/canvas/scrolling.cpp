// A long form in a view port, against a short one: what a turn of the wheel, the Tab key and a
// letter take must not grow with what is out of sight.
#include "bench/race.h"
#include "icheckbx.hpp"
#include "ientryfd.hpp"
#include "iframe.hpp"
#include "isetcv.hpp"
#include "ithread.hpp"
#include "ivport.hpp"
#include "platform/window/testscreen.h"
#include <deque>
#include <memory>

class Form
{
public:
    explicit Form(unsigned long count)
    {
        canvas.setDeckOrientation(ISetCanvas::vertical);
        for (unsigned long id = 10; id < 10 + count; ++id)
            fields.emplace_back(id, &canvas, &canvas).enableTabStop();
        frame.setClient(&port).show();
        fields.front().setFocus();
    }

    // There and back, so that the next time finds all as it was.
    void turnWheel()
    {
        for (const int button : {5, 4}) {
            testButton(button, true);
            testButton(button, false);
            testRun();
        }
    }
    void press(const char* keys)
    {
        testStroke(keys);
        testRun();
    }

private:
    IFrameWindow frame{IResourceId(1), nullptr, nullptr, {100, 100, 500, 400}};
    IViewPort port{2, &frame, &frame};
    ISetCanvas canvas{3, &port, &port};
    std::deque<IEntryField> fields;
};

static std::unique_ptr<Form> showForm(unsigned long count)
{
    auto form = std::make_unique<Form>(count);
    testRun();
    testPointerTo(300, 300);
    return form;
}

// One form shows at a time, as only that gets the keys.
template <class Work>
static double best(unsigned long count, const Work& work)
{
    const auto form = showForm(count);
    double least = 1e30;
    for (int round = 0; round < 20; ++round)
        least = std::min(least, nanoseconds([&] { work(*form); }));
    return least;
}

template <class Work>
static void compare(const char* name, const Work& work)
{
    const double large = best(5000, work), small = best(100, work);
    std::printf("%-32s %10.1f us %10.1f us   x%.2f\n", name, large / 1000, small / 1000,
                large / small);
}

int main()
{
    testScreenOpen(800, 600);
    IThread::current().initializeGUI();
    compare("wheel, 5000 fields against 100", [](Form& form) { form.turnWheel(); });
    compare("Tab", [](Form& form) { form.press("Tab"); });
    compare("a letter", [](Form& form) { form.press("a"); });
}
