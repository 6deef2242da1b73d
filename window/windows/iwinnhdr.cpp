/*
 * Tells the observers of a window what its messages report. dispatchHandlerEvent() picks a
 * notification id and its data by message, with attributeFor() translating presentation parameters
 * and notifyOfPosition() splitting one position message into up to three notifications. It returns
 * false in every case, so a message that was notified still counts as not dealt with.
 */
#include "iwinnhdr.hpp"
#include "iwindow.hpp"
#include "platform/window/window.h"

// With constinit the ids have their values before any dynamic initialization runs, so constructors
// of static objects in other sources can already use them.
constinit const INotificationId IWindow::deleteId = "IWindow::delete";
constinit const INotificationId IWindow::sizeId = "IWindow::size";
constinit const INotificationId IWindow::positionId = "IWindow::position";
constinit const INotificationId IWindow::visibleId = "IWindow::visible";
constinit const INotificationId IWindow::enableId = "IWindow::enable";
constinit const INotificationId IWindow::focusId = "IWindow::focus";
constinit const INotificationId IWindow::fontId = "IWindow::font";
constinit const INotificationId IWindow::commandId = "IWindow::command";
constinit const INotificationId IWindow::systemCommandId = "IWindow::systemCommand";
constinit const INotificationId IWindow::foregroundColorId = "IWindow::foregroundColor";
constinit const INotificationId IWindow::backgroundColorId = "IWindow::backgroundColor";
constinit const INotificationId IWindow::borderColorId = "IWindow::borderColor";
constinit const INotificationId IWindow::shadowColorId = "IWindow::shadowColor";
constinit const INotificationId IWindow::disabledForegroundColorId =
    "IWindow::disabledForegroundColor";
constinit const INotificationId IWindow::disabledBackgroundColorId =
    "IWindow::disabledBackgroundColor";
constinit const INotificationId IWindow::activeColorId = "IWindow::activeColor";
constinit const INotificationId IWindow::inactiveColorId = "IWindow::inactiveColor";
constinit const INotificationId IWindow::hiliteForegroundColorId = "IWindow::hiliteForegroundColor";
constinit const INotificationId IWindow::hiliteBackgroundColorId = "IWindow::hiliteBackgroundColor";

IWindowNotifyHandler& IWindowNotifyHandler::defaultHandler()
{
    // Created on the first call and never deleted, so the reference stays good even while static
    // objects are being destroyed at the end of the program.
    static IWindowNotifyHandler& handler = *new IWindowNotifyHandler;
    return handler;
}

static INotificationId attributeFor(unsigned long parameter)
{
    // The table holds addresses, as these are constants that a constexpr table can take; the id
    // itself is read when a row matches.
    static constexpr struct
    {
        unsigned long parameter;
        const INotificationId* id;
    } attributes[] = {
        {PP_FOREGROUND, &IWindow::foregroundColorId},
        {PP_BACKGROUND, &IWindow::backgroundColorId},
        {PP_BORDER, &IWindow::borderColorId},
        {PP_SHADOW, &IWindow::shadowColorId},
        {PP_DISABLED_FOREGROUND, &IWindow::disabledForegroundColorId},
        {PP_DISABLED_BACKGROUND, &IWindow::disabledBackgroundColorId},
        {PP_ACTIVE, &IWindow::activeColorId},
        {PP_INACTIVE, &IWindow::inactiveColorId},
        {PP_HILITE_FOREGROUND, &IWindow::hiliteForegroundColorId},
        {PP_HILITE_BACKGROUND, &IWindow::hiliteBackgroundColorId},
        {PP_FONT, &IWindow::fontId},
    };
    for (const auto& attribute : attributes)
        if (attribute.parameter == parameter)
            return *attribute.id;
    // A parameter without a row gives null, which the caller takes as nothing to notify.
    return nullptr;
}

// Each in the window system's own coordinates. An observer may delete the window, so it is looked
// up again before each.
static void notifyOfPosition(const IEvent& event, const WindowPosition& now)
{
    // Both values are copied into locals because the table below points to them, and they have to
    // last until the loop is done.
    const ISize size(now.cx, now.cy);
    const IPoint position(now.x, now.y);
    const struct
    {
        uint32_t flag;
        INotificationId id;
        IEventData data;
    } changes[] = {
        {POS_SIZE, IWindow::sizeId, &size},
        {POS_MOVE, IWindow::positionId, &position},
        {POS_SHOW | POS_HIDE, IWindow::visibleId, (now.flags & POS_SHOW) != 0},
    };
    // Copied as well, so the loop reads nothing from now once an observer has run.
    const uint32_t flags = now.flags;
    // The order is size, position, visibility. Flags of POS_SIZE | POS_SHOW give sizeId and then
    // visibleId with true; POS_HIDE alone gives visibleId with false.
    for (const auto& change : changes)
        if (flags & change.flag)
            if (IWindow* window = event.window())
                window->notifyObservers(INotificationEvent(change.id, *window, true, change.data));
}

IBase::Boolean IWindowNotifyHandler::dispatchHandlerEvent(IEvent& event)
{
    // A message may come for a handle without a window object, and then there is nobody to notify.
    IWindow* window = event.window();
    if (!window)
        return false;
    // Each case calls this at most once and doesn't touch the window afterwards, so one lookup is
    // enough here.
    auto notify = [window](INotificationId id, Boolean flag, const IEventData& data) {
        window->notifyObservers(INotificationEvent(id, *window, flag, data));
    };

    switch (event.eventId()) {
    case WM_ENABLE:
        // The low half of the first parameter is the new state: nonzero for enabled.
        notify(IWindow::enableId, true, event.parameter1().lowHalf());
        break;
    case WM_SETFOCUS:
        // For the focus it is the second parameter that tells: nonzero when the window gains it,
        // zero when it loses it.
        notify(IWindow::focusId, false, event.parameter2().lowHalf());
        break;
    case WM_COMMAND:
        // Observers get the address of the event itself, which they mustn't keep beyond the
        // handling of this message.
        notify(IWindow::commandId, false, &event);
        break;
    case WM_SYSCOMMAND:
        notify(IWindow::systemCommandId, false, &event);
        break;
    case WM_PRESPARAMCHANGED:
        if (INotificationId id = attributeFor(event.parameter1()))
            notify(id, true, 0);
        break;
    case WM_WINDOWPOSCHANGED:
        // The first parameter is the address of the system's position structure, hence the cast.
        notifyOfPosition(event,
                         *reinterpret_cast<const WindowPosition*>(event.parameter1().word()));
        break;
    }
    return false;
}
