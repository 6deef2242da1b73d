/*
 * Drives a help instance of the platform: creation, association, lookup and destruction go through
 * entry points fetched by name, and nearly everything later is a message sent to the instance.
 * Each constructor that makes an instance fills a HelpCreation and hands it to initialize(), which
 * ties the new handle to this object; only then can a frame be associated or a message be sent.
 * The list of libraries is kept here as well, because addLibraries() extends it and sends it
 * whole. Places are read from the cover page and converted between the application's coordinates
 * and the native ones.
 */
#include "ihelpwnd.hpp"
#include "defaultstyle.h"
#include "helpmodule.h"
#include "iapp.hpp"
#include "icoordsy.hpp"
#include "idynlib.hpp"
#include "iexcept.hpp"
#include "iframe.hpp"
#include "ipagehdr.hpp"
#include "ithread.hpp"
#include "librarymessages.h"
#include "platform/help/helpservices.h"

DEFAULT_STYLE(IHelpWindow)

template <class Entry>
static Entry entryPoint(const char* name)
{
    return reinterpret_cast<Entry>(helpEntryPoint(name));
}
// Takes the function's type from its declaration and its name from the same word, so the two can't
// differ.
#define ENTRY(name) entryPoint<decltype(&name)>(#name)

// ---- Making

static std::uint32_t tableWithId(unsigned long id)
{
    static constexpr std::uint32_t byId = 0xFFFF0000;
    // The upper half marks the value as an id, and the lower half carries it: 5 becomes
    // 0xFFFF0005. Only 16 bits of the id survive, so 0x12345 becomes 0xFFFF2345.
    return byId | (id & 0xFFFF);
}

// The thread must be ready for windows before the instance is made. A table module that is still 0
// is replaced by the program's resource library. On failure this throws before a handle is
// attached.
void IHelpWindow::initialize(HelpCreation& creation, const ICaller& caller)
{
    IThread::current().initializeGUI();
    if (!creation.tableModule)
        creation.tableModule = IApplication::current().userResourceLibrary().handle();
    const IWindowHandle instance =
        ENTRY(Win32CreateHelpInstance)(IThread::current().anchorBlock(), &creation);
    if (!instance)
        IException::throwGUIError("WinCreateHelpInstance",
                                  IExceptionLocation::in("ihelp1", caller));
    startHandlingEventsFor(instance);
}

IHelpWindow::IHelpWindow(IFrameWindow* associated, const Style&)
{
    HelpCreation creation;
    initialize(creation, "IHelpWindow::IHelpWindow(IFrameWindow*)");
    // Null is allowed here and leaves the help without a frame; setAssociatedWindow() itself
    // refuses null.
    if (associated)
        setAssociatedWindow(associated);
}

IHelpWindow::IHelpWindow(const IResourceId& helpTable, IFrameWindow* associated, const Style&)
{
    HelpCreation creation{.table = tableWithId(helpTable.id())};
    initialize(creation, "IHelpWindow::IHelpWindow(const IResourceId&,IFrameWindow*)");
    if (associated)
        setAssociatedWindow(associated);
}

static std::unique_ptr<IDynamicLinkLibrary> opened(const IString& module)
{
    return module.length() ? std::make_unique<IDynamicLinkLibrary>(module) : nullptr;
}

IHelpWindow::IHelpWindow(const Settings& settings, IFrameWindow* associated, const Style&)
    : libraries(settings.libraries), tableModule(opened(settings.tableModule)),
      menuModule(opened(settings.menuModule))
{
    // There are two ways to a table. One of the program's own goes into the creation data by id.
    // One from a separate module is left out there and loaded further down, since loadHelpTable()
    // needs the finished instance.
    const bool isTableOfProgram = settings.tableId && !tableModule;
    // The pointers refer to strings in settings, which outlive the call. An empty tutorial name is
    // passed as null, not as an empty string.
    HelpCreation creation{.tutorial = settings.tutorial.length()
                                          ? static_cast<const char*>(settings.tutorial)
                                          : nullptr,
                          .table = isTableOfProgram ? tableWithId(settings.tableId) : 0,
                          .tableModule = tableModule ? ModuleHandle(tableModule->handle()) : 0,
                          .menuModule = menuModule ? ModuleHandle(menuModule->handle()) : 0,
                          .acceleratorId = static_cast<std::uint32_t>(settings.acceleratorId),
                          .menuId = static_cast<std::uint32_t>(settings.menuId),
                          .title = settings.title,
                          .libraries = settings.libraries};
    initialize(creation, "IHelpWindow::IHelpWindow(const Settings&,IFrameWindow*)");
    if (tableModule)
        tableModule->loadHelpTable(this, settings.tableId);
    if (associated)
        setAssociatedWindow(associated);
    // 0 means that no panel was set, and the standard one stays.
    if (settings.helpForHelp)
        replaceHelpForHelp(settings.helpForHelp);
}

