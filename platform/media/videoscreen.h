// Where pictures are seen: in a window of the program, or in one that the service makes.
#pragma once
#include "platform/media/film.h"
#include "platform/media/videowindow.h"
#include <mutex>

class VideoScreen
{
public:
    explicit VideoScreen(const char* title) : title(title) {}
    ~VideoScreen();
    VideoScreen(const VideoScreen&) = delete;

    void useWindow(WindowHandle window); // 0: the service's
    bool isOpen();
    WindowHandle window();

    void show(const FilmFormat& format, const Picture& picture);
    void refresh();
    void paintOver(WindowHandle window); // which has painted itself

    // Of the pictures, in the window: all of it unless it is set. What they no longer cover is
    // painted by the window.
    void setPlace(const PelRect& newPlace);
    PelRect place();

private:
    void drawIn(WindowHandle window) const;
    void draw(SpaceHandle space, WindowHandle window) const;
    WindowHandle windowNow();
    PelRect placeIn(WindowHandle window) const;

    const char* const title;
    std::mutex lock;
    WindowHandle given = 0;
    PelRect wanted{};
    FilmFormat format;
    Picture latest;
    std::unique_ptr<VideoWindow> own;
};
