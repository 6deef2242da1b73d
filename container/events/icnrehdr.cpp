/*
 * Accompanies the editing of a container's text from start to end. beginEdit() wraps the control's
 * edit window in a field object and notes it in the container with the column and object;
 * reallocateString() makes room if the text has changed; endEdit() clears the notes and deletes
 * the field. As the field is kept in the container, the events can read the new text from it until
 * then.
 */
#include "icnrehdr.hpp"
#include "handlercalls.h"
#include "icnrcol.hpp"
#include "icnrctl.hpp"
#include "imle.hpp"
#include "notificationcode.h"
#include "platform/controls/container.h"
#include <cstddef>

ICnrEditHandler::ICnrEditHandler(Boolean hasPlainCellTexts)
    : ITypedHandler({HANDLER_CALLS("icnrehdr", ICnrEditHandler, ICnrCtl, 258, 271, 283, 295),
                     "container != 0"}),
      hasPlainCellTexts(hasPlainCellTexts)
{}

ICnrEditHandler& ICnrEditHandler::setEditFieldHandler(IHandler* handler)
{
    // Only the pointer is kept, so the handler must outlive its use. Change it between edits:
    // endEdit() detaches the one that is set at that time.
    fieldHandler = handler;
    return *this;
}

IBase::Boolean ICnrEditHandler::dispatchHandlerEvent(IEvent& event)
{
    // A key that the edit field has no use for. The container has none yet.
    if (event.eventId() == WM_CHAR) {
        const auto* const container = dynamic_cast<ICnrCtl*>(event.window());
        const IWindow* const field = container ? container->editField() : nullptr;
        return field && field->isValid(); // else its edit ended without this handler
    }
    if (event.eventId() != WM_CONTROL)
        return false;
    const Notification notification = notificationOf(IControlEvent(event));
    // The same code can mean something else from another class of control.
    if (notification.windowClass != CLASS_CONTAINER)
        return false;
    switch (notification.code) {
    case CNN_BEGINEDIT:
        return offerAs<ICnrBeginEditEvent>(event, [this](auto& own) { return beginEdit(own); });
    case CNN_REALLOC:
        return offerAs<ICnrReallocStringEvent>(event,
                                               [this](auto& own) { return reallocateString(own); });
    case CNN_ENDEDIT:
        return offerAs<ICnrEndEditEvent>(event, [this](auto& own) {
            const ICnrCtl* const container = own.container();
            // The text is saved now because endEdit() deletes the field, and newText() must still
            // answer afterwards.
            if (container && container->editField())
                own.textOfField = container->editField()->text();
            if (ICnrObj* object = own.object())
                object->refresh(); // in all containers that hold it
            return endEdit(own);
        });
    default:
        return false;
    }
}

IMultiLineEdit* ICnrEditHandler::newEditField(const IWindowHandle& window)
{
    // The caller owns the result, which endEdit() or the next beginEdit() deletes.
    return new IMultiLineEdit(window);
}

IBase::Boolean ICnrEditHandler::beginEdit(ICnrBeginEditEvent& event)
{
    ICnrCtl* const container = event.container();
    const IWindowHandle window =
        container ? IWindow::handleWithParent(CID_EDIT, container->handle()) : IWindowHandle();
    IMultiLineEdit* const field = window ? newEditField(window) : nullptr;
    // Without a field the notification still counts as handled, and nothing is noted in the
    // container.
    if (!field)
        return true;
    delete container->editField(); // of an edit that ended without this handler
    container->setEditField(field);
    container->setEditedColumn(event.column());
    container->setEditedObject(event.object());
    if (fieldHandler)
        fieldHandler->handleEventsFor(field);
    return true;
}

// The objects' own texts are strings, also where a column shows them.
static bool isOwnText(const IContainerColumn& column)
{
    // Such a column points at the text member of the record itself.
    return column.dataOffset() == offsetof(RecordCore, text);
}

IBase::Boolean ICnrEditHandler::reallocateString(ICnrReallocStringEvent& event)
{
    // The result stays unset here, since an unchanged text needs no copying.
    if (event.newText() == event.currentText())
        return true;
    // Headings are plain arrays. Cells are so only if the constructor was told, and even then not
    // where the column shows the object's own text. isDetailsData() is true only with a column, so
    // it must be asked before the column is used.
    if (event.isLeftColumnTitle() || event.isRightColumnTitle() ||
        (hasPlainCellTexts && event.isDetailsData() && !isOwnText(*event.column())))
        event.allocateText();
    else
        event.resizeText();
    event.setResult(true);
    return true;
}

IBase::Boolean ICnrEditHandler::endEdit(ICnrEndEditEvent& event)
{
    ICnrCtl* const container = event.container();
    IMultiLineEdit* const field = container ? container->editField() : nullptr;
    if (!field)
        return true;
    // The handler is detached while the field still exists, and the container forgets the field
    // before it is deleted, so that editField() never returns a dead one.
    if (fieldHandler)
        fieldHandler->stopHandlingEventsFor(field);
    container->setEditField(nullptr);
    container->setEditedColumn(nullptr);
    container->setEditedObject(nullptr);
    delete field;
    return true;
}
