// A box that is checked, not checked, or neither.
//
//   I3StateCheckBox bold(1, &canvas, &canvas);
//   bold.setIndeterminate().setText("~Bold"); // some of the letters are
//
// Such a box counts as selected, too: of three states, isIndeterminate() is asked first.
#pragma once
#include "isetbut.hpp"

class I3StateCheckBox : public ISettingButton
{
public:
    using Style = IStyleOf<I3StateCheckBox>;
    static constexpr Style autoSelect{0, 0x40};
    static constexpr Style classDefaultStyle{0x80000000, 0x40};
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    I3StateCheckBox(unsigned long id, IWindow* parent, IWindow* owner,
                    const IRectangle& initial = {}, const Style& style = defaultStyle());
    // Wrap a button that exists, as in a dialog.
    I3StateCheckBox(unsigned long id, IWindow* parent);
    explicit I3StateCheckBox(const IWindowHandle& handle);

    I3StateCheckBox& enableAutoSelect(Boolean enable = true) override;
    I3StateCheckBox& disableAutoSelect() override;

    virtual I3StateCheckBox& setIndeterminate();
    Boolean isIndeterminate() const;

protected:
    Kinds kinds() const override;
};
