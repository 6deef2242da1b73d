/*
 * Shows the latest picture in a window that the program gives, or else in one that is made when
 * first needed. A given window is subclassed, so that the picture is drawn again after the window
 * has painted itself; a map shared by all screens leads from the window to its screen. The map's
 * lock is taken before a screen's, never the other way round. A change of place is noted first,
 * and clearUncovered later has the old place painted.
 */
#include "platform/media/film/videoscreen.h"
#include "platform/graphics/bitmaps.h"
#include "platform/graphics/rectangles.h"
#include "platform/graphics/spaces.h"
#include "platform/window/drawing.h"
#include <map>
#include <utility>

// ---- Windows of programs

namespace {

// What they paint themselves would cover the picture.
struct Hosts
{
    struct Host
    {
        WindowProcedure procedure;
        VideoScreen* screen; // null: it has ended
    };
    std::mutex lock;
    std::map<WindowHandle, Host> windows;
};

}

static Hosts& hosts()
{
    // Never destroyed, so windows that still get messages while the program ends find it intact.
    static Hosts& only = *new Hosts;
    return only;
}

static MessageWord hostProcedure(WindowHandle window, uint32_t message, MessageWord p1,
                                 MessageWord p2)
{
    // Only the lookup is locked. The procedure may send messages that come back here, and the
    // mutex can't be taken twice by one thread.
    const auto procedure = [=] {
        const std::lock_guard guard(hosts().lock);
        const auto host = hosts().windows.find(window);
        return host == hosts().windows.end() ? WinDefWindowProc : host->second.procedure;
    }();
    const MessageWord answer = procedure(window, message, p1, p2);
    if (message == WM_SIZE)
        WinInvalidateRect(window, nullptr, false); // the picture was elsewhere; may paint at once
    // Looked up again, as the map may have changed during the call. The lock is held while the
    // screen paints, which makes its destructor wait until that is done.
    const std::lock_guard guard(hosts().lock);
    const auto host = hosts().windows.find(window);
    if (host != hosts().windows.end() && message == WM_DESTROY)
        hosts().windows.erase(host);
    else if (host != hosts().windows.end() && message == WM_PAINT && host->second.screen)
        host->second.screen->paintOver(window);
    return answer;
}

static void followPainting(WindowHandle window, VideoScreen& screen)
{
    // Held across subclassing and storing, so that a message on another thread waits until the
    // former procedure is known. A known window isn't subclassed again: hostProcedure would become
    // its own predecessor and call itself without end.
    const std::lock_guard guard(hosts().lock);
    const auto known = hosts().windows.find(window);
    if (known != hosts().windows.end())
        known->second.screen = &screen;
    else if (const WindowProcedure before = WinSubclassWindow(window, hostProcedure))
        hosts().windows[window] = {before, &screen};
}

// The entries stay, since their windows still need the former procedures. The service's window
// ends after this, before the picture and the lock that its thread uses, because it is declared
// after them.
VideoScreen::~VideoScreen()
{
    const std::lock_guard guard(hosts().lock);
    for (auto& [window, host] : hosts().windows)
        if (host.screen == this)
            host.screen = nullptr;
}

void VideoScreen::paintOver(WindowHandle window)
{
    // A window given earlier still leads here but must no longer show the picture.
    const std::lock_guard guard(lock);
    if (window == given && !latest.empty())
        drawIn(window);
}

// ---- Showing

void VideoScreen::useWindow(WindowHandle window)
{
    if (window)
        followPainting(window, *this);
    // Declared before the guard and so destroyed after it: the destructor joins a thread whose
    // painting takes this lock.
    std::unique_ptr<VideoWindow> unused; // which paints until it ends
    const std::lock_guard guard(lock);
    notePlace();
    given = window;
    hasToAppear = true;
    if (given)
        unused = std::move(own);
}

bool VideoScreen::isOpen()
{
    const std::lock_guard guard(lock);
    return given || own;
}

