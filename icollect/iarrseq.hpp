// Sequences that keep their elements in an array: quick to walk and to reach by position.
//
//   ICircularArraySequence<int> numbers{3, 1, 2};
//   numbers.sort([](int one, int other) { return one - other; });
//   const int second = numbers.elementAtPosition(2);
#pragma once
#include "icollect.hpp"
#include "iiarrseq.hpp"
#include <algorithm>
#include <initializer_list>
#include <limits>
#include <memory>
#include <optional>
#include <utility>

// Elements that move without fail lie in the array itself. Others stay where they were made, so
// that inserting and removing can always move the slots.
template <class Element, class InArray>
struct IArraySlot
{
    using Content = std::conditional_t<std::is_nothrow_move_constructible_v<Element> &&
                                           std::is_nothrow_move_assignable_v<Element>,
                                       InArray, std::unique_ptr<Element>>;
    // An int lies here directly, or as an optional in a gapped sequence. An element whose move may
    // throw lies behind a pointer; moving the slot then leaves the element at its address, and a
    // null pointer can mark a gap.
    Content content;
};

// The array of a sequence. The places that the ring calls occupied hold a slot each.
template <class Collection, class Impl, class SlotType>
class ISlotsOf : public Impl
{
protected:
    using Slot = SlotType;

    ISlotsOf() = default;
    // A copy would own the same array. The sequences copy element by element through addAllFrom()
    // instead.
    ISlotsOf(const ISlotsOf&) = delete;
    ~ISlotsOf()
    {
        // Has to happen here: in the destructor of Impl, the overrides of this class could no
        // longer be reached.
        Impl::removeAll();
        std::allocator<Slot>().deallocate(slots, this->size);
    }

    void extendSlot(unsigned from, unsigned to) override
    {
        // The place at `to` is raw memory, so a slot is constructed there. The one at `from` stays
        // a slot, moved from but alive.
        std::construct_at(slots + to, std::move(slots[from]));
    }
    // The element goes when all others have their places.
    IArrayPosition removeAt(IArrayPosition position)
    {
        // Destroyed on return, after Impl::removeAt() is done, so an element's destructor that
        // looks at the sequence finds it in order.
        [[maybe_unused]] const Slot gone = std::move(slots[position.index]);
        return Impl::removeAt(position);
    }

    void moveSlots(unsigned from, unsigned to, unsigned count) override
    {
        // The ranges may overlap, so the walk starts at the end that lies towards the goal: moving
        // 3 slots from 2 to 3 begins with 4 to 5. Slots are assigned, not constructed, so the
        // places they go to must hold slots already.
        Slot* const start = slots + from;
        if (to < from)
            std::move(start, start + count, slots + to);
        else
            std::move_backward(start, start + count, slots + to + count);
    }
    void destroySlot(unsigned place) override { std::destroy_at(slots + place); }
    // Elements that use the sequence as they go find it empty.
    void destroySlots() override
    {
        // No destructor has to run, so forgetting the slots is enough, and the array stays for
        // later elements.
        if constexpr (std::is_trivially_destructible_v<Slot>) {
            this->span = 0;
            return;
        }
        // The array is taken from the sequence before the first destructor runs. An element that
        // adds to the sequence meanwhile finds size 0 and so gets a new array.
        Slot* const array = std::exchange(slots, nullptr);
        const unsigned arraySize = std::exchange(this->size, 0);
        const unsigned count = std::exchange(this->span, 0);
        // The ring may wrap round the end of the array: with size 8, first 6 and 5 slots, two lie
        // at 6 and 7 and three from 0 on. The first place is read here, before the next statement
        // sets it to 0.
        const unsigned toEnd = std::min(count, arraySize - this->first);
        std::destroy_n(array + std::exchange(this->first, 0), toEnd);
        std::destroy_n(array, count - toEnd);
        // Set only if elements were added during the destruction. The new array stays then and the
        // old one is freed; otherwise the old one is taken back for use.
        if (slots) {
            std::allocator<Slot>().deallocate(array, arraySize);
        } else {
            slots = array;
            this->size = arraySize;
        }
    }
    void enlarge(unsigned newSize) override
    {
        // Comes before all changes, so the sequence stays as it was when memory runs out. The new
        // size must not be below the span.
        Slot* newSlots = allocate(newSize);
        if constexpr (std::is_trivially_copyable_v<Slot>) {
            // Copies at most two pieces, first the one up to the array's end, then the one that
            // wrapped to its start. The inner copy answers where the second piece begins.
            const unsigned toEnd = std::min(this->span, this->size - this->first);
            std::copy_n(slots, this->span - toEnd,
                        std::copy_n(slots + this->first, toEnd, newSlots));
        } else {
            // Gaps move along as empty slots, so offsets stay the same. Slots move without
            // exceptions, owing to the choice in IArraySlot, so the work can't stop halfway.
            for (unsigned offset = 0; offset < this->span; ++offset) {
                Slot* slot = slots + this->placeAt(offset);
                std::construct_at(newSlots + offset, std::move(*slot));
                std::destroy_at(slot);
            }
        }
        // Freeing needs the old size, so the new one is stored only afterwards.
        std::allocator<Slot>().deallocate(std::exchange(slots, newSlots), this->size);
        this->first = 0;
        this->size = newSize;
    }

