/*
 * Makes containers around new or existing windows and takes them apart when the window or the
 * object ends. The constructors finish in start(), which attaches the shared handlers, enters the
 * container in the process-wide set and marks it as needing cleanUp(). That runs from WM_DESTROY
 * and from the destructor; once it has got through, a second run does nothing. Its steps can reach
 * program code that deletes the container, so it asks again and again whether it may go on.
 */
#include "icnrctl.hpp"
#include "allcontainers.h"
#include "classnotification.h"
#include "containerdestroyhandler.h"
#include "defaultstyle.h"
#include "icnrcol.hpp"
#include "icnrinfo.hpp"
#include "icnrnot.hpp"
#include "iexcept.hpp"
#include "imle.hpp"
#include "imoushdr.hpp"
#include "ithread.hpp"
#include "objectrecords.h"
#include "require.h"
#include "styleflags.h"
#include <cstring>
#include <utility>

constinit const INotificationId ICnrCtl::addId = "IContainerControl::add";
constinit const INotificationId ICnrCtl::removeId = "IContainerControl::remove";
constinit const INotificationId ICnrCtl::titleVisibleId = "IContainerControl::titleVisible";
constinit const INotificationId ICnrCtl::detailsViewTitlesId =
    "IContainerControl::detailsViewTitles";
constinit const INotificationId ICnrCtl::selectId = "IContainerControl::select";
constinit const INotificationId ICnrCtl::enterId = "IContainerControl::enter";
constinit const INotificationId ICnrCtl::titleId = "IContainerControl::title";

DEFAULT_STYLE(ICnrCtl)

constinit static ICnrCtl::Attribute currentDefaultAttribute = ICnrCtl::classDefaultAttribute;
ICnrCtl::Attribute ICnrCtl::defaultAttribute() { return currentDefaultAttribute; }
void ICnrCtl::setDefaultAttribute(const Attribute& attribute)
{
    // Serves containers made or wrapped from now on without an attribute of their own; those that
    // exist keep theirs.
    currentDefaultAttribute = attribute;
}

// ---- Making

ICnrCtl::ICnrCtl(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial,
                 const Style& style, const Attribute& attribute)
{
    required(parent, "parent != 0",
             IExceptionLocation::in("icnrctl0",
                                    "ICnrCtl::ICnrCtl(unsigned long,IWindow*,IWindow*,const "
                                    "IRectangle&,const Style&,const Attribute&)"));
    createControl(id, *parent, owner, initial, style, className(CLASS_CONTAINER));
    start(attribute);
}

ICnrCtl::ICnrCtl(unsigned long id, IWindow* parent)
{
    wrapWindow(id, parent);
    start(defaultAttribute());
}

ICnrCtl::ICnrCtl(const IWindowHandle& handle)
{
    wrapWindow(handle);
    start(defaultAttribute());
}

void ICnrCtl::start(const Attribute& attribute)
{
    // start() hands the attribute bits to the window unchanged, so each constant has to equal the
    // window system's own.
    static_assert(
        textView == VIEW_TEXT && nameView == VIEW_NAME && iconView == VIEW_ICON &&
        detailsView == VIEW_DETAILS && flowedView == VIEW_FLOWED && miniIconView == VIEW_MINI &&
        treeView == VIEW_TREE && titleVisible == VIEW_TITLE &&
        titleSeparator == VIEW_TITLESEPARATOR && titleLeft == VIEW_TITLELEFT &&
        titleRight == VIEW_TITLERIGHT && titleCenter == VIEW_TITLECENTER &&
        ownerDraw == VIEW_OWNERDRAW && detailsViewTitles == VIEW_HEADINGS &&
        orderedTargetEmphasis == VIEW_ORDEREDTARGET && titleReadOnly == VIEW_TITLEREADONLY &&
        ownerPaintBackground == VIEW_OWNERBACKGROUND && mixedTargetEmphasis == VIEW_MIXEDTARGET &&
        treeLine == VIEW_TREELINE);
    ICnrDestroyHandler::instance().handleEventsFor(this);
    IControlPointerHandler::instance().handleEventsFor(this);
    ICnrCtlSet::add(this);
    needsCleanUp = true;
    ICnrInfo info;
    info->attributes = attribute.windowBits();
    info->lineSpacing = 2;
    // -1 stands for no bar in the details view, as in hideDetailsViewSplit().
    info->split = -1;
    setContainerInfo(info, INFO_ATTRIBUTES | INFO_LINESPACING | INFO_SPLIT);
}

