// The windows in a tool bar, and the cursors, which also walk through the tool bars of a frame.
#include "icollexc.hpp"
#include "iexcept.hpp"
#include "iframe.hpp"
#include "itbar.hpp"
#include "itbar_messages.h"
#include "librarymessages.h"
#include "platform/window/window.h"
#include "require.h"
#include "screenscale.h"
#include "windowwatch.h"
#include <algorithm>

// Null when there is none, or when the current one has gone meanwhile.
template <class Element>
static Element* elementAfter(const std::vector<Element*>& all, const Element* current)
{
    // Only addresses are compared, so current may point to a window that no longer exists. In {a,
    // b, c}, b gives c, and c gives null.
    const auto found = std::ranges::find(all, current);
    return found == all.end() || found + 1 == all.end() ? nullptr : found[1];
}

template <class Element>
static Element* firstOf(const std::vector<Element*>& all)
{
    return all.empty() ? nullptr : all.front();
}

template <class Element>
static bool contains(const std::vector<Element*>& all, const Element* element)
{
    return std::ranges::find(all, element) != all.end();
}

IWindow* IToolBar::windowOf(const Member& member) const
{
    // A member is kept as a handle and looked up anew each time. It no longer counts once the
    // program has given it another parent; one that is too wide belongs under the object window.
    IWindow* const window = windowWithHandle(member.window);
    const IWindow* const usual = member.isTooWide ? objectWindow() : this;
    return window && window->parent() == usual ? window : nullptr;
}

std::vector<IWindow*> IToolBar::windows() const
{
    // In the order of members, including those hidden for their width. The caller's list stays as
    // it is when members changes.
    std::vector<IWindow*> own;
    for (const Member& member : members)
        if (IWindow* window = windowOf(member))
            own.push_back(window);
    return own;
}

static void setGroup(IWindow& window, bool startsGroup)
{
    static constexpr unsigned long group = IControl::group.windowBits();
    const unsigned long style = window.style();
    window.setStyle(startsGroup ? style | group : style & ~group);
}

// The first window of a group starts it.
void IToolBar::joinGroup(IWindow& window)
{
    // The window must be in members by now. Put before C, which starts a group, X becomes the
    // start and C loses it. Put last, it joins the group before it, unless it is the only window.
    IWindow* const next = elementAfter(windows(), &window);
    const bool isFirst = next ? next->isGroup() : windows().front() == &window;
    setGroup(window, isFirst);
    if (next && isFirst)
        setGroup(*next, false);
}

// The window after it starts its group from now on.
void IToolBar::release(const IWindow& window)
{
    // Comes before the erasing and before any change of parent, since windows() must still contain
    // the window for its follower to be found. For a window that is no member nothing happens.
    if (IWindow* next = elementAfter(windows(), &window); next && window.isGroup())
        setGroup(*next, true);
    std::erase_if(members, [&](const Member& member) { return member.window == window.handle(); });
}

void IToolBar::take(IWindow& window, const IWindow* next)
{
    attachToFrame();
    // Before itself means that it stays where it is: adding B after A in {A, B, C} gives B as
    // next, and C takes its place.
    if (next == &window)
        next = elementAfter(windows(), next);
    const IWindowHandle follower = next ? next->handle() : IWindowHandle();
    release(window);
    // It may come from another tool bar of the frame, whose groups must be mended while that is
    // still the window's parent.
    if (const IFrameWindow* frame = this->frame())
        for (IToolBar* other : frame->toolBarList())
            other->release(window);
    window.setParent(this);
    // Without a follower the search ends at members.end(), and the window goes last.
    members.insert(std::ranges::find(members, follower, &Member::window), {window.handle()});
}

// The window hears how it is to look and what the user may do with it.
IToolBar& IToolBar::settleIn(const IWindow& window)
{
    const IWindowWatch self(*this);
    // A copy, as the window may end while it handles the first message.
    const IWindowHandle added = window.handle();
    added.sendEvent(viewMessage());
    if (!self.isGone() && isDragDropEnabled())
        added.sendEvent(TBM_REQUEST, TBR_ALLOWDRAG);
    if (!self.isGone())
        survivesNewFit();
    return *this;
}

IToolBar& IToolBar::insert(IWindow* window, const IWindow* next, Boolean startGroup)
{
    take(required(window, "window != 0", IEXCEPTION_LOCATION()), next);
    // Windows behind it that do not start a group themselves now belong to its group.
    if (startGroup)
        setGroup(*window, true);
    else
        joinGroup(*window);
    return settleIn(*window);
}

IToolBar& IToolBar::addAsFirst(IWindow* window, Boolean startGroup)
{
    return insert(window, firstOf(windows()), startGroup);
}
IToolBar& IToolBar::addAsLast(IWindow* window, Boolean startGroup)
{
    return insert(window, nullptr, startGroup);
}
IToolBar& IToolBar::addBefore(IWindow* window, IWindow* reference, Boolean startGroup)
{
    return insert(window, reference, startGroup);
}
IToolBar& IToolBar::addAfter(IWindow* window, IWindow* reference, Boolean startGroup)
{
    take(required(window, "window != 0", IEXCEPTION_LOCATION()),
         elementAfter(windows(), reference));
    // Taken as given, unlike in insert: with false, X between A and B, which starts a group, joins
    // A, and B remains a start.
    setGroup(*window, startGroup);
    return settleIn(*window);
}

IToolBar& IToolBar::remove(IWindow* window)
{
    if (!contains(windows(), window))
        return *this;
    release(*window);
    // It is not deleted, but lives on out of sight until it gets another parent.
    window->setParent(objectWindow());
    setLayoutChanged(newLayout);
    return *this;
}

