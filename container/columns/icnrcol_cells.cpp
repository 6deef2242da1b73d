// What stands in the cells of a column.
#include "icnrcol.hpp"
#include "idate.hpp"
#include "iexcept.hpp"
#include "itime.hpp"

// This reader gives cell() no data type to check, and its condition text names none, unlike the
// readers below. The cell is read as 32 unsigned bits.
unsigned long IContainerColumn::dataAsNumber(const ICnrObj* object) const
{
    return *static_cast<const std::uint32_t*>(
        cell(object, {}, "container() != 0 && object !=0",
             "IContainerColumn::dataAsNumber(const ICnrObj*) const"));
}

IString IContainerColumn::dataAsString(const ICnrObj* object) const
{
    // The cell holds the address of the characters, not the characters themselves, so one
    // dereference yields the text that the IString is made from.
    return *static_cast<const char* const*>(
        cell(object, string, "container() != 0 && object !=0 && (dataAttributes() & string)",
             "IContainerColumn::dataAsString(const ICnrObj*) const"));
}

IDate IContainerColumn::dataAsDate(const ICnrObj* object) const
{
    const auto& day = *static_cast<const CellDate*>(
        cell(object, date, "container() != 0 && object !=0 && (dataAttributes() & date)",
             "IContainerColumn::dataAsDate(const ICnrObj*) const"));
    // A month outside 1 to 12, such as 0 in a cell that was never filled, gives today's date. Day
    // and year are not tested here.
    return day.month < 1 || day.month > 12 ? IDate::today() : IDate(day);
}

ITime IContainerColumn::dataAsTime(const ICnrObj* object) const
{
    return *static_cast<const CellTime*>(
        cell(object, time, "container() != 0 && object !=0 && (dataAttributes() & time)",
             "IContainerColumn::dataAsTime(const ICnrObj*) const"));
}

IPointerHandle IContainerColumn::dataAsIcon(const ICnrObj* object) const
{
    return *static_cast<const unsigned long*>(
        cell(object, icon, "container() != 0 && object !=0 && (dataAttributes() & icon)",
             "IContainerColumn::dataAsIcon(const ICnrObj*) const"));
}
