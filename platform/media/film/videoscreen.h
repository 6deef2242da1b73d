// Where pictures are seen: in a window of the program, or in one that the service makes.
#pragma once
#include "platform/media/film/film.h"
#include "platform/media/film/videowindow.h"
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

    // Lets the service's window come back, with the next picture, if the user has closed it.
    void mayReturn();
    void show(const FilmFormat& format, const Picture& picture);
    void refresh();
    void paintOver(WindowHandle window); // which has painted itself

    // Of the pictures, in the window: as large as they can be in it unless it is set.
    void setPlace(const PelRect& newPlace);
    // The window paints what they no longer cover, maybe at once.
    void clearUncovered();
    PelRect place();

private:
    void drawIn(WindowHandle window) const;
    void draw(SpaceHandle space, WindowHandle window) const;
    WindowHandle openWindow() const { return given || !own ? given : own->picture(); }
    void notePlace();
    WindowHandle windowNow();
    PelRect placeIn(WindowHandle window) const;

    const char* const title;
    std::mutex lock;
    WindowHandle given = 0;
    PelRect wanted{};
    struct
    {
        WindowHandle window = 0; // 0: none
        PelRect place;
    } before; // where the pictures were when another place was chosen
    FilmFormat format;
    Picture latest;
    std::unique_ptr<VideoWindow> own;
    bool hasToAppear = true;
};
