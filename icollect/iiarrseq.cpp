#include "iiarrseq.hpp"
#include <utility>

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

INumber ICircularArraySequenceImpl::removeAll(IElementFunction predicate)
{
    const unsigned before = span;
    unsigned seen = 0, kept = 0;
    auto keep = [&] {
        if (kept != seen)
            assignSlot(placeAt(seen), placeAt(kept));
        ++kept;
    };
    auto dropRest = [&] {
        while (span > kept)
            destroySlot(placeAt(--span));
    };
    try {
        for (; seen < before; ++seen)
            if (!predicate(addressAt({placeAt(seen), true})))
                keep();
    } catch (...) {
        for (; seen < before; ++seen)
            keep();
        dropRest();
        throw;
    }
    dropRest();
    return before - kept;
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
