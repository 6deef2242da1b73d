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

// On one line, as a text that is pasted.
IBase::Boolean IDMEntryFieldItem::targetDrop(IDMTargetDropEvent&)
{
    auto* field = dynamic_cast<IEntryField*>(targetOperation()->targetWindow());
    if (field)
        field->setText(IString::change(IString::change(contents(), "\r", ""), "\n", " "));
    return field;
}