    // The count of a gapped sequence is not exchanged. That suits sort(), whose copy has as many
    // elements as the original.
    void swapSlots(ISlotsOf& other)
    {
        std::swap(slots, other.slots);
        std::swap(this->first, other.first);
        std::swap(this->span, other.span);
        std::swap(this->size, other.size);
    }

    template <class Element>
    static Slot slotWith(const Element& element)
    {
        using Content = typename Slot::Content;
        // Either way the element is copied, and an exception from its copy constructor passes
        // through. A null pointer from new becomes the collection's own error.
        if constexpr (!std::is_same_v<Content, std::unique_ptr<Element>>)
            return {Content(element)};
        else if (auto* made = new (std::nothrow) Element(element))
            return {Content(made)};
        else
            throwOutOfCollectionMemory(outOfCollectionMemoryText, Collection::source.file,
                                       __LINE__);
    }

    // Answers the place of the new slot.
    unsigned insertSlot(unsigned offset, Slot&& value)
    {
        // The value is a slot of its own by now, so enlarging can't harm it.
        if (this->span == this->size)
            enlarge(largerSize(1));
        // At the end and at the front the new place is raw memory and gets a constructed slot; no
        // other slot moves. An empty sequence takes this first branch, as offset and span are both
        // 0.
        if (offset == this->span) {
            std::construct_at(slots + this->placeAt(offset), std::move(value));
            ++this->span;
        } else if (offset == 0) {
            // The last place of the ring is the one in front of the first: with size 8 and first
            // 0, that is 7.
            const unsigned before = this->placeAt(this->size - 1);
            std::construct_at(slots + before, std::move(value));
            this->first = before;
            ++this->span;
        } else {
            // Makes room in the middle. A slot must stand at the offset afterwards, since the
            // value is assigned to it.
            this->open(offset);
            slots[this->placeAt(offset)] = std::move(value);
        }
        return this->placeAt(offset);
    }

    Slot* slots = nullptr;

