// Colours: red, green and blue, or one of the desktop's own colours, which then follows what the
// user chooses. A window that is given one keeps it as it is at that moment.
//
//   canvas.setBackgroundColor(IColor(255, 250, 230)).setForegroundColor(IColor::darkBlue);
//   canvas.setBorderColor(IColor::windowFrame); // as the user has it now
#pragma once
#include "ivbase.hpp"

class IColor : public IVBase
{
public:
    // The numbers are those of the window system's colour table. All but red, green and blue are
    // also known without "Color::": IColor::black.
    enum class Color {
        white,
        blue,
        red,
        pink,
        green,
        cyan,
        yellow,
        black,
        darkGray,
        darkBlue,
        darkRed,
        darkPink,
        darkGreen,
        darkCyan,
        brown,
        paleGray
    };
    // Constants, since g++ 12 crashes on enumerators named by `using` in a template.
    static constexpr Color white = Color::white, pink = Color::pink, cyan = Color::cyan,
                           yellow = Color::yellow, black = Color::black, darkGray = Color::darkGray,
                           darkBlue = Color::darkBlue, darkRed = Color::darkRed,
                           darkPink = Color::darkPink, darkGreen = Color::darkGreen,
                           darkCyan = Color::darkCyan, brown = Color::brown,
                           paleGray = Color::paleGray;

    // Areas of the desktop. Some share a colour.
    enum SystemColor {
        area0,
        area1,
        area2,
        entryFieldBackground,
        listBackground,
        disabledMenuText,
        hiliteMenuText,
        hiliteMenuBackground,
        notebookPage,
        sliderForeground,
        disabledForeground,
        buttonLightEdge,
        buttonFace,
        buttonDarkEdge,
        defaultButtonFrame,
        titleLowerEdge,
        iconShadow,
        shadow,
        area18,
        dialogBackground,
        hiliteForeground,
        hiliteBackground,
        inactiveTitleTextBackground,
        activeTitleTextBackground,
        inactiveTitleText,
        activeTitleText,
        outputText,
        staticText,
        scrollBar,
        halftoneFrame,
        activeTitle,
        inactiveTitle,
        menuBackground,
        windowBackground,
        windowFrame,
        menuText,
        windowText,
        area37,
        area38,
        area39,
        activeColor,
        inactiveColor,
        area42,
        area43,
        area44,
        area45
    };

    IColor() : IColor(black) {}
    IColor(Color color);
    IColor(unsigned char red, unsigned char green, unsigned char blue);
    // Follows the desktop's colour until a component is set.
    IColor(SystemColor color);
    // By index in the window system's colour table.
    explicit IColor(long index);

    Boolean operator==(const IColor& other) const;

    unsigned char red() const { return asRGBLong() >> 16; }
    unsigned char green() const { return asRGBLong() >> 8; }
    unsigned char blue() const { return asRGBLong(); }
    IColor& setRed(unsigned char red);
    IColor& setGreen(unsigned char green);
    IColor& setBlue(unsigned char blue);

    // Red, green and blue as one number, red the highest.
    long asRGBLong() const;
    // Whether the colour follows the desktop's. It is read anew at every use.
    Boolean refreshSystemColor() const { return area != noArea; }
    // The basic colour that this is exactly; any other throws.
    Color value() const;
    virtual long index() const;

protected:
    static constexpr unsigned numberOfAreas = area45 + 1;
    static int systemIndexOf(SystemColor area);
    static long systemColorOf(SystemColor area);

private:
    static constexpr int noArea = -1;
    IColor& setPart(unsigned shift, unsigned char value);

    std::int32_t rgb;
    std::int32_t area = noArea;
};

// The colour that an area of the desktop had when the object was made.
class IGUIColor : public IColor
{
public:
    using SysColor = SystemColor;
    explicit IGUIColor(SysColor area);
    // For the whole desktop: all programs, and their message boxes and other system dialogs, which
    // take no colour from a window. So a screen turns red for work in the dark. It stays so when
    // the program has ended. Some areas share a colour: who keeps the old ones, as objects made
    // before each change, gives them back in reverse order, and has them in a file, too, for when
    // the program ends too early.
    //
    // What a dark screen needs: a dark windowBackground, dialogBackground, menuBackground,
    // entryFieldBackground, notebookPage, buttonFace, activeTitle, inactiveTitle and the
    // backgrounds of their texts; a light windowText, staticText, outputText, menuText,
    // activeTitleText and inactiveTitleText. A light buttonDarkEdge gives fields and buttons their
    // borders, a middle grey sliderForeground the scroll bars their box.
    IGUIColor& setColor(const IColor& color);
    SysColor sysColor() const { return area; }

private:
    SysColor area;
};

class IDeviceColor : public IColor
{
public:
    enum DeviceColor : unsigned char { defaultColor, background, neutral };
    explicit IDeviceColor(DeviceColor color);
    DeviceColor deviceColor() const { return color; }

private:
    DeviceColor color;
};
