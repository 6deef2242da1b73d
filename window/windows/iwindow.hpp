// The object of a window. Every window class of the library derives from it.
//
// An object made by a derived class owns its window and destroys it; one that wraps a window which
// exists already leaves it alive. Handlers receive a window's events, the latest attached first.
//
//   #include <ifont.hpp>
//   canvas.setFont(IFont("Helv", 12)); // and that of all that lies on it
//   if (IWindow* name = IWindow::windowWithParent(10, &canvas))
//       name->enable().setFocus();
#pragma once
#include "ievent.hpp"
#include "inotify.hpp"
#include "irect.hpp"
#include "istyle.hpp"
#include <concepts>

class IAcceleratorTable;
class IColor;
class IException;
class IFont;
class IHandler;
class IWindowNotifyHandler;
struct IWindowData;

// Hears of every IException that leaves a handler. True: it is dealt with, the other handlers go
// on. Others, such as those of the standard library, leave IApplication::run() or
// IThread::processMsgs(). Who catches them there can call it again.
class IWindowExceptionHook : public IVBase
{
public:
    virtual Boolean handleException(IException& exception, IEvent& event) = 0;
};

class IWindow : public INotifier
{
public:
    using Style = IStyleOf<IWindow>;
    static constexpr Style noStyle{0, 0};
    static constexpr Style visible{0x80000000, 0};
    static constexpr Style disabled{0x40000000, 0};
    static constexpr Style clipChildren{0x20000000, 0};
    static constexpr Style clipSiblings{0x10000000, 0};
    static constexpr Style parentClip{0x08000000, 0};
    static constexpr Style saveBits{0x04000000, 0};
    static constexpr Style syncPaint{0x02000000, 0};

    // What observers hear. A command or control of the program's own needs another name than these
    // and those of the derived classes, such as closeId: in a window's class they come first.
    static const INotificationId deleteId, sizeId, positionId, visibleId, enableId, focusId, fontId,
        commandId, systemCommandId, foregroundColorId, backgroundColorId, borderColorId,
        shadowColorId, disabledForegroundColorId, disabledBackgroundColorId, activeColorId,
        inactiveColorId, hiliteForegroundColorId, hiliteBackgroundColorId;

    enum SiblingOrder { onTopOfSiblings, behindSiblings };
    enum EventType { noEvent, command, systemCommand, control, help, character };
    enum RefreshType { paintAll, immediate, paintAllImmediate };

    // Wraps a window that exists and has no object. Where it has one, the error speaks of
    // locateOrAddElementWithKey, and windowWithHandle() finds the object.
    explicit IWindow(const IWindowHandle& handle);
    IWindow(unsigned long id, IWindow* parent);
    ~IWindow() override;
    IWindow(const IWindow&) = delete;
    IWindow& operator=(const IWindow&) = delete;
    IString asString() const override;
    IString asDebugInfo() const override;

    // Finding objects: in the windows of the calling thread, or of all threads.
    static IWindow* windowWithHandle(const IWindowHandle& handle, Boolean allThreads = false);
    static IWindow* windowWithParent(unsigned long id, const IWindow* parent,
                                     Boolean allThreads = false);
    static IWindow* windowWithOwner(unsigned long id, const IWindow* owner,
                                    Boolean allThreads = false);
    static IWindowHandle handleWithParent(unsigned long id, const IWindowHandle& parent);
    static Boolean isWindowObject(const IWindow* window);
    static IWindow* desktopWindow();
    static IWindow* objectWindow(); // the parent of windows that are never shown
    // Leaves the object of each new window in the window's first word, where that is free, and
    // finds the windows of all threads always.
    static void setWindowWordLookup(Boolean on);
    static Boolean isWindowWordLookup();

    // Raises an IInvalidRequest once the window is gone.
    virtual IWindowHandle handle() const;
    Boolean isValid() const { return anchorBlock() != 0; }
    IAnchorBlockHandle anchorBlock() const;
    unsigned long id() const;
    virtual IWindow& setId(unsigned long id);
    IWindow* parent() const;
    virtual IWindow& setParent(const IWindow* parent);
    IWindow* owner() const;
    virtual IWindow& setOwner(const IWindow* owner);
    virtual Boolean isFrameWindow() const;
    Boolean isPrimaryWindow() const;

    // The object goes when its window is destroyed; the window goes with its object.
    IWindow& setAutoDeleteObject(Boolean autoDelete = true);
    Boolean isAutoDeleteObject() const;
    IWindow& setAutoDestroyWindow(Boolean autoDestroy = true);
    Boolean isAutoDestroyWindow() const;

