// A row of tool-bar buttons or other controls that belongs to a frame. It lies beside the client,
// floats in a small frame of its own, or is hidden. The user drags it there with the right mouse
// button, which he presses around its buttons and fields or in the free room of its row, and from
// its own frame also with the left one by the title bar. Let go over the title bar, the menu bar or
// the border of the other frame, or at the edge of the screen when that is maximized, it lies at
// the nearest side. The windows in it stay their makers'.
//
//   #include <itbarbut.hpp>
//   IToolBar tools(1, &frame);
//   IToolBarButton open(11, &tools, &tools), print(12, &tools, &tools);
//   tools.addAsLast(&open).addAsLast(&print).setFloatingTitle("Tools");
//
// So that it comes back as the user left it, IFrameHandler::closed saves where it lies. Its id() is
// no name for that: it has another one while it floats.
//
//   #include <iprofile.hpp>
//   IProfile settings = IProfile::userProfile();
//   settings.setDefaultApplicationName("Letters");
//   settings.addOrReplaceElementWithKey("tools", tools.location());
//   settings.addOrReplaceElementWithKey("toolsX", tools.floatingPosition().x());
//   settings.addOrReplaceElementWithKey("toolsY", tools.floatingPosition().y());
//
//   if (settings.containsKeyName("tools")) { // at the next start
//       const long x = settings.integerWithKey("toolsX"), y = settings.integerWithKey("toolsY");
//       tools.setFloatingPosition({x, y});
//       tools.setLocation(IToolBar::Location(settings.integerWithKey("tools")));
//   }
//
// It never goes on in a second row. A long one is better made as two, each with a row of its own.
//
// Neighbours share an edge. A text has none and lies close to the field behind it, unless this one
// starts a group: tools.addAsLast(&label).addAsLast(&field, true).
//
// A floating tool bar is a part of the frame to the user: the keyboard stays where he types, unless
// he clicks a field in the tool bar. In the title bar of its own frame, the pin lets the tool bar
// move along with the program's frame, and the arrow folds it up to the title bar and back.
//
// With its first window it takes the colour of menus. Another one is set behind that, and for
// the free room of its row by container()->setBackgroundColor(), with itbarcnr.hpp. The way back
// from both is IGUIColor(IColor::menuBackground): resetBackgroundColor() leaves the colour of
// other canvases.
#pragma once
#include "iframext.hpp"
#include "isetcv.hpp"
#include <memory>
#include <vector>

class IFrameWindow;
class IToolBarContainer;
class IToolBarFrame;

class IToolBar : public ISetCanvas
{
public:
    using Style = IStyleOf<IToolBar>;
    static constexpr Style hideWideWindows{0, 0x2000}; // beside the client, not above or below it
    static constexpr Style bitmapView{0, 0x4000};
    static constexpr Style textView{0, 0x8000};
    static constexpr Style bitmapAndTextView{0, 0x10000};
    static constexpr Style noDragDrop{0, 0x20000}; // the user can't change or move it
    static constexpr Style classDefaultStyle{0x80000000, 0x6000};
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    enum Location : unsigned char {
        aboveClient,
        belowClient,
        leftOfClient,
        rightOfClient,
        floating,
        hidden
    };

    // A tool bar starts a row of its own unless it is grouped with the preceding one.
    IToolBar(unsigned long id, IFrameWindow* frame, Location location = aboveClient,
             Boolean groupWithPreceding = false, const Style& style = defaultStyle());
    // On the same side of the same frame as another one.
    IToolBar(unsigned long id, IToolBar* toolBarToFollow, Boolean groupWithPreceding = false,
             const Style& style = defaultStyle());
    ~IToolBar() override;

    virtual IToolBar& setLocation(Location location);
    Location location() const { return place; }

    // Next to a window that is not in the tool bar: as the last one.
    virtual IToolBar& addAsFirst(IWindow* window, Boolean startGroup = false);
    virtual IToolBar& addAfter(IWindow* window, IWindow* reference, Boolean startGroup = false);
    virtual IToolBar& addBefore(IWindow* window, IWindow* reference, Boolean startGroup = false);
    virtual IToolBar& addAsLast(IWindow* window, Boolean startGroup = false);
    virtual IToolBar& moveAsFirst(IWindow* window, Boolean startGroup = false);
    virtual IToolBar& moveAfter(IWindow* window, IWindow* reference, Boolean startGroup = false);
    virtual IToolBar& moveBefore(IWindow* window, IWindow* reference, Boolean startGroup = false);
    virtual IToolBar& moveAsLast(IWindow* window, Boolean startGroup = false);
    IToolBar& moveToFirst(IWindow* window, Boolean startGroup = false)
    {
        return moveAsFirst(window, startGroup);
    }
    IToolBar& moveToLast(IWindow* window, Boolean startGroup = false)
    {
        return moveAsLast(window, startGroup);
    }
    virtual IToolBar& remove(IWindow* window);

    // Of all buttons.
    enum ButtonView { bitmapOnly, textOnly, bitmapAndText };
    virtual IToolBar& setButtonView(ButtonView view);
    ButtonView buttonView() const;

    // Collapsed, it takes no room.
    virtual IToolBar& setExpanded(Boolean expanded = true);
    IToolBar& expand(Boolean expand = true) { return setExpanded(expand); }
    virtual IToolBar& collapse();
    Boolean isExpanded() const { return expanded; }

