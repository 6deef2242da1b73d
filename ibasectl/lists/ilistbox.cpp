#include "ilistbox.hpp"
#include "colorareas.h"

constinit const INotificationId IListBox::addId = "IListBox::add";
constinit const INotificationId IListBox::removeId = "IListBox::remove";

constinit static IListBox::Style currentDefaultStyle = IListBox::classDefaultStyle;
IListBox::Style IListBox::defaultStyle() { return currentDefaultStyle; }
void IListBox::setDefaultStyle(const Style& style) { currentDefaultStyle = style; }

IListBox& IListBox::removeAll()
{
    removeItems();
    return *this;
}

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
