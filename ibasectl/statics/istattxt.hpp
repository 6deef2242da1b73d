// A text for the user to read. Its mnemonic leads to the next tab stop that is made after it, or
// that field.positionBehindSibling(label.handle()) puts there. The mouse goes through the text to
// what lies behind, also when it has a handler. Only with topLeftWrapped it has more than one line;
// a layout leaves room for one, unless setMinimumSize() says more.
//
//   #include <ientryfd.hpp>
//   const auto style = IStaticText::defaultStyle() | IStaticText::mnemonic;
//   IStaticText label(1, &canvas, &canvas, {}, style);
//   label.setText("~Name:").setAlignment(IStaticText::centerLeft);
//   IEntryField field(2, &canvas, &canvas);
//   field.enableTabStop();
#pragma once
#include "icolor.hpp"
#include "itextctl.hpp"

class IStaticText : public ITextControl
{
public:
    using Style = IStyleOf<IStaticText>;
    static constexpr Style left{0, 0x1};
    static constexpr Style top{0, 0x2};
    static constexpr Style underscore{0, 0x4};
    static constexpr Style strikeout{0, 0x8};
    static constexpr Style center{0x0100, 0};
    static constexpr Style right{0x0200, 0};
    static constexpr Style vertCenter{0x0400, 0};
    static constexpr Style bottom{0x0800, 0};
    static constexpr Style halftone{0x1000, 0};
    static constexpr Style mnemonic{0x2000, 0}; // else "~" is shown
    static constexpr Style wordBreak{0x4000, 0};
    static constexpr Style fillBackground{0x8000, 0};
    static constexpr Style classDefaultStyle{0x80008000, 0x3};
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    static const INotificationId fillColorId, fillBackgroundId, strikeoutId, underscoreId,
        halftoneId, limitId;

    IStaticText(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial = {},
                const Style& style = defaultStyle());
    // Wrap a text that exists, as in a dialog.
    IStaticText(unsigned long id, IWindow* parent);
    explicit IStaticText(const IWindowHandle& handle);
    ~IStaticText() override;

    enum Alignment {
        topLeft,
        topLeftWrapped,
        topCenter,
        topRight,
        centerLeft,
        centerCenter,
        centerRight,
        bottomLeft,
        bottomCenter,
        bottomRight
    };
    virtual IStaticText& setAlignment(Alignment alignment);
    Alignment alignment() const;

    virtual IStaticText& enableStrikeout(Boolean enable = true);
    virtual IStaticText& disableStrikeout();
    Boolean isStrikeout() const;
    virtual IStaticText& enableUnderscore(Boolean enable = true);
    virtual IStaticText& disableUnderscore();
    Boolean isUnderscore() const;
    virtual IStaticText& enableHalftone(Boolean enable = true);
    virtual IStaticText& disableHalftone();
    Boolean isHalftone() const;

    // What the control is filled with before the text is drawn: the background colour, unless a
    // fill colour is set. Right behind the letters it is the background colour all the same: who
    // wants one colour sets that one.
    virtual IStaticText& enableFillBackground(Boolean enable = true);
    virtual IStaticText& disableFillBackground();
    Boolean isFillBackground() const;
    virtual IColor fillColor() const;
    virtual IStaticText& setFillColor(const IColor& color);
    virtual IStaticText& resetFillColor();

    // Layouts leave room for this many characters, however short the text is. 0: no limit.
    virtual IStaticText& setLimit(unsigned long characters);
    unsigned long limit() const { return characterLimit; }
    virtual ISize limitSize() const;

    IStaticText& setText(const char* text) override;
    IStaticText& setText(const IResourceId& text) override;

    enum ColorArea { foreground, background, fill };
    using IWindow::color, IWindow::setColor;
    IColor color(ColorArea area) const;
    IStaticText& setColor(ColorArea area, const IColor& color);
    IColor foregroundColor() const override;
    IColor backgroundColor() const override;

    unsigned long platformStyleBits(const IWindow::Style& style,
                                    Boolean extendedOnly = false) const override;
    ISize calcMinimumSize() const override;

protected:
    // Where the text is drawn.
    virtual IRectangle textArea() const;

private:
    friend class IStaticTextHandler;
    void notify(const INotificationId& id, const IEventData& value = 0);
    IStaticText& switchLook(const Style& look, Boolean on, const INotificationId& id);

    unsigned long characterLimit = 0;
    IColor ownFillColor = IColor::paleGray;
    bool hasFillColor = false;
};
