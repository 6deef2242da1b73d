// Titles, spacing, selection: what holds for a container as a whole.
#include "icnrctl.hpp"
#include "icnrinfo.hpp"
#include "iexcept.hpp"
#include "ireslib.hpp"
#include "objectrecords.h"
#include "windowwatch.h"
#include <iterator>
#include <utility>

// Reads and changes the settings of a container as a whole, largely through an ICnrInfo that is
// exchanged with the window by message. Getters fetch a new one each time, so they report what the
// window holds at that moment. Setters fill in the fields they change and name them in a mask of
// parts. The attribute bits share one field, so they are read, altered and written back together.
// The ways of selecting are kept in the window's style instead, and a change there is followed by
// a refresh.
ICnrInfo ICnrCtl::containerInfo() const
{
    ICnrInfo info;
    if (!sendEvent(CM_QUERYCNRINFO, info.operator->(), sizeof(ContainerInfo)))
        IException::throwGUIError(
            "CM_QUERYCNRINFO",
            IExceptionLocation::in("icnrctl9", "ICnrCtl::containerInfo(ICnrInfo*) const"));
    return info;
}
void ICnrCtl::containerInfo(ICnrInfo* info) const { *info = containerInfo(); }

// The mask in parts tells the window which fields to take, so the others in info need not be
// filled in.
ICnrCtl& ICnrCtl::setContainerInfo(const ICnrInfo& info, unsigned long parts)
{
    if (!sendEvent(CM_SETCNRINFO, info.operator->(), parts))
        IException::throwGUIError(
            "CM_SETCNRINFO", IExceptionLocation::in(
                                 "icnrctl9", "ICnrCtl::setContainerInfo(ICnrInfo*,unsigned long)"));
    return *this;
}
ICnrCtl& ICnrCtl::setContainerInfo(const ICnrInfo* info, unsigned long parts)
{
    return setContainerInfo(*info, parts);
}

unsigned long ICnrCtl::viewAttributes() const { return containerInfo()->attributes; }

// Bits in neither mask keep their value, because the present ones are read first. Setting comes
// after clearing, so a bit in both masks ends up set.
ICnrCtl& ICnrCtl::changeWindowAttributes(unsigned long attributesToClear,
                                         unsigned long attributesToSet)
{
    ICnrInfo info = containerInfo();
    info.setWindowAttributes((info.windowAttributes() & ~attributesToClear) | attributesToSet);
    return setContainerInfo(info, INFO_ATTRIBUTES);
}
ICnrCtl& ICnrCtl::switchAttribute(unsigned long attribute, bool on)
{
    // The bit is cleared in either case and set again if it is to be on.
    return changeWindowAttributes(attribute, on ? attribute : 0);
}

// ---- Titles

ICnrCtl& ICnrCtl::setTitle(const char* newTitle)
{
    // A copy of its own, since newTitle may point into the very title that is replaced below.
    const IString text(newTitle);
    if (text == containerTitle())
        return *this;
    const IString old = std::exchange(title, text); // shown until the window knows the new one
    ICnrInfo info;
    // Points into the member, not into the local text, because the window goes on using it after
    // this function returns.
    info->title = title;
    return setContainerInfo(info, INFO_TITLE);
}
ICnrCtl& ICnrCtl::setTitle(const IResourceId& newTitle)
{
    return setTitle(newTitle.resourceLibrary().loadString(newTitle));
}
IString ICnrCtl::containerTitle() const { return containerInfo()->title; }

ICnrCtl& ICnrCtl::setTitleAlignment(TitleAlignment alignment)
{
    static constexpr unsigned long bits[] = {VIEW_TITLELEFT, VIEW_TITLERIGHT, VIEW_TITLECENTER};
    constexpr unsigned long all = VIEW_TITLELEFT | VIEW_TITLERIGHT | VIEW_TITLECENTER;
    // The cast turns a negative value into a huge one, so a single comparison rejects both ends of
    // the range. An unknown alignment, or one that is set already, changes nothing.
    if (static_cast<unsigned>(alignment) < std::size(bits) && !(viewAttributes() & bits[alignment]))
        changeWindowAttributes(all, bits[alignment]);
    return *this;
}

