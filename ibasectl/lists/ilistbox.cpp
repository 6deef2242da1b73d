/*
 * Gives the program's list box its notification names, its default style, the removal of all items
 * and colors by area. Both color functions pass the same table on to shared helpers, together with
 * their own name for exceptions.
 */
#include "ilistbox.hpp"
#include "colorareas.h"
#include "defaultstyle.h"

constinit const INotificationId IListBox::addId = "IListBox::add";
constinit const INotificationId IListBox::removeId = "IListBox::remove";

DEFAULT_STYLE(IListBox)

IListBox& IListBox::removeAll()
{
    removeItems();
    return *this;
}

// In the order of the enumeration ColorArea: hiliteForeground, which is 3, has its entry at index
// 3. A new area has to be added at the same place in both.
static constexpr AreaColor colorAreas[] = {backgroundArea, foregroundArea, disabledForegroundArea,
                                           hiliteForegroundArea, borderArea};

IColor IListBox::color(ColorArea area) const
{
    return colorOf(*this, area, colorAreas, "IListBox::color(ColorArea) const");
}

IListBox& IListBox::setColor(ColorArea area, const IColor& color)
{
    setColorOf(*this, area, colorAreas, color, "IListBox::setColor(ColorArea,const IColor&)");
    return *this;
}
