#include "ictlhdr.hpp"
#include "notificationcode.h"

static constexpr Notification selections[] = {
    {CLASS_COMBOBOX, 4},    {CLASS_BUTTON, 1},     {CLASS_LISTBOX, 1},
    {CLASS_CONTAINER, 108}, {CLASS_VALUESET, 120},
};
static constexpr Notification enters[] = {
    {CLASS_COMBOBOX, 7},    {CLASS_BUTTON, 2},     {CLASS_LISTBOX, 5},
    {CLASS_CONTAINER, 106}, {CLASS_VALUESET, 121},
};

static bool isPushButton(WindowHandle button)
{
    static constexpr uint32_t kindMask = 0xF;
    return !(WinQueryWindowULong(button, QWL_STYLE) & kindMask);
}

// A container tells of every change of emphasis; this one is of the selection.
static bool changesSelection(const IControlEvent& event)
{
    static constexpr uint32_t selected = 0x1;
    struct EmphasisChange
    {
        WindowHandle container;
        void* record;
        uint32_t emphasis;
    };
    return reinterpret_cast<const EmphasisChange*>(event.parameter2().word())->emphasis & selected;
}

IBase::Boolean ISelectHandler::dispatchHandlerEvent(IEvent& event)
{
    if (event.eventId() != WM_CONTROL)
        return false;
    return offerAs<IControlEvent>(event, [this](IControlEvent& event) {
        const Notification notification = notificationOf(event);
        if (notification.windowClass == CLASS_BUTTON && isPushButton(event.controlHandle()))
            return false;
        if (isAmong(enters, notification))
            return enter(event);
        return isAmong(selections, notification) &&
               (notification.windowClass != CLASS_CONTAINER || changesSelection(event)) &&
               selected(event);
    });
}

IBase::Boolean ISelectHandler::enter(IControlEvent& event)
{
    return notificationOf(event).windowClass == CLASS_BUTTON && selected(event);
}
IBase::Boolean ISelectHandler::selected(IControlEvent&) { return false; }

static constexpr unsigned dialTracks = 1354, dialChanged = 1353, dialFocus = 1352;

IBase::Boolean ISliderArmHandler::dispatchHandlerEvent(IEvent& event)
{
    static constexpr Notification moves[] = {{CLASS_SLIDER, 2}, {CLASS_DIAL, dialTracks}};
    static constexpr Notification changes[] = {{CLASS_SLIDER, 1}, {CLASS_DIAL, dialChanged}};
    if (event.eventId() != WM_CONTROL)
        return false;
    return offerAs<IControlEvent>(event, [this](IControlEvent& event) {
        const Notification notification = notificationOf(event);
        if (isAmong(moves, notification))
            return moving(event);
        return isAmong(changes, notification) && positionChanged(event);
    });
}
IBase::Boolean ISliderArmHandler::moving(IControlEvent&) { return false; }
IBase::Boolean ISliderArmHandler::positionChanged(IControlEvent&) { return false; }

IBase::Boolean IEditHandler::dispatchHandlerEvent(IEvent& event)
{
    static constexpr Notification edits[] = {
        {CLASS_COMBOBOX, 1},       {CLASS_ENTRYFIELD, 4}, {CLASS_MLE, 7},
        {CLASS_SPINBUTTON, 0x20D}, {CLASS_SLIDER, 1},     {CLASS_DIAL, dialChanged},
    };
    if (event.eventId() != WM_CONTROL)
        return false;
    return offerAs<IControlEvent>(event, [this](IControlEvent& event) {
        return isAmong(edits, notificationOf(event)) && edit(event);
    });
}

IBase::Boolean IFocusHandler::dispatchHandlerEvent(IEvent& event)
{
    static constexpr Notification gains[] = {
        {CLASS_ENTRYFIELD, 1},     {CLASS_LISTBOX, 2},     {CLASS_MLE, 8},
        {CLASS_SPINBUTTON, 0x20E}, {CLASS_CONTAINER, 112}, {CLASS_SLIDER, 3},
        {CLASS_VALUESET, 127},
    };
    static constexpr Notification losses[] = {
        {CLASS_ENTRYFIELD, 2},     {CLASS_LISTBOX, 3},     {CLASS_MLE, 9},
        {CLASS_SPINBUTTON, 0x20F}, {CLASS_CONTAINER, 109}, {CLASS_SLIDER, 4},
        {CLASS_VALUESET, 128},
    };
    if (event.eventId() != WM_CONTROL)
        return false;
    return offerAs<IControlEvent>(event, [this](IControlEvent& event) {
        const Notification notification = notificationOf(event);
        if (notification == Notification{CLASS_DIAL, dialFocus})
            return event.parameter2().lowHalf() ? gotFocus(event) : lostFocus(event);
        if (isAmong(gains, notification))
            return gotFocus(event);
        return isAmong(losses, notification) && lostFocus(event);
    });
}
IBase::Boolean IFocusHandler::gotFocus(IControlEvent&) { return false; }
IBase::Boolean IFocusHandler::lostFocus(IControlEvent&) { return false; }

IBase::Boolean IShowListHandler::dispatchHandlerEvent(IEvent& event)
{
    if (event.eventId() != WM_CONTROL)
        return false;
    return offerAs<IControlEvent>(event, [this](IControlEvent& event) {
        return notificationOf(event) == Notification{CLASS_COMBOBOX, 6} && listShown(event);
    });
}