static void requireOther(const IWindow* window, const IWindow* reference, const ICaller& caller)
{
    // Otherwise remove would take the reference out as well, and the window would end up last.
    if (window == reference)
        IException::assertParameter("window != referenceWindow",
                                    IExceptionLocation::in("itbar", caller));
}

IToolBar& IToolBar::moveAsFirst(IWindow* window, Boolean startGroup)
{
    return remove(window).addAsFirst(window, startGroup);
}
IToolBar& IToolBar::moveAsLast(IWindow* window, Boolean startGroup)
{
    return remove(window).addAsLast(window, startGroup);
}
IToolBar& IToolBar::moveAfter(IWindow* window, IWindow* reference, Boolean startGroup)
{
    requireOther(window, reference, "IToolBar::moveAfter(IWindow*,IWindow*,IBase::Boolean)");
    return remove(window).addAfter(window, reference, startGroup);
}
IToolBar& IToolBar::moveBefore(IWindow* window, IWindow* reference, Boolean startGroup)
{
    requireOther(window, reference, "IToolBar::moveBefore(IWindow*,IWindow*,IBase::Boolean)");
    return remove(window).addBefore(window, reference, startGroup);
}

unsigned long IToolBar::defaultWidthLimit() { return scaled(100); }

// Width matters only where it takes room from the client. One that is just as wide as allowed stays
// where it is.
IToolBar& IToolBar::refreshWindowFit()
{
    const long widest = defaultWidthLimit();
    const bool hidesWide = isWideWindowHidingEnabled() && deckOrientation() == vertical;
    const IWindowWatch self(*this);
    IWindowHandle previous = WINDOW_TOP;
    // A copy, because the calls below can run code of the program that changes members.
    for (const Member& each : std::vector(members)) {
        if (self.isGone()) // who was moved may have ended it
            return *this;
        IWindow* const window = windowOf(each);
        // Zero when wide windows may show, which also brings back those hidden before.
        const long width = window && hidesWide ? window->minimumSize().width() : 0;
        if (self.isGone()) // or who was asked
            return *this;
        // Searched for again, since asking for the size may have removed the member or moved it in
        // the vector.
        const auto member = std::ranges::find(members, each.window, &Member::window);
        if (member == members.end() || !windowOf(*member))
            continue;
        // With a limit of 100, a window 100 wide stays visible if it was visible and hidden if it
        // was hidden; 101 hides it and 99 shows it.
        const bool isTooWide = member->isTooWide ? width >= widest : width > widest;
        // Flag and parent change together, because windowOf accepts a window only when they agree.
        if (std::exchange(member->isTooWide, isTooWide) != isTooWide)
            window->setParent(isTooWide ? objectWindow() : this);
        if (isTooWide || !each.window.isValid())
            continue;
        // Brings the siblings into the order of members, starting from WINDOW_TOP.
        window->positionBehindSibling(previous);
        if (each.window.isValid())
            previous = each.window;
    }
    return *this;
}

bool IToolBar::survivesNewFit()
{
    const IWindowWatch self(*this);
    updateShownWindows();
    if (!self.isGone())
        setLayoutChanged(newLayout);
    // After false the caller must not touch the tool bar any more.
    return !self.isGone();
}

void IToolBar::tellWindows(unsigned long message, unsigned long parameter) const
{
    for (const Member& member : std::vector(members)) // each may end others
        if (const IWindow* window = windowOf(member))
            window->sendEvent(message, parameter);
}

// ---- The cursors

IBase::Boolean IToolBar::WindowCursor::setToFirst()
{
    // The cursor keeps a bare pointer and gets a new list at each step, so windows may come and go
    // between steps.
    current = firstOf(toolBar.windows());
    return current;
}
IBase::Boolean IToolBar::WindowCursor::setToNext()
{
    if (!isValid())
        throwCursorInvalid(invalidCursorText, "ilnseq", 206);
    // Null after the last one: the cursor is then invalid, and a further step throws.
    current = elementAfter(toolBar.windows(), current);
    return current;
}
IBase::Boolean IToolBar::WindowCursor::isValid() const
{
    return contains(toolBar.windows(), current);
}

IToolBar::FrameCursor::FrameCursor(IFrameWindow* frame) : frame(frame)
{
    if (!frame)
        IException::assertParameter("frame != 0", IEXCEPTION_LOCATION());
}
IBase::Boolean IToolBar::FrameCursor::setToFirst()
{
    current = firstOf(frame->toolBarList());
    return current;
}
IBase::Boolean IToolBar::FrameCursor::setToNext()
{
    if (!isValid())
        throwCursorInvalid(invalidCursorText, "ilnseq", 206);
    current = elementAfter(frame->toolBarList(), current);
    return current;
}
IBase::Boolean IToolBar::FrameCursor::isValid() const
{
    return contains(frame->toolBarList(), current);
}

IWindow* IToolBar::windowAt(const WindowCursor& cursor) const
{
    if (&cursor.toolBar != this)
        throwCursorInvalid(cursorNotForThisText, "itbar", __LINE__);
    // A cursor that is past the end, or whose window has left the tool bar, throws here instead of
    // giving null.
    if (!cursor.isValid())
        IException::throwLibraryError(
            LibraryMessage::notAvailable,
            IExceptionLocation::in("itbar", "IToolBar::windowAt(const WindowCursor&) const"),
            IException::invalidParameter);
    return cursor.current;
}

IToolBar* IToolBar::toolBarAt(const FrameCursor& cursor)
{
    // The cursor brings its own frame, so there is no owner to compare as in windowAt.
    if (!cursor.isValid())
        IException::throwLibraryError(
            LibraryMessage::notAvailable,
            IExceptionLocation::in("itbar", "IToolBar::toolBarAt(const FrameCursor&)", 2562),
            IException::invalidParameter);
    return cursor.current;
}
