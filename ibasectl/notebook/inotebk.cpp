/*
 * Wraps the notebook control, whose pages are known by handles that the control gives out. Adding
 * ends in insertPage(), which inserts an empty page and then fills it through the same setters
 * that a program calls; removing ends in deletePages(). Questions go to the control each time, and
 * cursor overloads just pass on the cursor's current page. The sizes rest on calculateRect(),
 * which converts between the rectangle of the notebook and that of its page. A shared Watcher
 * follows the colors and requests for help of all notebooks.
 */
#include "inotebk.hpp"
#include "classnotification.h"
#include "controlconstructors.h"
#include "defaultstyle.h"
#include "iexcept.hpp"
#include "imoushdr.hpp"
#include "inotnot.hpp"
#include "ireslib.hpp"
#include "keptbitmaps.h"
#include "librarymessages.h"
#include "platform/controls/notebook.h"
#include "require.h"
#include "screenscale.h"
#include "styleflags.h"
#include "windowwatch.h"
#include <vector>

DEFAULT_STYLE(INotebook)

static constexpr unsigned long failed = -1;

// ---- Making

// One for all notebooks. Learns their colours, and leaves questions for help to the parent unless
// they are about the notebook itself.
class INotebook::Watcher : public IHandler
{
public:
    static Watcher& instance()
    {
        // Never deleted, so that notebooks destroyed at the end of the program can still detach
        // from it.
        static Watcher& only = *new Watcher;
        return only;
    }
    Boolean dispatchHandlerEvent(IEvent& event) override
    {
        // The handler holds no notebook of its own and finds the one concerned from the event.
        // Windows of another class are left alone.
        auto* const notebook = dynamic_cast<INotebook*>(event.window());
        if (!notebook)
            return false;
        // The color is only noted, in the field that recordedColor() finds for the second
        // parameter. The function still answers false for this message, so the control receives it
        // too.
        if (event.eventId() == BKM_SETNOTEBOOKCOLORS)
            if (auto* const color = notebook->recordedColor(event.parameter2()))
                *color = static_cast<long>(event.parameter1().word());
        // With the focus on the notebook itself the request is handled as usual. Otherwise it is
        // passed to the parent, if there is one, and counts as done.
        if (event.eventId() != WM_HELP || notebook->hasFocus() || !notebook->parent())
            return false;
        notebook->parent()->postEvent(WM_HELP, event.parameter1(), event.parameter2());
        return true;
    }
};

INotebook::INotebook(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial,
                     const Style& style)
{
    required(parent, "parent!=0", IExceptionLocation::in("inotebk", CONSTRUCTOR_OF(INotebook)));
    createControl(id, *parent, owner, initial, style, className(CLASS_NOTEBOOK));
    attachHandlers();
    setUsualSizes();
}

INotebook::INotebook(unsigned long id, IWindow* parentAndOwner)
{
    required(parentAndOwner, "parentAndOwner != 0",
             IExceptionLocation::in("inotebk", "INotebook::INotebook(unsigned long,IWindow*)"));
    wrapWindow(id, parentAndOwner);
    attachHandlers();
    setUsualSizes();
}

// The sizes of page buttons and tabs are not touched here, unlike in the other two constructors: a
// notebook taken over by its handle keeps those it has.
INotebook::INotebook(const IWindowHandle& handle)
{
    wrapWindow(handle);
    attachHandlers();
}

// Each constructor calls this once the window exists; the destructor undoes both attachments.
void INotebook::attachHandlers()
{
    Watcher::instance().handleEventsFor(this);
    IControlPointerHandler::instance().handleEventsFor(this);
}

INotebook::~INotebook()
{
    Watcher::instance().stopHandlingEventsFor(this);
    IControlPointerHandler::instance().stopHandlingEventsFor(this);
}

void INotebook::setUsualSizes()
{
    // The sizes are meant for a standard screen and go through scaled() first. Major and minor
    // tabs start with the same size.
    setPageButtonSize(scaled(ISize(30, 20)));
    const ISize tab = scaled(ISize(50, 30));
    setMajorTabSize(tab).setMinorTabSize(tab);
}