ICnrCtl& ICnrCtl::showTitle(Boolean show)
{
    // Returning here keeps observers from being told of a change that didn't happen.
    if (show == isTitleVisible())
        return *this;
    switchAttribute(VIEW_TITLE, show);
    notifyObservers(INotificationEvent(titleVisibleId, *this, true, long{show}));
    return *this;
}
ICnrCtl& ICnrCtl::hideTitle() { return showTitle(false); }
IBase::Boolean ICnrCtl::isTitleVisible() const { return viewAttributes() & VIEW_TITLE; }

ICnrCtl& ICnrCtl::showTitleSeparator(Boolean show)
{
    return switchAttribute(VIEW_TITLESEPARATOR, show);
}
ICnrCtl& ICnrCtl::hideTitleSeparator() { return showTitleSeparator(false); }
IBase::Boolean ICnrCtl::isTitleSeparatorVisible() const
{
    // A separator counts as visible only together with the title, so its own bit is not enough.
    constexpr unsigned long both = VIEW_TITLE | VIEW_TITLESEPARATOR;
    return (viewAttributes() & both) == both;
}

ICnrCtl& ICnrCtl::enableTitleUpdate(Boolean enable)
{
    // The bit says read-only, the opposite of what is asked, hence the negation here and in
    // isTitleWriteable().
    return switchAttribute(VIEW_TITLEREADONLY, !enable);
}
ICnrCtl& ICnrCtl::disableTitleUpdate() { return enableTitleUpdate(false); }
IBase::Boolean ICnrCtl::isTitleWriteable() const
{
    return !(viewAttributes() & VIEW_TITLEREADONLY);
}

ICnrCtl& ICnrCtl::showDetailsViewTitles(Boolean show)
{
    // As with the title, observers hear only of real changes, and they hear after the window has
    // been told.
    if (show == areDetailsViewTitlesVisible())
        return *this;
    switchAttribute(VIEW_HEADINGS, show);
    notifyObservers(INotificationEvent(detailsViewTitlesId, *this, true, long{show}));
    return *this;
}
ICnrCtl& ICnrCtl::hideDetailsViewTitles() { return showDetailsViewTitles(false); }
IBase::Boolean ICnrCtl::areDetailsViewTitlesVisible() const
{
    return viewAttributes() & VIEW_HEADINGS;
}

// Title and headings are child windows of the container, found by their id. If there is no such
// window, the rectangle is empty.
static IRectangle placeOfPart(const ICnrCtl& container, ContainerPart part)
{
    const IWindowHandle window = IWindow::handleWithParent(part, container.handle());
    return window ? IWindow(window).rect() : IRectangle();
}
IRectangle ICnrCtl::titleRectangle() const { return placeOfPart(*this, CID_TITLE); }
IRectangle ICnrCtl::detailsViewTitleRectangle(Boolean rightOfSplit) const
{
    return placeOfPart(*this, rightOfSplit ? CID_RIGHTHEADINGS : CID_LEFTHEADINGS);
}

// ---- Spacing, notification, drawing

ICnrCtl& ICnrCtl::setLineSpacing(short spacing)
{
    ICnrInfo info;
    // The rest of info stays as constructed; INFO_LINESPACING keeps the window from taking it
    // over.
    info->lineSpacing = spacing;
    return setContainerInfo(info, INFO_LINESPACING);
}
long ICnrCtl::lineSpacing() const { return containerInfo()->lineSpacing; }

