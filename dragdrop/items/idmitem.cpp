/*
 * Keeps what is known about one dragged thing, at either end of a drag, and matches it with the
 * system's record, a DragItem. At the source, fillDragItem() writes the members and the item's
 * address into a record, and while isRecorded() holds, the setters pass changes on to it. At the
 * target a second item is built from that record, with its texts read back from string handles.
 * When both ends are in one process, sourceItemOf() follows the address in the record to the first
 * item. Derived classes supply the data and answer the events.
 */
#include "idmitem.hpp"
#include "idmsrcop.hpp"
#include "idmtgtop.hpp"
#include "iexcept.hpp"
#include "iwindow.hpp"
#include "platform/kernel/characters.h"
#include "platform/services/drag.h"
#include "windowprocess.h"

IDMItem::IDMItem(IDMSourceOperation* operation, const IString& types,
                 unsigned long supportedOperations, unsigned long attributes)
    : operations(supportedOperations), itsAttributes(attributes), itsTypes(types),
      atSource(IDMSourceOperation::Handle::sharing(operation))
{
    if (operation)
        setSourceWindowHandle(operation->sourceWindowHandle());
}

// The record is kept by its address, not copied: sourceObject() and sourceItemOf() read it later,
// so it must last as long as they are asked.
IDMItem::IDMItem(IDMTargetOperation* operation, DragItem* item)
    : operations(item->operations), itsAttributes(item->attributes), source(item->source),
      offset(item->imageX, item->imageY), itsContainerName(stringFromHandle(item->containerName)),
      itsSourceName(stringFromHandle(item->sourceName)),
      itsTargetName(stringFromHandle(item->targetName)), itsTypes(stringFromHandle(item->types)),
      itsRMFs(normalizedRMFs(stringFromHandle(item->renderings))),
      atTarget(IDMTargetOperation::Handle::sharing(operation)), record(item)
{
    // The same window at both ends means that the source's item can be within reach, and then both
    // items are marked. Without one neither is.
    if (!operation || operation->sourceWindowHandle() != operation->targetWindowHandle())
        return;
    if (IDMItem* original = sourceItemOf(*this))
        original->isSameWindow = isSameWindow = true;
}

// A copy points to the same record but lies at another address, so isRecorded() is false for it:
// it neither writes to the record nor clears its id when it goes.
IDMItem::IDMItem(const IDMItem& other) = default;
IDMItem& IDMItem::operator=(const IDMItem& other) = default;

// An exception for an empty handle names this operator.
static const IDMItem& itemOf(const IDMItem::Handle& handle) { return *handle.operator->(); }

IDMItem::IDMItem(const Handle& other) : IDMItem(itemOf(other)) {}

IDMItem::Handle IDMItem::operator=(const Handle& other)
{
    *this = itemOf(other);
    return Handle::sharing(this);
}

// Nobody may ask for it by its id any more.
IDMItem::~IDMItem()
{
    // An id of 0 is what sourceItemOf() takes for no item. The target's item must leave the id
    // alone, as it belongs to the source's.
    if (atSource && isRecorded())
        record->id = 0;
}

// ---- Where it comes from

IWindowHandle IDMItem::sourceWindowHandle() const { return source; }
IWindow* IDMItem::sourceWindow() const { return IWindow::windowWithHandle(source, true); }
IString IDMItem::containerName() const { return itsContainerName; }
IString IDMItem::sourceName() const { return itsSourceName; }
IString IDMItem::targetName() const { return itsTargetName; }

void IDMItem::setSourceWindowHandle(const IWindowHandle& window)
{
    source = window;
    if (isRecorded())
        record->source = window;
}
void IDMItem::setContainerName(const char* name)
{
    itsContainerName = name;
    recordText(&DragItem::containerName, itsContainerName);
}
void IDMItem::setSourceName(const char* name)
{
    itsSourceName = name;
    recordText(&DragItem::sourceName, itsSourceName);
}
void IDMItem::setTargetName(const char* name)
{
    itsTargetName = name;
    recordText(&DragItem::targetName, itsTargetName);
}

// Each constructor sets one of the two operations, so an item at the source has no target
// operation and the other way round.
IDMSourceOperation* IDMItem::sourceOperation() const { return atSource ? &*atSource : nullptr; }
IDMTargetOperation* IDMItem::targetOperation() const { return atTarget ? &*atTarget : nullptr; }

// ---- Attributes and operations