    // With room for more elements, and for others after them.
    unsigned largerSize(unsigned more) const
    {
        constexpr unsigned largest = std::numeric_limits<unsigned>::max();
        // Compared by subtraction, because the sum of span and `more` could wrap round.
        if (more > largest - this->span)
            throwOutOfCollectionMemory(outOfCollectionMemoryText, Collection::source.file,
                                       __LINE__);
        const unsigned twice = this->size > largest / 2 ? largest : 2 * this->size;
        // At least 8 and at least double, so that single additions seldom enlarge. A full array of
        // 8 becomes 16 for one more and 28 for 20 more.
        return std::max({8u, twice, this->span + more});
    }

private:
    static Slot* allocate(unsigned count)
    {
        try {
            // A count too large for the allocator ends in the same error, as its exception derives
            // from std::bad_alloc.
            return std::allocator<Slot>().allocate(count);
        } catch (const std::bad_alloc&) {
            throwOutOfCollectionMemory(outOfCollectionMemoryText, Collection::source.file,
                                       __LINE__);
        }
    }
};

// What the two kinds share: all that adds goes through insertAt(offset, element).
template <class Collection, class Impl, class SlotType, class ElementType>
class IArraySequenceOf
    : public IOrderedCollectionOf<Collection, ISlotsOf<Collection, Impl, SlotType>, ElementType>
{
    using Base = typename IArraySequenceOf::IOrderedCollectionOf;

public:
    using Element = ElementType;
    using typename Base::Cursor;

    // Knows how far from the first it stands, so it also ends well when elements go meanwhile.
    class Iterator
    {
    public:
        using difference_type = std::ptrdiff_t;
        using value_type = Element;
        using reference = Element&;
        using pointer = Element*;
        using iterator_category = std::forward_iterator_tag;

        // Without a sequence it counts as the end, which is what end() answers.
        Iterator() = default;
        Element& operator*() const { return elementIn(sequence->slots[sequence->placeAt(offset)]); }
        Element* operator->() const { return &**this; }
        Iterator& operator++()
        {
            ++offset;
            while (!isAtEnd() && sequence->isGap(sequence->placeAt(offset)))
                ++offset;
            return *this;
        }
        Iterator operator++(int)
        {
            Iterator before = *this;
            ++*this;
            return before;
        }
        bool operator==(const Iterator& other) const
        {
            // All ends are equal, whether without a sequence or run past the span. The sequences
            // are not compared, so both iterators must belong to the same one.
            return isAtEnd() ? other.isAtEnd() : offset == other.offset && !other.isAtEnd();
        }

    private:
        friend IArraySequenceOf;
        explicit Iterator(const Collection& sequence) : sequence(&sequence) {}
        // The span is read afresh each time, so a walk ends even when the sequence has become
        // shorter.
        bool isAtEnd() const { return !sequence || offset >= sequence->span; }

        const Collection* sequence = nullptr;
        unsigned offset = 0;
    };
    // Offset 0 is taken without a look for a gap, so the first slot of the span must hold an
    // element.
    Iterator begin() const { return Iterator(this->self()); }
    Iterator end() const { return {}; }

    // The index is a place in the array, not a distance from the first element; offsetOf() turns
    // one into the other.
    Element& elementOf(IArrayPosition position) const
    {
        return elementIn(this->slots[position.index]);
    }
    // The cursor ends on the following element, if there is one.
    void removeAt(Cursor& cursor)
    {
        Base::setCursor(cursor, Base::Implementation::removeAt(
                                    this->checked(cursor, Collection::source.removeAt)));
    }

    void add(const Element& element) { addAsLast(element); }
    void addAsFirst(const Element& element) { sequence().insertAt(0, element); }
    // The span counts gaps too, so it is the offset behind the last slot, where the number of
    // elements might fall short.
    void addAsLast(const Element& element) { sequence().insertAt(this->span, element); }
    void addAtPosition(INumber position, const Element& element)
    {
        sequence().insertAt(offsetForPosition(position), element);
    }
    // Here and below, the cursor ends on the new element.
    void addAsFirst(const Element& element, Cursor& cursor) { insertAtCursor(0, element, cursor); }
    void addAsLast(const Element& element, Cursor& cursor)
    {
        insertAtCursor(this->span, element, cursor);
    }
    void addAtPosition(INumber position, const Element& element, Cursor& cursor)
    {
        insertAtCursor(offsetForPosition(position), element, cursor);
    }
    void addAsNext(const Element& element, Cursor& cursor)
    {
        insertAtCursor(this->offsetOf(this->checked(cursor).index) + 1, element, cursor);
    }
    void addAsPrevious(const Element& element, Cursor& cursor)
    {
        insertAtCursor(this->offsetOf(this->checked(cursor).index), element, cursor);
    }
    void addAllFrom(const Collection& other)
    {
        // Walking the sequence while adding to it would not end, as each addition lengthens the
        // span. A copy is walked instead; its constructor calls this function for a different
        // object, so the call does not repeat itself.
        if (this == &other)
            return addAllFrom(Collection(other));
        // Enlarges once for all: with size 8, span 6 and 3 elements to come, the array gets 16
        // places before the first is added.
        if (other.numberOfElements() > this->size - this->span)
            this->enlarge(this->largerSize(other.numberOfElements()));
        for (const Element& element : other)
            addAsLast(element);
    }

    // Stable. Compare answers a negative number, 0 or a positive number for two elements; when it
    // throws, the order stays.
    template <class Compare>
    void sort(Compare&& compareElements)
    {
        // The second copy gives the merge a buffer of live slots that it can assign to.
        Collection sorted(this->self()), spare(sorted); // lie in one piece, without gaps
        IMergeSort(sorted.slots, spare.slots, sorted.span, [&](auto& one, auto& other) {
            return compareElements(elementIn(one), elementIn(other));
        });
        // Happens only when the sort has succeeded. The old array is now in `sorted` and goes with
        // it on return.
        this->swapSlots(sorted);
    }

private:
    static auto& elementIn(auto& slot)
    {
        // An optional and a pointer both need the star, and neither may be empty, so a gap must
        // not be passed in.
        if constexpr (std::is_same_v<typename SlotType::Content, Element>)
            return (slot.content);
        else
            return *slot.content;
    }
    void* addressAt(IArrayPosition position) const override
    {
        return std::addressof(elementOf(position));
    }
    Collection& sequence() { return static_cast<Collection&>(*this); }
    unsigned offsetForPosition(INumber position) const
    {
        // Positions count elements from 1, offsets count slots from 0. With an element, a gap and
        // an element, position 2 is offset 2. One position more than there are elements stands for
        // the end, where no element can be looked up.
        return position == this->numberOfElements() + 1
                   ? this->span
                   : this->offsetOf(this->positionOf(position).index);
    }
    void insertAtCursor(unsigned offset, const Element& element, Cursor& cursor)
    {
        // Checked before the insertion, so a cursor that is refused leaves the sequence unchanged.
        this->checkOwner(cursor);
        Base::setCursor(cursor, {sequence().insertAt(offset, element), true});
    }
};

