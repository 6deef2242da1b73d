// Shows one window that may be larger, the view window, and lets the user scroll it. The program
// makes its view window as a child of the view port. A control that gets the focus by a key comes
// into sight, and so does the one that the user types in, or that a handler of the program for a
// key or command leads to from another one there; for others the program scrolls itself, with
// scrollVerticalTo(). The view window's parent() is a part of the view port, not the view port
// itself: a drawing that scrolls keeps a pointer to that.
//
// The arrow and page keys scroll while the focus lies in the view port. A drawing, which has no
// controls, takes it by an isTabStop() of its own, as in samples/zoom.
//
// Clicks go to the view window and what lies in it, not to the view port. A finger is a mouse there
// with its button held: to scroll by it, an IMouseHandler of the view window captures the pointer
// and calls scrollVerticalTo() by how far IWindow::pointerPosition() has moved since the press.
//
// A page in a notebook wants a view port with expandableViewWindow, so that it fills the page.
//
// Tiles in rows need another height at another width. An IResizeHandler of the view port tells them
// the new one, less IScrollBar::systemScrollBarWidth(), and calls their
// setLayoutChanged(minimumSizeChanged): in one of their own that comes too late.
//
// A step of the bars is half a line of text, sideways half a letter. A notch of the wheel is three
// steps, or as many more as lead past about three lines of text. Pages and pictures want larger
// steps for both bars: port.verticalScrollBar().setMinScrollIncrement(20), with iscrobar.hpp.
//
// Offsets tell how many pels of the view window lie beyond the left and the upper edge.
//
//   #include <ibmpctl.hpp>
//   IViewPort port(1, &frame, &frame);
//   IBitmapControl map(2, &port, &port, 100); // the picture with this id in the resources
//   frame.setClient(&port);
#pragma once
#include "icanvas.hpp"
#include <memory>

class IScrollBar;
class IViewRectangle;

class IViewPort : public ICanvas
{
public:
    using Style = IStyleOf<IViewPort>;
    static constexpr Style asNeededHorizontalScrollBar{0, 0x01};
    static constexpr Style alwaysHorizontalScrollBar{0, 0x02};
    static constexpr Style noHorizontalScrollBar{0, 0x04};
    static constexpr Style asNeededVerticalScrollBar{0, 0x08};
    static constexpr Style alwaysVerticalScrollBar{0, 0x10};
    static constexpr Style noVerticalScrollBar{0, 0x20};
    static constexpr Style noViewWindowFill{0, 0x40};     // no background behind the view window
    static constexpr Style expandableViewWindow{0, 0x80}; // it fills the view port at least
    static constexpr Style classDefaultStyle{0x80000000, 0x09};
    // Other names of these.
    static constexpr Style horizontalBarWhenNeeded = asNeededHorizontalScrollBar,
                           horizontalBarAlways = alwaysHorizontalScrollBar,
                           horizontalBarNever = noHorizontalScrollBar,
                           verticalBarWhenNeeded = asNeededVerticalScrollBar,
                           verticalBarAlways = alwaysVerticalScrollBar,
                           verticalBarNever = noVerticalScrollBar,
                           skipCoveredPaint = noViewWindowFill,
                           growViewWindow = expandableViewWindow;
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    static const INotificationId viewWindowSizeId;

    IViewPort(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial = {},
              const Style& style = defaultStyle());
    ~IViewPort() override;

    // 0 when there is none yet.
    virtual IWindowHandle viewWindow();
    // How much there is to scroll: as much as the view window has, or a size of its own for view
    // windows that draw only what is in sight.
    static constexpr ISize sizeOfViewWindow{-1, -1};
    virtual IViewPort& setViewWindowSize(const ISize& size);
    virtual ISize viewWindowSize() const;

    virtual IViewPort& scrollVerticalTo(unsigned long offset);
    virtual IViewPort& scrollHorizontalTo(unsigned long offset);
    IViewPort& scrollViewVerticallyTo(unsigned long offset) { return scrollVerticalTo(offset); }
    IViewPort& scrollViewHorizontallyTo(unsigned long offset) { return scrollHorizontalTo(offset); }
    // What shows, in the view window's coordinates, and its upper left corner: where they count
    // from below, the height of the view window less its y is the offset. A new corner counts when
    // the view window is placed next: who scrolls at once, as samples/zoom does to keep the middle
    // where it is, uses the offsets. What has changed, also by the first show(), counts after the
    // next layout: viewWindowSize() makes it at once, and behind setViewWindowSize() refresh(true).
    virtual IRectangle visibleRectangle() const;
    IPoint viewOrigin() const;
    virtual IViewPort& setViewOrigin(const IPoint& corner);
    IViewPort& setViewWindowPosition(const IPoint& corner) { return setViewOrigin(corner); }

    IScrollBar& verticalScrollBar() const { return *vertical.bar; }
    IScrollBar& horizontalScrollBar() const { return *horizontal.bar; }

    // Ends the handlers that view ports share. View ports made afterwards get new ones.
    static void releaseSharedHandlers();

    IViewPort& setLayoutChanged(unsigned long flags, unsigned long flagsToClear = 0) override;

    enum ColorArea { fillBackground };
    using IWindow::color, IWindow::setColor;
    IColor color(ColorArea area) const;
    IViewPort& setColor(ColorArea area, const IColor& color);

    ISize calcMinimumSize() const override;

protected:
    IViewPort& layout() override;
    virtual IViewPort& arrangeScrollBars();
    virtual IViewPort& placeViewWindow(const IWindowHandle& window, const IRectangle& rectangle);
    // Other names of these.
    IViewPort& layoutScrollBars() { return arrangeScrollBars(); }
    IViewPort& positionViewWindow(const IWindowHandle& window, const IRectangle& rectangle)
    {
        return placeViewWindow(window, rectangle);
    }

private:
    friend class IViewPortScrollHandler;
    friend class IViewPortPaintHandler;
    friend void focusInSight(const IWindowHandle& window);

    // One of the two directions in which the view window scrolls.
    struct Direction
    {
        long along(const ISize& size) const;
        // What the bar can tell of the view, which is a part of the whole.
        void show(long whole, long visible);
        void moveBox(long whole, long visible) const;

        const bool isVertical;
        long offset = 0;
        std::unique_ptr<IScrollBar> bar;
    };

    void makeBar(Direction& direction, unsigned long id);
    Direction* directionOf(const IScrollBar* bar);
    void adopt(const IWindowHandle& window);
    ISize measure(const IWindowHandle& window);
    bool hasGivenSize() const { return givenSize != sizeOfViewWindow; }
    bool isExpandable() const; // the view window
    bool followsMinimumSize() const;
    bool survivesFullLayout();
    IViewPort& scrollTo(Direction& direction, unsigned long offset);
    // What the user does with the bars.
    bool scrollBy(const Direction& direction, unsigned command);
    void followBox(const Direction& direction, long position);
    void scroll(const Direction& direction, long offset);
    void scrollTo(const IWindowHandle& inside, bool isInUse);

    class ReadingEdge;

    bool isReady = false;
    bool wasMirrored = false;
    ISize givenSize = sizeOfViewWindow;
    ISize sizeByProgram; // of the view window; else it goes by its minimum size
    std::unique_ptr<IViewRectangle> rectangle;
    Direction horizontal, vertical;
};