    virtual IToolBar& enableDragDrop(Boolean enable = true);
    virtual IToolBar& disableDragDrop();
    Boolean isDragDropEnabled() const;
    IToolBar& enableWideWindowHiding(Boolean enable = true);
    IToolBar& disableWideWindowHiding();
    Boolean isWideWindowHidingEnabled() const;

    // Where it floats, or will float: the corner of its frame, in the owning frame.
    virtual IToolBar& setFloatingPosition(const IPoint& position);
    IPoint floatingPosition() const;
    virtual IToolBar& setFloatingTitle(const char* title);
    virtual IToolBar& setFloatingTitle(const IResourceId& title);
    IString floatingTitle() const { return title; }

    // What it lies in: one of them, or none while it is hidden.
    virtual IToolBarContainer* container() const;
    virtual IToolBarFrame* floatingFrame() const;

    // For tool bars that are made afterwards. The margin is that of a vertical tool bar.
    static ISize defaultMargin();
    static void setDefaultMargin(const ISize& margin);
    static long defaultPad();
    static void setDefaultPad(long pad);
    static unsigned long defaultGroupPad();
    static void setDefaultGroupPad(unsigned long pad);
    // What is wider has no room beside the client.
    static unsigned long defaultWidthLimit();

    class WindowCursor;
    class FrameCursor;
    IWindow* windowAt(const WindowCursor& cursor) const;
    static IToolBar* toolBarAt(const FrameCursor& cursor);

    IToolBar& setLayoutChanged(unsigned long flags, unsigned long flagsToClear = 0) override;

    ISize calcMinimumSize() const override;

protected:
    // What the first window, or the first question for the tool bar's surroundings, leads to.
    virtual IToolBar& attachToFrame();
    virtual std::shared_ptr<IToolBarContainer> createContainer(IFrameWindow* frame);
    virtual std::unique_ptr<IToolBarFrame> createFloatingFrame(IFrameWindow* frame);
    // Takes out the windows that are too wide, and brings back those that are not any more.
    virtual IToolBar& refreshWindowFit();
    virtual IToolBar& updateShownWindows() { return refreshWindowFit(); } // the other name

private:
    friend IToolBarContainer;
    friend class IToolBarCanvasHandler;
    friend class IToolBarDrag;
    friend class IToolBarFirstShowHandler;
    static constexpr unsigned long newLayout =
        minimumSizeChanged | layoutNeeded | layoutWhenVisible;

    IToolBar(unsigned long id, IFrameWindow& frame, Location location, Boolean groupWithPreceding,
             const Style& style);

    // Null when the frame is gone.
    IFrameWindow* frame() const;
    bool isDocked() const { return place < floating; }
    void settle();
    bool survivesLosingFocus();
    bool survivesParking();
    void dock();
    void goBehind(const IWindowHandle& neighbour);
    void goBefore(IToolBar* neighbour);
    bool lieAlong(Location side); // false when that has ended the tool bar
    static Location locationAt(IFrameExtension::Location side);
    void floatFreely();
    void floatAt(const IPoint& pointOnDesktop);
    void fitFloatingFrame();
    std::shared_ptr<IToolBarContainer> containerOfSide() const;

    struct Member
    {
        IWindowHandle window;
        bool isTooWide = false; // and therefore taken out
    };
    // Null when the window is gone, or when the program has given it to another one.
    IWindow* windowOf(const Member& member) const;
    std::vector<IWindow*> windows() const;
    void tellWindows(unsigned long message, unsigned long parameter = 0) const;
    unsigned long viewMessage() const; // how they are to look
    // Before the next one, or without one as the last.
    void take(IWindow& window, const IWindow* next);
    void release(const IWindow& window);
    void joinGroup(IWindow& window);
    IToolBar& settleIn(const IWindow& window);
    // Takes up what its windows need now. Who is asked for that may end the tool bar.
    bool survivesNewFit();
    IToolBar& insert(IWindow* window, const IWindow* next, Boolean startGroup);

    const IWindowHandle frameHandle;
    const unsigned long ownId; // also while it is another frame's client
    Location place;
    bool isAttached = false;
    Boolean expanded = true;
    ISize verticalMargin;
    std::vector<Member> members;
    std::shared_ptr<IToolBarContainer> side;
    std::unique_ptr<IToolBarFrame> ownFrame;
    IPoint framePosition, placedAt; // in the owning frame, and where that was on the desktop then
    IString title;
};

// Walks the windows of a tool bar, also those that are too wide for it.
class IToolBar::WindowCursor : public IVBase
{
public:
    explicit WindowCursor(const IToolBar& toolBar) : toolBar(toolBar) {}
    virtual Boolean setToFirst();
    virtual Boolean setToNext();
    virtual Boolean isValid() const;
    virtual void invalidate() { current = nullptr; }

private:
    friend IToolBar;
    const IToolBar& toolBar;
    IWindow* current = nullptr;
};

// Walks the tool bars of a frame.
class IToolBar::FrameCursor : public IVBase
{
public:
    explicit FrameCursor(IFrameWindow* frame);
    virtual Boolean setToFirst();
    virtual Boolean setToNext();
    virtual Boolean isValid() const;
    virtual void invalidate() { current = nullptr; }

private:
    friend IToolBar;
    const IFrameWindow* frame;
    IToolBar* current = nullptr;
};
