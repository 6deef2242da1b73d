/*
 * Makes or wraps a static window of the group box kind, a frame with its text as title. Size and
 * colours are worked out on demand from the text, the font and the window's colours, so the object
 * has no data of its own to keep in step.
 */
#include "igroupbx.hpp"
#include "colorareas.h"
#include "controlconstructors.h"
#include "defaultstyle.h"
#include "icolor.hpp"
#include "iexcept.hpp"
#include "platform/controls/static.h"
#include "windowwatch.h"

DEFAULT_STYLE(IGroupBox)

IGroupBox::IGroupBox(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial,
                     const Style& style)
{
    required(parent, "pwndParent!=0",
             IExceptionLocation::in("igroupbx", CONSTRUCTOR_OF(IGroupBox), 89));
    createControl(id, *parent, owner, initial, style, className(CLASS_STATIC));
}

IGroupBox::IGroupBox(unsigned long id, IWindow* parent) { wrapWindow(id, parent); }
IGroupBox::IGroupBox(const IWindowHandle& handle) { wrapWindow(handle); }

unsigned long IGroupBox::platformStyleBits(const IWindow::Style& style, Boolean extendedOnly) const
{
    const unsigned long bits = ITextControl::platformStyleBits(style, extendedOnly);
    // The group box kind is added whatever style the caller gives. The extended bits go back as
    // the base class made them.
    return extendedOnly ? bits : bits | style.windowBits() | SS_GROUPBOX;
}

IGroupBox& IGroupBox::setText(const char* text)
{
    // Setting the text can end with the window gone, so the layout is touched only after asking
    // the watch.
    const IWindowWatch self(*this);
    ITextControl::setText(text);
    if (!self.isGone())
        setLayoutChanged(minimumSizeChanged);
    return *this;
}

IGroupBox& IGroupBox::setText(const IResourceId& text)
{
    ITextControl::setText(text);
    return *this;
}

IColor IGroupBox::foregroundColor() const
{
    return color(PP_FOREGROUND, IGUIColor(IColor::staticText));
}

ISize IGroupBox::calcMinimumSize() const
{
    // One character's width on each side of the title: a text of 60 by 16 with characters 8 wide
    // needs 76 by 16.
    const ISize sides(2 * characterSize().width(), 0);
    return displaySize() + sides;
}

IRectangle IGroupBox::layoutRectangle() const { return {position(), ISize()}; }

// In the order of ColorArea, whose value picks the entry.
static constexpr AreaColor colorAreas[] = {foregroundArea, borderArea};

IColor IGroupBox::color(ColorArea area) const
{
    return colorOf(*this, area, colorAreas, "IGroupBox::color(ColorArea) const");
}

IGroupBox& IGroupBox::setColor(ColorArea area, const IColor& color)
{
    setColorOf(*this, area, colorAreas, color, "IGroupBox::setColor(ColorArea,const IColor&)");
    return *this;
}
