/*
 * Makes objects in the memory behind window system records, keeps their text and icon inside the
 * record, and passes changes of state to one container or to all that hold the object. The
 * attributes of the record carry word between the steps: operator new leaves the kind of class
 * there for initialize(), and the destructor leaves there whether deleteRecord() may free the
 * memory. An end runs from operator delete through the destructor into leave(), which ends the
 * descendants in a container before it removes the object itself.
 */
#include "icnrobj.hpp"
#include "allcontainers.h"
#include "icnrallo.hpp"
#include "icnrctl.hpp"
#include "iexcept.hpp"
#include "ireslib.hpp"
#include "librarymessages.h"
#include "objectrecords.h"
#include "windowwatch.h"

// The window system reads the text and the icon where these objects of ours lie.
static_assert(sizeof(IString) == sizeof(RecordCore::text) &&
              sizeof(IPointerHandle) == sizeof(RecordCore::icon));
IString& ICnrObj::recordText() const { return reinterpret_cast<IString&>(record->text); }
IPointerHandle& ICnrObj::recordIcon() const
{
    return reinterpret_cast<IPointerHandle&>(record->icon);
}

// ---- Memory

static void* objectBehind(RecordCore* record, std::size_t size)
{
    record->size = sizeof *record;
    // A larger size means that a derived class has added something. The mark waits here until
    // initialize() turns it into a flag.
    record->attributes = bitsIf(size > sizeof(ICnrObj), RECORD_HAS_LARGE_OBJECT);
    return record + 1;
}

void* ICnrObj::newRecord(std::size_t size)
{
    const unsigned long record = ICnrCtl::allocationHandle().sendEvent(CM_ALLOCRECORD, size, 1ul);
    if (!record)
        IException::throwGUIError("CM_ALLOCRECORD",
                                  IExceptionLocation::in("icnrobj0", "ICnrObj::newRecord(size_t)"),
                                  IException::outOfMemory);
    return objectBehind(reinterpret_cast<RecordCore*>(record), size);
}

void ICnrObj::deleteRecord(void* object)
{
    RecordCore* record = recordBefore(object);
    // The object may be gone by now, so its destructor has left the answer in the record: memory
    // that stays is freed by the container.
    if (record->attributes & RECORD_STAYS)
        return;
    if (ICnrCtl::allocationHandle().sendEvent(CM_FREERECORD, &record, 1ul) == ~0ul)
        IException::throwGUIError(
            "CM_FREERECORD", IExceptionLocation::in("icnrobj0", "ICnrObj::deleteRecord(void*)"));
}

// An object is in its containers until its end. A container may go within the destructor of a
// derived class, and observers delete what they find; neither must delete it again.
void ICnrObj::operator delete(ICnrObj* object, std::destroying_delete_t)
{
    if (object->is(isEnding))
        return;
    object->set(isEnding);
    // The start of the whole object must be found while it lives, since the cast needs its type,
    // which the destructor ends.
    void* const memory = dynamic_cast<void*>(object);
    object->~ICnrObj();
    operator delete(memory);
}

void ICnrObj::operator delete(void* object)
{
    // A deallocation function is noexcept by default, so an exception that got out would end the
    // program.
    try {
        deleteRecord(object);
    } catch (const IException&) { // it is logged
    }
}

void* ICnrObj::operator new(std::size_t size, ICnrAllocator& allocator)
{
    return objectBehind(allocator.takeRecord(IExceptionLocation::in(
                            "icnrobjn", "ICnrObj::operator new(size_t,ICnrAllocator&)")),
                        size);
}
void* ICnrObj::operator new(std::size_t size, const char*, std::size_t, ICnrAllocator& allocator)
{
    return objectBehind(
        allocator.takeRecord(IExceptionLocation::in(
            "icnrobjd", "ICnrObj::operator new(size_t,const char*,size_t,ICnrAllocator&)")),
        size);
}

// The language calls this when a constructor throws after the matching operator new. The record
// then goes back to the allocator it was taken from.
void ICnrObj::operator delete(void* object, ICnrAllocator& allocator)
{
    allocator.discard(recordBefore(object));
}
void ICnrObj::operator delete(void* object, const char*, std::size_t, ICnrAllocator& allocator)
{
    allocator.discard(recordBefore(object));
}

// ---- Making

void ICnrObj::initialize()
{
    record = recordBefore(this);
    // objectBehind() writes this size. An object made elsewhere, such as on the stack, has other
    // memory in front of it.
    if (record->size != sizeof *record)
        IException::throwLibraryError(LibraryMessage::otherMemory,
                                      IExceptionLocation::in("icnrobj0", "ICnrObj::initialize()"));
    // Nothing has been constructed in the record yet, so both are made in place; assigning would
    // need existing objects.
    new (&record->text) IString;
    new (&record->icon) IPointerHandle;
    set(hasOwnMembers, record->attributes & RECORD_HAS_LARGE_OBJECT);
    // The mark has to be read before this line overwrites it. From here on the attributes are real
    // ones: others may be dropped on the object, and the user can't edit it.
    record->attributes = RECORD_DROPONABLE | RECORD_READONLY;
}

