// What containers know of their objects' state, and when they draw it.
#include "allcontainers.h"
#include "icnrctl.hpp"
#include "iexcept.hpp"
#include "objectrecords.h"
#include "platform/window/window.h"
#include "require.h"
#include "windowwatch.h"

// Keeps the attribute bits of records in step with the window and decides when changes are drawn.
// Reading goes through attributes(), which has the window bring the record up to date before the
// bits are taken from it. Writers change the record and then invalidate it, or leave the change to
// an emphasis message. Refreshing can be switched off for the whole container, and a container
// marked with isRefreshPending is caught up by refreshPending() once mayRedraw() allows it.
unsigned long ICnrCtl::attributes(const ICnrObj* object) const
{
    const IExceptionLocation location =
        IExceptionLocation::in("icnrctl1", "ICnrCtl::attributes(const ICnrObj*) const");
    required(object, "object!=0", location);
    if (!sendEvent(CM_QUERYRECORDINFO, IRecordArray(*object), 1ul))
        IException::throwGUIError("CM_QUERYRECORDINFO", location);
    return object->recordCore()->attributes;
}

ICnrCtl& ICnrCtl::setAttributes(ICnrObj* object, unsigned long attributesToClear,
                                unsigned long attributesToSet)
{
    const IExceptionLocation location = IExceptionLocation::in(
        "icnrctl1", "ICnrCtl::setAttributes(ICnrObj*,unsigned long,unsigned long)");
    required(object, "object!=0", location);
    const unsigned long now = attributes(object);
    // Clears before it sets, so a bit in both masks ends up set: 0110 with 0010 cleared and 1000
    // set becomes 1100.
    object->recordCore()->attributes = (now & ~attributesToClear) | attributesToSet;
    if (!sendEvent(CM_INVALIDATERECORD, IRecordArray(*object), countAndFlags(1, CHANGE_IN_PLACE)))
        IException::throwGUIError("CM_INVALIDATERECORD", location);
    return *this;
}

// Unlike setAttributes(), this doesn't write the record's bits itself but asks the window to
// change the emphasis.
ICnrCtl& ICnrCtl::setEmphasis(ICnrObj* object, unsigned long emphasis, Boolean on)
{
    const IExceptionLocation location = IExceptionLocation::in(
        "icnrctl1", "ICnrCtl::setEmphasis(ICnrObj*,unsigned long,IBase::Boolean)");
    required(object, "object!=0", location);
    if (!sendEvent(CM_SETRECORDEMPHASIS, object->recordCore(), countAndFlags(on, emphasis)))
        IException::throwGUIError("CM_SETRECORDEMPHASIS", location);
    return *this;
}

void ICnrCtl::setShown(ICnrObj& object, bool show)
{
    if (!(attributes(&object) & RECORD_HIDDEN) == show)
        return;
    // Flipping is enough: the test above has shown that the bit differs from what is wanted, and
    // has just brought the record up to date.
    object.recordCore()->attributes ^= RECORD_HIDDEN;
    // Refresh must be on for both the object and the container before a new layout is asked for.
    const bool redraws = object.isRefreshOn() && !isRefreshDisabled;
    sendEvent(CM_INVALIDATERECORD, IRecordArray(object),
              countAndFlags(1, redraws ? CHANGE_LAYOUT : CHANGE_IN_PLACE));
}

// ---- Drawing

IBase::Boolean ICnrCtl::isShowing() const { return isVisible(); }

ICnrCtl& ICnrCtl::enableRefresh(Boolean enable)
{
    // The two flags have opposite senses, so unequal values mean that nothing changes: enabling
    // while isRefreshDisabled is false ends here.
    if (enable != isRefreshDisabled)
        return *this;
    isRefreshDisabled = !enable;
    if (enable)
        refresh(paintAll); // objects came and went without a word
    enableUpdate(enable);
    return *this;
}
ICnrCtl& ICnrCtl::disableRefresh() { return enableRefresh(false); }

ICnrCtl& ICnrCtl::refresh(Boolean immediate)
{
    const IExceptionLocation location =
        IExceptionLocation::in("icnrctl1", "ICnrCtl::refresh(IBase::Boolean)");
    const IWindowWatch self(*this);
    show();
    if (self.isGone()) // who hears of it may delete it, as may who draws
        return *this;
    if (isDetailsView()) {
        if (!sendEvent(CM_INVALIDATEDETAILFIELDINFO))
            IException::throwGUIError("CM_INVALIDATEDETAILFIELDINFO", location);
    } else if (!sendEvent(CM_INVALIDATERECORD, 0ul, countAndFlags(0, CHANGE_LAYOUT)))
        IException::throwGUIError("CM_INVALIDATERECORD", location);
    // Reached only if the message succeeded; after an exception the refresh stays pending.
    isRefreshPending = false;
    if (immediate)
        refresh(IWindow::immediate);
    return *this;
}

ICnrCtl& ICnrCtl::refresh(const ICnrObj* object, Boolean immediate)
{
    if (object)
        const_cast<ICnrObj*>(object)->refresh(this, immediate);
    return *this;
}

// Also while nothing is drawn: what shows later is as wide as it then needs to be.
void ICnrCtl::redraw(const ICnrObj& object, Boolean immediate)
{
    if (!containsObject(&object))
        return;
    sendEvent(CM_INVALIDATERECORD, IRecordArray(object), countAndFlags(1, CHANGE_CONTENT));
    // Drawing at once is left out while the container may not redraw, but the record has been
    // invalidated by then.
    if (immediate && mayRedraw())
        WinUpdateWindow(handle());
}

void ICnrCtl::refreshPending()
{
    ICnrCtlSet::forEach([](ICnrCtl& container) {
        if (container.isRefreshPending && container.mayRedraw())
            container.refresh(false);
    });
}
