// An entry field with a list to choose its text from, in sight always or on request. IComboBox has
// those that a program fills. isEmpty() tells of the list, textLength() of the field.
#pragma once
#include "ientryfd.hpp"
#include "iitemctl.hpp"

class IBaseComboBox : public IItemControl<IBaseComboBox, IEntryField>
{
public:
    using Style = IStyleOf<IBaseComboBox>;
    static constexpr Style simpleType{0x1, 0}; // the list is always in sight
    static constexpr Style dropDownType{0x2, 0};
    static constexpr Style readOnlyDropDownType{0x4, 0}; // only what is in the list
    static constexpr Style compatible{0x8, 0};
    static constexpr Style classDefaultStyle{0x80000001, 0x2};
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    static const INotificationId selectId, enterId;

    IBaseComboBox(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial = {},
                  const Style& style = defaultStyle());
    // Wrap a combo box that exists, as in a dialog.
    IBaseComboBox(unsigned long id, IWindow* parent);
    explicit IBaseComboBox(const IWindowHandle& handle);
    ~IBaseComboBox() override;

    enum ComboType { simple, dropDown, readOnlyDropDown };
    ComboType comboType() const { return type; }
    Boolean isCompatible() const;
    // Always throws: the text begins on the left.
    IBaseComboBox& setAlignment(Alignment alignment) override;

    virtual IBaseComboBox& showList(Boolean show = true);
    virtual IBaseComboBox& hideList();
    Boolean isListShowing() const;

    // The field, too, can follow the text of the item that is selected.
    virtual IBaseComboBox& setItemText(unsigned long index, const char* text,
                                       Boolean updateEntry = false);
    virtual IBaseComboBox& setItemText(unsigned long index, const IResourceId& text,
                                       Boolean updateEntry = false);

    // What the list has room for. A list that drops down takes no room in a layout.
    virtual IBaseComboBox& setMinimumRows(unsigned long rows);
    unsigned long minimumRows() const { return leastRows; }
    IRectangle defaultEmptyRectangle() const override;
    IRectangle layoutRectangle() const override;

    IBaseComboBox& enableNotification(Boolean enable = true) override;
    static IWindowNotifyHandler& notifyHandler();

    ISize calcMinimumSize() const override;

private:
    void initialize();
    long listHeight() const;

    ComboType type = simple;
    unsigned long leastRows = 4;
};
