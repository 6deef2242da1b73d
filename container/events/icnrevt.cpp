/*
 * Reads what a container's notifications carry. Enter, emphasis, scroll and delta events hold the
 * address of a record in their second parameter, and each question reads that record anew through
 * recordOf. Nothing is kept in the event itself, so it can answer only as long as the record
 * exists. A help event carries an object there instead, and is answered from the container's edit
 * state first.
 */
#include "icnrevt.hpp"
#include "icnrctl.hpp"
#include "objectrecords.h"

template <class Record>
static const Record& recordOf(const IEvent& event)
{
    // The cast relies on the caller for the type: Record has to be the one that belongs to the
    // notification code, as ICnrHandler ensures by choosing the event class from that code.
    return *reinterpret_cast<const Record*>(event.parameter2().word());
}

ICnrObj* ICnrEnterEvent::object() const
{
    return objectIn(IEventResult(recordOf<RecordEntered>(*this).record));
}
IBase::Boolean ICnrEnterEvent::keyFlag() const { return recordOf<RecordEntered>(*this).byKey; }

ICnrObj* ICnrEmphasisEvent::object() const
{
    return objectIn(IEventResult(recordOf<EmphasisChanged>(*this).record));
}
IBase::Boolean ICnrEmphasisEvent::changed(EmphasisType emphasis) const
{
    // Whatever is neither cursored nor inUse is taken as selected. Several bits can be set at
    // once, so one event may answer true for more than one emphasis.
    const std::uint32_t bit = emphasis == cursored ? RECORD_CURSORED
                              : emphasis == inUse  ? RECORD_INUSE
                                                   : RECORD_SELECTED;
    return recordOf<EmphasisChanged>(*this).changed & bit;
}

static bool has(const ICnrScrollEvent& event, std::uint32_t flag)
{
    return recordOf<ContainerScrolled>(event).flags & flag;
}
long ICnrScrollEvent::amount() const { return recordOf<ContainerScrolled>(*this).amount; }
IBase::Boolean ICnrScrollEvent::isVertical() const { return has(*this, SCROLL_VERTICAL); }
IBase::Boolean ICnrScrollEvent::isHorizontal() const { return has(*this, SCROLL_HORIZONTAL); }
IBase::Boolean ICnrScrollEvent::isLeft() const { return has(*this, SCROLLED_LEFT); }
IBase::Boolean ICnrScrollEvent::isRight() const { return has(*this, SCROLLED_RIGHT); }

static bool isAt(const ICnrQueryDeltaEvent& event, std::uint32_t end)
{
    return recordOf<DeltaReached>(event).end & end;
}
IBase::Boolean ICnrQueryDeltaEvent::isDeltaTop() const { return isAt(*this, DELTA_TOP); }
IBase::Boolean ICnrQueryDeltaEvent::isDeltaBottom() const { return isAt(*this, DELTA_BOTTOM); }
IBase::Boolean ICnrQueryDeltaEvent::isDeltaHome() const { return isAt(*this, DELTA_HOME); }
IBase::Boolean ICnrQueryDeltaEvent::isDeltaEnd() const { return isAt(*this, DELTA_END); }

ICnrCtl* ICnrHelpEvent::container() const { return dynamic_cast<ICnrCtl*>(controlWindow()); }

ICnrObj* ICnrHelpEvent::object() const
{
    const ICnrCtl* const shown = container();
    if (shown && shown->editedObject())
        return shown->editedObject();
    // A field can be open without an object being edited. The answer is null then, since the
    // object under the cursor isn't what the user is working on.
    return shown && shown->editField() ? nullptr : objectIn(parameter2());
}

IContainerColumn* ICnrHelpEvent::column() const
{
    const ICnrCtl* const shown = container();
    return shown ? shown->editedColumn() : nullptr;
}