IHelpWindow::IHelpWindow(const IWindowHandle& instance)
{
    if (!instance)
        IException::assertParameter(
            "helpWindowHandle!=0",
            IExceptionLocation::in("ihelp1", "IHelpWindow::IHelpWindow(const IWindowHandle&)"));
    wrapWindow(instance);
}

IHelpWindow::~IHelpWindow()
{
    // An instance that is already gone, or that this object is not to destroy, is left alone. The
    // module members are released after this body, so they are still there while the instance is
    // destroyed.
    if (isAutoDestroyWindow() && isValid())
        ENTRY(Win32DestroyHelpInstance)(handle());
}

IHelpWindow* IHelpWindow::helpWindow(const IWindow* window)
{
    const IWindowHandle instance =
        window ? ENTRY(Win32QueryHelpInstance)(window->handle()) : WindowHandle{};
    // An instance that has no IHelpWindow object gives null as well, so null does not prove that
    // the window is without help.
    return instance ? dynamic_cast<IHelpWindow*>(windowWithHandle(instance)) : nullptr;
}

// Notebooks know no help windows.
IHelpWindow* IPageHelpEvent::helpWindow() const { return IHelpWindow::helpWindow(controlWindow()); }

// ---- Whom it serves, and with what

IHelpWindow& IHelpWindow::setAssociatedWindow(IFrameWindow* frame)
{
    if (!frame)
        IException::assertParameter(
            "associatedWindow != 0",
            IExceptionLocation::in("ihelp1", "IHelpWindow::setAssociatedWindow(IFrameWindow*)"));
    if (!ENTRY(Win32AssociateHelpInstance)(handle(), frame->handle()))
        IException::throwGUIError(
            "WinAssociateHelpInstance",
            IExceptionLocation::in("ihelp1", "IHelpWindow::setAssociatedWindow(IFrameWindow*)"));
    return *this;
}

IHelpWindow& IHelpWindow::setActiveWindow(IWindow* active, IWindow* relative)
{
    const auto handleOf = [](const IWindow* window) {
        return window ? window->handle().value() : 0;
    };
    // Without an active window, relative is dropped and both parameters are 0.
    sendEvent(HM_SET_ACTIVE_WINDOW, handleOf(active), active ? handleOf(relative) : 0);
    return *this;
}

// When the new list is refused, the old one goes on.
IHelpWindow& IHelpWindow::addLibraries(const char* names)
{
    // "0" stands for an empty list. It is replaced by the next names, not extended: "letters" plus
    // "forms" gives "letters forms", but "0" plus "forms" gives "forms".
    static constexpr char none[] = "0";
    const IString before = libraries;
    if (!names || !*names)
        libraries = none;
    else if (libraries == none)
        libraries = names;
    else
        libraries += IString(" ") + names;
    const bool isRefused =
        sendEvent(HM_SET_HELP_LIBRARIES, static_cast<const char*>(libraries)) != 0;
    // An answer other than 0 is a refusal. It doesn't matter when the list was being emptied.
    if (!isRefused || libraries == none)
        return *this;
    // The old list is restored and sent again before the throw, so this object and the instance
    // agree when the caller catches the exception.
    libraries = before;
    sendEvent(HM_SET_HELP_LIBRARIES, static_cast<const char*>(libraries));
    IException::throwLibraryError(
        LibraryMessage::helpFileNotOpened,
        IExceptionLocation::in("ihelp0", "IHelpWindow::addLibraries(const char*)"));
    return *this;
}

IHelpWindow& IHelpWindow::setHelpTable(const IResourceId& table)
{
    table.resourceLibrary().loadHelpTable(this, table.id());
    return *this;
}
IHelpWindow& IHelpWindow::replaceHelpForHelp(unsigned long panelId)
{
    sendEvent(HM_REPLACE_HELP_FOR_HELP, panelId);
    return *this;
}

// ---- Showing