    // Handlers and events.
    IWindow& addHandler(IHandler* handler);
    IWindow& removeHandler(IHandler* handler);
    static void removeFromAllWindows(IHandler* handler);
    Boolean dispatch(IEvent& event);
    // For a handler that wants the handlers behind it to see the event first.
    Boolean dispatchRemainingHandlers(IEvent& event, Boolean callDefault = true);
    void defaultProcedure(IEvent& event);
    virtual Boolean handleException(IException& exception, IEvent& event);
    static IWindowExceptionHook* setExceptionHook(IWindowExceptionHook* hook);
    static IWindowExceptionHook* exceptionHook();

    virtual void postEvent(unsigned long eventId, const IEventParameter1& parameter1 = {},
                           const IEventParameter2& parameter2 = {}) const;
    virtual void postEvent(const IEvent& event) const;
    virtual void postEvent(EventType type, const IEventParameter1& parameter1 = {},
                           const IEventParameter2& parameter2 = {}) const;
    virtual IEventResult sendEvent(unsigned long eventId, const IEventParameter1& parameter1 = {},
                                   const IEventParameter2& parameter2 = {}) const;
    virtual IEventResult sendEvent(const IEvent& event) const;
    virtual IEventResult sendEvent(EventType type, const IEventParameter1& parameter1 = {},
                                   const IEventParameter2& parameter2 = {}) const;

    // Place and size, in the parent's coordinates as ICoordinateOrigin has them.
    virtual IWindow& moveTo(const IPoint& position);
    virtual IWindow& sizeTo(const ISize& size);
    virtual IWindow& moveSizeTo(const IRectangle& rectangle);
    virtual IPoint position() const;
    virtual ISize parentSize() const;
    virtual ISize size() const;
    virtual IRectangle nativeRect() const;
    virtual IRectangle rect() const;
    static IPoint mapPoint(const IPoint& point, const IWindowHandle& from, const IWindowHandle& to);
    static IPoint pointerPosition();
    static void setPointerPosition(const IPoint& position);

    // Whether this window gives the child its place itself, as a frame does for its own controls.
    virtual Boolean arrangesChild(const IWindowHandle& child) const;

    // Of controls that overlap, the first to be created lies on top. But one below it that changes
    // is painted over it, unless it has the style clipSiblings.
    virtual IWindow& positionBehindSiblings();
    virtual IWindow& positionOnSiblings();
    virtual IWindow& positionBehindSibling(const IWindowHandle& sibling);
    static SiblingOrder defaultOrdering();
    static void setDefaultOrdering(SiblingOrder order);

    // State. What lies in a disabled window takes no input either, but looks as before: a form is
    // dimmed by disabling its controls. The user goes on where he was when they are enabled, unless
    // he has gone on elsewhere meanwhile, or setFocus() has led him there.
    virtual IWindow& enable(Boolean enable = true);
    virtual IWindow& disable();
    Boolean isEnabled() const;
    Boolean isDisabled() const { return !isEnabled(); }
    virtual IWindow& show(Boolean show = true);
    virtual IWindow& hide();
    // False also while a parent is hidden, as on the back pages of a notebook.
    Boolean isVisible() const;
    Boolean isShowing() const;
    virtual IWindow& setFocus();
    // While the user is in a combo box or spin button, its field has the focus: the constructors of
    // IEntryField that wrap one tell how to ask that.
    Boolean hasFocus() const;
    virtual Boolean isGroup() const;
    virtual Boolean isTabStop() const;
    // An IAccessError while any window has the pointer, this one included, as when the user presses
    // a second button. So ask first:
    //   if (!IWindow::pointerCapture())
    //       canvas.capturePointer();
    virtual IWindow& capturePointer(Boolean capture = true);
    virtual IWindow& releasePointer();
    virtual Boolean hasPointerCaptured() const;
    static IWindowHandle pointerCapture();

    // Painting. refresh(true) only hurries what is due; paintAllImmediate paints all at once.
    virtual IWindow& enableUpdate(Boolean enable = true);
    virtual IWindow& disableUpdate();
    virtual IWindow& refresh(RefreshType type = paintAll);
    virtual IWindow& refresh(const IRectangle& rectangle, Boolean immediate = false);
    virtual IWindow& refresh(Boolean immediate);
    virtual void showEmphasis(unsigned long emphasis);
    virtual void hideEmphasis();
    virtual IPresSpaceHandle presSpace() const;
    virtual void releasePresSpace(const IPresSpaceHandle& space) const;

