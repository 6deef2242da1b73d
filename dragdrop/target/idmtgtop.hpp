// A drag at the window that it is over. There is one at a time in the process, from the first time
// the pointer is over a target until it leaves or all items are dropped.
#pragma once
#include "idmoper.hpp"
#include "irect.hpp"
#include <optional>

class IDMDragAccess;
class IDMTargetEnterEvent;
struct DragTransfer;

class IDMTargetOperation : public IDMOperation
{
public:
    using Handle = IReference<IDMTargetOperation>;

    // The window's item provider makes the items.
    explicit IDMTargetOperation(IDMTargetEnterEvent& event);
    ~IDMTargetOperation() override;

    // The current one, brought up to date for the first; empty when there is none.
    static Handle instanceFor(IDMTargetEnterEvent& event);
    static Handle targetOperation();
    static void setTargetOperation(const Handle& operation);

    // A container puts what is dropped behind the object under the pointer.
    Boolean isDragAfter() const { return isAfter; }

    // Where a dropped object goes in the workspace of a container: to the pointer, or next to the
    // object under it, one after the other.
    enum Placement : unsigned char {
        atPointer = 1,
        downwards = 2, // else to the right
        afterObject = 4,
        fromFirstObject = 8, // the next row or column begins there, not at the edge
    };
    IPoint dropPosition(const IDMItem::Handle& item, IDMTargetDropEvent& event);
    void setPlacement(unsigned char flags) { placement = flags; }
    Boolean hasPlacement(unsigned char flags) const { return (placement & flags) == flags; }
    void setPlacementOffset(const IPoint& offset) { nextPlace = offset; }
    IPoint placementOffset() const { return nextPlace; } // of the next one, from the pointer

    // From then on the operation keeps the record of the drag, and ends it.
    void setDropped();

    // The record by which both sides speak of the item while its data is fetched.
    DragTransfer* transferFor(DragItem* item);
    DragTransfer* dragTransfers() const { return transfers; } // null: none yet

private:
    void update(IDMTargetEnterEvent& event, const IDMDragAccess& drag);

    std::uint64_t dragNumber = 0; // of its drag information
    Boolean isAfter = false, wasDropped = false;
    unsigned char placement = atPointer;
    IPoint nextPlace;
    DragTransfer* transfers = nullptr; // one for each item; they go with the drag
    std::uint32_t transferCount = 0;
    std::optional<IRectangle> view; // of the container's workspace, when the drop began
    IPoint start;                   // the pointer, in the workspace
};
