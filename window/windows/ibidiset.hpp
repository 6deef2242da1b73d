// How text that runs from right to left is shown. The settings are read from a window or a
// presentation space, changed here, and applied to it or to another one. They exist only where
// isBidiSupported() says so.
//
//   IBidiSettings settings(frame);
//   settings.setTextOrientation(1).apply(frame);
//   settings.apply(*frame.client()); // which the frame leaves out
#pragma once
#include "iwindow.hpp"

class IGraphicContext;

class IBidiSettings : public IVBase
{
public:
    // In UTF-8 or a code page with such text, and only when the services for it are there.
    static Boolean isBidiSupported();

    explicit IBidiSettings(const IWindow& window);
    explicit IBidiSettings(const IWindowHandle& window);
    explicit IBidiSettings(const IGraphicContext& context);
    explicit IBidiSettings(const IPresSpaceHandle& space);

    virtual void apply(const IWindow& window, Boolean includeChildren = true,
                       Boolean refresh = true) const;
    virtual void apply(const IWindowHandle& window, Boolean includeChildren = true,
                       Boolean refresh = true) const;
    virtual void apply(const IGraphicContext& context) const;
    virtual void apply(const IPresSpaceHandle& space) const;

    // Unknown values leave type, shape and shape option as they are, and clear numeral display and
    // orientation.
    // 0: the text is in the order of the screen already; 1: as it is read.
    virtual IBidiSettings& setTextType(unsigned char type);
    // 0, 1: letters are joined; 2: they stand alone.
    virtual IBidiSettings& setTextShape(unsigned char shape);
    // 1: the window's children are mirrored, the first one on the right. The texts of buttons to
    // check, entry fields, multi-line edits, lists, combo boxes and group boxes begin at the right,
    // unless they are centred or set to the right already. Sliders, scroll bars, pictures and the
    // columns of containers stay as they are.
    virtual IBidiSettings& setShapeOption(unsigned char option);
    // 0: digits as they are written; 1: European; 2: Arabic; 3: as the letters before them.
    virtual IBidiSettings& setNumeralDisplay(unsigned char numerals);
    virtual IBidiSettings& enableSymmetricSwapping(Boolean enable = true);
    virtual IBidiSettings& disableSymmetricSwapping();
    virtual IBidiSettings& enableWordBreak(Boolean enable = true); // kept, but nothing acts on it
    virtual IBidiSettings& disableWordBreak();
    // 1: lines run from the right; 2: from the left; 0 and 3 to 6: as their first letter does.
    virtual IBidiSettings& setTextOrientation(unsigned char orientation);

    unsigned char textType() const;
    unsigned char textShape() const;
    unsigned char shapeOption() const;
    unsigned char numeralDisplay() const;
    Boolean isSymmetricSwappingEnabled() const;
    Boolean isWordBreakEnabled() const;
    unsigned char textOrientation() const;

private:
    IBidiSettings& replace(std::uint32_t mask, std::uint32_t bits);

    std::uint32_t attributes;
};

// The settings of a window, for IWindow::setBidiSettings. Unknown values change nothing.
class IWindow::BidiSettings : public IVBase
{
public:
    explicit BidiSettings(const IWindow& window);

    virtual BidiSettings& setTextType(unsigned char type);
    virtual BidiSettings& setTextShape(unsigned char shape);
    virtual BidiSettings& setShapeOption(unsigned char option);
    virtual BidiSettings& setNumeralDisplay(unsigned char numerals);
    virtual BidiSettings& enableSymmetricSwapping(Boolean enable = true);
    virtual BidiSettings& disableSymmetricSwapping();
    virtual BidiSettings& enableWordBreak(Boolean enable = true);
    virtual BidiSettings& disableWordBreak();
    virtual BidiSettings& setTextOrientation(unsigned char orientation);

    unsigned char textType() const { return settings.textType(); }
    unsigned char textShape() const { return settings.textShape(); }
    unsigned char shapeOption() const { return settings.shapeOption(); }
    unsigned char numeralDisplay() const { return settings.numeralDisplay(); }
    Boolean isSymmetricSwappingEnabled() const { return settings.isSymmetricSwappingEnabled(); }
    Boolean isWordBreakEnabled() const { return settings.isWordBreakEnabled(); }
    unsigned char textOrientation() const { return settings.textOrientation(); }

private:
    friend class IWindow;

    IBidiSettings settings;
};
