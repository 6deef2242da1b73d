#include "idmmleit.hpp"
#include "idmsrcop.hpp"
#include "idmtgtop.hpp"
#include "imle.hpp"
#include "platform/controls/multilineedit.h"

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

// At the cursor. Of a text that is too long as much as there is room for, as when it is pasted.
IBase::Boolean IDMMLEItem::targetDrop(IDMTargetDropEvent&)
{
    auto* field = dynamic_cast<IMultiLineEdit*>(targetOperation()->targetWindow());
    if (!field)
        return false;
    const IWindowHandle window = field->handle();
    const unsigned long cursor = field->cursorPosition();
    window.sendEvent(MLM_SETSEL, cursor, cursor);
    window.sendEvent(MLM_INSERT, static_cast<const char*>(contents()));
    return true;
}