// No place in the span is a gap here, so position p is at offset p - 1 and the span is the number
// of elements.
template <class ElementType>
class ICircularArraySequence
    : public IArraySequenceOf<ICircularArraySequence<ElementType>, ICircularArraySequenceImpl,
                              IArraySlot<ElementType, ElementType>, ElementType>
{
    using Base = typename ICircularArraySequence::IArraySequenceOf;

public:
    using Element = ElementType;
    static constexpr ICollectionSource source{"icircseq"};

    ICircularArraySequence() = default;
    explicit ICircularArraySequence(INumber estimate)
    {
        if (estimate)
            this->enlarge(estimate);
    }
    ICircularArraySequence(std::initializer_list<Element> elements)
    {
        for (const Element& element : elements)
            this->add(element);
    }
    // Starts empty, since the slots can't be copied as such, and then adds the elements one by
    // one.
    ICircularArraySequence(const ICircularArraySequence& other) : Base()
    {
        this->addAllFrom(other);
    }
    ICircularArraySequence& operator=(const ICircularArraySequence& other)
    {
        if (this != &other) {
            this->removeAll();
            this->addAllFrom(other);
        }
        return *this;
    }

private:
    friend Base;

    static bool isGap(unsigned) { return false; }
    unsigned insertAt(unsigned offset, const Element& element)
    {
        // The slot is made before insertSlot() can enlarge the array, so the element may be one of
        // this sequence.
        return this->insertSlot(offset, this->slotWith(element));
    }
};