IHelpWindow& IHelpWindow::show(HelpType type)
{
    // In the order of HelpType, which serves as the index. A value outside the enumeration sends
    // nothing.
    static constexpr unsigned long messages[] = {HM_HELP_INDEX, HM_GENERAL_HELP, HM_HELP_CONTENTS,
                                                 HM_KEYS_HELP, HM_DISPLAY_HELP};
    if (type >= index && type <= using_)
        sendEvent(messages[type]);
    return *this;
}
IHelpWindow& IHelpWindow::show(const IResourceId& panel)
{
    sendEvent(HM_DISPLAY_HELP, panel.id());
    return *this;
}
IHelpWindow& IHelpWindow::show(const char* panelName)
{
    // The 1 tells that the first parameter is a name; the overload for an IResourceId sends a
    // number without it.
    sendEvent(HM_DISPLAY_HELP, panelName, panelName ? 1 : 0);
    return *this;
}
IHelpWindow& IHelpWindow::hide()
{
    sendEvent(HM_DISMISS_WINDOW);
    return *this;
}

IHelpWindow& IHelpWindow::setTitle(const char* title)
{
    sendEvent(HM_SET_HELP_WINDOW_TITLE, title);
    return *this;
}
IHelpWindow& IHelpWindow::setTitle(const IResourceId& title)
{
    return setTitle(title.resourceLibrary().loadString(title.id()));
}
IHelpWindow& IHelpWindow::showPanelIds(Boolean show)
{
    sendEvent(HM_SHOW_PANEL_IDS, show);
    return *this;
}
IHelpWindow& IHelpWindow::hidePanelIds() { return showPanelIds(false); }

// ---- Its place

IWindowHandle IHelpWindow::query(unsigned short kind) const
{
    return sendEvent(HM_QUERY, IEventData(0, kind)).word();
}
IWindowHandle IHelpWindow::coverPageHandle() const { return query(HMQW_COVERPAGE); }
IWindowHandle IHelpWindow::indexHandle() const { return query(HMQW_INDEX); }
IWindowHandle IHelpWindow::contentsHandle() const { return query(HMQW_CONTENTS); }
IWindowHandle IHelpWindow::historyHandle() const { return query(HMQW_HISTORY); }
IWindowHandle IHelpWindow::searchListHandle() const { return query(HMQW_SEARCHLIST); }
IWindowHandle IHelpWindow::pageHandle() const { return query(HMQW_PAGE); }
IWindow* IHelpWindow::activeViewPort() const
{
    const IWindowHandle port = query(HMQW_VIEWPORT);
    return port ? windowWithHandle(port) : nullptr;
}

// Throws when there is no cover page, and so do moveTo() and sizeTo(), which start from this
// rectangle. The caller's name is passed in so that the exception reports the public function.
IRectangle IHelpWindow::coverPageRect(const ICaller& caller) const
{
    const IWindowHandle page = coverPageHandle();
    if (!page)
        IException::throwLibraryError(LibraryMessage::noCoverPage,
                                      IExceptionLocation::in("ihelp1", caller));
    WindowPosition place{};
    WinQueryWindowPos(page, &place);
    const IRectangle native(IPoint(place.x, place.y), ISize(place.cx, place.cy));
    return ICoordinateOrigin::isConversionNeeded()
               ? ICoordinateOrigin::toApplication(native, desktopWindow()->size())
               : native;
}

IHelpWindow& IHelpWindow::moveTo(const IPoint& position)
{
    // Only the position changes: a page of 300 by 200 at (10, 20) moved to (50, 60) stays 300 by
    // 200.
    return moveSizeTo(coverPageRect("IHelpWindow::moveTo(const IPoint&)").moveTo(position));
}
IHelpWindow& IHelpWindow::sizeTo(const ISize& size)
{
    return moveSizeTo(coverPageRect("IHelpWindow::sizeTo(const ISize&)").sizeTo(size));
}
IHelpWindow& IHelpWindow::moveSizeTo(const IRectangle& rectangle)
{
    // Reverses the conversion in coverPageRect(), also by the size of the desktop. Both must
    // change together, or moveTo() would alter the place it has just read.
    const IRectangle native = ICoordinateOrigin::isConversionNeeded()
                                  ? ICoordinateOrigin::toNative(rectangle, desktopWindow()->size())
                                  : rectangle;
    PelRect place = native.asRECTL();
    sendEvent(HM_SET_COVERPAGE_SIZE, &place);
    return *this;
}
