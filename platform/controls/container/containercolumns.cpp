// The columns of the details view, and what their cells say in the country's form.
#include "platform/controls/container/containerparts.h"
#include "platform/graphics/errors.h"
#include "platform/kernel/system.h"
#include <algorithm>
#include <stdio.h>

using namespace container;

namespace {

// Keeps a container's ordered list of columns and turns the values behind its cells into text.
// useColumnMessage unpacks a message for the functions that insert, remove, free or query fields.
// Inserting holds a field and removing lets it go, and freeing relies on that: a field still held
// is first taken out of the containers by message. cellText stands apart, reading a value at the
// field's offset in the record and writing it with the country's settings.
size_t insertFields(WindowHandle window, FieldInfo* first, const FieldInsertion* how)
{
    std::vector<FieldInfo*>& fields = containerOf(window).fields;
    if (!first || !how || hasField(containerOf(window), first))
        return fail(WINERR_INVALID_PARAMETER, 0);
    auto place = how->order == CONTAINER_FIRST ? fields.begin() : fields.end();
    // Any other order is the address of a field already in the list, and the new one goes right
    // behind it.
    if (how->order != CONTAINER_FIRST && how->order != CONTAINER_END) {
        place = std::ranges::find(fields, reinterpret_cast<FieldInfo*>(how->order));
        if (place == fields.end())
            return fail(WINERR_INVALID_PARAMETER, 0);
        ++place;
    }
    fields.insert(place, first);
    hold(first);
    containerOf(window).isLaidOut = false;
    if (how->invalidate)
        changeLayout(window);
    return fields.size();
}

intptr_t removeFields(WindowHandle window, FieldInfo* const* list, uint32_t count)
{
    Container& container = containerOf(window);
    std::vector<FieldInfo*>& fields = container.fields;
    // A copy, since without a list every field leaves, and the loop below erases from the very
    // vector it would walk.
    const std::vector<FieldInfo*> leaving =
        list ? std::vector<FieldInfo*>(list, list + count) : fields;
    // All are checked first, so that one unknown field fails the call with nothing removed.
    for (FieldInfo* field : leaving)
        if (!hasField(container, field))
            return fail(WINERR_NOT_FOUND, -1);
    for (FieldInfo* field : leaving) {
        // A field listed twice passes the check above but is gone by its second turn.
        const auto place = std::ranges::find(fields, field);
        if (place == fields.end())
            continue;
        // The split moves to the left neighbour, which must be read before erasing makes the
        // iterator invalid.
        if (container.info.lastLeft == field) {
            container.info.lastLeft = place == fields.begin() ? nullptr : place[-1];
            if (!container.info.lastLeft) // nothing is left of the bar any more
                container.info.split = -1;
        }
        fields.erase(place);
        letGo(field);
    }
    changeLayout(window);
    return static_cast<intptr_t>(fields.size());
}

void freeFields(FieldInfo* const* list, uint32_t count)
{
    for (uint32_t index = 0; index < count; ++index) {
        FieldInfo* field = list[index];
        // Each container takes the field out by its own bookkeeping, with &field as a list of one.
        // Those without it answer -1, which doesn't matter here. The storage has to go last, as
        // they still compare and let go of the field.
        if (isHeld(field))
            for (const WindowHandle window : allContainers())
                WinSendMsg(window, CM_REMOVEDETAILFIELDINFO, reinterpret_cast<MessageWord>(&field),
                           1);
        freeStorage(field);
    }
}

int32_t presentWidth(WindowHandle window, const FieldInfo* field)
{
    const auto& columns = layoutOf(window).columns;
    const auto found = std::ranges::find(columns, field, &Column::field);
    return found == columns.end() ? static_cast<int32_t>(field->width) : found->width();
}

MessageWord queryField(WindowHandle window, const FieldInfo* field, MessageWord command)
{
    const std::vector<FieldInfo*>& fields = containerOf(window).fields;
    const auto found = std::ranges::find(fields, field);
    const bool isAboutEnds = command == ORDER_FIRST || command == ORDER_LAST;
    if (!isAboutEnds && found == fields.end())
        return fail(WINERR_NOT_FOUND, signedWord(-1));
    if (command == ORDER_WIDTH)
        return static_cast<MessageWord>(presentWidth(window, field));
    // Adding SIZE_MAX wraps around to take one away: index 2 becomes 1, while 0 becomes SIZE_MAX,
    // fails the bound below and gives 0. ORDER_LAST wraps the same way when there are no fields. A
    // command not named here counts as a step back.
    const size_t index = command == ORDER_FIRST ? 0
                         : command == ORDER_LAST
                             ? fields.size() - 1
                             : static_cast<size_t>(found - fields.begin()) +
                                   (command == ORDER_NEXT ? 1 : size_t{SIZE_MAX});
    return index < fields.size() ? reinterpret_cast<MessageWord>(fields[index]) : 0;
}

const CountryInfo& country()
{
    // Queried at the first use and then kept, so later changes of the settings don't show while
    // the program runs.
    static const CountryInfo info = [] {
        CountryInfo own{};
        size_t length;
        DosQueryCtryInfo(sizeof own, nullptr, &own, &length);
        return own;
    }();
    return info;
}

std::string numberText(int64_t number)
{
    std::string text = std::to_string(number);
    // Separators go in from the right, so that none shifts a place still to come: -1234567 becomes
    // -1234,567, then -1,234,567. Counting the sign keeps -123 from becoming -,123.
    const size_t firstDigits = number < 0 ? 4 : 3; // with their sign
    for (size_t at = text.size(); at > firstDigits;) {
        at -= 3;
        text.insert(at, country().thousandsSeparator);
    }
    return text;
}

std::string dateText(ColumnDate date)
{
    if (!date.day && !date.month)
        return {};
    char year[8], month[8], day[8];
    snprintf(year, sizeof year, "%04u", date.year);
    snprintf(month, sizeof month, "%02u", date.month);
    snprintf(day, sizeof day, "%02u", date.day);
    const char* const orders[][3] = {{month, day, year}, {day, month, year}, {year, month, day}};
    // A format above 2 would index past the table, so it is written with the year first.
    const auto& order = orders[country().fsDateFmt < std::size(orders) ? country().fsDateFmt : 2];
    const std::string separator = country().dateSeparator;
    return order[0] + separator + order[1] + separator + order[2];
}

std::string timeText(ColumnTime time)
{
    const bool isWholeDay = country().timeFormat;
    // On a 12-hour clock 0 and 12 both give 12, and 13 gives (13 + 11) % 12 + 1 = 1.
    const int hours = isWholeDay ? time.hours : (time.hours + 11) % 12 + 1;
    const char* const half = isWholeDay ? "" : time.hours < 12 ? " AM" : " PM";
    const char* const separator = country().timeSeparator;
    char text[40];
    snprintf(text, sizeof text, "%02d%s%02d%s%02d%s", hours, separator, time.minutes, separator,
             time.seconds, half);
    return text;
}

template <class Value>
Value valueIn(const RecordCore& record, const FieldInfo& field)
{
    return *reinterpret_cast<const Value*>(reinterpret_cast<const char*>(&record) + field.offset);
}

}