// Here an empty slot may stand between elements. The span counts all slots, `count` only those
// with an element, and insertAt() has to keep both right.
template <class ElementType>
class IGappedArraySequence
    : public IArraySequenceOf<IGappedArraySequence<ElementType>, IGappedArraySequenceImpl,
                              IArraySlot<ElementType, std::optional<ElementType>>, ElementType>
{
    using Base = typename IGappedArraySequence::IArraySequenceOf;

public:
    using Element = ElementType;
    static constexpr ICollectionSource source{"igapseq"};

    IGappedArraySequence() = default;
    explicit IGappedArraySequence(INumber estimate)
    {
        if (estimate)
            this->enlarge(estimate);
    }
    IGappedArraySequence(std::initializer_list<Element> elements)
    {
        for (const Element& element : elements)
            this->add(element);
    }
    IGappedArraySequence(const IGappedArraySequence& other) : Base() { this->addAllFrom(other); }
    IGappedArraySequence& operator=(const IGappedArraySequence& other)
    {
        if (this != &other) {
            this->removeAll();
            this->addAllFrom(other);
        }
        return *this;
    }

private:
    friend Base;

    // Works for an optional and for a pointer, as both are false when empty. The place must lie in
    // the span, for elsewhere there is no slot to ask.
    bool isGap(unsigned place) const final { return !this->slots[place].content; }
    // Ends the element but leaves the slot alive, so a later element can be assigned to it.
    void makeGap(unsigned place) override { this->slots[place].content.reset(); }

    // A gap in front of the offset serves first. A full array with many gaps gives them up instead
    // of growing.
    unsigned insertAt(unsigned offset, const Element& element)
    {
        auto slot = this->slotWith(element); // made first: the element may lie in this sequence
        // With A, a gap and B, an element for offset 2 goes into the gap: the order is right, no
        // slot moves and the span stays.
        if (offset > 0 && offset < this->span && isGap(this->placeAt(offset - 1))) {
            const unsigned place = this->placeAt(offset - 1);
            this->slots[place] = std::move(slot);
            ++this->count;
            return place;
        }
        // Gaps are closed when under three quarters of the places are in use: with size 8, up to 5
        // elements, while 6 or more let insertSlot() enlarge. Closing shifts the elements, so the
        // offset has to be replaced.
        if (this->span == this->size && this->count < this->size - this->size / 4)
            offset = closeGaps(offset);
        const unsigned place = this->insertSlot(offset, std::move(slot));
        ++this->count;
        return place;
    }
    // Moves the elements together and answers the offset of what stood at one.
    unsigned closeGaps(unsigned offset)
    {
        // The number of elements is the answer when the offset equals the span, which the loop
        // does not reach.
        unsigned elements = 0, elementsBefore = this->count;
        for (unsigned at = 0; at < this->span; ++at) {
            if (at == offset)
                elementsBefore = elements;
            const unsigned place = this->placeAt(at);
            if (isGap(place))
                continue;
            // Until the first gap an element is in its place already and must not be moved onto
            // itself. With A, gap, B, gap, C, first B goes to offset 1, then C to 2, and old
            // offset 4 becomes 2.
            if (elements != at)
                this->slots[this->placeAt(elements)] = std::move(this->slots[place]);
            ++elements;
        }
        // What remains at the end is empty or moved from. It is destroyed because insertSlot()
        // constructs there anew.
        while (this->span > elements)
            std::destroy_at(this->slots + this->placeAt(--this->span));
        return elementsBefore;
    }
};
