#include "check.h"
#include "idlgitem.hpp"
#include "platform/window/dialogs.h"
#include "testwindow.h"
#include <deque>

static IWindowHandle makeItem(const IWindowHandle& parent, uint32_t style = WS_VISIBLE | WS_TABSTOP,
                              const char* windowClass = "TEST")
{
    return WinCreateWindow(parent, windowClass, "", style, 0, 0, 9, 9, 0, WINDOW_BOTTOM, 5, nullptr,
                           nullptr);
}

TEST("the tab keys stop at enabled items with an object, and at canvases that hold one")
{
    TestWindow dialog;
    std::deque<IWindow> objects;
    auto withObject = [&](const IWindowHandle& item) {
        objects.emplace_back(item);
        return item;
    };
    auto makeCanvas = [&] {
        return withObject(
            makeItem(dialog.handle(), WS_VISIBLE | WS_TABSTOP, className(CLASS_STATIC)));
    };
    auto item = [&](const IWindowHandle& from, DialogItemCode code) {
        return enumDialogItem(dialog.handle(), from, code);
    };

    withObject(makeItem(dialog.handle(), WS_VISIBLE | WS_TABSTOP | WS_DISABLED));
    const IWindowHandle bare = makeItem(dialog.handle());
    const IWindowHandle canvas = makeCanvas();
    CHECK(!item(0, DLGITEM_FIRSTTAB) && !item(0, DLGITEM_LASTTAB) && !item(bare, DLGITEM_NEXTTAB));

    const IWindowHandle inner = withObject(makeItem(canvas));
    CHECK(item(0, DLGITEM_FIRSTTAB) == canvas && item(bare, DLGITEM_PREVIOUSTAB) == canvas);
    makeCanvas();
    const IWindowHandle last = withObject(makeItem(dialog.handle()));
    CHECK(item(0, DLGITEM_FIRSTTAB) == canvas && item(0, DLGITEM_LASTTAB) == last);
    CHECK(item(inner, DLGITEM_NEXTTAB) == last && item(last, DLGITEM_NEXTTAB) == canvas);
    CHECK(item(canvas, DLGITEM_PREVIOUSTAB) == last);

    CHECK(item(canvas, DLGITEM_PREVIOUS) == bare);
    CHECK(!enumDialogItem(dialog.handle(), 0, DLGITEM_PREVIOUS + 1));
}
