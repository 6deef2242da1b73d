/*
 * Works out lengths and offsets along one direction, in the same way for columns and rows.
 * measure() starts afresh from the requested sizes and makes the headers long enough, expand()
 * adds spare room to the expandable ones, and placeFromStart() or placeFromEnd() turns the final
 * lengths into offsets, so it has to come last. Callers count from 1, the vector from 0.
 */
#include "imcelcv_grid.h"
#include <algorithm>

static IString number(long value) { return IString(value); }

IString IRCHeader::asDebugInfo() const
{
    return "IRCHeader(" + number(column) + "," + number(row) + "), Width/Height=" + number(size) +
           ",ReqWidthHeight=" + number(requestedSize) + " Offset=" + number(offset) +
           ", Expand=" + number(flags & expandable) + ", Default=" + number(flags & defaultSize);
}

IString IMultiCellCvCell::asDebugInfo() const
{
    return "IMultiCellCvCell(" + number(column) + "," + number(row) + "," + number(columnSpan) +
           "," + number(rowSpan) + ") Minimum(" + number(minimumSize.width()) + "," +
           number(minimumSize.height()) + "), pCtrl=" + number(handle.value());
}

void IRCHeaders::growTo(unsigned long number)
{
    while (headers.size() < number) {
        const auto next = static_cast<std::uint16_t>(headers.size() + 1);
        headers.push_back(isOfColumns ? IRCHeader{.column = next} : IRCHeader{.row = next});
    }
}

const IRCHeader& IRCHeaders::operator[](unsigned long number) const
{
    static constexpr IRCHeader empty;
    // For 0 the subtraction wraps to the largest value, so one comparison catches it along with
    // numbers that are too high. The empty header is static, so the reference stays valid.
    return number - 1 < headers.size() ? headers[number - 1] : empty;
}

void IRCHeaders::setSize(unsigned long number, long size, bool isExpandable)
{
    if (number == 0)
        return;
    growTo(number);
    headers[number - 1].requestedSize = size;
    // This also clears defaultSize, so with a size of 0 a header without children gets 0 and not
    // the default cell.
    headers[number - 1].flags = isExpandable * IRCHeader::expandable;
}

bool IRCHeaders::hasExpandable() const
{
    return std::ranges::any_of(headers, &IRCHeader::isExpandable);
}

long IRCHeaders::total() const
{
    long sum = 0;
    for (const IRCHeader& header : headers)
        sum += header.size;
    return sum;
}

void IRCHeaders::measure(const std::vector<Need>& needs, long emptySize, bool spanGrowsLast)
{
    // Lengths left by an earlier expand() are dropped. Children in a single header come first and
    // empty headers get their default next, so that a child over several headers adds only what is
    // still missing.
    for (IRCHeader& header : headers)
        header.size = header.flags & IRCHeader::defaultSize ? 0 : header.requestedSize;
    for (const Need& need : needs)
        if (need.span == 1)
            headers[need.first - 1].size = std::max(headers[need.first - 1].size, need.size);
    for (IRCHeader& header : headers)
        if (header.size == 0 && header.flags & IRCHeader::defaultSize)
            header.size = emptySize;

    for (const Need& need : needs)
        if (need.span > 1 && !isStretched(need))
            growFor(need, spanGrowsLast);
    stretch(needs);
}

// Whether the child lies in an expandable header.
bool IRCHeaders::isStretched(const Need& need) const
{
    const auto first = headers.begin() + (need.first - 1);
    return std::any_of(first, first + need.span,
                       [](const IRCHeader& header) { return header.isExpandable(); });
}

long IRCHeaders::lengthOf(const Need& need) const
{
    long sum = 0;
    for (unsigned long index = need.first - 1; index < need.first - 1 + need.span; ++index)
        sum += headers[index].size;
    return sum;
}

void IRCHeaders::growFor(const Need& need, bool growsLast)
{
    const long missing = need.size - lengthOf(need);
    // A child that needs 100 over headers 2 to 4 of 20, 30 and 20 lacks 30: header 2 grows to 50,
    // or header 4 if growsLast.
    if (missing > 0)
        headers[growsLast ? need.first + need.span - 2 : need.first - 1].size += missing;
}

// All expandable headers grow by one ratio, which is enough for the child that lacks most.
void IRCHeaders::stretch(const std::vector<Need>& needs)
{
    unsigned long growth = 0, base = 1;
    for (const Need& need : needs) {
        const long missing = need.size - lengthOf(need);
        if (need.span == 1 || missing <= 0 || !isStretched(need))
            continue;
        unsigned long weight = 0;
        for (unsigned long index = need.first - 1; index < need.first - 1 + need.span; ++index)
            if (headers[index].isExpandable())
                weight += headers[index].weight();
        // Compares missing / weight with growth / base without dividing. If 30 over a weight of 60
        // is held and 20 over 20 comes next, 20 * 30 < 60 * 20 lets it win, and the expandable
        // headers double.
        if (weight * growth < base * missing) {
            growth = missing;
            base = weight;
        }
    }
    if (growth == 0)
        return;
    forEachExpandable([=](IRCHeader& header) {
        // With growth 10 and base 40, a weight of 25 gives 1250 / 40 = 31, remainder 10, and stays
        // there; 15 gives 18, remainder 30, which is more than 7 and makes 19.
        const unsigned long weight = header.weight(), grown = weight * (growth + base);
        header.size = grown / base + (weight / 2 < grown % base);
    });
}

void IRCHeaders::expand(long room)
{
    static constexpr int precision = 7;
    if (room <= 0)
        return;
    unsigned long weights = 0, count = 0;
    forEachExpandable([&](const IRCHeader& header) {
        weights += header.weight();
        ++count;
    });
    if (count == 0)
        return;
    long rest = room;
    forEachExpandable([&](IRCHeader& header) {
        // Weights 10 and 20 with room 100 get parts of 42 and 85 in 128, so shares of 32 and 66.
        // The 2 lost in rounding are handed out below, which makes 43 and 87.
        const unsigned long part = (header.weight() << precision) / weights;
        const long share = part * room >> precision;
        header.size = header.weight() + share;
        rest -= share;
    });
    const long each = rest / static_cast<long>(count);
    long odd = rest % static_cast<long>(count);
    forEachExpandable([&](IRCHeader& header) { header.size += each + (odd-- > 0); });
}

void IRCHeaders::placeFromStart()
{
    long offset = 0;
    for (IRCHeader& header : headers) {
        header.offset = offset;
        offset += header.size;
    }
}

void IRCHeaders::placeFromEnd(long end)
{
    // The offset is the lower edge: from an end of 100, rows of 30 and 20 lie at 70 and 50. Where
    // room is short, offsets fall below 0.
    for (IRCHeader& header : headers)
        header.offset = end -= header.size;
}