unsigned long IDMItem::attributes() const { return itsAttributes; }
unsigned long IDMItem::supportedOperations() const { return operations; }
IPoint IDMItem::imageOffset() const { return offset; }
IBase::Boolean IDMItem::isOpen() const { return attributes() & open; }
IBase::Boolean IDMItem::isReference() const { return attributes() & reference; }
IBase::Boolean IDMItem::isGroup() const { return attributes() & group; }
IBase::Boolean IDMItem::isContainer() const { return attributes() & container; }
IBase::Boolean IDMItem::isOnRemovableMedia() const { return attributes() & removableMedia; }
IBase::Boolean IDMItem::requiresPreparation() const { return attributes() & prepare; }
void IDMItem::setRequiresPreparation(Boolean on) { setAttribute(prepare, on); }
void IDMItem::setOpen(Boolean on) { setAttribute(open, on); }
void IDMItem::setReference(Boolean on) { setAttribute(reference, on); }
void IDMItem::setGroup(Boolean on) { setAttribute(group, on); }
void IDMItem::setContainer(Boolean on) { setAttribute(container, on); }
void IDMItem::setOnRemovableMedia(Boolean on) { setAttribute(removableMedia, on); }

IBase::Boolean IDMItem::canBeCopied() const { return supportedOperations() & copyable; }
IBase::Boolean IDMItem::canBeLinked() const { return supportedOperations() & linkable; }
IBase::Boolean IDMItem::canBeMoved() const { return supportedOperations() & moveable; }
void IDMItem::enableCopy(Boolean on) { setSupported(copyable, on); }
void IDMItem::enableLink(Boolean on) { setSupported(linkable, on); }
void IDMItem::enableMove(Boolean on) { setSupported(moveable, on); }
// The format makes no difference here, so setSelectedRMF() leaves the operations as they were.
unsigned long IDMItem::supportedOperationsFor(const IString&) const
{
    return supportedOperations();
}

void IDMItem::setAttribute(unsigned long attribute, Boolean on)
{
    // With attributes of 5, turning 4 off gives 1, and turning 2 on gives 7. The other bits stay.
    itsAttributes = on ? itsAttributes | attribute : itsAttributes & ~attribute;
    recordFlags();
}
void IDMItem::setSupported(unsigned long operation, Boolean on)
{
    operations = on ? operations | operation : operations & ~operation;
    recordFlags();
}

// ---- Types

IString IDMItem::types() const { return itsTypes; }
IBase::Boolean IDMItem::hasType(const char* type) const { return types().includes(type); }

IString IDMItem::trueType() const
{
    const IString all = types();
    // Positions count from 1, and 0 means that there is no comma. In "Text,Unknown" it is at 5,
    // and the first 4 characters are the true type.
    const unsigned comma = all.indexOf(',');
    return comma ? all.subString(1, comma - 1) : all;
}

void IDMItem::setTrueType(const char* type)
{
    const IString old = trueType();
    // One change, from the start, replaces the first type and spares an equal one further on:
    // "A,B,A" with C becomes "C,B,A". An empty list has nothing to replace and takes the type as
    // its whole text.
    setTypes(old.length() ? IString::change(itsTypes, old, type, 1, 1) : IString(type));
}

void IDMItem::setTypes(const char* types)
{
    itsTypes = types;
    recordText(&DragItem::types, itsTypes);
}

void IDMItem::addType(const char* type)
{
    IString all = itsTypes;
    appendToken(all, type);
    setTypes(all);
}

void IDMItem::removeType(const char* type) { setTypes(removeToken(itsTypes, type)); }

// ---- Rendering mechanisms and formats

IString IDMItem::rmfs() const { return itsRMFs; }

IString IDMItem::nativeRMF() const
{
    // No formats give an empty text, by which setNativeRMF() knows that there is nothing to
    // replace.
    return itsRMFs.length() ? rmfFrom(nativeRM(), nativeRF()) : IString();
}
IString IDMItem::nativeRM() const
{
    unsigned position = 1;
    return nextToken(itsRMFs, position);
}
IString IDMItem::nativeRF() const
{
    unsigned position = 1;
    // The mechanism is read just to move the position on to the format behind it.
    nextToken(itsRMFs, position);
    return nextToken(itsRMFs, position);
}

IBase::Boolean IDMItem::supportsRMFs(const IString& others) const
{
    // The others are normalized first, so that the same pair written in another way still matches.
    return matchingRMFs(rmfs(), normalizedRMFs(others), true).length();
}
IBase::Boolean IDMItem::supportsRMF(const char* mechanisms, const char* formats) const
{
    return matchingRMFs(rmfs(), rmfsFrom(mechanisms, formats), true).length();
}

