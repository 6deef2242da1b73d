/*
 * Turns the WM_CONTROL messages that controls send their owner into calls of the handlers' virtual
 * methods. Each dispatchHandlerEvent() returns false for other messages, then forms a pair of
 * window class and notification code and compares it with those it knows. The class belongs to the
 * comparison because kinds of control number their codes independently. The result of the virtual
 * method is passed back as the answer whether the event was handled.
 */
#include "ictlhdr.hpp"
#include "notificationcode.h"
#include "platform/controls/button.h"
#include "platform/controls/combobox.h"
#include "platform/controls/container.h"
#include "platform/controls/dial.h"
#include "platform/controls/entryfield.h"
#include "platform/controls/listbox.h"
#include "platform/controls/multilineedit.h"
#include "platform/controls/slider.h"
#include "platform/controls/spinbutton.h"

// Of programs' controls with this class: the window system brings none.
enum ValueSetNotification : unsigned {
    // The values count on from those given: VSN_ENTER is 121 and VSN_KILLFOCUS 128. A control of
    // this class must send exactly these to be heard by the handlers below.
    VSN_SELECT = 120,
    VSN_ENTER,
    VSN_SETFOCUS = 127,
    VSN_KILLFOCUS,
};

static constexpr Notification selections[] = {
    {CLASS_COMBOBOX, CBN_LBSELECT},  {CLASS_BUTTON, BN_CLICKED},   {CLASS_LISTBOX, LN_SELECT},
    {CLASS_CONTAINER, CNN_EMPHASIS}, {CLASS_VALUESET, VSN_SELECT},
};
static constexpr Notification enters[] = {
    {CLASS_COMBOBOX, CBN_ENTER},  {CLASS_BUTTON, BN_DBLCLICKED}, {CLASS_LISTBOX, LN_ENTER},
    {CLASS_CONTAINER, CNN_ENTER}, {CLASS_VALUESET, VSN_ENTER},
};

static bool isPushButton(WindowHandle button)
{
    // Push buttons share their window class with check boxes and radio buttons; only the kind bits
    // of the style tell them apart.
    return (WinQueryWindowULong(button, QWL_STYLE) & BS_KIND) == BS_PUSHBUTTON;
}

// A container tells of every change of emphasis; this one is of the selection.
static bool changesSelection(const IControlEvent& event)
{
    // The cast holds only for CNN_EMPHASIS, whose second parameter points to an EmphasisChanged.
    // The caller makes sure of that by matching the selections table first.
    return reinterpret_cast<const EmphasisChanged*>(event.parameter2().word())->changed &
           RECORD_SELECTED;
}

IBase::Boolean ISelectHandler::dispatchHandlerEvent(IEvent& event)
{
    if (event.eventId() != WM_CONTROL)
        return false;
    return offerAs<IControlEvent>(event, [this](IControlEvent& event) {
        const Notification notification = notificationOf(event);
        // A push button gives commands and has no state to select, so its notifications are
        // dropped before either table is searched.
        if (notification.windowClass == CLASS_BUTTON && isPushButton(event.controlHandle()))
            return false;
        if (isAmong(enters, notification))
            return enter(event);
        // The order matters: changesSelection() is reached only by a container's CNN_EMPHASIS. A
        // record that merely gets the cursor isn't reported.
        return isAmong(selections, notification) &&
               (notification.windowClass != CLASS_CONTAINER || changesSelection(event)) &&
               selected(event);
    });
}

IBase::Boolean ISelectHandler::enter(IControlEvent& event)
{
    // A double click on a check box thus reaches selected() as a click does, while LN_ENTER of a
    // list box ends here with false.
    return notificationOf(event).windowClass == CLASS_BUTTON && selected(event);
}
IBase::Boolean ISelectHandler::selected(IControlEvent&) { return false; }

IBase::Boolean ISliderArmHandler::dispatchHandlerEvent(IEvent& event)
{
    static constexpr Notification moves[] = {{CLASS_SLIDER, SLN_SLIDERTRACK},
                                             {CLASS_DIAL, DLN_TRACKING}};
    static constexpr Notification changes[] = {{CLASS_SLIDER, SLN_CHANGE},
                                               {CLASS_DIAL, DLN_CHANGED}};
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
    // Sliders and dials count as edited by the same codes that call positionChanged() in
    // ISliderArmHandler. Their tracking codes are left out, so edit() isn't called for
    // SLN_SLIDERTRACK or DLN_TRACKING.
    static constexpr Notification edits[] = {
        {CLASS_COMBOBOX, CBN_EFCHANGE},  {CLASS_ENTRYFIELD, EN_CHANGE}, {CLASS_MLE, MLN_CHANGE},
        {CLASS_SPINBUTTON, SPBN_CHANGE}, {CLASS_SLIDER, SLN_CHANGE},    {CLASS_DIAL, DLN_CHANGED},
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
        {CLASS_ENTRYFIELD, EN_SETFOCUS}, {CLASS_LISTBOX, LN_SETFOCUS},
        {CLASS_MLE, MLN_SETFOCUS},       {CLASS_SPINBUTTON, SPBN_SETFOCUS},
        {CLASS_CONTAINER, CNN_SETFOCUS}, {CLASS_SLIDER, SLN_SETFOCUS},
        {CLASS_VALUESET, VSN_SETFOCUS},
    };
    // The classes are those of the gains. One that is added to a single table would be heard only
    // half the time.
    static constexpr Notification losses[] = {
        {CLASS_ENTRYFIELD, EN_KILLFOCUS}, {CLASS_LISTBOX, LN_KILLFOCUS},
        {CLASS_MLE, MLN_KILLFOCUS},       {CLASS_SPINBUTTON, SPBN_KILLFOCUS},
        {CLASS_CONTAINER, CNN_KILLFOCUS}, {CLASS_SLIDER, SLN_KILLFOCUS},
        {CLASS_VALUESET, VSN_KILLFOCUS},
    };
    if (event.eventId() != WM_CONTROL)
        return false;
    return offerAs<IControlEvent>(event, [this](IControlEvent& event) {
        const Notification notification = notificationOf(event);
        // A dial has one code for both directions, and the low half of the second parameter tells
        // them apart: nonzero is a gain, 0 a loss. It is therefore in neither table.
        if (notification == Notification{CLASS_DIAL, DLN_SETFOCUS})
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
        return notificationOf(event) == Notification{CLASS_COMBOBOX, CBN_SHOWLIST} &&
               listShown(event);
    });
}