// The caller holds the lock. The window gets the size of the format at its first use; later
// formats are fitted into it.
WindowHandle VideoScreen::windowNow()
{
    if (given)
        return given;
    if (!own)
        own = std::make_unique<VideoWindow>(title,
                                            PelPoint{int32_t(format.width), int32_t(format.height)},
                                            [this](SpaceHandle space, WindowHandle window) {
                                                const std::lock_guard guard(lock);
                                                PelRect all;
                                                WinQueryWindowRect(window, &all);
                                                WinFillRect(space, &all, COLOR_BLACK);
                                                draw(space, window);
                                            });
    return own->picture();
}

WindowHandle VideoScreen::window()
{
    const std::lock_guard guard(lock);
    return windowNow();
}

void VideoScreen::mayReturn()
{
    const std::lock_guard guard(lock);
    hasToAppear = true;
}

void VideoScreen::show(const FilmFormat& newFormat, const Picture& picture)
{
    {
        const std::lock_guard guard(lock);
        // Another size changes the fitted place, so the old one is noted while the old format
        // still stands.
        if (latest.empty() || format.width != newFormat.width || format.height != newFormat.height)
            notePlace();
        format = newFormat;
        latest = picture;
    }
    refresh();
}

void VideoScreen::refresh()
{
    const std::lock_guard guard(lock);
    const WindowHandle window = windowNow();
    // The flag is used up only by the service's window. Once the user has closed that, further
    // pictures leave it hidden until mayReturn or useWindow.
    if (window != given && std::exchange(hasToAppear, false))
        own->appear();
    drawIn(window);
}

void VideoScreen::setPlace(const PelRect& newPlace)
{
    const std::lock_guard guard(lock);
    notePlace();
    wanted = newPlace;
}

void VideoScreen::notePlace()
{
    if (const WindowHandle window = openWindow())
        before = {window, placeIn(window)};
}

void VideoScreen::clearUncovered()
{
    std::unique_lock guard(lock);
    const auto [window, place] = std::exchange(before, {});
    if (!window)
        return;
    const bool isStillUsed = window == openWindow();
    const PelRect now = placeIn(window);
    // Invalidating may paint at once, and paintOver takes this lock.
    guard.unlock();
    WinInvalidateRect(window, &place, false);
    if (isStillUsed)
        WinValidateRect(window, &now, false);
}

PelRect VideoScreen::place()
{
    const std::lock_guard guard(lock);
    return placeIn(windowNow());
}

// Without a wanted place, the picture is centred: if 640 by 480 fits into a window of 800 by 480,
// it starts at 80, 0.
PelRect VideoScreen::placeIn(WindowHandle window) const
{
    if (!isEmpty(wanted))
        return wanted;
    PelRect all{};
    WinQueryWindowRect(window, &all);
    if (latest.empty() || isEmpty(all))
        return all;
    const PelSize own{static_cast<int32_t>(format.width), static_cast<int32_t>(format.height)};
    const auto [cx, cy] = largestIn(sizeOf(all), own);
    return moved({0, 0, cx, cy}, {(all.right - cx) / 2, (all.top - cy) / 2});
}

void VideoScreen::drawIn(WindowHandle window) const
{
    if (const SpaceHandle space = WinGetPS(window)) {
        draw(space, window);
        WinReleasePS(space);
    }
}

void VideoScreen::draw(SpaceHandle space, WindowHandle window) const
{
    const PelRect place = placeIn(window);
    if (latest.empty()) {
        WinFillRect(space, &place, COLOR_BLACK);
        return;
    }
    BitmapInfo info{};
    info.header = {
        .length = 16, .width = format.width, .height = format.height, .planes = 1, .bits = 24};
    const BitmapHandle bitmap =
        GpiCreateBitmap(space, &info.header, BITMAP_WITH_DATA, latest.data(), &info);
    // The target's upper right corner is included in it, hence the - 1; the source's is not.
    const PelPoint points[] = {{place.left, place.bottom},
                               {place.right - 1, place.top - 1},
                               {0, 0},
                               {int32_t(format.width), int32_t(format.height)}};
    GpiWCBitBlt(space, bitmap, 4, points, ROP_SRCCOPY, SHRINK_IGNORE);
    GpiDeleteBitmap(bitmap);
}
