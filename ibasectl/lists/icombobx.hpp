// A combo box that the program fills. Its list is always in sight, unless its style is
// defaultStyle() | dropDownType. How wide it is at least follows its limit, which cuts longer items.
// The list shows 4 items at a time: setMinimumRows() gives it more.
//
// An IEditHandler that fills the list with what fits the user's text also hears when he goes through
// the list by keys or clicks. It leaves the list alone where the item at selection() has that text:
// else he never comes past the first one.
//
//   IComboBox towns(1, &canvas, &canvas);
//   towns.addAsLast("London");
//   towns.addAsLast("Turin");
//   towns.setLimit(20).setText("London");
#pragma once
#include "icombobs.hpp"
#include "iitemlst.hpp"

class IComboBox : public IItemList<IComboBox, IBaseComboBox>
{
public:
    using Style = IStyleOf<IComboBox>;
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    static const INotificationId addId, removeId;

    IComboBox(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial = {},
              const Style& style = defaultStyle())
        : IItemList(id, parent, owner, initial, style)
    {}
    // Wrap a combo box that exists, as in a dialog.
    IComboBox(unsigned long id, IWindow* parent) : IItemList(id, parent) {}
    explicit IComboBox(const IWindowHandle& handle) : IItemList(handle) {}

    // All items. The text in the field stays.
    IComboBox& removeAll() override;
};
