// Opening and closing the edit of a text where it stands.
#include "icnrcol.hpp"
#include "icnrctl.hpp"
#include "iexcept.hpp"
#include "imle.hpp"
#include "objectrecords.h"
#include "platform/window/window.h"
#include "windowwatch.h"

// Starts and ends editing in place by exchanging messages with the container window. closeEdit()
// merely posts its request, so that request may still lie in the queue when the next edit is asked
// for. The functions that begin an edit therefore drain the queue of such requests first and send
// a single close at once; a request left waiting would otherwise end the new edit. They then open
// through openEdit(), which drops the noted column again if the window refuses.
bool ICnrCtl::takeRequestsToClose() const
{
    bool hasAny = false;
    QueueMessage request;
    // Taking out all of them turns several calls of closeEdit() into one close.
    while (WinPeekMsg(0, &request, handle(), CM_CLOSEEDIT, CM_CLOSEEDIT, true))
        hasAny = true;
    return hasAny;
}

// What was asked for before comes before all else.
void ICnrCtl::closeWaitingEdit() const
{
    if (takeRequestsToClose())
        sendEvent(CM_CLOSEEDIT);
}

ICnrCtl& ICnrCtl::closeEdit()
{
    postEvent(CM_CLOSEEDIT);
    return *this;
}

void ICnrCtl::openEdit(ICnrObj* object, IContainerColumn* column, unsigned long part,
                       const ICaller& caller)
{
    const EditData edit{.size = sizeof edit,
                        .container = static_cast<WindowHandle>(handle()),
                        .record = object ? object->recordCore() : nullptr,
                        .field = column ? column->fieldInfo() : nullptr,
                        .part = static_cast<std::uint32_t>(part)};
    const IWindowWatch self(*this);
    if (sendEvent(CM_OPENEDIT, &edit) || self.isGone()) // who hears of it may delete it
        return;
    setEditedColumn(nullptr);
    IException::throwGUIError("CM_OPENEDIT", IExceptionLocation::in("icnrctla", caller));
}

// Who hears that the edit before has ended may delete the container or the object, or go on with
// something else.
ICnrCtl& ICnrCtl::editObject(ICnrObj* object, IContainerColumn* column)
{
    const IWindowWatch self(*this);
    // An object that was not here beforehand is still passed on; only one that vanished during the
    // close stops the edit.
    const bool wasHere = object && containsObject(object);
    const auto isEditing = [this] { return fieldOfEdit && fieldOfEdit->isValid(); };
    if (takeRequestsToClose() || isEditing())
        sendEvent(CM_CLOSEEDIT);
    // An edit that is valid at this point either did not end or was begun by a listener, and it is
    // left as it is.
    if (self.isGone() || isEditing() || (wasHere && !containsObject(object)))
        return *this;

    setEditedColumn(column);
    // Without a column, the container's own id stands for the part to edit.
    unsigned long part = id();
    if (column)
        part = isColumnRight(column) ? CID_RIGHTDETAILS : CID_LEFTDETAILS;
    openEdit(object, column, part, "ICnrCtl::editObject(ICnrObj*,IContainerColumn*)");
    return *this;
}

ICnrCtl& ICnrCtl::editColumnTitle(IContainerColumn* column)
{
    closeWaitingEdit();
    setEditedColumn(column);
    openEdit(nullptr, column, isColumnRight(column) ? CID_RIGHTHEADINGS : CID_LEFTHEADINGS,
             "ICnrCtl::editColumnTitle(IContainerColumn*)");
    return *this;
}

ICnrCtl& ICnrCtl::editContainerTitle()
{
    closeWaitingEdit();
    openEdit(nullptr, nullptr, CID_TITLE, "ICnrCtl::editContainerTitle()");
    return *this;
}

ICnrCtl& ICnrCtl::setEditedObject(ICnrObj* object)
{
    objectInEdit = object;
    return *this;
}
ICnrCtl& ICnrCtl::setEditedColumn(IContainerColumn* column)
{
    columnInEdit = column;
    return *this;
}
ICnrCtl& ICnrCtl::setEditField(IMultiLineEdit* field)
{
    fieldOfEdit = field;
    return *this;
}
