// A box that is checked or not.
//
//   ICheckBox draft(1, &canvas, &canvas);
//   draft.select().setText("~Draft");
//   const bool isDraft = draft.isSelected();
#pragma once
#include "isetbut.hpp"

class ICheckBox : public ISettingButton
{
public:
    using Style = IStyleOf<ICheckBox>;
    static constexpr Style autoSelect{0, 0x04};
    static constexpr Style classDefaultStyle{0x80000000, 0x04};
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    ICheckBox(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial = {},
              const Style& style = defaultStyle());
    // Wrap a button that exists, as in a dialog.
    ICheckBox(unsigned long id, IWindow* parent);
    explicit ICheckBox(const IWindowHandle& handle);

    ICheckBox& enableAutoSelect(Boolean enable = true) override;
    ICheckBox& disableAutoSelect() override;

protected:
    Kinds kinds() const override;
};
