#include "iiarrseq.hpp"
#include <vector>

void IArrayRing::open(unsigned offset)
{
    if (offset < span - offset) {
        const unsigned before = placeAt(size - 1);
        extendSlot(first, before);
        first = before;
        ++span;
        for (unsigned moved = 1; moved < offset; ++moved)
            assignSlot(placeAt(moved + 1), placeAt(moved));
    } else {
        extendSlot(placeAt(span - 1), placeAt(span));
        ++span;
        for (unsigned moved = span - 2; moved > offset; --moved)
            assignSlot(placeAt(moved - 1), placeAt(moved));
    }
}

void IArrayRing::remove(unsigned offset)
{
    if (offset < span - offset) {
        for (unsigned moved = offset; moved > 0; --moved)
            assignSlot(placeAt(moved - 1), placeAt(moved));
        destroySlot(first);
        first = placeAt(1);
    } else {
        for (unsigned moved = offset + 1; moved < span; ++moved)
            assignSlot(placeAt(moved), placeAt(moved - 1));
        destroySlot(placeAt(span - 1));
    }
    --span;
}

IArrayPosition ICircularArraySequenceImpl::removeAt(IArrayPosition position)
{
    const unsigned offset = offsetOf(position.index);
    remove(offset);
    setToOffset(offset, position);
    return position;
}

// Nothing moves before the predicate has seen all elements, since it may look at others, too.
INumber ICircularArraySequenceImpl::removeAll(IElementFunction predicate)
{
    std::vector<unsigned> going; // offsets
    auto removeThem = [&] {
        while (!going.empty() && going.back() >= span) // the predicate has removed some itself
            going.pop_back();
        for (size_t gone = 0; gone < going.size(); ++gone) {
            const unsigned next = gone + 1 < going.size() ? going[gone + 1] : span;
            for (unsigned kept = going[gone] + 1; kept < next; ++kept)
                assignSlot(placeAt(kept), placeAt(kept - gone - 1));
        }
        for (size_t gone = 0; gone < going.size(); ++gone)
            destroySlot(placeAt(--span));
        return static_cast<INumber>(going.size());
    };
    try {
        for (unsigned offset = 0; offset < span; ++offset)
            if (predicate(addressAt({placeAt(offset), true})))
                going.push_back(offset);
    } catch (...) {
        removeThem();
        throw;
    }
    return removeThem();
}

IArrayPosition IGappedArraySequenceImpl::removeAt(IArrayPosition position)
{
    IArrayPosition following = position;
    setToNext(following);
    makeGap(position.index);
    --count;
    // Gaps lie only between elements.
    while (span && isGap(placeAt(span - 1)))
        destroySlot(placeAt(--span));
    while (span && isGap(first)) {
        destroySlot(first);
        first = placeAt(1);
        --span;
    }
    return following;
}

void IGappedArraySequenceImpl::removeAll()
{
    count = 0;
    destroySlots();
}

bool IGappedArraySequenceImpl::settle(unsigned offset, int direction,
                                      IArrayPosition& position) const
{
    while (offset < span && isGap(placeAt(offset)))
        offset += direction;
    position = {offset < span ? placeAt(offset) : 0, offset < span};
    return position.valid;
}

INumber IGappedArraySequenceImpl::countElements() const
{
    INumber found = 0;
    for (unsigned offset = 0; offset < span; ++offset)
        found += !isGap(placeAt(offset));
    return found;
}

bool IGappedArraySequenceImpl::isConsistent() const
{
    return span <= size && countElements() == count &&
           (!span || (!isGap(first) && !isGap(placeAt(span - 1))));
}
