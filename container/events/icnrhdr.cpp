/*
 * Turns the notifications of a container into calls of the virtual callbacks. dispatchHandlerEvent
 * picks the event class by the notification code, and a change of emphasis is split further into
 * one call for each kind that changed. The default callbacks pass the news on to the object, after
 * checking that it is still in the container, and return false so that further handlers get their
 * turn. Only help answers the event itself, when it has a panel to show.
 */
#include "icnrhdr.hpp"
#include "handlercalls.h"
#include "icnrcol.hpp"
#include "icnrctl.hpp"
#include "ihelpwnd.hpp"
#include "ireslib.hpp"
#include "notificationcode.h"
#include "objectrecords.h"

ICnrHandler::ICnrHandler()
    : ITypedHandler(
          {HANDLER_CALLS("icnrhdr", ICnrHandler, ICnrCtl, 335, 358, 324, 347), "container != 0"})
{}

static ICnrCtl* containerOf(const IControlEvent& event)
{
    // This is null when the control has no window object or isn't an ICnrCtl, so callers have to
    // test it.
    return dynamic_cast<ICnrCtl*>(event.controlWindow());
}

IBase::Boolean ICnrHandler::dispatchHandlerEvent(IEvent& event)
{
    if (event.eventId() != WM_CONTROL)
        return false;
    const IControlEvent told(event);
    const Notification notification = notificationOf(told);
    // Codes are told apart only within one window class: the same number from another kind of
    // control would mean something else.
    if (notification.windowClass != CLASS_CONTAINER)
        return false;
    switch (notification.code) {
    case CNN_ENTER:
        return offerAs<ICnrEnterEvent>(event, [this](auto& own) { return enter(own); });
    case CNN_EMPHASIS:
        return offerAs<ICnrEmphasisEvent>(event,
                                          [this](auto& own) { return emphasisChanged(own); });
    case CNN_SCROLL:
        return offerAs<ICnrScrollEvent>(event, [this](auto& own) { return scrolled(own); });
    case CNN_DELTA:
        return offerAs<ICnrQueryDeltaEvent>(event, [this](auto& own) { return queryDelta(own); });
    case CNN_HELP:
        return offerAs<ICnrHelpEvent>(event, [this](auto& own) { return help(own); });
    case CNN_COLLAPSE:
        // For these two the second parameter leads to the object itself, not to a record about the
        // change, so the callbacks get object and container directly.
        return collapsed(objectIn(event.parameter2()), containerOf(told));
    case CNN_EXPAND:
        return expanded(objectIn(event.parameter2()), containerOf(told));
    default:
        return false;
    }
}

// Other handlers are to hear of it, too.
IBase::Boolean ICnrHandler::emphasisChanged(ICnrEmphasisEvent& event)
{
    // One event can carry several changes. If the cursor moves to an object and selects it at
    // once, cursoredChanged runs first and selectedChanged after it. Their results are dropped, so
    // returning true from one of them holds back neither the next callback nor the next handler.
    if (event.changed(ICnrEmphasisEvent::cursored))
        cursoredChanged(event);
    if (event.changed(ICnrEmphasisEvent::inUse))
        inUseChanged(event);
    if (event.changed(ICnrEmphasisEvent::selected))
        selectedChanged(event);
    return false;
}

// ---- What happens unless a program wants something else

// Handlers that heard it before may have deleted the object or taken it out.
static bool isThere(const ICnrObj* object, const ICnrCtl* container)
{
    // An event without an object, or from a control that isn't an ICnrCtl, ends here before the
    // container is asked.
    return object && container && container->containsObject(object);
}

IBase::Boolean ICnrHandler::enter(ICnrEnterEvent& event)
{
    ICnrObj* const object = event.object();
    ICnrCtl* const container = containerOf(event);
    if (isThere(object, container))
        object->handleOpen(container);
    return false;
}

// Tells the object its state now.
static void tell(const ICnrEmphasisEvent& event, bool (ICnrCtl::*query)(const ICnrObj*) const,
                 void (ICnrObj::*hook)(ICnrCtl*, bool))
{
    ICnrObj* const object = event.object();
    ICnrCtl* const container = containerOf(event);
    // The event says that an emphasis changed, not which way. The query supplies that: the object
    // that lost the cursor gets false in handleCursored, and the one that has it now gets true.
    // The check is made anew for each hook, as an earlier callback for the same event may have
    // removed the object.
    if (isThere(object, container))
        (object->*hook)(container, (container->*query)(object));
}
IBase::Boolean ICnrHandler::selectedChanged(ICnrEmphasisEvent& event)
{
    tell(event, &ICnrCtl::isSelected, &ICnrObj::handleSelected);
    return false;
}
IBase::Boolean ICnrHandler::inUseChanged(ICnrEmphasisEvent& event)
{
    tell(event, &ICnrCtl::isInUse, &ICnrObj::handleInUse);
    return false;
}
IBase::Boolean ICnrHandler::cursoredChanged(ICnrEmphasisEvent& event)
{
    tell(event, &ICnrCtl::isCursored, &ICnrObj::handleCursored);
    return false;
}

IBase::Boolean ICnrHandler::collapsed(ICnrObj* object, ICnrCtl* container)
{
    if (isThere(object, container))
        object->handleCollapsed(container);
    return false;
}
IBase::Boolean ICnrHandler::expanded(ICnrObj* object, ICnrCtl* container)
{
    if (isThere(object, container))
        object->handleExpanded(container);
    return false;
}

IBase::Boolean ICnrHandler::scrolled(ICnrScrollEvent&) { return false; }
IBase::Boolean ICnrHandler::queryDelta(ICnrQueryDeltaEvent&) { return false; }

IBase::Boolean ICnrHandler::help(ICnrHelpEvent& event)
{
    const IWindow* const container = event.controlWindow();
    IHelpWindow* const window = container ? IHelpWindow::helpWindow(container) : nullptr;
    const IContainerColumn* const column = event.column();
    const ICnrObj* const object = event.object();
    // An edited column goes before the object, even if it has no panel: with a column of helpId 0
    // and an object of helpId 20, panel is 0 and nothing is shown.
    const unsigned long panel = column ? column->helpId() : object ? object->helpId() : 0;
    // Returning false leaves the request to other handlers.
    if (!window || !panel)
        return false;
    window->show(IResourceId(panel));
    event.setResult(true);
    return true;
}
