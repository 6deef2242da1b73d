// The order of objects, and which of them are shown.
#include "icnrctl.hpp"
#include "iexcept.hpp"
#include "objectrecords.h"
#include "platform/window/window.h"

namespace {

// What the window system hands back to the functions below.
template <class Function>
struct Call
{
    // Both pointers are borrowed. A Call lives on the stack of filter() or sort(), which is long
    // enough because the message is sent, not posted.
    const Function* function;
    ICnrCtl* container;
};

}

// The storage must be the Call that filter() made; its type is lost on the way through the window
// system and simply assumed here.
IBase::Boolean ICnrCtl::filterEntry(void* record, void* storage)
{
    const auto& call = *static_cast<Call<FilterFn>*>(storage);
    return call.function->isMemberOf(objectIn(static_cast<RecordCore*>(record)), call.container);
}

long ICnrCtl::compareEntry(void* record, void* otherRecord, void* storage)
{
    auto *one = static_cast<RecordCore*>(record), *other = static_cast<RecordCore*>(otherRecord);
    // Without storage there is no comparison object, and the records' own texts decide.
    if (!storage)
        return compareText(one->text, other->text);
    const auto& call = *static_cast<Call<CompareFn>*>(storage);
    return call.function->compare(objectIn(one), objectIn(other), call.container);
}

static bool isWanted(RecordCore* record, void* storage)
{
    return ICnrCtl::filterEntry(record, storage);
}

// Fits compareEntry() to the signature the window system calls. Only the sign of the result should
// matter to a comparison, so comparisons should return small values that survive the narrowing.
static std::int32_t compareRecords(const RecordCore* one, const RecordCore* other, void* storage)
{
    return static_cast<std::int32_t>(ICnrCtl::compareEntry(
        const_cast<RecordCore*>(one), const_cast<RecordCore*>(other), storage));
}

ICnrCtl& ICnrCtl::filter(const FilterFn& filter)
{
    Call<FilterFn> call{&filter, this};
    if (!sendEvent(CM_FILTER, reinterpret_cast<const void*>(isWanted), &call))
        IException::throwGUIError(
            "CM_FILTER",
            IExceptionLocation::in("icnrctl8", "ICnrCtl::filter(const FilterFn&)", 211));
    return *this;
}
// Accepting all objects undoes an earlier filter.
ICnrCtl& ICnrCtl::filter() { return filter(acceptAllFilter()); }

ICnrCtl& ICnrCtl::sort(const CompareFn& comparison)
{
    Call<CompareFn> call{&comparison, this};
    if (!sendEvent(CM_SORTRECORD, reinterpret_cast<const void*>(compareRecords), &call))
        IException::throwGUIError(
            "CM_SORTRECORD",
            IExceptionLocation::in("icnrctl8", "ICnrCtl::sort(const CompareFn&)", 174));
    return *this;
}
ICnrCtl& ICnrCtl::sortByIconText(Boolean ascending) { return sort(defaultCompare(ascending)); }

int ICnrCtl::compareText(const char* one, const char* other)
{
    switch (WinCompareStrings(0, 0, 0, one, other, 0)) {
    case COMPARE_EQUAL:
        return 0;
    case COMPARE_LESS:
        return -1;
    // Any answer other than equal or less counts as greater.
    default:
        return 1;
    }
}

int ICnrCtl::defaultCompare::compare(ICnrObj* one, ICnrObj* other, ICnrCtl*) const
{
    const IString text = one->iconText(), otherText = other->iconText();
    // Descending order swaps the texts instead of negating the result; equal texts give 0 either
    // way.
    return ascending ? compareText(text, otherText) : compareText(otherText, text);
}