ICnrObj::ICnrObj() { ICnrObj::initialize(); }

ICnrObj::ICnrObj(const IString& iconText, unsigned long iconId) : ICnrObj()
{
    recordText() = iconText;
    setFirstIcon(iconId);
}
ICnrObj::ICnrObj(const IString& iconText, const IResourceId& icon) : ICnrObj()
{
    recordText() = iconText;
    setFirstIcon(icon);
}
ICnrObj::ICnrObj(const IString& iconText, const IPointerHandle& icon) : ICnrObj()
{
    recordText() = iconText;
    recordIcon() = icon;
}
ICnrObj::ICnrObj(const IResourceId& iconText, const IResourceId& icon) : ICnrObj()
{
    setFirstIcon(icon);
    if (iconText.id())
        recordText() = iconText.resourceLibrary().loadString(iconText);
}

// A copy of a selected, read-only object is read-only but not selected. The flags and the use
// count begin afresh, so refreshing is on even where the original has turned it off.
ICnrObj::ICnrObj(const ICnrObj& other) : ICnrObj()
{
    constexpr std::uint32_t ownState = RECORD_SELECTED | RECORD_CURSORED | RECORD_INUSE;
    record->attributes = other.record->attributes & ~ownState;
    record->position = other.record->position;
    recordText() = other.recordText();
    recordIcon() = other.recordIcon();
}

void ICnrObj::setFirstIcon(const IResourceId& icon)
{
    if (icon.id())
        recordIcon() = icon.resourceLibrary().loadIcon(icon);
}

ICnrObj* ICnrObj::objectCopy()
{
    // Copying as a plain ICnrObj would cut off the members of the derived class.
    if (is(hasOwnMembers))
        IException::throwLibraryError(LibraryMessage::copiedByOwnClassOnly,
                                      IExceptionLocation::in("icnrobj1", "ICnrObj::objectCopy()"));
    return new ICnrObj(*this);
}

void ICnrObj::setRecord(void* newRecord) { record = static_cast<RecordCore*>(newRecord); }

// ---- Ending

ICnrObj::~ICnrObj()
{
    set(isEnding);
    if (!is(leavesRecord))
        try {
            leaveContainers();
        } catch (const IException&) { // it is logged
        }
    // Both lie in the record and not in the object, so nothing else destroys them.
    recordText().~IString();
    recordIcon().~IPointerHandle();
    // Comes last, since it replaces the attributes with the one mark that deleteRecord() looks at.
    record->attributes = bitsIf(is(leavesRecord), RECORD_STAYS);
}

void ICnrObj::leaveContainers()
{
    const IResourceLock guard(ICnrCtlSet::lock());
    ICnrCtlSet::forEachWith(this, [this](ICnrCtl& container) { leave(container); });
    // An object that ends with others leaves the redrawing to the one whose deletion began it, so
    // that a whole tree needs one refresh.
    if (!is(isEndingWithOthers) && isRefreshOn())
        ICnrCtl::refreshPending();
}

// The last descendant goes first, so that none is left without its parent. The container may go
// with any of them.
void ICnrObj::leave(ICnrCtl& container)
{
    const IWindowWatch watch(container);
    ICnrCtl::ObjectCursor descendants(container, this, true);
    // Each round searches anew, because the object just ended has changed the container. The watch
    // is asked before the cursor, which needs the container.
    while (is(hasHadChildren) && !watch.isGone() && descendants.setToLast()) {
        ICnrObj* last = descendants.current();
        last->disableRefresh();
        last->endIn(container);
    }
    if (watch.isGone())
        return;
    container.isRefreshPending = true;
    container.removeObject(this, false);
}

// Deletes it with others. Among them may be one whose end has led there: that only leaves.
void ICnrObj::endIn(ICnrCtl& container)
{
    // Deleting it again would do nothing and leave it in the container, and the loop in leave()
    // would find it forever.
    if (is(isEnding))
        return leave(container);
    set(isEndingWithOthers);
    delete this;
}

// ---- What it shows

void ICnrObj::showChange()
{
    if (isRefreshOn())
        refresh();
}

void ICnrObj::setIcon(const IPointerHandle& icon)
{
    recordIcon() = icon;
    showChange();
}
void ICnrObj::setIcon(const IResourceId& icon) { setIcon(icon.resourceLibrary().loadIcon(icon)); }
void ICnrObj::setIcon(unsigned long iconId)
{
    iconId ? setIcon(IResourceId(iconId)) : void(recordIcon() = 0);
}

