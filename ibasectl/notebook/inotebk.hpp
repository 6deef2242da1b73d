// A notebook: pages one behind the other, reached by tabs. Each can show a window of the program.
// Many pages may share one window, which an IPageHandler fills anew as the user turns to a page.
// Beside other controls it needs enableTabStop(), or the Tab key passes it with all its pages.
//
// While the user is on a page, the letter of a tab comes before the same one in the menu bar: Alt+O
// turns to "~Orders" and doesn't open the menu "~Order". From a field it leads into the page, from
// a button below the notebook only to the tab.
//
// The notebook puts the windows of its pages into a part of its own, which has no object: their
// parent() is null. Who looks for the frame from a control on a page asks for owner() each time.
//
// Its minimumSize() goes by the sizes that the windows of its pages have, not by what longer texts
// or larger letters need there now. For that, ask each for its minimumSize(), and with the largest,
// once the notebook has a size: book.setMinimumSize(book.size() - book.pageSize() + needed).
//
// A window has the page's size from when the user first turns to it. Who draws what is on another
// page into a picture, as a chart for a file, goes by pageSize().
//
//   #include <icanvas.hpp>
//   INotebook book(1, &frame, &frame);
//   ICanvas general(2, &book, &book);
//   using Settings = INotebook::PageSettings; // the notebook sizes the canvas
//   book.addLastPage(Settings("~General", nullptr, Settings::autoPageSize), &general);
//
// A page from a dialog template, best one without title bar and border, keeps the template's size:
// its items lie at its lower edge. The program moves it up, again whenever the notebook gets
// another size:
//
//   IFrameWindow network(300, &book, &book, IFrameWindow::dialogResource);
//   book.addLastPage(Settings("~Network"), &network);
//   network.moveTo({0, book.pageSize().height() - network.size().height()});
#pragma once
#include "icolor.hpp"
#include "icontrol.hpp"
#include "ireshndl.hpp"
#include <array>
#include <optional>
#include <span>

struct ICaller;
class IResourceId;

// 0: no page.
class IPageHandle : public IHandle
{
public:
    using IHandle::IHandle;
};

class INotebook : public IControl
{
public:
    using Style = IStyleOf<INotebook>;
    static constexpr Style noStyle{0, 0};
    static constexpr Style backPagesBottomRight{0x1, 0};
    static constexpr Style backPagesBottomLeft{0x2, 0};
    static constexpr Style backPagesTopRight{0x4, 0};
    static constexpr Style backPagesTopLeft{0x8, 0};
    static constexpr Style majorTabsRight{0x10, 0};
    static constexpr Style majorTabsLeft{0x20, 0};
    static constexpr Style majorTabsTop{0x40, 0};
    static constexpr Style majorTabsBottom{0x80, 0};
    static constexpr Style squareTabs{0, 0x1};
    static constexpr Style roundedTabs{0x100, 0};
    static constexpr Style polygonTabs{0x200, 0};
    static constexpr Style solidBinding{0, 0x2};
    static constexpr Style spiralBinding{0x400, 0};
    static constexpr Style statusTextLeft{0, 0x4};
    static constexpr Style statusTextRight{0x1000, 0};
    static constexpr Style statusTextCenter{0x2000, 0};
    static constexpr Style tabTextLeft{0, 0x8};
    static constexpr Style tabTextRight{0x4000, 0};
    static constexpr Style tabTextCenter{0x8000, 0};
    static constexpr Style classDefaultStyle{0x80008011, 0x7};
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    enum Orientation {
        backpagesBottomRightTabsRight,
        backpagesTopRightTabsRight,
        backpagesBottomLeftTabsLeft,
        backpagesTopLeftTabsLeft,
        backpagesTopRightTabsTop,
        backpagesTopLeftTabsTop,
        backpagesBottomRightTabsBottom,
        backpagesBottomLeftTabsBottom
    };
    enum Binding { spiral, solid };
    enum TabShape { square, rounded, polygon };
    enum TextAlignment { left, right, center };

    static const INotificationId orientationId;
    static const INotificationId pageBackgroundColorId;
    static const INotificationId majorTabBackgroundColorId;
    static const INotificationId minorTabBackgroundColorId;
    static const INotificationId majorTabForegroundColorId;
    static const INotificationId minorTabForegroundColorId;

    class PageSettings;
    class Cursor;

    INotebook(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial = {},
              const Style& style = defaultStyle());
    // Wrap one that exists, as in a dialog.
    INotebook(unsigned long id, IWindow* parentAndOwner);
    explicit INotebook(const IWindowHandle& handle);
    ~INotebook() override;