ICnrCtl& ICnrCtl::setIconSize(const ISize& size)
{
    ICnrInfo info;
    info->iconSize = {static_cast<std::int32_t>(size.width()),
                      static_cast<std::int32_t>(size.height())};
    return setContainerInfo(info, INFO_ICONSIZE);
}
ISize ICnrCtl::iconSize() const
{
    const ICnrInfo info = containerInfo();
    return {info->iconSize.cx, info->iconSize.cy};
}

ICnrCtl& ICnrCtl::setDeltaValue(unsigned long numberOfObjects)
{
    ICnrInfo info;
    info->delta = static_cast<std::uint32_t>(numberOfObjects);
    return setContainerInfo(info, INFO_DELTA);
}
// A delta of 0 means no notification, which is also how isDeltaNotificationOn() reads it.
ICnrCtl& ICnrCtl::disableDeltaNotification() { return setDeltaValue(0); }
IBase::Boolean ICnrCtl::isDeltaNotificationOn() const { return containerInfo()->delta; }

ICnrCtl& ICnrCtl::enableDrawItem(Boolean enable) { return switchAttribute(VIEW_OWNERDRAW, enable); }
ICnrCtl& ICnrCtl::disableDrawItem() { return enableDrawItem(false); }
ICnrCtl& ICnrCtl::enableDrawBackground(Boolean enable)
{
    return switchAttribute(VIEW_OWNERBACKGROUND, enable);
}
ICnrCtl& ICnrCtl::disableDrawBackground() { return enableDrawBackground(false); }
IBase::Boolean ICnrCtl::isDrawBackgroundEnabled() const
{
    return viewAttributes() & VIEW_OWNERBACKGROUND;
}
IBase::Boolean ICnrCtl::isDrawItemEnabled() const { return viewAttributes() & VIEW_OWNERDRAW; }

// ---- Selection

static constexpr unsigned long waysToSelect = CNS_SINGLESEL | CNS_MULTIPLESEL | CNS_EXTENDEDSEL;

ICnrCtl& ICnrCtl::setMultipleSelection()
{
    // Old ways to select are masked out first, so that just one of the three style bits remains.
    // The objects' selection is left as it is, since several may stay selected.
    if (changeStyle((style() & ~waysToSelect) | CNS_MULTIPLESEL))
        refresh(paintAll);
    return *this;
}
ICnrCtl& ICnrCtl::setExtendedSelection()
{
    if (changeStyle((style() & ~waysToSelect) | CNS_EXTENDEDSEL))
        refresh(paintAll);
    return *this;
}

// Brings the selection down to one object before the style changes. The object with the cursor is
// the one that remains: if A, B and C are selected and the cursor is on B, A and C lose their
// selection. If the cursor is on an unselected D, all three lose it and D is selected instead.
ICnrCtl& ICnrCtl::setSingleSelection()
{
    if (isSingleSelection())
        return *this;
    const IWindowWatch self(*this);
    for (ICnrObj* object : objectList()) {
        // Listeners may have removed an object that the list still names, so it must be looked up
        // before its state is asked for.
        if (containsObject(object) && isSelected(object) && !isCursored(object))
            removeSelected(object);
        if (self.isGone()) // who hears of it may delete objects, and the container
            return *this;
    }
    // Without a cursor nothing is selected here, and the container may end up with no selection.
    if (ICnrObj* heir = cursoredObject(); heir && !isSelected(heir))
        setSelected(heir);
    // Selecting the heir is heard by others too, so the container may be gone by now.
    if (!self.isGone() && changeStyle((style() & ~waysToSelect) | CNS_SINGLESEL))
        refresh(paintAll);
    return *this;
}

IBase::Boolean ICnrCtl::isSingleSelection() const { return style() & CNS_SINGLESEL; }
IBase::Boolean ICnrCtl::isMultipleSelection() const { return style() & CNS_MULTIPLESEL; }
IBase::Boolean ICnrCtl::isExtendedSelection() const { return style() & CNS_EXTENDEDSEL; }
