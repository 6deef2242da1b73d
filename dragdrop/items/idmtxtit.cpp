#include "idmtxtit.hpp"
#include "idmimage.hpp"
#include "idmsrcop.hpp"
#include "idmtgtop.hpp"
#include "ientryfd.hpp"
#include "imle.hpp"
#include "platform/services/drag.h"

// Short text travels as the item's name.
IDMTextItem::IDMTextItem(IDMSourceOperation* operation, const IString& text)
    : IDMItem(operation, IDM::text, copyable | moveable, noAttributes)
{
    setContents(text);
    setSourceName(shortContents());
    const bool isShort = sourceName().length();
    setRMFs(rmfsFrom(IDM::rmLibrary,
                     processFormat() + "," + (isShort ? IDM::rfText : IDM::rfSharedMemory)));
    setRequiresPreparation(!isShort);
    setImage(IDMImage(ISystemPointerHandle(ISystemPointerHandle::text)));
}

static bool isReadOnly(const IWindow* field)
{
    if (const auto* line = dynamic_cast<const IEntryField*>(field))
        return line->isReadOnly();
    const auto* lines = dynamic_cast<const IMultiLineEdit*>(field);
    return lines && lines->isReadOnly();
}

static unsigned long roomIn(const IWindow* field)
{
    if (const auto* line = dynamic_cast<const IEntryField*>(field))
        return line->limit();
    const auto* lines = dynamic_cast<const IMultiLineEdit*>(field);
    return lines ? lines->limit() - lines->textLength() : ~0UL;
}

// As far as it is known before the drop: what is too long for a name travels without one.
static unsigned long leastLength(const IDMItem& text)
{
    const unsigned long length = text.containerName().length() + text.sourceName().length();
    return length ? length : LONGEST_DRAG_TEXT + 1;
}

IDMTextItem::IDMTextItem(const Handle& item) : IDMItem(item)
{
    const bool isCommand = hasType(IDM::menuItem); // with a text that nobody wants elsewhere
    if (isCommand || (targetOperation() && isReadOnly(targetOperation()->targetWindow()))) {
        setRMFs({});
        return;
    }
    // Other things of this process, such as the objects of containers, have no text to give.
    const Handle original = sourceItemFor(item);
    const bool isWithoutText = original && !original->contents().length();
    const IString formats = (isWithoutText ? IString() : processFormat() + ",") + IDM::rfText +
                            "," + IDM::rfSharedMemory;
    setRMFs(matchingRMFs(normalizedRMFs(IString::change(rmfs(), " ", "")),
                         rmfsFrom(IDM::rmLibrary, formats)));
    // Some sources delete what they let go as a move, whatever they hear afterwards.
    if (targetOperation() && canBeCopied() &&
        leastLength(*this) > roomIn(targetOperation()->targetWindow()))
        enableMove(false);
}

void* IDMTextItem::object() const { return const_cast<IString*>(&ownContents()); }

IBase::Boolean IDMTextItem::addTo(IDMSourceOperation* operation, IDMTextItem* item)
{
    operation->addItem(item);
    operation->setImageStyle(IDMSourceOperation::allImages);
    return true;
}
