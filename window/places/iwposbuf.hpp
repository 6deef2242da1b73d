// Collects what a layout does to the children of a window, answers how they will lie, and then does
// it all at once, leaving out what changes nothing.
#pragma once
#include "iwindow.hpp"
#include <deque>

// What is to change about one window's place, and the place. Lies in memory like the records of the
// window system.
class IWindowPosRecord
{
public:
    using Boolean = IBase::Boolean;

    IWindowPosRecord() = default;
    explicit IWindowPosRecord(const IWindowHandle& window) : handle(window) {}

    IWindowPosRecord& setSize(Boolean changes = true) { return set(0x01, changes); }
    IWindowPosRecord& setMove(Boolean changes = true) { return set(0x02, changes); }
    IWindowPosRecord& setZOrder(Boolean changes = true) { return set(0x04, changes); }
    IWindowPosRecord& setShow(Boolean changes = true) { return set(0x08, changes); }
    IWindowPosRecord& setHide(Boolean changes = true) { return set(0x10, changes); }
    // The window is not asked whether the place suits it.
    IWindowPosRecord& setNoAdjust(Boolean changes = true) { return set(0x40, changes); }
    Boolean isSize() const { return flags & 0x01; }
    Boolean isMove() const { return flags & 0x02; }
    Boolean isZOrder() const { return flags & 0x04; }
    Boolean isShow() const { return flags & 0x08; }
    Boolean isHide() const { return flags & 0x10; }

    ISize size() const { return {cx, cy}; }
    IWindowPosRecord& setSize(const ISize& size);
    IPoint position() const { return {x, y}; }
    IWindowPosRecord& setPosition(const IPoint& position);
    // The sibling in front.
    IWindowHandle insertBehind() const { return behind; }
    IWindowPosRecord& setInsertBehind(const IWindowHandle& sibling);
    IWindowHandle window() const { return handle; }

private:
    IWindowPosRecord& set(std::uint32_t flag, Boolean on);

    std::uint32_t flags = 0;
    std::int32_t cy = 0, cx = 0;
    std::int32_t y = 0, x = 0;
    std::uint32_t behind = 0;
    std::uint32_t handle = 0;
    std::uint32_t reserved[2] = {};
};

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
    void removeAll() { changes.clear(); }

private:
    IWindowPosRecord& changeOf(const IWindowHandle& child);
    IWindowPosRecord changeOf(const IWindow* child) const;

    IWindow* parent;
    std::deque<IWindowPosRecord> changes; // by handle
};

// The places of a frame's parts while it lays itself out.
class IWindowPosRecordArray
{
public:
    IWindowPosRecordArray(IWindowPosRecord* first, unsigned long count)
        : first(first), number(count)
    {}
    unsigned long count() const { return number; }
    IWindowPosRecord& operator[](unsigned long index) const { return first[index]; }
    // The count when there is none.
    unsigned long indexOfId(unsigned long id) const;

private:
    IWindowPosRecord* first;
    unsigned long number;
};
