#include "idmefit.hpp"
#include "idmsrcop.hpp"
#include "idmtgtop.hpp"
#include "ientryfd.hpp"

static IString draggedText(const IEntryField& field)
{
    return field.hasSelectedText() ? field.selectedText() : field.text();
}

IDMEntryFieldItem::IDMEntryFieldItem(IDMSourceOperation* operation)
    : IDMTextItem(operation, draggedText(dynamic_cast<IEntryField&>(*operation->sourceWindow())))
{}

// Passwords stay where they are, as with the clipboard.
IBase::Boolean IDMEntryFieldItem::generateSourceItems(IDMSourceOperation* operation)
{
    const auto* field = dynamic_cast<IEntryField*>(operation->sourceWindow());
    const bool isReadable = field && !(field->style() & IEntryField::unreadable.windowBits());
    return isReadable && !field->isEmpty() && addTo(operation, new IDMEntryFieldItem(operation));
}

// On one line, as a text that is pasted. Of one that is cut off the source must keep the whole.
IBase::Boolean IDMEntryFieldItem::targetDrop(IDMTargetDropEvent&)
{
    auto* field = dynamic_cast<IEntryField*>(targetOperation()->targetWindow());
    if (!field)
        return false;
    const IString line = IString::change(IString::change(contents(), "\r", ""), "\n", " ");
    const bool isWhole = line.length() <= field->limit();
    field->setText(line);
    return isWhole;
}
