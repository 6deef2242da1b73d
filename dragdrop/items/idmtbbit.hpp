// A tool-bar button that the user drags to another place or another tool bar of the program. Also
// what becomes of things that are dropped on a button: menu items are new buttons beside it,
// picture files are its bitmap.
#pragma once
#include "idmitem.hpp"

class IToolBar;

class IDMToolBarButtonItem : public IDMItem
{
public:
    explicit IDMToolBarButtonItem(IDMSourceOperation* operation);
    explicit IDMToolBarButtonItem(const Handle& item);

    // False when the tool bar is to stay as it is.
    static Boolean generateSourceItems(IDMSourceOperation* operation);
    unsigned long supportedOperationsFor(const IString& selectedRMF) const override;
    Boolean sourceDiscard(IDMSourceDiscardEvent& event) override; // the button goes
    Boolean targetDrop(IDMTargetDropEvent& event) override;

    virtual IToolBar* sourceToolBar() const;
    virtual IToolBar* targetToolBar() const;
    virtual IWindow* sourceButton() const { return button; }
    virtual IWindow* targetWindow() const { return target; } // null at the source

private:
    bool takePicture();

    IWindow* button;
    IWindow* target = nullptr;
};
