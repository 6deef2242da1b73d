// The main window of an application or a dialog: title bar, system menu, buttons, menu bar, and a
// client window with extensions at its edges. The frame owns none of them.
//
//   #include <iapp.hpp>
//   #include <istattxt.hpp>
//   IFrameWindow frame("Hello", 1);
//   IStaticText text(2, &frame, &frame);
//   text.setText("Hello, world!");
//   frame.setClient(&text).show();
//   IApplication::current().run();
#pragma once
#include "iframext.hpp"
#include "ireslib.hpp"
#include "iwindow.hpp"
#include <concepts>
#include <memory>
#include <vector>

class IToolBar;
struct IFrameWindowData;

class IFrameWindow : public IWindow
{
public:
    using Style = IStyleOf<IFrameWindow>;
    static constexpr Style resourceIcon{0x1, 0};        // with the frame's resource id
    static constexpr Style resourceAccelerator{0x2, 0}; // the same
    static constexpr Style shellPosition{0x4, 0};       // where nextShellRect() says
    static constexpr Style taskListEntry{0x8, 0};
    static constexpr Style noByteAlign{0x10, 0};
    static constexpr Style noMoveWithOwner{0x20, 0};
    static constexpr Style systemModal{0x40, 0};
    static constexpr Style dialogBorder{0x80, 0};
    static constexpr Style border{0x100, 0};
    static constexpr Style sizingBorder{0x800, 0};
    static constexpr Style dialogBackground{0x1000, 0}; // whatever colours the owner has
    static constexpr Style dbcsStatusArea{0x8000, 0};
    static constexpr Style animated{0x400000, 0};
    static constexpr Style maximized{0x800000, 0};
    static constexpr Style minimized{0x1000000, 0};
    static constexpr Style titleBar{0, 0x1}; // without a title, the text with the resource id
    static constexpr Style systemMenu{0, 0x2};
    static constexpr Style menuBar{0, 0x4}; // the menu with the resource id
    static constexpr Style hideButton{0, 0x8};
    static constexpr Style minimizeButton{0, 0x10};
    static constexpr Style maximizeButton{0, 0x20};
    static constexpr Style verticalScroll{0, 0x40};
    static constexpr Style horizontalScroll{0, 0x80};
    static constexpr Style deferCreation{0, 0x100}; // a derived class makes the window itself
    static constexpr Style classDefaultStyle{0x8808, 0x33};
    static constexpr Style windowStyleMask{0xFFFF89FF, 0};
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);
    // What the window system knows of a style: of the window, and of what the frame is made with.
    static unsigned long windowStyle(const Style& style);
    static unsigned long creationFlags(const Style& style);
    static SiblingOrder defaultOrdering();
    static void setDefaultOrdering(SiblingOrder order);

    static const INotificationId closeId, activateId, deactivateId;

    enum FrameSource { dialogResource, noDialogResource, tryDialogResource };
    using Location = IFrameExtension::Location;
    using SeparatorType = IFrameExtension::SeparatorType;
    // Constants, since g++ 12 crashes on enumerators named by `using` in a template.
    static constexpr Location leftOfTitleBar = Location::leftOfTitleBar,
                              rightOfTitleBar = Location::rightOfTitleBar,
                              leftOfMenuBar = Location::leftOfMenuBar,
                              rightOfMenuBar = Location::rightOfMenuBar,
                              leftOfClient = Location::leftOfClient,
                              rightOfClient = Location::rightOfClient,
                              aboveClient = Location::aboveClient,
                              belowClient = Location::belowClient;
    static constexpr SeparatorType none = SeparatorType::none, thinLine = SeparatorType::thinLine,
                                   thickLine = SeparatorType::thickLine;
    using ExtensionCursor = IFrameExtensionList::Cursor;

    // A new frame. Without a rectangle it gets the place that is next on the desktop, which
    // nextShellRect() answers, and comes up large enough for what is in it; with an empty one it
    // has no size until it is given one. Who chooses a size reckons it by characterSize(), as
    // letters have more pels on some screens. An owned frame stays in front of its owner, hides
    // with it and, without noMoveWithOwner, moves along: a second main window has no owner. One
    // that fills the screen, panels and all, has the size of IWindow::desktopWindow() and only the
    // style taskListEntry; as an owned one, it covers what the user opens in its owner. That size
    // is all monitors: the place of one, without its panels, is the maximizeRect() of a frame that
    // lies on it. No event tells when a projector changes that: a timer compares it with rect().
    // A frame inside another one has that one's client for its parent, or it lies over title bar
    // and menus, too. It keeps its place above the lower edge as that is sized, and gives way to
    // the upper edge before its title bar goes out of sight.
    explicit IFrameWindow(const IResourceId& id, const Style& style = defaultStyle());
    IFrameWindow(const char* title, const IResourceId& id, const Style& style = defaultStyle());
    IFrameWindow(const IResourceId& id, IWindow* parent, IWindow* owner,
                 const IRectangle& initialRectangle, const Style& style = defaultStyle(),
                 const char* title = nullptr);
    // From a dialog template. Its buttons do nothing until an ICommandHandler calls dismiss().
    explicit IFrameWindow(unsigned long id, FrameSource source = tryDialogResource);
    IFrameWindow(const IResourceId& id, IWindow* owner, FrameSource source = tryDialogResource);
    IFrameWindow(const IResourceId& id, IWindow* parent, IWindow* owner, FrameSource source);
    // Wraps a frame that exists.
    explicit IFrameWindow(const IWindowHandle& frame);
    ~IFrameWindow() override;

    // Asks the frame to close, as the user does by its title bar, without a command: by an event
    // that it posts, so the frame is still there when this returns. It is destroyed then, unless
    // that is switched off: then it stays open. IFrameHandler::closed can refuse, and can hide a
    // frame that is to come back. A side window that hides itself wants an owner: else the program
    // goes on unseen when its main window has been closed.
    virtual void close();
    virtual IFrameWindow& setDestroyOnClose(Boolean destroy = true);
    Boolean willDestroyOnClose() const;

    virtual IFrameWindow& maximize();
    virtual IFrameWindow& minimize();
    // Ends both, by an event that it posts: a maximize() right behind this is undone, too. A
    // minimized frame comes forward as it was, maximized or not, by setFocus(). But of one without
    // the style taskListEntry the title bar stays in sight: it needs this first.
    virtual IFrameWindow& restore();
    Boolean isMaximized() const;
    Boolean isMinimized() const;
    // Where the frame is, or would be, in these states.
    virtual IRectangle maximizeRect() const;
    virtual IRectangle minimizeRect() const;
    // Where it was before the latest of them, empty when there was none: to keep a frame's place,
    // take rect() unless it is maximized or minimized. Given back by moveSizeTo() before show(), it
    // lies within reach also when the monitor has gone or is a smaller one now. Frames that it owns
    // are placed after that: they don't come along when it also gets another size. It counts from
    // the lower edge: for a screen of another height, keep how far its top is below the upper edge
    // instead, desktopWindow()->size().height() - rect().top().
    virtual IRectangle restoreRect() const;
    virtual IFrameWindow& setRestoreRect(const IRectangle& rectangle);
    static IRectangle nextShellRect();

    // The client fills what the frame's own parts leave. It gets the id that all clients have, so
    // its owner is best the frame itself: another frame takes what it tells for its own client's.
    virtual IWindowHandle clientHandle() const;
    virtual IWindow* client() const;
    virtual IFrameWindow& setClient(IWindow* newClient);
    virtual IFrameWindow& moveSizeToClient(const IRectangle& clientRectangle);
    virtual IRectangle clientRectFor(const IRectangle& frameRectangle) const;
    virtual IRectangle frameRectFor(const IRectangle& clientRectangle) const;

    // A window beside the title bar, the menu bar or the client: so many pixels, a share of the
    // room, or what the window needs. A hidden one keeps its room until it is removed. A text
    // beside the menu bar has the frame's colour, which is lighter:
    // IGUIColor(IColor::menuBackground) is that of the bar.
    virtual IFrameWindow& addExtension(IWindow* window, Location location, unsigned long pixels,
                                       SeparatorType separator = thinLine);
    virtual IFrameWindow& addExtension(IWindow* window, Location location, long pixels,
                                       SeparatorType separator = thinLine);
    template <std::integral Pixels>
    IFrameWindow& addExtension(IWindow* window, Location location, Pixels pixels,
                               SeparatorType separator = thinLine)
    {
        return addExtension(window, location, static_cast<long>(pixels), separator);
    }
    virtual IFrameWindow& addExtension(IWindow* window, Location location, double proportion,
                                       SeparatorType separator = thinLine);
    virtual IFrameWindow& addExtension(IWindow* window, Location location,
                                       SeparatorType separator = thinLine);
    // One of a program's own class, which the frame owns from then on unless it refuses it.
    IFrameWindow& addExtension(IFrameExtension* extension);
    virtual IFrameWindow& removeExtension(IWindow* window, Boolean updateNow = true);
    virtual IFrameWindow& setExtensionSize(IWindow* window, unsigned long pixels);
    virtual IFrameWindow& setExtensionSize(IWindow* window, long pixels);
    template <std::integral Pixels>
    IFrameWindow& setExtensionSize(IWindow* window, Pixels pixels)
    {
        return setExtensionSize(window, static_cast<long>(pixels));
    }
    virtual IFrameWindow& setExtensionSize(IWindow* window, double proportion);
    virtual IFrameWindow& useMinimumExtensionSize(IWindow* window);
    virtual Boolean isAnExtension(const IWindow* window) const;
    Boolean isExtension(const IWindow* window) const { return isAnExtension(window); }
    // Its position in the list, the first is 1.
    unsigned long findExtension(const IWindow* window) const;
    // Null before the first one.
    const IFrameExtensionList* extensionList() const;

    // Lays the parts out again if something has changed.
    virtual IFrameWindow& updateFormat();
    // Gives it the keyboard. What comes up by itself, as from a timer, leaves it to the field that
    // the user may be typing in: notice.show(); field.setFocus(); notice.positionOnSiblings();
    // One that never takes it, nor the mouse, is disabled: notice.disable(); notice.show(). A main
    // window that is disabled while it loads gets it by setFocus() behind enable().
    // It closes an open menu or list, and an edit in a container: a timer waits while
    // IWindow::pointerCapture() or ICnrCtl::editField() isn't 0.
    // It also takes the keys that are meant for a message box. While one is open the program knows,
    // which opened it; isEnabled() doesn't tell.
    // While he works in another program, it leaves the keyboard there, and so does setFocus(). But
    // when he starts the program once more, and that one only sends a message to the frame of the
    // first, frame.show().setFocus() in its handler brings him that, hidden or not. Of several
    // frames and dialogs, IFrameHandler::activated tells where he is: setFocus() there leads back.
    // A frame that shows already stays behind others or minimized: setFocus() brings it forward.
    // What lies over everything, open menus too, and takes no key is no frame but a canvas whose
    // parent is IWindow::desktopWindow(), by canvas.show().positionOnSiblings().
    // A small frame that stays over all programs has no owner: an ITimer and the main window's
    // IFrameHandler::activated call its positionOnSiblings(). It gets the accelerator table and the
    // ICommandHandler of the main window, whose IFrameHandler::closed deletes it.
    IFrameWindow& show(Boolean show = true) override;
    IFrameWindow& setLayoutChanged(unsigned long flags, unsigned long flagsToClear = 0) override;
    Boolean arrangesChild(const IWindowHandle& child) const override;

    // Runs until the frame is dismissed, or closed, and answers the result. The owner waits, with
    // the style systemModal every frame of the program: else the user goes on in its side windows.
    // isEnabled() stays true for those that wait.
    // This answers only when the dialogs that he opens there meanwhile are over, too.
    // The Esc key gives the command 2 then; in other frames an IKeyboardHandler hears it.
    // A thread that may be done before this begins posts an event, whose handler dismisses the
    // frame: dismiss() on the thread would come too early, and the frame would stay.
    virtual unsigned long showModally();
    virtual IFrameWindow& dismiss(unsigned long result);
    virtual unsigned long result() const;
    virtual IFrameWindow& setResult(unsigned long result);
    Boolean isModal() const;
    virtual void postCommandToOwner(unsigned long id, unsigned char source = 0,
                                    unsigned short pointer = 0);

    virtual IPointerHandle icon() const;
    virtual IFrameWindow& setIcon(const IPointerHandle& icon);
    virtual IFrameWindow& setIcon(const IResourceId& icon);
    virtual IFrameWindow& setIcon(unsigned long icon);
    // The pointer over the frame and all that lies in it, shown at once, as while the user has to
    // wait. An empty one gives it back to the controls.
    virtual IPointerHandle mousePointer() const;
    virtual IFrameWindow& setMousePointer(const IPointerHandle& pointer);

    // The desktop's list, by which the user finds a window behind others. Frames from a dialog
    // template are not there: one without an owner is best added before it is shown.
    virtual IFrameWindow& addToWindowList();
    virtual IFrameWindow& removeFromWindowList();
    virtual IFrameWindow& beginFlashing();
    virtual IFrameWindow& endFlashing();
    Boolean isFlashing() const;
    // Takes nothing here: the desktop's input method serves every window.
    virtual IFrameWindow& enableDBCSInput();

    // Only frames with a sizing border can change it.
    ISize borderSize() const;
    unsigned long borderWidth() const;
    unsigned long borderHeight() const;
    IFrameWindow& setBorderSize(unsigned long width, unsigned long height);
    IFrameWindow& setBorderSize(unsigned long size);
    IFrameWindow& setBorderSize(const ISize& size);
    IFrameWindow& setBorderWidth(unsigned long width);
    IFrameWindow& setBorderHeight(unsigned long height);

    // The part that exactly one style names.
    virtual IWindowHandle frameControlHandle(const Style& part) const;
    Boolean isDialog() const;
    // In the order in which they came to the frame.
    const std::vector<IToolBar*>& toolBarList() const;

    // Those of dialogs when the frame is one. Resetting gives any frame a dialog's colour: who goes
    // back from dark colours calls frame.IWindow::resetBackgroundColor(), which leaves none.
    IColor backgroundColor() const override;
    IColor disabledBackgroundColor() const override;
    IFrameWindow& resetBackgroundColor() override;
    IFrameWindow& resetDisabledBackgroundColor() override;

    enum ColorArea {
        background,
        foreground,
        shadow,
        disabledBackground,
        active,
        inactive,
        borderArea
    };
    using IWindow::color, IWindow::setColor;
    IColor color(ColorArea area) const;
    IFrameWindow& setColor(ColorArea area, const IColor& color);

    IFrameWindow& enableNotification(Boolean enable = true) override;
    static IWindowNotifyHandler& notifyHandler();

    unsigned long platformStyleBits(const IWindow::Style& style,
                                    Boolean extendedOnly = false) const override;