    // ---- Pages. What deals with one throws an IAccessError where it is gone, or there was none:
    //   if (!book.isEmpty())
    //       book.turnToPage(book.firstPage());
    virtual IPageHandle addFirstPage(const PageSettings& settings, IWindow* window = nullptr);
    virtual IPageHandle addLastPage(const PageSettings& settings, IWindow* window = nullptr);
    virtual IPageHandle addPageBefore(const PageSettings& settings, const IPageHandle& page,
                                      IWindow* window = nullptr);
    virtual IPageHandle addPageBefore(const PageSettings& settings, const Cursor& cursor,
                                      IWindow* window = nullptr);
    virtual IPageHandle addPageAfter(const PageSettings& settings, const IPageHandle& page,
                                     IWindow* window = nullptr);
    virtual IPageHandle addPageAfter(const PageSettings& settings, const Cursor& cursor,
                                     IWindow* window = nullptr);
    // Where that was on top another page comes up, of which no handler hears: who shares a window
    // between pages fills it for topPage() afterwards.
    virtual INotebook& removePage(const IPageHandle& page);
    virtual INotebook& removePage(const Cursor& cursor);
    virtual INotebook& removeAllPages();
    // A page with a tab and those up to the next tab.
    virtual INotebook& removeTabSection(const IPageHandle& page);
    virtual INotebook& removeTabSection(const Cursor& cursor);

    virtual INotebook& turnToPage(const IPageHandle& page);
    virtual INotebook& turnToPage(const Cursor& cursor);
    virtual IPageHandle topPage() const;
    virtual IPageHandle firstPage() const;
    virtual IPageHandle lastPage() const;
    virtual IPageHandle nextPage(const IPageHandle& page) const;
    virtual IPageHandle previousPage(const IPageHandle& page) const;

    virtual unsigned long totalPages() const;
    virtual unsigned long pagesToMajorTab(const IPageHandle& page) const;
    virtual unsigned long pagesToMajorTab(const Cursor& cursor) const;
    virtual unsigned long pagesToMinorTab(const IPageHandle& page) const;
    virtual unsigned long pagesToMinorTab(const Cursor& cursor) const;
    virtual unsigned long pagesToEnd(const IPageHandle& page) const;
    virtual unsigned long pagesToEnd(const Cursor& cursor) const;
    virtual Boolean isEmpty() const;

    // ---- What is on a page
    PageSettings pageSettings(const IPageHandle& page) const;
    PageSettings pageSettings(const Cursor& cursor) const;
    // Only for pages with PageSettings::statusTextOn.
    virtual INotebook& setStatusText(const IPageHandle& page, const char* text);
    virtual INotebook& setStatusText(const IPageHandle& page, const IResourceId& text);
    virtual INotebook& setTabText(const IPageHandle& page, const char* text);
    virtual INotebook& setTabText(const IPageHandle& page, const IResourceId& text);
    virtual INotebook& setTabBitmap(const IPageHandle& page, const IBitmapHandle& bitmap);
    virtual INotebook& setTabBitmap(const IPageHandle& page, const IResourceId& bitmap);
    virtual INotebook& setUserData(const IPageHandle& page, unsigned long data);
    virtual INotebook& setWindow(const IPageHandle& page, IWindow* window);
    virtual INotebook& setWindow(const Cursor& cursor, IWindow* window);
    virtual IWindow* window(const IPageHandle& page) const;
    virtual IWindow* window(const Cursor& cursor) const;

    // What the notebook leaves for its pages, and the notebook that the page's window asks for.
    virtual ISize pageSize() const;
    virtual ISize notebookSize(const IPageHandle& page) const;

    // ---- Look
    virtual INotebook& setOrientation(Orientation orientation);
    virtual Orientation orientation() const;
    virtual INotebook& setBinding(Binding binding);
    virtual Binding binding() const;
    virtual INotebook& setTabShape(TabShape shape);
    virtual TabShape tabShape() const;
    virtual INotebook& setStatusTextAlignment(TextAlignment alignment);
    virtual TextAlignment statusTextAlignment() const;
    virtual INotebook& setTabTextAlignment(TextAlignment alignment);
    virtual TextAlignment tabTextAlignment() const;
    virtual INotebook& setMajorTabSize(const ISize& size);
    virtual INotebook& setMinorTabSize(const ISize& size);
    virtual INotebook& setPageButtonSize(const ISize& size);
    virtual INotebook& refreshTabs();

    virtual IColor pageBackgroundColor() const;
    virtual IColor majorTabBackgroundColor() const;
    virtual IColor minorTabBackgroundColor() const;
    virtual IColor majorTabForegroundColor() const;
    virtual IColor minorTabForegroundColor() const;
    virtual INotebook& setPageBackgroundColor(const IColor& color);
    virtual INotebook& setMajorTabBackgroundColor(const IColor& color);
    virtual INotebook& setMinorTabBackgroundColor(const IColor& color);
    virtual INotebook& setMajorTabForegroundColor(const IColor& color);
    virtual INotebook& setMinorTabForegroundColor(const IColor& color);
    // The notebook forgets the colour, and shows it until it gets another one.
    virtual INotebook& resetPageBackgroundColor();
    virtual INotebook& resetMajorTabBackgroundColor();
    virtual INotebook& resetMinorTabBackgroundColor();
    virtual INotebook& resetMajorTabForegroundColor();
    virtual INotebook& resetMinorTabForegroundColor();
    IColor backgroundColor() const override;
    IColor hiliteBackgroundColor() const override;