unsigned long INotebook::platformStyleBits(const IWindow::Style& style, Boolean extendedOnly) const
{
    // platformStyleBits() copies the style bits by a mask, so each value must be equal to the
    // control's own. The compiler checks that here.
    static_assert(backPagesBottomRight == BKS_BACKPAGESBR &&
                  backPagesBottomLeft == BKS_BACKPAGESBL && backPagesTopRight == BKS_BACKPAGESTR &&
                  backPagesTopLeft == BKS_BACKPAGESTL && majorTabsRight == BKS_MAJORTABRIGHT &&
                  majorTabsLeft == BKS_MAJORTABLEFT && majorTabsTop == BKS_MAJORTABTOP &&
                  majorTabsBottom == BKS_MAJORTABBOTTOM && roundedTabs == BKS_ROUNDEDTABS &&
                  polygonTabs == BKS_POLYGONTABS && spiralBinding == BKS_SPIRALBIND &&
                  statusTextRight == BKS_STATUSTEXTRIGHT &&
                  statusTextCenter == BKS_STATUSTEXTCENTER && tabTextRight == BKS_TABTEXTRIGHT &&
                  tabTextCenter == BKS_TABTEXTCENTER);
    const unsigned long bits = IControl::platformStyleBits(style, extendedOnly);
    return extendedOnly ? bits : bits | (style.windowBits() & BKS_OPTIONS);
}

// ---- Adding and removing pages

IPageHandle INotebook::insertPage(const PageSettings& settings, const IPageHandle& reference,
                                  unsigned long order, IWindow* window)
{
    // Inserting can run the program's code, which may delete the notebook. The watch is made while
    // the object surely exists.
    const IWindowWatch self(*this);
    const IPageHandle page = sendEvent(BKM_INSERTPAGE, reference.value(),
                                       IEventData(settings.attribute.windowBits(), order))
                                 .word();
    // A handle of 0 means that no page was inserted. The check does not use the object, so it can
    // stand before the question whether that is gone.
    require(page, "BKM_INSERTPAGE",
            IExceptionLocation::in("inotebk", "INotebook::insertPage(void*,void*)"));
    if (self.isGone()) // the first page has been turned to
        return page;
    ++changes;
    if (window)
        putWindow(page, window,
                  "INotebook::insertPageInfo(const PageSettings&,const IPageHandle&,IWindow*,"
                  "unsigned long)");
    // Empty texts are not sent, as a new page has none. A status text needs the attribute
    // statusTextOn, or setStatusText() throws.
    if (settings.statusText().length())
        setStatusText(page, settings.statusText());
    if (settings.tabText().length())
        setTabText(page, settings.tabText());
    if (settings.tabBitmap())
        setTabBitmap(page, settings.tabBitmap());
    setUserData(page, settings.userData());
    return page;
}

IPageHandle INotebook::addFirstPage(const PageSettings& settings, IWindow* window)
{
    // The first and last places need no page to refer to, so the reference is an empty handle.
    return insertPage(settings, {}, BKA_FIRST, window);
}
IPageHandle INotebook::addLastPage(const PageSettings& settings, IWindow* window)
{
    return insertPage(settings, {}, BKA_LAST, window);
}
IPageHandle INotebook::addPageBefore(const PageSettings& settings, const IPageHandle& page,
                                     IWindow* window)
{
    return insertPage(settings, page, BKA_PREV, window);
}
IPageHandle INotebook::addPageBefore(const PageSettings& settings, const Cursor& cursor,
                                     IWindow* window)
{
    return addPageBefore(settings, cursor.current(), window);
}
IPageHandle INotebook::addPageAfter(const PageSettings& settings, const IPageHandle& page,
                                    IWindow* window)
{
    return insertPage(settings, page, BKA_NEXT, window);
}
IPageHandle INotebook::addPageAfter(const PageSettings& settings, const Cursor& cursor,
                                    IWindow* window)
{
    return addPageAfter(settings, cursor.current(), window);
}

INotebook& INotebook::deletePages(const IPageHandle& page, unsigned long which)
{
    --changes; // first: those who hear of it may delete the notebook
    if (!sendEvent(BKM_DELETEPAGE, page.value(), which)) {
        // Nothing was deleted, so the count goes back to what it was before the exception is
        // thrown.
        ++changes;
        IException::throwGUIError(
            "BKM_DELETEPAGE",
            IExceptionLocation::in("inotebk", "INotebook::deletePage(void*,void*)"));
    }
    return *this;
}
INotebook& INotebook::removePage(const IPageHandle& page) { return deletePages(page, BKA_SINGLE); }
INotebook& INotebook::removePage(const Cursor& cursor) { return removePage(cursor.current()); }
INotebook& INotebook::removeAllPages() { return deletePages({}, BKA_ALL); }

