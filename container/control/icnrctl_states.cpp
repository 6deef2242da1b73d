// The state that objects have in a container, each by its name, and the container's colours.
#include "colorareas.h"
#include "icnrctl.hpp"
#include "objectrecords.h"

// ---- What users and programs mark objects with

ICnrCtl& ICnrCtl::setSelected(ICnrObj* object, Boolean select)
{
    // Goes by way of emphasis, so the window itself changes the state and a failure is thrown.
    return setEmphasis(object, RECORD_SELECTED, select);
}
ICnrCtl& ICnrCtl::removeSelected(ICnrObj* object) { return setSelected(object, false); }

ICnrCtl& ICnrCtl::setCursor(ICnrObj* object) { return setEmphasis(object, RECORD_CURSORED); }
// Null if no object has the cursor, a case that setSingleSelection() allows for.
ICnrObj* ICnrCtl::cursoredObject() const
{
    return ObjectCursor(*this, ObjectCursor::cursored).first();
}

ICnrCtl& ICnrCtl::setInUse(ICnrObj* object, Boolean inUse)
{
    // The bit is cleared and, if wanted, set again in one step, so a single call serves both
    // directions.
    return setAttributes(object, RECORD_INUSE, bitsIf(inUse, RECORD_INUSE));
}
ICnrCtl& ICnrCtl::removeInUse(ICnrObj* object) { return setEmphasis(object, RECORD_INUSE, false); }

ICnrCtl& ICnrCtl::enableDataUpdate(ICnrObj* object, Boolean enable)
{
    // The record's bit means read-only, so enabling updates clears it.
    return setAttributes(object, RECORD_READONLY, bitsIf(!enable, RECORD_READONLY));
}
ICnrCtl& ICnrCtl::disableDataUpdate(ICnrObj* object) { return enableDataUpdate(object, false); }

ICnrCtl& ICnrCtl::enableDrop(ICnrObj* object, Boolean enable)
{
    return setAttributes(object, RECORD_DROPONABLE, bitsIf(enable, RECORD_DROPONABLE));
}
ICnrCtl& ICnrCtl::disableDrop(ICnrObj* object) { return enableDrop(object, false); }

ICnrCtl& ICnrCtl::showObject(ICnrObj* object, Boolean show)
{
    // Null is ignored here, unlike in the functions that go through setEmphasis() or
    // setAttributes(), which require an object. The object does the work itself and is told which
    // container is meant.
    if (object)
        object->show(show, this);
    return *this;
}
ICnrCtl& ICnrCtl::hideObject(ICnrObj* object) { return showObject(object, false); }

// ---- Where something is dragged from, or a menu belongs to

ICnrCtl& ICnrCtl::showSourceEmphasis(ICnrObj* object, Boolean show)
{
    setEmphasis(object, RECORD_SOURCE, show);
    // Only taking the emphasis away calls for drawing the object again, and only if its refresh is
    // on.
    if (!show && object->isRefreshOn())
        object->refresh(this);
    return *this;
}
ICnrCtl& ICnrCtl::hideSourceEmphasis(ICnrObj* object) { return showSourceEmphasis(object, false); }

// The container itself loses it when all is drawn again.
ICnrCtl& ICnrCtl::showSourceEmphasis(Boolean show)
{
    if (show)
        sendEvent(CM_SETRECORDEMPHASIS, 0ul, countAndFlags(true, RECORD_SOURCE));
    else if (mayRedraw())
        refresh(false);
    return *this;
}
ICnrCtl& ICnrCtl::hideSourceEmphasis() { return showSourceEmphasis(false); }
// Any value but 0 shows the source emphasis; the kind of emphasis asked for makes no difference.
void ICnrCtl::showEmphasis(unsigned long emphasis) { showSourceEmphasis(emphasis != 0); }
void ICnrCtl::hideEmphasis() { hideSourceEmphasis(); }

// ---- Questions

IBase::Boolean ICnrCtl::isSelected(const ICnrObj* object) const
{
    // Like the questions that follow, this asks the window anew through attributes(), so each call
    // costs a message and throws if that fails. In a loop over many objects it is cheaper to call
    // attributes() once and test several bits.
    return attributes(object) & RECORD_SELECTED;
}
IBase::Boolean ICnrCtl::isCursored(const ICnrObj* object) const
{
    return attributes(object) & RECORD_CURSORED;
}
IBase::Boolean ICnrCtl::isInUse(const ICnrObj* object) const
{
    return attributes(object) & RECORD_INUSE;
}
IBase::Boolean ICnrCtl::isReadOnly(const ICnrObj* object) const
{
    return attributes(object) & RECORD_READONLY;
}
IBase::Boolean ICnrCtl::isWriteable(const ICnrObj* object) const { return !isReadOnly(object); }
IBase::Boolean ICnrCtl::isDropOnable(const ICnrObj* object) const
{
    return attributes(object) & RECORD_DROPONABLE;
}
IBase::Boolean ICnrCtl::isVisible(const ICnrObj* object) const
{
    // Tells whether the object is hidden by its attribute, not whether it is scrolled into view.
    return !(attributes(object) & RECORD_HIDDEN);
}
IBase::Boolean ICnrCtl::isSource(const ICnrObj* object) const
{
    return attributes(object) & RECORD_SOURCE;
}
IBase::Boolean ICnrCtl::isTarget(const ICnrObj* object) const
{
    return attributes(object) & RECORD_TARGET;
}
IBase::Boolean ICnrCtl::isExpanded(const ICnrObj* object) const
{
    return attributes(object) & RECORD_EXPANDED;
}
IBase::Boolean ICnrCtl::isCollapsed(const ICnrObj* object) const
{
    // A bit of its own, not the reverse of isExpanded(): neither answer is derived from the other.
    return attributes(object) & RECORD_COLLAPSED;
}

// ---- Colours

static constexpr AreaColor colorAreas[] = {backgroundArea, foregroundArea, borderArea,
                                           hiliteBackgroundArea, hiliteForegroundArea};

// Looks an area up by its distance from background, so the table above must keep the order of the
// enumeration: background comes first at index 0 and highlightForeground last at index 4. Values
// outside that range give null.
static const AreaColor* find(ICnrCtl::ColorArea area)
{
    return area >= ICnrCtl::background && area <= ICnrCtl::highlightForeground
               ? &colorAreas[area - ICnrCtl::background]
               : nullptr;
}
IColor ICnrCtl::color(ColorArea area) const
{
    const AreaColor* found = find(area);
    // An unknown area is answered with black instead of an exception.
    return found ? found->color(*this) : IColor(IColor::black);
}
ICnrCtl& ICnrCtl::setColor(ColorArea area, const IColor& color)
{
    // Setting the colour of an unknown area does nothing.
    if (const AreaColor* found = find(area))
        found->setColor(*this, color);
    return *this;
}
