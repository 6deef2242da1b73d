// An object that is dragged from a container to another one of the program, or to another place in
// its own. With an object that is selected all that are selected go.
//
// With its usual provider a container takes the objects of all others in the program, but none that
// it holds already. Where an object lies in several containers, a provider's own allowDrop() lets
// it be dropped all the same, and the item's targetDrop() does what that means.
//
// These items take objects from containers of this program only. Where files are to be dropped,
// too, or what a drawing or a second copy of the program shows, the provider's targetItemFor()
// makes an item of another class for those. From other programs, item->sourceWindow() is null.
//
// A window that is no container, such as a map, takes objects by a provider whose items derive from
// IDMItem: in their targetDrop(), static_cast<ICnrObj*>(object()) is the one that was dropped.
// Of several, the first item is the one that the user holds, wherever it stands among them: who
// keeps their order sorts them after the drop, by an event that the first targetDrop() posts.
// The user can drop files and texts there, too, as from other programs: their object() is null. To
// refuse them, the item's constructor calls enableCopy(false), enableMove(false) and
// enableLink(false) unless hasType(IDM::containerObject).
//
// Texts that the items take along arrive in other programs in the order of the items. Who drags
// rows to a spreadsheet has them as they stand in the table when a generateSourceItems() of one's
// own adds items in that order, in place of those that this one has added.
//
// A drop that only asks the program, as to put one task behind another, is an own targetDrop() that
// answers true and doesn't call the one here. It finds what lies under the pointer by
// targetOperation()->containerObject(), in idmtgtop.hpp.
//
// An item's own targetDrop() finds the container that it is dropped on by event.containerWindow():
// event.window() is the container's owner. The event needs idmtgtev.hpp.
//
// Where a container counts on a class of its own, it needs a provider whose items refuse the rest:
//
//   #include <icnrctl.hpp>
//   #include <idmhndlr.hpp>
//   struct Inside : IDMCnrItem
//   {
//       explicit Inside(const Handle& item) : IDMCnrItem(item)
//       {
//           enableMove(sameWindow());
//           enableCopy(sameWindow());
//       }
//   };
//   static IDMItemProviderFor<Inside> provider;
//   ICnrCtl container(1, &frame, &frame);
//   IDMItemProvider::setProviderFor(&container, &provider);
//   IDMHandler::enableDragDropFor(&container);
#pragma once
#include "idmitem.hpp"

class ICnrCtl;
class ICnrObj;

class IDMCnrItem : public IDMItem
{
public:
    // The offset is that of the object's icon from the pointer.
    IDMCnrItem(ICnrCtl* container, ICnrObj* object, IDMSourceOperation* operation,
               const IPoint& offset);
    explicit IDMCnrItem(const Handle& item);

    // False when there is no object under the pointer.
    static Boolean generateSourceItems(IDMSourceOperation* operation);
    Boolean targetDrop(IDMTargetDropEvent& event) override;

    // Whether the program has deleted the object, or taken it out, that an item at the target
    // stands for. Such a one is offered to no window any more.
    static bool isObjectGone(const Handle& item);

    virtual unsigned long sourceContainerId() const;
    virtual ICnrCtl* sourceContainer() const { return container; }

private:
    bool hasLostObject() const;
    IDMCnrItem* itemAtSource();
    struct Place;
    Place placeIn(const ICnrCtl& target);
    void moveTo(ICnrCtl& target, ICnrObj& dragged, const IPoint& position);
    bool copyTo(ICnrCtl& target, ICnrObj& dragged, const IPoint& position);

    ICnrCtl* container;          // null when it isn't of this process
    ICnrObj* original = nullptr; // at the source, what the item was made for
    unsigned numberInFront = 0;  // of those that are dragged along, at the source
    bool hasCompany = false;     // at the source: others are dragged along
};
