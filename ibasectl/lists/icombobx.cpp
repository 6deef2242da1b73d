#include "icombobx.hpp"

constinit const INotificationId IComboBox::addId = "IComboBox::add";
constinit const INotificationId IComboBox::removeId = "IComboBox::remove";

constinit static IComboBox::Style currentDefaultStyle = IComboBox::classDefaultStyle;
IComboBox::Style IComboBox::defaultStyle() { return currentDefaultStyle; }
void IComboBox::setDefaultStyle(const Style& style) { currentDefaultStyle = style; }

IComboBox& IComboBox::removeAll()
{
    removeItems();
    return *this;
}
