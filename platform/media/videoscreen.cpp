/*
 * Holds the latest picture with its format and draws it, stretched to a chosen place, in the
 * program's window or in one made on first need. show() stores picture and format together, then
 * refresh() draws them; the own window's paint callback draws from the same state. One lock guards
 * that state, and windowNow(), placeIn() and draw() expect their caller to hold it.
 */
#include "platform/media/videoscreen.h"
#include "platform/graphics/bitmaps.h"

void VideoScreen::useWindow(WindowHandle window)
{
    // Declared before the guard, so it is destroyed after the lock is free. Painting takes that
    // lock, and ending the window while holding it could wait forever.
    std::unique_ptr<VideoWindow> unused; // which paints until it ends
    const std::lock_guard guard(lock);
    given = window;
    if (given)
        unused = std::move(own);
}

bool VideoScreen::isOpen()
{
    const std::lock_guard guard(lock);
    return given || own;
}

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
                                                WinFillRect(space, &all, 0);
                                                draw(space, window);
                                            });
    return own->picture();
}

WindowHandle VideoScreen::window()
{
    const std::lock_guard guard(lock);
    return windowNow();
}

void VideoScreen::show(const FilmFormat& newFormat, const Picture& picture)
{
    {
        const std::lock_guard guard(lock);
        format = newFormat;
        latest = picture;
    }
    // refresh() takes the lock itself, and one thread can't take a std::mutex twice, so the block
    // above has to end first.
    refresh();
}

void VideoScreen::refresh()
{
    const std::lock_guard guard(lock);
    const WindowHandle window = windowNow();
    if (window != given && !WinIsWindowVisible(window))
        own->appear();
    if (const SpaceHandle space = WinGetPS(window)) {
        draw(space, window);
        WinReleasePS(space);
    }
}

void VideoScreen::setPlace(const PelRect& newPlace)
{
    const std::lock_guard guard(lock);
    // Placing pictures makes no window: without one the place is only remembered.
    const WindowHandle window = given || !own ? given : own->picture();
    const PelRect before = window ? placeIn(window) : PelRect{};
    wanted = newPlace;
    if (!window)
        return;
    const PelRect now = placeIn(window);
    // The old place is to be painted except where the new one covers it. Shrinking from 0..100 to
    // 0..60 across leaves 60..100 to the window.
    WinInvalidateRect(window, &before, false);
    WinValidateRect(window, &now, false);
}

PelRect VideoScreen::place()
{
    const std::lock_guard guard(lock);
    return placeIn(windowNow());
}

PelRect VideoScreen::placeIn(WindowHandle window) const
{
    PelRect place = wanted;
    if (place.left >= place.right || place.bottom >= place.top)
        WinQueryWindowRect(window, &place);
    return place;
}

void VideoScreen::draw(SpaceHandle space, WindowHandle window) const
{
    const PelRect place = placeIn(window);
    if (latest.empty()) {
        WinFillRect(space, &place, 0);
        return;
    }
    BitmapInfo info{};
    info.header = {
        .length = 16, .width = format.width, .height = format.height, .planes = 1, .bits = 24};
    const BitmapHandle bitmap =
        GpiCreateBitmap(space, &info.header, BITMAP_WITH_DATA, latest.data(), &info);
    // The target includes its last column and row, the source doesn't: a place from 0 to 320 ends
    // at 319, while the source ends at the full width.
    const PelPoint points[] = {{place.left, place.bottom},
                               {place.right - 1, place.top - 1},
                               {0, 0},
                               {int32_t(format.width), int32_t(format.height)}};
    GpiWCBitBlt(space, bitmap, 4, points, ROP_SRCCOPY, SHRINK_IGNORE);
    GpiDeleteBitmap(bitmap);
}
