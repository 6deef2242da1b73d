// A sequence in the order that its user gives it, as a linked list.
//
//   #include <istring.hpp>
//   ILinkedSequence<IString> towns{"London", "Turin"};
//   towns.addAsFirst("Paris");
//   for (const IString& town : towns)
//       std::puts(town);
#pragma once
#include "icollect.hpp"
#include "iilnseq.hpp"
#include <initializer_list>

// The source that exceptions name.
template <class Element>
inline constexpr const char* linkedSequenceFile = "ilnseq";

template <class ElementType>
class ILinkedSequence
    : public IOrderedCollectionOf<
          ILinkedSequence<ElementType>,
          INodesOf<ILinkedSequence<ElementType>, ILinkedSequenceImpl, ElementType>, ElementType>
{
    using Base = typename ILinkedSequence::IOrderedCollectionOf;
    using Impl = ILinkedSequenceImpl;

public:
    using Element = ElementType;
    using Cursor = typename Base::Cursor;
    static constexpr ICollectionSource source{linkedSequenceFile<Element>, 91, 67, 206, 355};

    ILinkedSequence() = default;
    explicit ILinkedSequence(INumber /*estimate*/) {}
    ILinkedSequence(std::initializer_list<Element> elements)
    {
        for (const Element& element : elements)
            add(element);
    }
    ILinkedSequence(const ILinkedSequence& other) : Base() { Impl::addAllFrom(other); }
    ILinkedSequence& operator=(const ILinkedSequence& other) = default;

    void add(const Element& element) { Impl::addAsLast(Base::makeNode(element)); }
    void addAsFirst(const Element& element) { Impl::addAsFirst(Base::makeNode(element)); }
    void addAsLast(const Element& element) { Impl::addAsLast(Base::makeNode(element)); }
    void addAsNext(const Element& element, Cursor& cursor)
    {
        auto* place = this->checked(cursor);
        Base::setCursor(cursor, Impl::addAsNext(place, Base::makeNode(element)));
    }
    void addAsPrevious(const Element& element, Cursor& cursor)
    {
        auto* place = this->checked(cursor);
        Base::setCursor(cursor, Impl::addAsPrevious(place, Base::makeNode(element)));
    }
    // Up to one behind the last.
    void addAtPosition(INumber position, const Element& element)
    {
        if (position < 1 || position > this->numberOfElements() + 1)
            throwPositionInvalid(invalidPositionText, "ilnseq", __LINE__);
        Impl::addAtPosition(position, Base::makeNode(element));
    }
    void addAllFrom(const ILinkedSequence& other) { Impl::addAllFrom(other); }

    // Stable. Compare answers a negative number, 0 or a positive number for two elements; when it
    // throws, the order stays.
    template <class Compare>
    void sort(Compare&& compareElements)
    {
        auto nodes = Impl::nodes();
        auto spare = nodes;
        IMergeSort(nodes.data(), spare.data(), nodes.size(), [&](auto* one, auto* other) {
            return compareElements(Base::elementOf(one), Base::elementOf(other));
        });
        Impl::relink(nodes);
    }
};

template <class Element>
using ISequence = ILinkedSequence<Element>;
