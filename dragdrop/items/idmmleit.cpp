#include "idmmleit.hpp"
#include "idmsrcop.hpp"
#include "idmtgtop.hpp"
#include "imle.hpp"

static IString draggedText(const IMultiLineEdit& field)
{
    return field.hasSelectedText() ? field.selectedText() : field.text();
}

IDMMLEItem::IDMMLEItem(IDMSourceOperation* operation)
    : IDMTextItem(operation, draggedText(dynamic_cast<IMultiLineEdit&>(*operation->sourceWindow())))
{}

IBase::Boolean IDMMLEItem::generateSourceItems(IDMSourceOperation* operation)
{
    const auto* field = dynamic_cast<IMultiLineEdit*>(operation->sourceWindow());
    return field && field->textLength() && addTo(operation, new IDMMLEItem(operation));
}

// Of a text that is cut off the source must keep the whole.
IBase::Boolean IDMMLEItem::targetDrop(IDMTargetDropEvent&)
{
    auto* field = dynamic_cast<IMultiLineEdit*>(targetOperation()->targetWindow());
    if (!field)
        return false;
    const bool isWhole = field->textLength() + contentsSize() <= field->limit();
    field->insertText(contents(), contentsSize());
    return isWhole;
}