    // Colours and font. What a window does not set it inherits from its parent: so a colour of a
    // canvas or a frame is also that of the fields, lists, tables, buttons and scroll bars in it,
    // and of the frames that a frame owns. Only the system's own dialogs keep theirs, which
    // IGUIColor::setColor() changes for all programs. The grounds of titles (ITitle), menus, tool
    // bars, sliders and the tabs of notebooks are the usual ones until these get a colour
    // themselves. Light letters that would be lost there, or on the style dialogBackground of a
    // frame, stay dark.
    virtual IColor foregroundColor() const;
    virtual IColor backgroundColor() const;
    virtual IColor borderColor() const;
    virtual IWindow& setForegroundColor(const IColor& color);
    virtual IWindow& setBackgroundColor(const IColor& color);
    virtual IWindow& setBorderColor(const IColor& color);
    virtual IColor shadowColor() const;
    virtual IColor disabledForegroundColor() const;
    virtual IColor disabledBackgroundColor() const;
    virtual IColor hiliteForegroundColor() const;
    virtual IColor hiliteBackgroundColor() const;
    virtual IColor activeColor() const;
    virtual IColor inactiveColor() const;
    virtual IWindow& setShadowColor(const IColor& color); // balloons (IFlyText) alone show it
    virtual IWindow& setDisabledForegroundColor(const IColor& color);
    virtual IWindow& setDisabledBackgroundColor(const IColor& color); // menus alone show it
    virtual IWindow& setHiliteForegroundColor(const IColor& color);
    virtual IWindow& setHiliteBackgroundColor(const IColor& color);
    virtual IWindow& setActiveColor(const IColor& color);
    virtual IWindow& setInactiveColor(const IColor& color);
    // These throw an IAccessError when the window has no such colour of its own, as when it was
    // reset before. Who isn't sure sets one first:
    //   canvas.setBackgroundColor(IColor::white).resetBackgroundColor();
    virtual IWindow& resetForegroundColor();
    virtual IWindow& resetBackgroundColor();
    virtual IWindow& resetBorderColor();
    virtual IWindow& resetShadowColor();
    virtual IWindow& resetDisabledForegroundColor();
    virtual IWindow& resetDisabledBackgroundColor();
    virtual IWindow& resetHiliteForegroundColor();
    virtual IWindow& resetHiliteBackgroundColor();
    virtual IWindow& resetActiveColor();
    virtual IWindow& resetInactiveColor();
    // By the number of the presentation parameter.
    IColor color(unsigned long parameter) const;
    IColor color(unsigned long parameter, const IColor& defaultColor) const;
    IWindow& setColor(unsigned long parameter, const IColor& color);
    IWindow& resetColor(unsigned long parameter);

    virtual IWindow& setFont(const IFont& font);
    virtual IWindow& resetFont();
    virtual IFont font() const;
    // What to measure by: it follows the scale of the screen.
    ISize characterSize() const;

    // Text that runs from right to left, see ibidiset.hpp.
    class BidiSettings;
    virtual IWindow& setBidiSettings(const BidiSettings& settings, Boolean includeChildren = true,
                                     Boolean refresh = true);

    // Layout. Canvases and frames lay out again by these flags, which travel up to the parent.
    enum LayoutChange : unsigned long {
        sizeChanged = 0x1,
        colorChanged = 0x2,
        minimumSizeChanged = 0x8,
        childMinimumSizeChanged = 0x10,
        fontChanged = 0x20,
        childFontChanged = 0x40,
        layoutNeeded = 0x80,
        layoutWhenVisible = 0x100,
        childSizeChanged = 0x200,
        windowDeleted = 0x400,
        childDeleted = 0x800
    };
    virtual IWindow& setLayoutChanged(unsigned long flags, unsigned long flagsToClear = 0);
    virtual Boolean isLayoutChanged(unsigned long flags) const;
    virtual IRectangle defaultEmptyRectangle() const;
    virtual IRectangle layoutRectangle() const;
    ISize minimumSize(Boolean ignoreFixedSize = false) const;
    // Nor can the user make a frame smaller then. It stays so when the letters get larger.
    IWindow& setMinimumSize(const ISize& size);
    IWindow& resetMinimumSize();

    // Dialogs.
    virtual IWindowHandle defaultPushButton() const;
    virtual IWindowHandle matchForMnemonic(unsigned short character) const;