void IDMItem::setNativeRMF(const IString& rmf)
{
    // The old pair has to be read before the list changes, for it is the pattern that is replaced.
    // An empty new one leaves the list as it is.
    const IString old = nativeRMF();
    if (rmf.length())
        itsRMFs = old.length() ? IString::change(itsRMFs, old, rmf, 1, 1) : rmf;
    recordText(&DragItem::renderings, compressedRMFs(itsRMFs));
}
void IDMItem::setNativeRMF(const char* mechanism, const char* format)
{
    setNativeRMF(rmfFrom(mechanism, format));
}

void IDMItem::setRMFs(const IString& rmfs)
{
    // The member has the normalized form, which the token functions here read, and the record the
    // compressed one. The target's constructor normalizes that again.
    itsRMFs = normalizedRMFs(rmfs);
    recordText(&DragItem::renderings, compressedRMFs(itsRMFs));
}
void IDMItem::addRMFs(const IString& rmfs)
{
    IString all = itsRMFs;
    appendToken(all, normalizedRMFs(rmfs));
    setRMFs(all);
}
void IDMItem::addRMFs(const char* mechanisms, const char* formats)
{
    addRMFs(rmfsFrom(mechanisms, formats));
}
void IDMItem::removeRMFs(const IString& rmf) { setRMFs(removeToken(itsRMFs, rmf)); }
void IDMItem::removeRMF(const char* mechanism, const char* format)
{
    removeRMFs(rmfFrom(mechanism, format));
}

void IDMItem::setSelectedRMF(const IString& rmf)
{
    // Unlike setSupported(), this changes the item alone and leaves the operations in the record.
    chosenRMF = rmf;
    operations = supportedOperationsFor(chosenRMF);
}

// ---- The data

IBase::Boolean IDMItem::sourceRender(IDMSourceRenderEvent&) { return false; }
// False tells that the item has done nothing about the event. A class that can do more overrides
// the one it needs, as container items do with targetDrop().
IBase::Boolean IDMItem::sourcePrepare(IDMSourcePrepareEvent&) { return false; }
IBase::Boolean IDMItem::sourceEnd(IDMSourceEndEvent&) { return false; }
IBase::Boolean IDMItem::sourceDiscard(IDMSourceDiscardEvent&) { return false; }
IBase::Boolean IDMItem::sourcePrint(IDMSourcePrintEvent&) { return false; }
IBase::Boolean IDMItem::targetDrop(IDMTargetDropEvent&) { return false; }
IBase::Boolean IDMItem::targetEnd(IDMTargetEndEvent&) { return false; }

// Asking is enough to create an image, so itsImage has a value afterwards even if nobody sets one.
IDMImage& IDMItem::image() { return itsImage ? *itsImage : itsImage.emplace(); }
void IDMItem::setImage(const IDMImage& image) { this->image() = image; }

IString IDMItem::contents() const { return data; }
unsigned long IDMItem::contentsSize() const { return contents().length(); }
IBase::Boolean IDMItem::setContents(const IString& contents)
{
    data = contents;
    return true;
}
void* IDMItem::object() const { return itsObject; }
void IDMItem::setObject(void* object) { itsObject = object; }

IString IDMItem::shortContents() const
{
    // Empty also when the text doesn't fit. One with a zero character is refused, because as a C
    // string it would end there.
    const IString all = contents();
    if (all.length() > LONGEST_DRAG_TEXT || all.includes('\0'))
        return {};
    // The conversion can change the length, so the converted text is measured, too. What is
    // returned is still the unconverted one.
    const std::string forOthers = hostText(std::string(static_cast<const char*>(all)));
    return forOthers.size() <= LONGEST_DRAG_TEXT ? all : IString();
}

unsigned long IDMItem::sourceObject() const
{
    // With any other format chosen, the id isn't taken for an object, and the answer is 0.
    // setSelectedRMF() must have been called before.
    const bool isObject = chosenRMF == rmfFrom(IDM::rmObject, IDM::rfObject);
    return isObject && record ? record->id : 0;
}

// ---- The system's record

