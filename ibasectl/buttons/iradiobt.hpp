// One of a group of buttons, of which one is selected. The Tab key leads to that one, whichever
// button of the group is its tab stop. A canvas among the buttons begins another group, unless it
// gets disableGroup().
//
// Where none is selected, the first one is when a window comes up with the focus in their canvas.
// A question that begins without an answer takes the focus by setFocus() of a button.
//
//   IRadioButton tall(1, &canvas, &canvas), wide(2, &canvas, &canvas);
//   tall.setText("~Tall").enableTabStop().enableGroup(); // which ends where the next one begins
//   wide.setText("~Wide");
//   tall.select();
#pragma once
#include "isetbut.hpp"

class IRadioButton : public ISettingButton
{
public:
    using Style = IStyleOf<IRadioButton>;
    static constexpr Style autoSelect{0, 0x10};
    static constexpr Style noCursorSelect{0x2000, 0}; // the arrow keys only move the focus
    static constexpr Style classDefaultStyle{0x80000000, 0x10};
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    IRadioButton(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial = {},
                 const Style& style = defaultStyle());
    // Wrap a button that exists, as in a dialog.
    IRadioButton(unsigned long id, IWindow* parent);
    explicit IRadioButton(const IWindowHandle& handle);

    IRadioButton& enableAutoSelect(Boolean enable = true) override;
    IRadioButton& disableAutoSelect() override;

    // Whether the arrow keys select the button that they reach.
    virtual IRadioButton& enableCursorSelect(Boolean enable = true);
    virtual IRadioButton& disableCursorSelect();
    Boolean allowsCursorSelect() const;

    // The place of the selected button in the group, counted from 0; -1 when there is none.
    long selectedIndex() const;

protected:
    Kinds kinds() const override;
};
