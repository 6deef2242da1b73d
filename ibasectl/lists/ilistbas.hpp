// Texts to choose one or several from, or items that the owner draws. IListBox has those that a
// program fills.
//
// The Enter key chooses what is selected, as a double click does, and presses the default button
// only where nothing is: a dialog that is to end by both has an ISelectHandler of the list whose
// enter() calls ok.click().
#pragma once
#include "icontrol.hpp"
#include "iitemctl.hpp"

class IResourceId;

class IBaseListBox : public IItemControl<IBaseListBox, IControl>
{
public:
    using Style = IStyleOf<IBaseListBox>;
    static constexpr Style multipleSelect{0x01, 0};
    static constexpr Style drawItem{0x02, 0};         // the owner does
    static constexpr Style noAdjustPosition{0x04, 0}; // may show a part of a row
    static constexpr Style horizontalScroll{0x08, 0};
    static constexpr Style extendedSelect{0x10, 0}; // several with Shift and Ctrl, all with Ctrl+A
    static constexpr Style noStyle{0, 0};
    static constexpr Style classDefaultStyle{0x8000000C, 0};
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    static const INotificationId selectId, enterId;

    IBaseListBox(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial = {},
                 const Style& style = defaultStyle());
    // Wrap a list box that exists, as in a dialog.
    IBaseListBox(unsigned long id, IWindow* parent);
    explicit IBaseListBox(const IWindowHandle& handle);
    ~IBaseListBox() override;

    virtual IBaseListBox& enableDrawItem(Boolean enable = true);
    virtual IBaseListBox& disableDrawItem();
    Boolean hasOwnerDrawStyle() const;
    virtual IBaseListBox& enableMultipleSelect(Boolean enable = true);
    virtual IBaseListBox& disableMultipleSelect();
    Boolean isMultipleSelect() const;
    virtual IBaseListBox& enableExtendedSelect(Boolean enable = true);
    virtual IBaseListBox& disableExtendedSelect();
    Boolean isExtendedSelect() const;
    virtual IBaseListBox& enableNoAdjustPosition(Boolean enable = true);
    virtual IBaseListBox& disableNoAdjustPosition();
    Boolean isNoAdjustPosition() const;
    Boolean isHorizontalScroll() const;

    virtual IBaseListBox& setItemText(unsigned long index, const char* text);
    virtual IBaseListBox& setItemText(unsigned long index, const IResourceId& text);
    virtual IBaseListBox& setItemHeight(unsigned long height);
    virtual IBaseListBox& selectAll();

    // What the smallest size has room for.
    virtual IBaseListBox& setMinimumCharacters(unsigned long characters);
    unsigned long minimumCharacters() const { return leastCharacters; }
    virtual IBaseListBox& setMinimumRows(unsigned long rows);
    unsigned long minimumRows() const { return leastRows; }
    IBaseListBox& setLayoutChanged(unsigned long flags, unsigned long flagsToClear = 0) override;

    IColor backgroundColor() const override;

    IBaseListBox& enableNotification(Boolean enable = true) override;
    static IWindowNotifyHandler& notifyHandler();

    unsigned long platformStyleBits(const IWindow::Style& style,
                                    Boolean extendedOnly = false) const override;
    ISize calcMinimumSize() const override;

private:
    IBaseListBox& allowSeveral(const Style& way, const Style& otherWay, Boolean allow);

    unsigned long leastRows = 4;
    unsigned long leastCharacters = 25;
};
