// Collects what a layout does to the children of a window, answers how they will lie, and then does
// it all at once, leaving out what changes nothing.
#pragma once
#include "ikeysset.hpp"
#include "iwindow.hpp"

class IWindowPosBuffer
{
public:
    explicit IWindowPosBuffer(IWindow* parent);

    IWindowPosBuffer& moveTo(IWindow* child, const IPoint& position);
    IWindowPosBuffer& moveTo(const IWindowHandle& child, const IPoint& position);
    IWindowPosBuffer& sizeTo(IWindow* child, const ISize& size);
    IWindowPosBuffer& moveSizeTo(IWindow* child, const IRectangle& rectangle);
    IWindowPosBuffer& show(IWindow* child);
    IWindowPosBuffer& hide(IWindow* child);
    IWindowPosBuffer& orderAsFirst(IWindow* child);
    IWindowPosBuffer& orderAsFirst(const IWindowHandle& child);
    IWindowPosBuffer& orderAsLast(IWindow* child);
    IWindowPosBuffer& orderAfter(IWindow* child, IWindow* sibling);
    IWindowPosBuffer& orderAfter(const IWindowHandle& child, const IWindowHandle& sibling);

    // With the changes so far, in the window system's coordinates.
    IPoint position(const IWindow* child) const;
    ISize size(const IWindow* child) const;
    IRectangle rect(const IWindow* child) const;

    // In the order in which the windows were made. The buffer is empty then.
    void apply(IBase::Boolean mayMirror = false);
    void removeAll() { changes.removeAll(); }

private:
    struct Change
    {
        unsigned long window;
        std::uint32_t flags = 0;
        IPoint position{};
        ISize size{};
        unsigned long behind = 0;
    };
    Change& changeOf(const IWindowHandle& child);
    const Change* find(const IWindow* child, std::uint32_t flag) const;

    IWindow* parent;
    IKeySortedSet<Change, &Change::window> changes;
};

// The places of a frame's parts while it lays itself out.
class IWindowPosRecordArray
{
public:
    IWindowPosRecordArray(struct WindowPosition* first, unsigned long count)
        : first(first), number(count)
    {}
    unsigned long count() const { return number; }
    WindowPosition& operator[](unsigned long index) const;
    // The count when there is none.
    unsigned long indexOfId(unsigned long id) const;

private:
    WindowPosition* first;
    unsigned long number;
};
