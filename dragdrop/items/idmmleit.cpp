#include "idmmleit.hpp"
#include "idmsrcop.hpp"
#include "idmtgtop.hpp"
#include "imle.hpp"
#include "window/windows/windowwatch.h"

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

// Of a text that is cut off the source must keep the whole. Of several, the last comes first, and
// the others in front of it.
IBase::Boolean IDMMLEItem::targetDrop(IDMTargetDropEvent&)
{
    auto* field = dynamic_cast<IMultiLineEdit*>(targetOperation()->targetWindow());
    if (!field)
        return false;
    const bool isFirst = targetOperation()->numberOfItems() == 1;
    const IString text = isFirst ? contents() : "\n" + contents();
    const bool isWhole = field->textLength() + text.length() <= field->limit();
    const unsigned long place = field->cursorPosition();
    const IWindowWatch self(*field);
    field->insertText(text, text.length());
    if (!isFirst && !self.isGone())
        field->setCursorPosition(place);
    return isWhole;
}