    enum ColorArea {
        pageBackground,
        majorTabBackground,
        majorTabForeground,
        minorTabBackground,
        minorTabForeground,
        background,
        border,
        foreground,
        hiliteBackground
    };
    using IWindow::color, IWindow::setColor;
    virtual IColor color(ColorArea area) const;
    virtual INotebook& setColor(ColorArea area, const IColor& color);

    INotebook& enableNotification(Boolean enable = true) override;
    static IWindowNotifyHandler& notifyHandler();

    unsigned long platformStyleBits(const IWindow::Style& style,
                                    Boolean extendedOnly = false) const override;
    ISize calcMinimumSize() const override;

private:
    class Watcher;

    void attachHandlers();
    void setUsualSizes();

    IPageHandle insertPage(const PageSettings& settings, const IPageHandle& reference,
                           unsigned long order, IWindow* window);
    INotebook& deletePages(const IPageHandle& page, unsigned long which);
    IPageHandle findPage(const IPageHandle& reference, unsigned long order) const;
    unsigned long countPages(const IPageHandle& from, unsigned long to) const;
    IString pageText(const IPageHandle& page, unsigned long question) const;
    IRectangle calculateRect(const IRectangle& given, bool toPage, const ICaller& caller) const;
    void putWindow(const IPageHandle& page, IWindow* window, const ICaller& caller);

    // Styles in the order of an enumeration.
    bool choose(std::span<const Style> options, int choice, const ICaller& caller);
    int chosen(std::span<const Style> options) const;
    INotebook& setDimensions(unsigned long part, const ISize& size, const ICaller& caller);
    IColor partColor(unsigned long part) const;
    INotebook& setPartColor(unsigned long part, const IColor& color);
    INotebook& forgetPartColor(unsigned long part);
    std::optional<long>* recordedColor(unsigned long part);

    std::array<std::optional<long>, 5> partColors; // as the window was told
    long changes = 0;                              // of the pages, which cursors compare
};

// What a page is like. Texts and bitmaps for the tab give the page one.
class INotebook::PageSettings : public IVBase
{
public:
    class Attribute : public IStyleBits
    {
    public:
        using IStyleBits::IStyleBits;
        constexpr Attribute(const IStyleBits& bits) : IStyleBits(bits) {}
    };
    static constexpr Attribute noAttribute{0, 0};
    static constexpr Attribute statusTextOn{0x1, 0};
    static constexpr Attribute majorTab{0x40, 0};
    static constexpr Attribute minorTab{0x80, 0};
    static constexpr Attribute autoPageSize{0x100, 0}; // the notebook sizes the page's window

    PageSettings() = default;
    explicit PageSettings(const Attribute& attribute) : attribute(attribute) {}
    explicit PageSettings(const char* tabText, const char* statusText = nullptr,
                          const Attribute& attribute = noAttribute);
    explicit PageSettings(const IBitmapHandle& tabBitmap, const char* statusText = nullptr,
                          const Attribute& attribute = noAttribute);

    virtual PageSettings& setStatusText(const char* text);
    virtual PageSettings& setStatusText(const IResourceId& text);
    virtual IString statusText() const { return status; }
    // Needs an attribute for the tab.
    virtual PageSettings& setTabText(const char* text);
    virtual PageSettings& setTabText(const IResourceId& text);
    virtual PageSettings& setTabBitmap(const IBitmapHandle& bitmap);
    virtual PageSettings& setTabBitmap(const IResourceId& bitmap);
    virtual IString tabText() const { return tab; }
    virtual IBitmapHandle tabBitmap() const { return picture; }
    virtual PageSettings& setUserData(unsigned long newData) { return data = newData, *this; }
    virtual unsigned long userData() const { return data; }

    Boolean isStatusTextOn() const { return bool(attribute & statusTextOn); }
    Boolean isMajorTab() const { return bool(attribute & majorTab); }
    Boolean isMinorTab() const { return bool(attribute & minorTab); }
    Boolean isAutoPageSize() const { return bool(attribute & autoPageSize); }

private:
    friend class INotebook;
    void addStatusText(const char* text);
    void addTab(bool isThere);

    Attribute attribute;
    IBitmapHandle picture;
    unsigned long data = 0;
    IString status, tab;
};

// Walks through the pages. Pages that are added or removed otherwise make it invalid.
class INotebook::Cursor : public IVBase
{
public:
    explicit Cursor(const INotebook& notebook) : notebook(&notebook) {}

    virtual Boolean setToFirst();
    virtual Boolean setToNext();
    virtual Boolean setToPrevious();
    virtual Boolean setToLast();
    virtual Boolean isValid() const { return page && changes == notebook->changes; }
    virtual void invalidate() { page = IPageHandle(); }

    // The same, with the page for an answer.
    virtual IPageHandle first();
    virtual IPageHandle next();
    virtual IPageHandle previous();
    virtual IPageHandle last();
    virtual IPageHandle current() const { return isValid() ? page : IPageHandle(); }
    void setCurrent(const IPageHandle& newPage);

private:
    Boolean setTo(const IPageHandle& newPage);

    const INotebook* notebook;
    IPageHandle page;
    long changes = 0;
};
