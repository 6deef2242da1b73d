// Selected rows that the user drags from one list into another, against a program that moves them
// one by one itself.
#include "bench/race.h"
#include "icnrctl.hpp"
#include "icnrobj.hpp"
#include "idmhndlr.hpp"
#include "iframe.hpp"
#include "tests/platform/window/user.h"
#include <utility>

// Fills one of two lists with 20,000 rows and moves them all across, once by a simulated drag of
// the selection and once by a loop that takes the first row until none is left. Both ways share
// the pointers source and target and swap them at the end of a pass, so source holds all the rows
// whenever either way starts.
static constexpr int rows = 20000;

int main()
{
    testScreenOpen(800, 600);
    IFrameWindow frame(1ul);
    frame.moveSizeTo({0, 0, 800, 600});
    const auto makeList = [&](unsigned long id, long left) {
        auto* list = new ICnrCtl(id, &frame, &frame, {left, 50, left + 300, 450},
                                 ICnrCtl::extendedSelection | IWindow::visible, ICnrCtl::textView);
        IDMHandler::enableDragDropFor(list);
        return list;
    };
    ICnrCtl *source = makeList(1, 50), *target = makeList(2, 400);
    source->disableRefresh();
    for (int row = 0; row < rows; ++row)
        source->addObject(new ICnrObj(("Row " + std::to_string(row)).c_str()));
    source->enableRefresh();
    frame.show();
    testRun();

    // The point comes by value, so the mapping from list to desktop coordinates changes only this
    // copy.
    const auto onScreen = [](const ICnrCtl* list, PelPoint place) {
        WinMapWindowPoints(list->handle(), WINDOW_DESKTOP, &place, 1);
        return place;
    };
    race(
        "drop a row of 20,000", rows,
        [&] {
            source->setFocus();
            testStroke("Ctrl+A");
            testRun();
            BusyUser::drags(onScreen(source, {20, 390}), onScreen(target, {100, 200}));
            // A drop that left rows behind would make the time worthless, and the next pass would
            // start with divided rows.
            if (source->objectCount())
                std::abort();
            std::swap(source, target);
        },
        [&] {
            source->disableRefresh();
            target->disableRefresh();
            // Moving row 0 brings another to its place, so the index stays 0 until the list is
            // empty.
            while (ICnrObj* first = source->objectAt(0))
                source->moveObjectTo(first, nullptr, target);
            source->enableRefresh();
            target->enableRefresh();
            testRun();
            std::swap(source, target);
        });
}
