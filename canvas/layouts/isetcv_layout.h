// Where the children of a set canvas lie. Decks run along one direction and follow each other
// across it; positions are measured from the upper left corner.
#pragma once
#include "isetcv.hpp"
#include <vector>

struct ISetItem
{
    IWindowHandle child;
    bool startsGroup, isText;
    ISize size;
    IPoint place{};
};

class ISetLayout
{
public:
    struct Rules
    {
        ISetCanvas::DeckOrientation orientation;
        ISetCanvas::PackType packType;
        ISetCanvas::Alignment alignment;
        unsigned long deckCount; // 0: a deck begins at each item that starts a group
        ISize margin, pad;
        long groupPad;
    };

    ISetLayout(std::vector<ISetItem> items, const Rules& rules);
    const std::vector<ISetItem>& items() const { return places; }
    ISize margin() const { return rules.margin; }
    // From the corner to the far edges of the items.
    ISize extent() const { return turned(farthest); }

private:
    struct Deck
    {
        unsigned long first, end; // items
        long breadth;
    };
    // Along and across a deck for x and y, and back.
    ISize turned(const IPair& pair) const
    {
        return rules.orientation == ISetCanvas::vertical ? ISize(pair.coord2(), pair.coord1())
                                                         : ISize(pair);
    }

    void formDecks();
    long gapBefore(unsigned long index) const;
    void packTightly();
    void expand();
    void alignAcross();
    void lineUp();

    const Rules rules;
    std::vector<ISetItem> places;
    std::vector<Deck> decks;
    IPoint start;
    ISize gap, farthest;
    // What a free length is divided by to get the part before an item; 0: none of it.
    int alongDivisor, acrossDivisor;
};
