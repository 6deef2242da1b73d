/*
 * Holds a colour either as a number or as an area of the desktop, and asRGBLong() is where the two
 * meet: comparison, components and index all read through it and so see the desktop's colour of
 * the moment. Setting a component turns a desktop colour into a plain number. The two derived
 * classes use this: they ask for a colour once, in the constructor, and store it by components.
 */
#include "icolor.hpp"
#include "iexcept.hpp"
#include "librarymessages.h"
#include "platform/graphics/graphics.h"
#include "windowspace.h"
#include <algorithm>
#include <iterator>

// In the order of IColor::Color, as red, green, blue: darkRed is number 10 and gives 0x800000.
// value() searches the same table for the way back, so the order must stay that of the
// enumeration.
static constexpr std::int32_t basicColors[] = {
    0xFFFFFF, 0x0000FF, 0xFF0000, 0xFF00FF, 0x00FF00, 0x00FFFF, 0xFFFF00, 0x000000,
    0x838383, 0x0000AA, 0x800000, 0xAA00AA, 0x009200, 0x0092AA, 0x808000, 0xCCCCCC,
};

// One entry for each SystemColor, in its order. Equal entries are areas that share a colour:
// entryFieldBackground and listBackground are both -47, so a change to one changes the other.
static constexpr signed char systemIndexes[] = {
    -50, -49, -48, -47, -47, -46, -45, -44, -43, -42, -42, -41, -40, -39, -38, -37,
    -36, -36, -35, -34, -33, -32, -31, -30, -29, -28, -27, -26, -25, -24, -23, -22,
    -21, -20, -19, -18, -17, -16, -16, -16, -15, -14, -13, -12, -11, -10,
};

int IColor::systemIndexOf(SystemColor area) { return systemIndexes[area]; }

long IColor::systemColorOf(SystemColor area)
{
    return WinQuerySysColor(WINDOW_DESKTOP, systemIndexOf(area), 0);
}

static constexpr std::int32_t basicColor(IColor::Color color)
{
    // A negative number becomes a very large unsigned one, so a single comparison catches both
    // ends. What is outside the table becomes black.
    const auto number = static_cast<unsigned>(color);
    return number < std::size(basicColors) ? basicColors[number] : 0;
}

IColor::IColor(Color color) : rgb(basicColor(color)) {}

IColor::IColor(unsigned char red, unsigned char green, unsigned char blue)
    : rgb(red << 16 | green << 8 | blue)
{}

IColor::IColor(SystemColor color) : rgb(0), area(color)
{
    // A cast can put any number into the enumeration, and systemIndexOf() reads its table
    // unchecked.
    if (static_cast<unsigned>(color) >= numberOfAreas)
        IException::throwLibraryError(
            LibraryMessage::notPossible,
            IExceptionLocation::in("icolor", "IColor::IColor(SystemColor)"));
}

IColor::IColor(long index)
{
    // The two negative numbers let through are those that index() gives: -2 for white and -1 for
    // black.
    if (index < -2)
        IException::throwLibraryError(LibraryMessage::noSuchColor,
                                      IExceptionLocation::in("icolor", "IColor::IColor(long)"));
    rgb = GpiQueryRGBColor(IWindowSpace(), 0, index) & 0xFFFFFF;
}

IBase::Boolean IColor::operator==(const IColor& other) const
{
    return asRGBLong() == other.asRGBLong();
}

IColor& IColor::setPart(unsigned shift, unsigned char value)
{
    // Starts from asRGBLong(), as rgb is 0 while the colour follows the desktop. Green 0xFF set in
    // 0x123456 gives 0x120056, then 0x12FF56.
    rgb = (asRGBLong() & ~(0xFF << shift)) | value << shift;
    area = noArea;
    return *this;
}
IColor& IColor::setRed(unsigned char red) { return setPart(16, red); }
IColor& IColor::setGreen(unsigned char green) { return setPart(8, green); }
IColor& IColor::setBlue(unsigned char blue) { return setPart(0, blue); }

long IColor::asRGBLong() const
{
    return area == noArea ? rgb : systemColorOf(static_cast<SystemColor>(area));
}

IColor::Color IColor::value() const
{
    auto found = std::find(std::begin(basicColors), std::end(basicColors), asRGBLong());
    if (found == std::end(basicColors))
        IException::throwLibraryError(LibraryMessage::noSuchColor,
                                      IExceptionLocation::in("icolor", "IColor::value() const"));
    return static_cast<Color>(found - std::begin(basicColors));
}

long IColor::index() const
{
    const long color = asRGBLong();
    if (color == basicColor(white))
        return -2;
    if (color == basicColor(black))
        return -1;
    const long index = GpiQueryColorIndex(IWindowSpace(), 0, color);
    if (index < -2)
        IException::throwLibraryError(LibraryMessage::noSuchColor,
                                      IExceptionLocation::in("icolor", "IColor::index() const"));
    return index;
}

IGUIColor::IGUIColor(SysColor area) : area(area)
{
    if (static_cast<unsigned>(area) >= numberOfAreas)
        IException::throwLibraryError(
            LibraryMessage::notPossible,
            IExceptionLocation::in("icolor", "IGUIColor::IGUIColor(SysColor)"));
    // Leaves the base class with a fixed colour, so that setColor() does not alter what this
    // object holds and it can serve to restore the old colour.
    const long color = systemColorOf(area);
    setRed(color >> 16).setGreen(color >> 8).setBlue(color);
}

IGUIColor& IGUIColor::setColor(const IColor& color)
{
    // The leading colons name the window system's record, not the enumeration of the same name in
    // IColor.
    const ::SystemColor entry{systemIndexOf(area), static_cast<int32_t>(color.asRGBLong())};
    if (!WinSetSysColors(WINDOW_DESKTOP, 0, 1, 0, 2, &entry))
        IException::throwGUIError(
            "WinSetSysColors",
            IExceptionLocation::in("icolor", "IGUIColor::setColor(const IColor&)"));
    return *this;
}

IDeviceColor::IDeviceColor(DeviceColor color) : color(color)
{
    static const char function[] = "IDeviceColor::IDeviceColor(DeviceColor)";
    static constexpr int backgroundIndex = 0, neutralIndex = 7;
    if (color > neutral)
        IException::throwLibraryError(LibraryMessage::notPossible,
                                      IExceptionLocation::in("icolor", function));
    long rgb = color == defaultColor
                   ? systemColorOf(windowText)
                   : GpiQueryRGBColor(IWindowSpace(), 0,
                                      color == background ? backgroundIndex : neutralIndex);
    // Must come before the split into bytes, which would make white of -1.
    if (rgb == -1)
        IException::throwGUIError("GpiQueryRGBColor", IExceptionLocation::in("icolor", function),
                                  IException::invalidRequest);
    setRed(rgb >> 16).setGreen(rgb >> 8).setBlue(rgb);
}
