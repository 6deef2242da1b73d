// A canvas that moves all of its children, against a plain loop that computes the same boxes and
// moves the windows one by one. And a canvas that is filled while it shows, against one that is
// shown afterwards. The time for each child must not grow with their number.
#include "bench/race.h"
#include "icheckbx.hpp"
#include "iframe.hpp"
#include "imcelcv.hpp"
#include "isetcv.hpp"
#include "istattxt.hpp"
#include "ithread.hpp"
#include "ivport.hpp"
#include "platform/window/testscreen.h"
#include <deque>
#include <string>
#include <vector>

static constexpr unsigned long columns = 20;
static constexpr ISize childSize(30, 10);

static std::deque<IStaticText> makeChildren(IWindow& parent, unsigned long count)
{
    std::deque<IStaticText> children;
    for (unsigned long id = 1; id <= count; ++id)
        children.emplace_back(id, &parent, &parent).setMinimumSize(childSize);
    return children;
}

// What a program without canvases would do.
static void placeByHand(std::deque<IStaticText>& children, long pad)
{
    long x = pad, y = pad;
    unsigned long column = 0;
    for (IStaticText& child : children) {
        const ISize size = child.minimumSize();
        child.moveSizeTo({IPoint(x, y), size});
        x += size.width() + pad;
        if (++column == columns) {
            column = 0;
            x = pad;
            y += size.height() + pad;
        }
    }
}

static void measure(unsigned long count)
{
    ISetCanvas set(1, IWindow::objectWindow(), nullptr);
    IMultiCellCanvas grid(2, IWindow::objectWindow(), nullptr);
    ICanvas plain(3, IWindow::objectWindow(), nullptr);
    const auto inSet = makeChildren(set, count);
    auto inGrid = makeChildren(grid, count), inPlain = makeChildren(plain, count);
    set.setDeckCount(count / columns);
    for (unsigned long index = 0; index < count; ++index)
        grid.addToCell(&inGrid[index], index % columns + 1, index / columns + 1);

    // Another pad each time, so that all children move.
    long handPad = 2, setPad = 2, gridPad = 2;
    auto byHand = [&] {
        handPad ^= 1;
        placeByHand(inPlain, handPad);
    };
    auto bySet = [&] {
        setPad ^= 1;
        set.setPad({setPad, setPad}).minimumSize();
    };
    auto byGrid = [&] {
        gridPad ^= 1;
        grid.setColumnWidth(1, 40 + gridPad).setRowHeight(1, 20 + gridPad).minimumSize();
    };
    const std::string children = std::to_string(count) + " children";
    race(("set canvas, " + children).c_str(), count, bySet, byHand);
    race(("multi-cell canvas, " + children).c_str(), count, byGrid, byHand);
}

// A form that comes from a database, in a window that shows already or not before it is whole.
static void fill(unsigned long count, bool isShown)
{
    IFrameWindow frame(IResourceId(1), nullptr, nullptr, {100, 100, 500, 400});
    IViewPort port(2, &frame, &frame);
    ISetCanvas form(3, &port, &port);
    form.setDeckCount(count / columns);
    frame.setClient(&port);
    if (isShown) {
        frame.show();
        testRun();
    }
    std::deque<ICheckBox> boxes;
    for (unsigned long id = 1; id <= count; ++id)
        boxes.emplace_back(id, &form, &form).setText("Box");
    frame.show();
    testRun();
}

int main()
{
    testScreenOpen(800, 600);
    IThread::current().initializeGUI();
    for (unsigned long count : {100, 1000, 4000})
        measure(count);
    for (unsigned long count : {100, 1000, 4000})
        race(("filled while it shows, " + std::to_string(count) + " children").c_str(), count,
             [=] { fill(count, true); }, [=] { fill(count, false); });
}
