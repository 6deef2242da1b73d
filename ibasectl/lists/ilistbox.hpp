// A list box that the program fills.
//
//   IListBox towns(1, &canvas, &canvas);
//   towns.addAsLast("London");
//   towns.addAsLast("Turin");
//   towns.select(0);
//   const IString town = towns.itemText(towns.selection());
#pragma once
#include "iitemlst.hpp"
#include "ilistbas.hpp"

class IListBox : public IItemList<IListBox, IBaseListBox>
{
public:
    using Style = IStyleOf<IListBox>;
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    static const INotificationId addId, removeId;

    IListBox(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial = {},
             const Style& style = defaultStyle())
        : IItemList(id, parent, owner, initial, style)
    {}
    // Wrap a list box that exists, as in a dialog.
    IListBox(unsigned long id, IWindow* parent) : IItemList(id, parent) {}
    explicit IListBox(const IWindowHandle& handle) : IItemList(handle) {}

    virtual IListBox& removeAll();

    enum ColorArea { background, foreground, disabledForeground, hiliteForeground, border };
    using IWindow::color, IWindow::setColor;
    IColor color(ColorArea area) const;
    IListBox& setColor(ColorArea area, const IColor& color);
};