INotebook& INotebook::removeTabSection(const IPageHandle& page)
{
    // A section begins at a page with a major or minor tab. Any other page is refused before
    // something is deleted.
    if (!(sendEvent(BKM_QUERYPAGESTYLE, page.value()) & (BKA_MAJOR | BKA_MINOR)))
        IException::assertParameter(
            "( pageStyle & (BKA_MAJOR | BKA_MINOR) ) != 0",
            IExceptionLocation::in("inotebk", "INotebook::removeTabSection(const IPageHandle&)"));
    return deletePages(page, BKA_TAB);
}
INotebook& INotebook::removeTabSection(const Cursor& cursor)
{
    return removeTabSection(cursor.current());
}

// ---- Walking through them

INotebook& INotebook::turnToPage(const IPageHandle& page)
{
    require(sendEvent(BKM_TURNTOPAGE, page.value()), "BKM_TURNTOPAGE",
            IExceptionLocation::in("inotebk", "INotebook::turnToPage(const IPageHandle&)"));
    return *this;
}
INotebook& INotebook::turnToPage(const Cursor& cursor) { return turnToPage(cursor.current()); }

IPageHandle INotebook::findPage(const IPageHandle& reference, unsigned long order) const
{
    const unsigned long page = sendEvent(BKM_QUERYPAGEID, reference.value(), order);
    // Two answers have to be told apart: failed means that the question was wrong and throws,
    // while 0 means that there is no such page and becomes an empty handle. Loops over the pages
    // end by the latter.
    require(page != failed, "BKM_QUERYPAGEID:INVALID_PARAMETERS",
            IExceptionLocation::in("inotebk", "INotebook::queryPage(void*,void*) const"));
    return page;
}
IPageHandle INotebook::topPage() const { return findPage({}, BKA_TOP); }
IPageHandle INotebook::firstPage() const { return findPage({}, BKA_FIRST); }
IPageHandle INotebook::lastPage() const { return findPage({}, BKA_LAST); }
IPageHandle INotebook::nextPage(const IPageHandle& page) const
{
    // An empty handle is answered as it is, without asking the control, so a walk that has run
    // past the last page stays there and does not throw.
    return page ? findPage(page, BKA_NEXT) : page;
}
IPageHandle INotebook::previousPage(const IPageHandle& page) const
{
    return page ? findPage(page, BKA_PREV) : page;
}

unsigned long INotebook::countPages(const IPageHandle& from, unsigned long to) const
{
    const unsigned long count = sendEvent(BKM_QUERYPAGECOUNT, from.value(), to);
    require(count != failed, "BKM_QUERYPAGECOUNT",
            IExceptionLocation::in("inotebk", "INotebook::queryPageCount(void*,void*) const"));
    return count;
}
// Without a page to start from the count covers the whole notebook; it is 0 for an empty one,
// which isEmpty() relies on.
unsigned long INotebook::totalPages() const { return countPages({}, BKA_END); }
unsigned long INotebook::pagesToMajorTab(const IPageHandle& page) const
{
    return countPages(page, BKA_MAJOR);
}
unsigned long INotebook::pagesToMajorTab(const Cursor& cursor) const
{
    return pagesToMajorTab(cursor.current());
}
unsigned long INotebook::pagesToMinorTab(const IPageHandle& page) const
{
    return countPages(page, BKA_MINOR);
}
unsigned long INotebook::pagesToMinorTab(const Cursor& cursor) const
{
    return pagesToMinorTab(cursor.current());
}
unsigned long INotebook::pagesToEnd(const IPageHandle& page) const
{
    return countPages(page, BKA_END);
}
unsigned long INotebook::pagesToEnd(const Cursor& cursor) const
{
    return pagesToEnd(cursor.current());
}
IBase::Boolean INotebook::isEmpty() const { return totalPages() == 0; }

// ---- What is on them

