// What a multi-cell canvas keeps: its columns and rows, how long they are and where they lie, and
// what lies in the cells.
#pragma once
#include "ikeysset.hpp"
#include "imcelcv.hpp"
#include <vector>

// A column or a row.
struct IRCHeader
{
    enum Flag : unsigned { defaultSize = 0x1, expandable = 0x2 };

    std::uint16_t column = 0, row = 0; // 0 in the header of a row, or of a column
    long size = 0;
    long requestedSize = 0;
    long offset = 0;
    unsigned flags = defaultSize;

    bool isExpandable() const { return flags & expandable; }
    long weight() const { return size ? size : 1; } // in sharing out room
    IString asDebugInfo() const;
};

// All columns, or all rows, in their order.
class IRCHeaders
{
public:
    // What a child needs along the headers, from the first one on that it lies in.
    struct Need
    {
        unsigned long first, span;
        long size;
    };

    explicit IRCHeaders(bool isOfColumns) : isOfColumns(isOfColumns) {}
    unsigned long count() const { return headers.size(); }
    void growTo(unsigned long number);
    // Counted from 1. One that does not exist is empty.
    const IRCHeader& operator[](unsigned long number) const;
    void setSize(unsigned long number, long size, bool isExpandable);
    bool hasExpandable() const;
    long total() const;

    // Makes every header long enough for the children in it.
    void measure(const std::vector<Need>& needs, long emptySize, bool spanGrowsLast);
    // Shares room out among the expandable headers.
    void expand(long room);
    void placeFromStart();
    void placeFromEnd(long end);

private:
    bool isStretched(const Need& need) const;
    long lengthOf(const Need& need) const;
    void growFor(const Need& need, bool growsLast);
    void stretch(const std::vector<Need>& needs);
    template <class Action>
    void forEachExpandable(const Action& act)
    {
        for (IRCHeader& header : headers)
            if (header.isExpandable())
                act(header);
    }

    const bool isOfColumns;
    std::vector<IRCHeader> headers;
};

// One child, from the column and row on that it starts in.
struct IMultiCellCvCell
{
    IWindowHandle handle;
    unsigned long columnSpan = 1, rowSpan = 1;
    std::uint16_t column = 0, row = 0;
    ISize minimumSize{};

    static constexpr unsigned long keyFor(unsigned long column, unsigned long row)
    {
        return row << 16 | column;
    }
    unsigned long key() const { return keyFor(column, row); }
    // Null when the object is gone.
    IWindow* window() const { return IWindow::windowWithHandle(handle); }
    IString asDebugInfo() const;
};

struct IMultiCellCanvas::Grid
{
    IKeySortedSet<IMultiCellCvCell, &IMultiCellCvCell::key> cells; // row by row
    IRCHeaders columns{true}, rows{false};
    ISize layoutSize; // that the children are placed for
};