    // Accelerators and help.
    IWindow& setAcceleratorTable(const IAcceleratorTable* table);
    IAcceleratorTable acceleratorTable() const;
    IWindow& setAcceleratorHandle(const IAccelTblHandle& table);
    IAccelTblHandle acceleratorHandle() const;
    IWindow& setHelpId(unsigned long helpId);
    unsigned long helpId() const;

    // Observers hear of changes while notification is enabled.
    IWindow& enableNotification(Boolean enable = true) override;
    IWindow& disableNotification() override;
    Boolean isEnabledForNotification() const override;
    IWindow& notifyObservers(const INotificationEvent& event) override;
    IWindow& notifyObservers(const INotificationId& id) override;
    IWindow& addObserver(IObserver& observer, const IEventData& data = {}) override;
    IWindow& removeObserver(IObserver& observer) override;
    IWindow& removeAllObservers() override;
    IObserverList& observerList() override;
    IWindow& setNotificationHandler(IWindowNotifyHandler* handler);
    IWindowNotifyHandler* notificationHandler() const;

    // Walks the children, topmost first.
    class ChildCursor : public IVBase
    {
    public:
        explicit ChildCursor(IWindow& window);
        ~ChildCursor() override;
        ChildCursor(const ChildCursor&) = delete;
        ChildCursor& operator=(const ChildCursor&) = delete;
        virtual Boolean setToFirst();
        virtual Boolean setToNext();
        virtual Boolean isValid() const;
        virtual void invalidate();

    private:
        friend IWindow;
        unsigned long enumeration = 0;
        IWindowHandle current;
        IWindowHandle parent;
    };
    static IWindowHandle childAt(const ChildCursor& cursor);

    // The words of the window itself.
    virtual IWindow& setStyle(unsigned long style);
    virtual unsigned long style() const;
    virtual IWindow& setExtendedStyle(unsigned long extendedStyle);
    virtual unsigned long extendedStyle() const;
    unsigned long windowULong(long index) const;
    unsigned short windowUShort(long index) const;
    IWindow& setWindowData(long index, unsigned long value);
    IWindow& setWindowData(long index, unsigned short value);
    template <std::convertible_to<unsigned long> Value>
    IWindow& setWindowData(long index, Value value)
    {
        return setWindowData(index, static_cast<unsigned long>(value));
    }
    IMessageQueueHandle messageQueue() const;
    void* setDefaultProcedure(void* procedure);

    // The window system's bits for a style; each class adds those of its window class.
    virtual unsigned long platformStyleBits(const Style& style, Boolean extendedOnly = false) const;
    // What a window needs at least; each class has its own answer.
    virtual ISize calcMinimumSize() const;
    Boolean isMinimumSizeCachingEnabled() const;
    ISize minimumSizeCache() const;
    IWindow& setMinimumSizeCache(const ISize& size);

    // Whether the window is gone or going, while its object is still there.
    IWindow& setWindowDestroyed(Boolean destroyed = true);
    IWindow& clearWindowDestroyed() { return setWindowDestroyed(false); }
    Boolean isWindowDestroyed() const;

protected:
    // For derived classes, which create their window and then start handling its events.
    IWindow();
    virtual IWindowHandle create(unsigned long id, const char* text, unsigned long style,
                                 const char* windowClass, const IWindowHandle& parent,
                                 const IWindowHandle& owner, const IRectangle& initialRectangle,
                                 const void* controlData = nullptr,
                                 const void* presentationParameters = nullptr,
                                 SiblingOrder order = defaultOrdering());
    IWindow& startHandlingEventsFor(const IWindowHandle& handle);
    IWindow& startHandlingEventsFor(unsigned long id, IWindow* parent);
    // The same for a window that exists already and outlives the object.
    void wrapWindow(const IWindowHandle& handle);
    void wrapWindow(unsigned long id, IWindow* parent);

    // No handler meets the rest of an object that goes, nor does a dispatch that goes on find one.
    // First thing in a destructor that still uses the window.
    void silenceHandlers();

    // A child goes to another parent, or its object goes, and its window with it.
    virtual void forgetChild(IWindow& child);

    static void addToWindowSet(IWindow* window, const IWindowHandle& handle);
    static void removeFromWindowSet(IWindow* window);

private:
    friend class IHandler;

    enum class Flags : std::uint32_t;
    explicit IWindow(Flags flags);
    static void forgetHandler(IHandler* handler);
    bool tell(IWindowData& data, IEvent& event);
    bool tellLast(IWindowData& data, IEvent& event);
    void finishWindow(IEvent& event);
    void leaveParent();
    void releaseWindow();
    void windowDestroyed();

    IWindowData* data;
    IWindowHandle windowHandle;
};
