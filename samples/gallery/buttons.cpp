// Buttons that do something, and buttons that hold a state.
#include "pages.h"
#include <i3statbx.hpp>
#include <ianimbut.hpp>
#include <icheckbx.hpp>
#include <igraphbt.hpp>
#include <ipushbut.hpp>
#include <iradiobt.hpp>
#include <isetcv.hpp>

// Stacks three inner sets from top to bottom: buttons that act or latch, radio buttons and check
// boxes. The page is itself a set canvas, so it places the sets without any cell numbers.
class ButtonsPage : public ISetCanvas
{
public:
    // Each control gets the set it lies in as parent and owner, so a set has to be declared, and
    // thereby built, before its buttons.
    explicit ButtonsPage(IWindow* parent)
        : ISetCanvas(1, parent, parent), actions(10, this, this), push(11, &actions, &actions),
          usual(12, &actions, &actions), graphic(13, &actions, &actions, folderIcon),
          custom(14, &actions, &actions), animated(15, &actions, &actions), sizes(20, this, this),
          small(21, &sizes, &sizes), medium(22, &sizes, &sizes), large(23, &sizes, &sizes),
          extras(30, this, this), milk(31, &extras, &extras), sugar(32, &extras, &extras),
          allExtras(33, &extras, &extras)
    {
        setDeckOrientation(vertical).setMargin({20, 20}).setPad({20, 20});

        actions.setText("IPushButton, IGraphicPushButton, ICustomButton, IAnimatedButton");
        push.setText("~Push");
        usual.enableDefault().setText("~Default");
        custom.enableLatching().setText("Latch");
        animated.setBitmaps(IAnimatedButton::play).enableLatching().setText("Play");

        sizes.setText("IRadioButton");
        small.setText("~Small");
        medium.setText("~Medium");
        large.setText("La~rge");
        // The group begins at small and takes in medium and large, which follow it.
        small.enableGroup();
        medium.select();

        extras.setText("ICheckBox, I3StateCheckBox");
        milk.setText("M~ilk");
        sugar.setText("S~ugar");
        allExtras.setText("All ~extras");
        milk.select();
        // Milk is on and sugar is off, so neither a full nor an empty mark would be true for all
        // of them.
        allExtras.setIndeterminate();

        for (ISetCanvas* set : {&actions, &sizes, &extras})
            set->setMargin({12, 12}).setPad({12, 12}).setAlignment(ISetCanvas::centerLeft);
        // Of the radio buttons only medium, the selected one, is a tab stop; the arrow keys move
        // within the group.
        const std::initializer_list<IControl*> tabStops = {
            &push, &usual, &graphic, &custom, &animated, &medium, &milk, &sugar, &allExtras};
        for (IControl* control : tabStops)
            control->enableTabStop();
    }

private:
    // Stands before graphic, whose constructor takes the handle: members are built in the order of
    // their declaration.
    const ISystemPointerHandle folderIcon{ISystemPointerHandle::folder};
    ISetCanvas actions;
    IPushButton push, usual;
    IGraphicPushButton graphic;
    ICustomButton custom;
    IAnimatedButton animated;
    ISetCanvas sizes;
    IRadioButton small, medium, large;
    ISetCanvas extras;
    ICheckBox milk, sugar;
    I3StateCheckBox allExtras;
};

Page buttonsPage(IWindow* parent) { return std::make_unique<ButtonsPage>(parent); }
