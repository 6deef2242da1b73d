// One drag as one side sees it, with the items that are dragged. Items keep their operation alive
// until they are removed from it.
#pragma once
#include "idmitem.hpp"
#include <vector>

class ICnrObj;
struct DragInfo;

class IDMOperation : public IRefCounted
{
public:
    // What letting go would do. "drag" is what happens without a key: the target decides.
    static constexpr unsigned long copy = 0x10, move = 0x20, link = 0x18, drag = 0xBFFE,
                                   unknown = 0xBFFF;

    IDMOperation(const IDMOperation&) = delete;
    IDMOperation& operator=(const IDMOperation&) = delete;

    virtual unsigned long operation() const { return code; }
    virtual void setOperation(unsigned long operation) { code = operation; }
    // At the source where the drag began, in its window; at the target of the pointer, on the
    // desktop.
    virtual IPoint position() const { return place; }
    virtual void setPosition(const IPoint& position) { place = position; }

    virtual IWindowHandle sourceWindowHandle() const { return source; }
    virtual IWindowHandle targetWindowHandle() const { return target; }
    virtual IWindow* sourceWindow() const;
    virtual IWindow* targetWindow() const;
    virtual void setSourceWindowHandle(const IWindowHandle& window) { source = window; }
    virtual void setTargetWindowHandle(const IWindowHandle& window) { target = window; }

    // Positions count from 1.
    void addItem(const IDMItem::Handle& item);
    unsigned long numberOfItems() const { return items.size(); }
    IDMItem::Handle item(unsigned position) const;
    void removeItem(unsigned position);
    void removeItem(const IDMItem::Handle& item);
    void endItem(const IDMItem::Handle& item); // removes it, the last one without a search
    void replaceItem(unsigned position, const IDMItem::Handle& item);
    void removeAllItems(); // the last one first

    // A container that isn't drawn until the operation ends, since much may change in it.
    void setContainer(IWindow* window);
    // Of a container, under the pointer.
    ICnrObj* containerObject() const { return object; }
    void setContainerObject(void* containerObject)
    {
        object = static_cast<ICnrObj*>(containerObject);
    }

    DragInfo* dragInfo() const { return info; }

protected:
    IDMOperation() = default;
    ~IDMOperation() override;
    void setDragInfo(DragInfo* dragInfo) { info = dragInfo; }

private:
    void resumeContainer();
    void requirePosition(unsigned position, const char* function, unsigned long line) const;

    unsigned long code = drag;
    IWindowHandle source, target;
    IPoint place;
    IWindowHandle pausedContainer;
    ICnrObj* object = nullptr;
    DragInfo* info = nullptr;
    std::vector<IDMItem::Handle> items;
};