void ICnrObj::setIconText(const IString& iconText)
{
    recordText() = iconText;
    showChange();
}
void ICnrObj::setIconText(const char* iconText) { setIconText(IString(iconText)); }
void ICnrObj::setIconText(const IResourceId& iconText)
{
    setIconText(iconText.resourceLibrary().loadString(iconText));
}

IPointerHandle ICnrObj::icon() const { return recordIcon(); }
IString ICnrObj::iconText() const { return recordText(); }

// ---- State in one container or in all that hold it

template <class Action>
static void inContainersOf(const ICnrObj* object, ICnrCtl* container, const Action& action)
{
    if (container)
        action(*container);
    else
        ICnrCtlSet::forEachWith(object, action);
}

// Attributes given together count as present when one of them is. The answers of the containers
// are combined by and, so an object in none gets true.
IBase::Boolean ICnrObj::hasAttributes(unsigned long attributes, ICnrCtl* container) const
{
    bool everywhere = true;
    inContainersOf(this, container, [&](ICnrCtl& holder) {
        everywhere &= (holder.attributes(this) & attributes) != 0;
    });
    return everywhere;
}
IBase::Boolean ICnrObj::isInUse(ICnrCtl* container) const
{
    return hasAttributes(RECORD_INUSE, container);
}
IBase::Boolean ICnrObj::isWriteable(ICnrCtl* container) const
{
    // Negation turns all into any: if one of two containers has the object read-only,
    // hasAttributes() is false and the object counts as writeable.
    return !hasAttributes(RECORD_READONLY, container);
}
IBase::Boolean ICnrObj::isReadOnly(ICnrCtl* container) const { return !isWriteable(container); }
IBase::Boolean ICnrObj::isDropOnAble(ICnrCtl* container) const
{
    return hasAttributes(RECORD_DROPONABLE, container);
}
IBase::Boolean ICnrObj::isVisible(ICnrCtl* container) const
{
    return !hasAttributes(RECORD_HIDDEN, container);
}

// An object keeps its attributes for the containers that are still to take it in.
void ICnrObj::setAttributes(unsigned long attributesToClear, unsigned long attributesToSet,
                            ICnrCtl* container)
{
    if (container) {
        container->setAttributes(this, attributesToClear, attributesToSet);
        return;
    }
    record->attributes = (record->attributes & ~attributesToClear) | attributesToSet;
    inContainersOf(this, nullptr, [&](ICnrCtl& holder) {
        holder.setAttributes(this, attributesToClear, attributesToSet);
    });
}
void ICnrObj::enableDataUpdate(Boolean enable, ICnrCtl* container)
{
    // Clearing comes before setting, so to disable, the bit is named in both: it is cleared and
    // then set again.
    setAttributes(RECORD_READONLY, bitsIf(!enable, RECORD_READONLY), container);
}
void ICnrObj::disableDataUpdate(ICnrCtl* container) { enableDataUpdate(false, container); }
void ICnrObj::enableDrop(Boolean enable, ICnrCtl* container)
{
    setAttributes(RECORD_DROPONABLE, bitsIf(enable, RECORD_DROPONABLE), container);
}
void ICnrObj::disableDrop(ICnrCtl* container) { enableDrop(false, container); }

// Unlike setAttributes() this keeps nothing in the object's own record, so it has no effect on an
// object in no container.
void ICnrObj::setEmphasis(unsigned long emphasis, Boolean on, ICnrCtl* container)
{
    inContainersOf(this, container,
                   [&](ICnrCtl& holder) { holder.setEmphasis(this, emphasis, on); });
}
void ICnrObj::setInUse(Boolean inUse, ICnrCtl* container)
{
    setEmphasis(RECORD_INUSE, inUse, container);
}
void ICnrObj::removeInUse(ICnrCtl* container) { setInUse(false, container); }

void ICnrObj::setOpen(Boolean open) { setInUse(open); }
void ICnrObj::setClosed() { setOpen(false); }
IBase::Boolean ICnrObj::isOpen() const { return isInUse(); }
void ICnrObj::handleOpen(ICnrCtl*) { setOpen(); }

void ICnrObj::show(Boolean show, ICnrCtl* container)
{
    inContainersOf(this, container, [&](ICnrCtl& holder) { holder.setShown(*this, show); });
}
void ICnrObj::hide(ICnrCtl* container) { show(false, container); }

void ICnrObj::refresh(ICnrCtl* container, Boolean immediate)
{
    // Immediate drawing is for a named container only; with none named, each holder gets false.
    inContainersOf(this, container,
                   [&](ICnrCtl& holder) { holder.redraw(*this, immediate && container); });
}
