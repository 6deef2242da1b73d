/*
 * Computes places and sizes for a list of items without moving a window. The constructor does all
 * the work: it turns the sizes so that x runs along a deck and y across it, forms the decks, packs
 * them, adjusts the result to the pack type and alignment, and turns it back. One set of steps
 * thus serves both orientations. The steps share places, decks and farthest, and their order
 * matters, because packTightly() finds the breadth of the decks that alignAcross() needs.
 */
#include "isetcv_layout.h"
#include <algorithm>

// With 10 units free, the part before an item is 0 at the start, 5 in the middle and 10 at the
// end.
static constexpr int divisors[] = {0, 2, 1}; // at the start, in the middle, at the end
static long partBefore(long free, int divisor) { return divisor ? free / divisor : 0; }

// turned() reads the member rules, which must therefore stay declared before start and gap.
ISetLayout::ISetLayout(std::vector<ISetItem> items, const Rules& rules)
    : rules(rules), places(std::move(items)), start(turned(rules.margin)), gap(turned(rules.pad)),
      farthest(start)
{
    // Turned like the sizes: bottomLeft is column 0 and row 2, so in vertical decks the items go
    // to the end along the deck and to the start across it.
    const IPoint alignment = turned(ISize(rules.alignment % 3, rules.alignment / 3));
    alongDivisor = divisors[alignment.x()];
    acrossDivisor = divisors[alignment.y()];
    for (ISetItem& item : places)
        item.size = turned(item.size);

    formDecks();
    packTightly();
    // Expanded items fill their cells, so there is nothing left to align.
    if (rules.packType == ISetCanvas::expanded)
        expand();
    else
        alignAcross();
    if (rules.packType == ISetCanvas::even)
        lineUp();

    // Only the items are turned back here; farthest stays as it is, and extent() turns it.
    for (ISetItem& item : places) {
        item.size = turned(item.size);
        item.place = turned(item.place);
    }
}

void ISetLayout::formDecks()
{
    const unsigned long count = places.size();
    if (rules.deckCount == 0) {
        for (unsigned long index = 0; index < count; ++index) {
            // The first item opens a deck even if it starts no group, so decks.back() exists
            // below.
            if (index == 0 || places[index].startsGroup)
                decks.push_back({index, index, 0});
            ++decks.back().end;
        }
        return;
    }
    // The first decks take one more when the items can't be shared out evenly.
    const unsigned long share = count / rules.deckCount, remainder = count % rules.deckCount;
    // Seven items in three decks give a share of 2 and a remainder of 1, hence decks of 3, 2 and
    // 2. Two items in three decks give two decks of 1: the loop ends with the items, so no deck is
    // empty.
    for (unsigned long first = 0; first < count;) {
        const unsigned long end = first + share + (decks.size() < remainder);
        decks.push_back({first, end, 0});
        first = end;
    }
}

// Neighbours that share an edge lie on each other. A text has none, and would cover that of a
// field.
long ISetLayout::gapBefore(unsigned long index) const
{
    // The index must not be 0, as the item before it is read below. A group's first item gets the
    // sum even with a negative pad: -1 and 5 give 4.
    if (places[index].startsGroup)
        return gap.width() + rules.groupPad;
    const bool isByText = places[index].isText || places[index - 1].isText;
    return isByText ? std::max(gap.width(), 0l) : gap.width();
}

void ISetLayout::packTightly()
{
    long across = start.y();
    for (Deck& deck : decks) {
        long along = start.x();
        for (unsigned long index = deck.first; index < deck.end; ++index) {
            ISetItem& item = places[index];
            // The first item of a deck has no gap before it, also if it starts a group. From a
            // start of 8 with a pad of 8, items 30 and 40 wide lie at 8 and 46 and reach 86.
            if (index != deck.first)
                along += gapBefore(index);
            item.place = {along, across};
            along += item.size.width();
            deck.breadth = std::max(deck.breadth, item.size.height());
        }
        farthest = farthest.maximum(ISize(along, across + deck.breadth));
        across += deck.breadth + gap.height();
    }
}

// Replaces the places and sizes from packTightly(). With a largest item of 40 by 20 and a pad of 8
// by 8, neighbours are 48 apart and decks 28.
void ISetLayout::expand()
{
    ISize largest;
    for (const ISetItem& item : places)
        largest = largest.maximum(item.size);
    IPoint place = start;
    for (const Deck& deck : decks) {
        place.setX(start.x());
        for (unsigned long index = deck.first; index < deck.end; ++index) {
            places[index].place = place;
            places[index].size = largest;
            farthest = farthest.maximum(place + largest);
            place += IPoint(largest.width() + gap.width(), 0);
        }
        place += IPoint(0, largest.height() + gap.height());
    }
}

void ISetLayout::alignAcross()
{
    for (const Deck& deck : decks)
        for (unsigned long index = deck.first; index < deck.end; ++index) {
            ISetItem& item = places[index];
            // In a deck 24 high, an item of 20 moves by 0, 2 or 4.
            item.place += IPoint(0, partBefore(deck.breadth - item.size.height(), acrossDivisor));
        }
}

// Gives the items at the same place in all decks a cell as long as the longest of them.
void ISetLayout::lineUp()
{
    // All decks must be measured before the first item is placed, since a later deck may hold the
    // longest item of a cell.
    std::vector<long> cells;
    for (const Deck& deck : decks) {
        cells.resize(std::max<unsigned long>(cells.size(), deck.end - deck.first));
        for (unsigned long index = deck.first; index < deck.end; ++index)
            cells[index - deck.first] =
                std::max(cells[index - deck.first], places[index].size.width());
    }
    for (const Deck& deck : decks) {
        long along = start.x();
        for (unsigned long index = deck.first; index < deck.end; ++index) {
            ISetItem& item = places[index];
            const long cell = cells[index - deck.first];
            // Centred in a cell of 50, an item of 30 starts 10 after the cell does.
            item.place.setX(along + partBefore(cell - item.size.width(), alongDivisor));
            // The whole cell counts, even if its item is shorter. The 0 leaves the height found by
            // packTightly() alone.
            farthest = farthest.maximum(ISize(along + cell, 0));
            along += cell + gap.width();
        }
    }
}