protected:
    // For derived classes that make their window themselves.
    IFrameWindow(const Style& style, const IResourceId& id);
    void startFrame(const IWindowHandle& frame, Boolean isDialog);
    void tryToLoadDialog(const IResourceId& id, IWindow* parent, IWindow* owner,
                         FrameSource source);

    IWindowHandle create(unsigned long id, const char* text, unsigned long style,
                         const char* windowClass, const IWindowHandle& parent,
                         const IWindowHandle& owner, const IRectangle& initialRectangle,
                         const void* controlData = nullptr,
                         const void* presentationParameters = nullptr,
                         SiblingOrder order = defaultOrdering()) override;
    void forgetChild(IWindow& child) override;

private:
    friend struct IFrameWindowData;

    void initialize(const IResourceId& id, const Style& style, IWindow* parent = nullptr,
                    IWindow* owner = nullptr, const IRectangle* initialRectangle = nullptr,
                    const char* title = nullptr);
    void takeInitialState(const Style& style);
    void requireNewExtension(const IWindow* window) const;
    IFrameWindow& addOwned(std::unique_ptr<IFrameExtension> extension);
    IFrameExtension& extensionOf(const IWindow* window) const;
    void replaceClient(IWindow* newClient);
    void reformat();
    void makeRoomForClient();

    // Outlives the frame while its modal loop still runs.
    std::shared_ptr<IFrameWindowData> frameData;
};