void IDMItem::fillDragItem(DragItem& item) const
{
    // The address is even, which sets it apart from the odd ids that sourceItemOf() turns away.
    item.id = reinterpret_cast<unsigned long>(this);
    item.source = static_cast<WindowHandle>(sourceWindowHandle().value());
    item.types = handleFromString(types());
    item.renderings = handleFromString(compressedRMFs(rmfs()));
    item.targetName = handleFromString(targetName());
    // The record keeps 16 bits: an offset of 40000 would arrive as -25536. Container items
    // therefore take it from the source's item where they can reach that.
    item.imageX = static_cast<int16_t>(imageOffset().x());
    item.imageY = static_cast<int16_t>(imageOffset().y());
    item.attributes = static_cast<uint16_t>(attributes());
    item.operations = static_cast<uint16_t>(supportedOperations());

    // The target reads at most LONGEST_DRAG_TEXT characters of each text, so a longer folder would
    // lose its end. Its last part can go to the front of the name instead: joined, the two still
    // give the same path.
    IString folder = containerName(), name = sourceName();
    if (folder.length() > LONGEST_DRAG_TEXT && folder.lastIndexOf('/') == folder.length()) {
        const IString path = folder + name;
        const auto start = static_cast<unsigned>(startOfFileName(static_cast<const char*>(path)));
        // What is still too long is cut, and then best leads nowhere: in the middle of a folder's
        // name, not behind it.
        if (path.length() - start <= LONGEST_DRAG_TEXT || start == LONGEST_DRAG_TEXT) {
            // With a start of 200, characters 1 to 200 become the folder and those from 201 on the
            // name.
            folder = path.subString(1, start);
            name = path.subString(start + 1);
        }
    }
    item.containerName = handleFromString(folder);
    item.sourceName = handleFromString(name);
}

bool IDMItem::isRecorded() const
{
    // Having a record isn't enough: the target's item has one as well, but with the address of the
    // source's item in it.
    return record && record->id == reinterpret_cast<unsigned long>(this);
}

void IDMItem::recordText(unsigned long DragItem::*field, const IString& text) const
{
    // Addresses of two processes can be equal by chance, so the id alone doesn't prove that this
    // is the source. Before the item is recorded nothing is lost, as fillDragItem() reads the
    // members later.
    if (atSource && isRecorded())
        setHSTR(record->*field, handleFromString(text));
}

void IDMItem::recordFlags() const
{
    if (!isRecorded())
        return;
    record->attributes = static_cast<uint16_t>(itsAttributes);
    record->operations = static_cast<uint16_t>(operations);
}

// The record holds its address. Odd ids belong to what came from programs of other toolkits.
IDMItem* IDMItem::sourceItemOf(const IDMItem& item)
{
    // An item at the source is no copy of another, and an id of 0 is left by one that has been
    // deleted.
    if (item.atSource || !item.atTarget || !item.record || !item.record->id || item.record->id % 2)
        return nullptr;
    // The address means something in its own process only. Without the test for 0, two windows
    // that have both gone would count as one process.
    const uint32_t source = processOf(item.source); // 0 when its window has gone
    if (!source || source != processOf(item.atTarget->targetWindowHandle()))
        return nullptr;
    return reinterpret_cast<IDMItem*>(item.record->id);
}

IDMItem::Handle IDMItem::sourceItemFor(const Handle& item)
{
    // The handle is empty when there is no such item in this process. Callers have to test it
    // before use.
    return Handle::sharing(sourceItemOf(itemOf(item)));
}

IBase::Boolean IDMItem::generateSourceItems(IDMSourceOperation* operation)
{
    // The plain item supports no operation and has an unknown type. Classes with something to drag
    // have their own function for this.
    operation->addItem(new IDMItem(operation, IDM::unknown, none, noAttributes));
    return true;
}

IStringHandle IDMItem::handleFromString(const IString& text)
{
    // An empty text needs no handle: 0 stands for it, and setHSTR() never frees a 0.
    if (!text.length())
        return 0;
    const TextHandle handle = DrgAddStrHandle(text);
    if (!handle)
        IException::throwGUIError(
            "DrgAddStrHandle",
            IExceptionLocation::in("idmitem", "IDMItem::handleFromString(IString)", 1749));
    return handle;
}

IString IDMItem::stringFromHandle(const IStringHandle& handle)
{
    // One more for the ending zero. The buffer starts out empty, so that a handle without a text
    // gives an empty one.
    char text[LONGEST_DRAG_TEXT + 1] = "";
    DrgQueryStrName(handle, sizeof text, text);
    return text;
}

void IDMItem::setHSTR(unsigned long& field, const IStringHandle& handle)
{
    // The new handle is in the field before the old one is freed. If that fails and throws, the
    // record still holds a valid handle.
    const TextHandle old = std::exchange(field, handle.value());
    if (old && !DrgDeleteStrHandle(old))
        IException::throwGUIError(
            "DrgDeleteStrHandle",
            IExceptionLocation::in("idmitem",
                                   "IDMItem::setHSTR(unsigned long&,const IStringHandle&)", 2133));
}