// One way to select, the first of these that is wanted.
static unsigned long wayToSelect(unsigned long style)
{
    // The order of this list decides. Style 0x5, extended and single, gives CNS_SINGLESEL; 0x3,
    // extended and multiple, gives CNS_EXTENDEDSEL; with none of the three it is CNS_SINGLESEL
    // again.
    for (const unsigned long way : {CNS_SINGLESEL, CNS_EXTENDEDSEL, CNS_MULTIPLESEL})
        if (style & way)
            return way;
    return CNS_SINGLESEL;
}

unsigned long ICnrCtl::platformStyleBits(const IWindow::Style& style, Boolean extendedOnly) const
{
    static_assert(extendedSelection == CNS_EXTENDEDSEL && multipleSelection == CNS_MULTIPLESEL &&
                  singleSelection == CNS_SINGLESEL && autoPosition == CNS_AUTOPOSITION &&
                  readOnly == CNS_READONLY);
    const unsigned long bits = IControl::platformStyleBits(style, extendedOnly);
    if (extendedOnly)
        return bits;
    // The ways to select are left out here, because wayToSelect() has to reduce them to a single
    // bit.
    constexpr Style options = autoPosition | verifyPointers | readOnly;
    return bits | (style & options).windowBits() | wayToSelect(style.windowBits());
}

ISize ICnrCtl::calcMinimumSize() const { return {50, 50}; }

// ---- Records belong to the process, but windows make and free them. Each thread has one for that.

static constexpr char allocationVariable[] = "ICnrCtl::hwnd";

static WindowHandle makeAllocationWindow()
{
    // Comes first, as a thread needs its GUI set up before it can create a window.
    IThread::current().initializeGUI();
    const WindowHandle window =
        WinCreateWindow(WINDOW_OBJECT, className(CLASS_CONTAINER), nullptr, 0, 0, 0, 0, 0, 0,
                        WINDOW_TOP, 0xFFFF, nullptr, nullptr);
    if (!window)
        IException::throwGUIError("CreateWindow(WC_CONTAINER-Allocate)",
                                  IExceptionLocation::in("icnrctl0", "ICnrCtl::initialize()"));
    // The handle is stored as raw bytes with an explicit length, since it can contain zero bytes.
    // allocationHandle() copies the same number of bytes back.
    IThread::current().setVariable(allocationVariable, IString(&window, sizeof window));
    return window;
}

IWindowHandle ICnrCtl::allocationHandle()
{
    const IString known = IThread::current().variable(allocationVariable);
    WindowHandle window = 0;
    // With any other length nothing usable was stored; window stays 0, fails the WinIsWindow test
    // and a new window is made.
    if (known.length() == sizeof window)
        std::memcpy(&window, known, sizeof window);
    // A remembered window may have been destroyed meanwhile. Its successor then replaces it in the
    // thread's variable.
    return WinIsWindow(IThread::current().anchorBlock(), window) ? window : makeAllocationWindow();
}

unsigned long ICnrCtl::recordCoreSize() const { return sizeof(RecordCore); }

// ---- Ending

ICnrCtl::~ICnrCtl()
{
    // Nobody hears of the end who could delete the container again.
    silenceHandlers();
    // No IException may leave the destructor, and the steps below have to be taken even if the
    // cleaning up fails.
    try {
        if (isAutoDestroyWindow() && isValid())
            setOwner(nullptr);
        cleanUp();
    } catch (const IException&) { // it is logged
    }
    delete fieldOfEdit; // nobody told the handler of its end
    // cleanUp() returns before its own removal if the window is gone or a step ended it early, so
    // the address is taken out of the set here in any case.
    ICnrCtlSet::remove(this);
    IControlPointerHandler::instance().stopHandlingEventsFor(this);
    ICnrDestroyHandler::instance().stopHandlingEventsFor(this);
}

ICnrCtl& ICnrCtl::setDeleteObjectsOnClose(Boolean deleteThem)
{
    deletesObjects = deleteThem;
    return *this;
}
ICnrCtl& ICnrCtl::setDeleteColumnsOnClose(Boolean deleteThem)
{
    deletesColumns = deleteThem;
    return *this;
}