IString INotebook::pageText(const IPageHandle& page, unsigned long question) const
{
    BookText wanted{};
    // Asked twice: the first time without a buffer, just to learn the length, then with one of the
    // right size. A text of 5 characters gets a buffer of 6, whose last byte stays zero and ends
    // the string.
    const unsigned long length = sendEvent(question, page.value(), &wanted);
    // A failed question gives an empty text and no exception, so pageSettings() can ask for texts
    // that a page may not have.
    if (length == failed)
        return {};
    std::vector<char> buffer(length + 1);
    wanted = {buffer.data(), static_cast<std::uint32_t>(buffer.size())};
    sendEvent(question, page.value(), &wanted);
    return buffer.data();
}

INotebook::PageSettings INotebook::pageSettings(const IPageHandle& page) const
{
    const unsigned long bits = sendEvent(BKM_QUERYPAGESTYLE, page.value());
    // The control's answer can hold other bits as well. Only the four that are page attributes are
    // let through.
    PageSettings settings(PageSettings::Attribute(static_cast<std::uint32_t>(bits), 0) &
                          (PageSettings::autoPageSize | PageSettings::statusTextOn |
                           PageSettings::majorTab | PageSettings::minorTab));
    settings.data = sendEvent(BKM_QUERYPAGEDATA, page.value());
    settings.status = pageText(page, BKM_QUERYSTATUSLINETEXT);
    settings.tab = pageText(page, BKM_QUERYTABTEXT);
    const unsigned long bitmap = sendEvent(BKM_QUERYTABBITMAP, page.value());
    // The error value must not be stored as a bitmap handle; the settings then stay without a
    // picture.
    if (bitmap != failed)
        settings.picture = bitmap;
    return settings;
}
INotebook::PageSettings INotebook::pageSettings(const Cursor& cursor) const
{
    return pageSettings(cursor.current());
}

INotebook& INotebook::setStatusText(const IPageHandle& page, const char* text)
{
    static const char function[] = "INotebook::setStatusText(const IPageHandle&,const char*)";
    const PageSettings settings = pageSettings(page);
    // A page without the attribute has no line to show the text in, so this throws even if the
    // text is empty.
    if (!settings.isStatusTextOn())
        IException::throwLibraryError(LibraryMessage::pageWithoutStatusText,
                                      IExceptionLocation::in("inotebk", function));
    // An unchanged text is not sent again.
    if (settings.statusText() != text)
        require(sendEvent(BKM_SETSTATUSLINETEXT, page.value(), text), "BKM_SETSTATUSLINETEXT",
                IExceptionLocation::in("inotebk", function));
    return *this;
}
INotebook& INotebook::setStatusText(const IPageHandle& page, const IResourceId& text)
{
    return setStatusText(page, text.resourceLibrary().loadString(text.id()));
}

INotebook& INotebook::setTabText(const IPageHandle& page, const char* text)
{
    require(
        sendEvent(BKM_SETTABTEXT, page.value(), text), "BKM_SETTABTEXT",
        IExceptionLocation::in("inotebk", "INotebook::setTabText(const IPageHandle&,const char*)"));
    return *this;
}
INotebook& INotebook::setTabText(const IPageHandle& page, const IResourceId& text)
{
    return setTabText(page, text.resourceLibrary().loadString(text.id()));
}

INotebook& INotebook::setTabBitmap(const IPageHandle& page, const IBitmapHandle& bitmap)
{
    // The control is given no more than the value of the handle, so the bitmap is registered with
    // the window before the page begins to use it. This also matters for the overload below, whose
    // loaded handle is a temporary.
    keepWithWindow(handle(), bitmap);
    require(sendEvent(BKM_SETTABBITMAP, page.value(), bitmap.value()), "BKM_SETTABBITMAP",
            IExceptionLocation::in(
                "inotebk", "INotebook::setTabBitmap(const IPageHandle&,const IBitmapHandle&)"));
    return *this;
}
INotebook& INotebook::setTabBitmap(const IPageHandle& page, const IResourceId& bitmap)
{
    return setTabBitmap(page, bitmap.resourceLibrary().loadBitmap(bitmap.id()));
}

INotebook& INotebook::setUserData(const IPageHandle& page, unsigned long data)
{
    require(sendEvent(BKM_SETPAGEDATA, page.value(), data), "BKM_SETPAGEDATA",
            IExceptionLocation::in("inotebk",
                                   "INotebook::setUserData(const IPageHandle&,unsigned long)"));
    return *this;
}