std::string container::cellText(const RecordCore& record, const FieldInfo& field)
{
    // The signed branch is widened to 64 bits, which makes that the type of both: an unsigned
    // 4294967295 stays positive.
    if (field.data & FIELD_NUMBER)
        return numberText(field.data & FIELD_SIGNED ? int64_t{valueIn<int32_t>(record, field)}
                                                    : valueIn<uint32_t>(record, field));
    if (field.data & FIELD_DATE)
        return dateText(valueIn<ColumnDate>(record, field));
    if (field.data & FIELD_TIME)
        return timeText(valueIn<ColumnTime>(record, field));
    // Without those flags the record holds a pointer to the text, not the text itself.
    const char* const text = valueIn<const char*>(record, field);
    return text ? text : "";
}

std::optional<MessageWord> container::useColumnMessage(WindowHandle window, uint32_t message,
                                                       MessageWord p1, MessageWord p2)
{
    // p1 is one field when inserting or querying, but a list when removing or freeing.
    auto* const field = reinterpret_cast<FieldInfo*>(p1);
    auto* const fields = reinterpret_cast<FieldInfo**>(p1);
    switch (message) {
    case CM_ALLOCDETAILFIELDINFO:
        return reinterpret_cast<MessageWord>(allocateField());
    case CM_FREEDETAILFIELDINFO:
        // A null list frees nothing, whereas for removing it means every field.
        freeFields(fields, fields ? lowHalf(p2) : 0);
        return 1;
    case CM_INSERTDETAILFIELDINFO:
        return insertFields(window, field, reinterpret_cast<const FieldInsertion*>(p2));
    case CM_REMOVEDETAILFIELDINFO:
        return signedWord(removeFields(window, fields, lowHalf(p2)));
    case CM_QUERYDETAILFIELDINFO:
        return queryField(window, field, p2);
    case CM_INVALIDATEDETAILFIELDINFO:
        containerOf(window).isSource = false;
        readAnew(window);
        return 1;
    }
    return {};
}
