// Knows the things that a window shows: makes items of them when a drag begins there, and says what
// may be dropped on the window and what becomes of it. The base class goes with any window.
//
//   #include <idmhndlr.hpp>
//   #include <idmtgtev.hpp>
//   struct NothingHere : IDMItemProvider
//   {
//       Boolean allowDrop(IDMTargetEnterEvent& event) override
//       {
//           return event.setDropIndicator(IDM::neverDrop), false;
//       }
//   } nothingHere;
//   IDMItemProvider::setProviderFor(&canvas, &nothingHere);
//   IDMHandler::enableDropOn(&canvas);
#pragma once
#include "idmitem.hpp"
#include <concepts>

class IDMTargetEnterEvent;
class IDMTargetHelpEvent;
class IDMTargetLeaveEvent;
class ICnrCtl;
class IEntryField;
class IMultiLineEdit;
class IToolBar;
class IToolBarButton;

class IDMItemProvider : public IVBase
{
public:
    // True: there is something to drag.
    virtual Boolean generateSourceItems(const IReference<IDMSourceOperation>& operation);
    // A provider that refuses says so by the event's drop indicator, too: that is what counts.
    virtual Boolean allowDrop(IDMTargetEnterEvent& event);
    virtual Boolean dragLeft(IDMTargetLeaveEvent& event);
    virtual Boolean dropHelp(IDMTargetHelpEvent& event);
    // Most make an item of a class of their own.
    virtual IDMItem::Handle targetItemFor(const IDMItem::Handle& item);

    // Each window has one at most. They are not owned.
    static IWindow* setProviderFor(IWindow* window, IDMItemProvider* provider);
    static IDMItemProvider* providerFor(const IWindow* window); // null: none
    // The usual one, for a window that has none yet.
    static IWindow* ensureProviderFor(IWindow* window);
    static ICnrCtl* ensureProviderFor(ICnrCtl* container);
    static IMultiLineEdit* ensureProviderFor(IMultiLineEdit* field);
    static IEntryField* ensureProviderFor(IEntryField* field);
    static IToolBarButton* ensureProviderFor(IToolBarButton* button);
    static IToolBar* ensureProviderFor(IToolBar* toolBar);
    static IWindow* ensureMenuItemProviderFor(IWindow* submenu);
};

// A control with a provider of its own kind, unlike plain windows.
template <class Control>
concept IDMProvidedControl = requires(Control* control)
{
    requires !std::same_as<decltype(IDMItemProvider::ensureProviderFor(control)), IWindow*>;
};

// Serves windows whose things are all items of one class.
template <class Item>
class IDMItemProviderFor : public IDMItemProvider
{
public:
    Boolean generateSourceItems(const IReference<IDMSourceOperation>& operation) override
    {
        return Item::generateSourceItems(&*operation);
    }
    IDMItem::Handle targetItemFor(const IDMItem::Handle& item) override { return new Item(item); }
};