// Does the work for insertPage() and setWindow(); the caller's name is for the exception. A null
// window takes the page's present one away, and the rest is then skipped.
void INotebook::putWindow(const IPageHandle& page, IWindow* window, const ICaller& caller)
{
    // A frame loses its former owner here and so gets the notebook as its new one at the end.
    // Other windows keep an owner that they already have.
    if (window && window->isFrameWindow())
        window->setOwner(nullptr);
    // Read before the window goes onto the page, because the control may then change its size. On
    // a page with automatic size the window is set back to it: one of 200 by 100 is 200 by 100
    // again.
    const ISize size = window ? window->size() : ISize();
    require(sendEvent(BKM_SETPAGEWINDOWHWND, page.value(), window ? window->handle().value() : 0),
            "BKM_SETPAGEWINDOWHWND", IExceptionLocation::in("inotebk", caller));
    if (!window)
        return;
    if (pageSettings(page).isAutoPageSize()) // canvases ask for what they had
        window->sizeTo(size);
    if (!window->owner())
        window->setOwner(this);
}

INotebook& INotebook::setWindow(const IPageHandle& page, IWindow* window)
{
    putWindow(page, window, "INotebook::setWindow(const IPageHandle&,IWindow*)");
    return *this;
}
INotebook& INotebook::setWindow(const Cursor& cursor, IWindow* window)
{
    return setWindow(cursor.current(), window);
}

IWindow* INotebook::window(const IPageHandle& page) const
{
    const unsigned long window = sendEvent(BKM_QUERYPAGEWINDOWHWND, page.value());
    // A page without a window answers 0, which becomes a null pointer; only the error value
    // throws.
    require(window != failed, "BKM_QUERYPAGEWINDOWHWND",
            IExceptionLocation::in("inotebk", "INotebook::window(const IPageHandle&) const"));
    return window ? windowWithHandle(window, true) : nullptr;
}
IWindow* INotebook::window(const Cursor& cursor) const { return window(cursor.current()); }

// ---- Sizes

IRectangle INotebook::calculateRect(const IRectangle& given, bool toPage,
                                    const ICaller& caller) const
{
    // A copy, because the control writes its answer over the rectangle it is given. With toPage
    // the notebook's rectangle becomes that of the page, without it the other way round.
    PelRect rectangle = given.asRECTL();
    require(sendEvent(BKM_CALCPAGERECT, &rectangle, toPage), "BKM_CALCPAGERECT",
            IExceptionLocation::in("inotebk", caller));
    return rectangle;
}

ISize INotebook::pageSize() const
{
    return calculateRect(nativeRect(), true, "INotebook::pageSize() const").size();
}

ISize INotebook::notebookSize(const IPageHandle& page) const
{
    const IWindow* const window = this->window(page);
    // A page without a window counts as 100 by 100.
    IRectangle place = window ? window->nativeRect() : IRectangle(0, 0, 100, 100);
    // A window that has no size yet is taken at its smallest size. The window cannot be null here,
    // since the substitute rectangle above is not empty.
    if (place.size() == ISize())
        place = IRectangle(place.bottomLeft(), window->minimumSize());
    return calculateRect(place, false, "INotebook::notebookSize(const IPageHandle&) const").size();
}

ISize INotebook::calcMinimumSize() const
{
    static const char function[] = "INotebook::calcMinimumSize() const";
    ISize largest;
    // Width and height are compared separately, so they can come from different pages: 300 by 200
    // and 250 by 260 together need 300 by 260.
    for (IPageHandle page = firstPage(); page; page = nextPage(page))
        largest = largest.maximum(notebookSize(page));
    if (largest.width() && largest.height())
        return largest;
    // Reached when there are no pages, or when they gave no usable size. The corner of the page
    // area is found first, and a page of 100 by 100 at that corner is then converted back into the
    // size of a notebook around it.
    const IPoint corner = calculateRect(nativeRect(), true, function).bottomLeft();
    return calculateRect(IRectangle(corner, ISize(100, 100)), false, function).size();
}

// ---- Observers

IWindowNotifyHandler& INotebook::notifyHandler()
{
    // One handler serves all notebooks and is never deleted, for the same reason as the Watcher.
    static INotebookNotifyHandler& handler = *new INotebookNotifyHandler;
    return handler;
}

INotebook& INotebook::enableNotification(Boolean enable)
{
    return enableNotificationOf(*this, enable);
}
