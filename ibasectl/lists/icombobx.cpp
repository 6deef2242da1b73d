/*
 * Defines the notification ids and default style of the fillable combo box; removeAll() relies on
 * removeItems().
 */
#include "icombobx.hpp"
#include "defaultstyle.h"

constinit const INotificationId IComboBox::addId = "IComboBox::add";
constinit const INotificationId IComboBox::removeId = "IComboBox::remove";

DEFAULT_STYLE(IComboBox)

IComboBox& IComboBox::removeAll()
{
    removeItems();
    return *this;
}