// Called for each record through CM_FILTER. It counts the object down but deletes nothing, and the
// rising objectChanges ends the validity of cursors.
bool ICnrCtl::letGo(RecordCore* record, void* container)
{
    if (!(record->attributes & RECORD_STAYS)) // else it is gone
        objectIn(record)->decreaseUseCount();
    ++static_cast<ICnrCtl*>(container)->objectChanges;
    return true;
}

bool ICnrCtl::deleteUnused(RecordCore* record, void* container)
{
    // Must be known first: a record with RECORD_STAYS has outlived its object, whose useCount
    // can't be read any more.
    const bool isGone = record->attributes & RECORD_STAYS;
    // letGo() has already taken this container off the count. An object in two containers went
    // from 2 to 1 and is kept; one that was only here went from 1 to 0 and is deleted.
    const bool isElsewhere = !isGone && objectIn(record)->useCount;
    return isElsewhere || deleteObject(record, container);
}

// The container frees the record, but for an object that is ending already.
bool ICnrCtl::deleteObject(RecordCore* record, void* container)
{
    ICnrObj* object = objectIn(record);
    if (record->attributes & RECORD_STAYS)
        return true; // it is gone
    // Has to be set before endIn(), which ends the object.
    object->set(ICnrObj::leavesRecord, !object->is(ICnrObj::isEnding));
    object->endIn(*static_cast<ICnrCtl*>(container));
    return true;
}

// Whoever hears of a step may delete the container, whose own end then takes the steps that are
// left.
void ICnrCtl::cleanUp()
{
    // The order matters: isWindowObject() needs no more than the address, while needsCleanUp may
    // be read only if the object still exists.
    const auto isOver = [this] { return !isWindowObject(this) || !needsCleanUp; };
    if (isOver())
        return;
    try {
        hide();
        if (!isOver())
            disableRefresh();
        if (!isOver()) { // past the handlers: one that deletes the container would do so again
            IEvent close(this, CM_CLOSEEDIT, 0, 0);
            defaultProcedure(close);
        }
    } catch (const IException&) { // it is logged; the objects have to leave all the same
    }
    if (isOver())
        return;
    if (deletesObjects) {
        // Counting down happens once, even if cleanUp() is broken off and the destructor runs it
        // again. A second round would take an object shared by two containers from 1 to 0, and
        // deleteUnused() would delete it although the other still shows it.
        if (!std::exchange(hasLetGo, true))
            sendEvent(CM_FILTER, reinterpret_cast<const void*>(letGo), this);
        sendEvent(CM_FILTER, reinterpret_cast<const void*>(deleteUnused), this);
        if (!isOver())
            remove(nullptr, CHANGE_FREE);
    } else
        removeAllObjects();

    // Each round takes the first column afresh, as a removal makes cursors invalid. The loop ends
    // when columnAt(0) finds none or the container is over.
    while (IContainerColumn* first = isOver() ? nullptr : columnAt(0)) {
        removeColumn(first);
        // Only after removeColumn(), which still uses the column and makes it leave the container.
        if (deletesColumns)
            delete first;
    }
    if (isOver())
        return;
    // Cleared at the very end, so that a run which was broken off before leaves the remaining
    // steps to the destructor.
    needsCleanUp = false;
    ICnrCtlSet::remove(this);
    enableRefresh(); // the window may live on
}

// ---- All containers

ICnrCtl* ICnrCtl::containerWithHandle(const IWindowHandle& handle)
{
    ICnrCtl* found = nullptr;
    ICnrCtlSet::forEach([&](ICnrCtl& container) {
        // forEach() can't be stopped, so the test of found keeps the first match. isValid() comes
        // before handle(), because a container whose window has gone stays in the set until it
        // ends or has cleaned up.
        if (!found && container.isValid() && container.handle() == handle)
            found = &container;
    });
    return found;
}

void ICnrCtl::removeDestroyHandler(ICnrCtl* container)
{
    ICnrDestroyHandler::instance().stopHandlingEventsFor(container);
}

void ICnrCtl::refreshAll(Boolean immediate)
{
    ICnrCtlSet::forEach([=](ICnrCtl& container) { container.refresh(immediate); });
}

// ---- Observers

IWindowNotifyHandler& ICnrCtl::notifyHandler()
{
    // One handler serves all containers and is never deleted, so it outlasts any container that
    // still uses it while the program ends.
    static IContainerNotifyHandler& handler = *new IContainerNotifyHandler;
    return handler;
}

ICnrCtl& ICnrCtl::enableNotification(Boolean enable) { return enableNotificationOf(*this, enable); }
