// A spin button that leads through numbers or texts, and can be told which of them later on. Texts
// may be changed one by one and then be given to the window at once.
//
//   ISpinButton hours(1, &canvas, &canvas);
//   hours.setInputType(ISpinButton::numeric).setRange({0, 23}).setLimit(2);
#pragma once
#include "ispinbas.hpp"

class IExceptionLocation;
class IResourceId;

class ISpinButton : public IBaseSpinButton
{
public:
    using Style = IStyleOf<ISpinButton>;
    static constexpr Style master{0x10, 0}; // has arrows, which also lead its servants
    static constexpr Style servant{0x4000, 0};
    static constexpr Style characterData{0x8000, 0}, allCharacters = characterData;
    static constexpr Style numericOnly{0x1, 0};
    static constexpr Style readOnly{0x2, 0};
    static constexpr Style leftAlign{0x8, 0}, justifyLeft = leftAlign;
    static constexpr Style centerAlign{0x2000, 0}, justifyCenter = centerAlign;
    static constexpr Style rightAlign{0x4, 0}, justifyRight = rightAlign;
    static constexpr Style noBorder{0x20, 0};
    static constexpr Style fastSpin{0x100, 0};
    static constexpr Style padWithZeros{0x80, 0};
    static constexpr Style classDefaultStyle{0x80000018, 0}, initialStyle = classDefaultStyle;
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    enum InputType { alphanumeric, numeric };
    enum ColorArea { foreground, disabledForeground, hiliteForeground, border };
    class Cursor;

    ISpinButton(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial = {},
                const Style& style = defaultStyle());
    // Wrap one that exists, as in a dialog.
    ISpinButton(unsigned long id, IWindow* parent);
    explicit ISpinButton(const IWindowHandle& handle);

    // Texts are lost with another type.
    virtual ISpinButton& setInputType(InputType type);
    InputType inputTypeAllowed() const { return holdsNumbers() ? numeric : alphanumeric; }
    virtual ISpinButton& setReadOnly(Boolean readOnly = true);
    Boolean isReadOnly() const { return !isWriteable(); }
    // Whether the button holds what stands in the field; if not, the field can be corrected.
    Boolean isValid(Boolean correct = false) const override;

    // Numbers.
    virtual ISpinButton& setRange(const IRange& range, Boolean keepNumber = false);
    virtual IRange range() const;
    virtual ISpinButton& setValue(long value); // of the field only
    virtual long value() const;                // 0 when the field holds none of the range
    virtual ISpinButton& setCurrent(long value);
    virtual ISpinButton& spinTo(long value);

    // Texts. Without refresh the window does not know of a change until the next one with it,
    // refreshText or setCurrent. The cursor stays on the text that is new, or next to the one that
    // is gone; all others are invalid as soon as there are more or fewer texts.
    virtual ISpinButton& setText(const char* text); // of the field only
    virtual ISpinButton& setText(const IResourceId& text);
    virtual IString text() const;
    virtual ISpinButton& setCurrent(const Cursor& cursor);
    virtual ISpinButton& spinTo(const Cursor& cursor);
    virtual IString elementAt(const Cursor& cursor) const;
    virtual ISpinButton& add(const char* text, Cursor& cursor, Boolean refresh = true); // behind it
    virtual ISpinButton& add(const IResourceId& text, Cursor& cursor, Boolean refresh = true);
    virtual ISpinButton& addAsNext(const char* text, Cursor& cursor, Boolean refresh = true);
    virtual ISpinButton& addAsNext(const IResourceId& text, Cursor& cursor, Boolean refresh = true);
    virtual ISpinButton& addAsFirst(const char* text, Cursor& cursor, Boolean refresh = true);
    virtual ISpinButton& addAsFirst(const IResourceId& text, Cursor& cursor,
                                    Boolean refresh = true);
    virtual ISpinButton& addAsLast(const char* text, Cursor& cursor, Boolean refresh = true);
    virtual ISpinButton& addAsLast(const IResourceId& text, Cursor& cursor, Boolean refresh = true);
    virtual ISpinButton& replaceAt(const char* text, Cursor& cursor, Boolean refresh = true);
    virtual ISpinButton& replaceAt(const IResourceId& text, Cursor& cursor, Boolean refresh = true);
    virtual ISpinButton& removeAt(Cursor& cursor, Boolean refresh = true);
    virtual ISpinButton& removeAll();
    virtual ISpinButton& refreshText();

    using IWindow::color, IWindow::setColor;
    IColor color(ColorArea area) const;
    ISpinButton& setColor(ColorArea area, const IColor& color);

    ISpinButton& enableFastSpin(Boolean enable = true) override;
    ISpinButton& enableBorder(Boolean enable = true) override;
    ISpinButton& disableBorder() override;
    ISpinButton& setAlignment(Alignment alignment) override;
    ISpinButton& setLimit(unsigned long limit) override;
    ISpinButton& setMaster(IBaseSpinButton& master) override;
    ISpinButton& spinDown(unsigned long steps = 1) override;
    ISpinButton& spinUp(unsigned long steps = 1) override;
    ISpinButton& enableNotification(Boolean enable = true) override;
    static IWindowNotifyHandler& notifyHandler();

private:
    void requireNumbers(const IExceptionLocation& location) const;
    void requireTexts(const IExceptionLocation& location) const;
    unsigned long indexOf(const Cursor& cursor) const;
    ISpinButton& insert(const char* text, unsigned long index, Cursor& cursor, Boolean refresh);
    ISpinButton& changed(Boolean refresh);

    bool isRefreshPending = false;
};

class ISpinButton::Cursor : public TextCursor
{
public:
    explicit Cursor(const ISpinButton& spinButton);
    // A walk ends when others have changed the number of texts meanwhile.
    Boolean setToNext() override;
    Boolean setToPrevious() override;

private:
    Boolean isOutdated() const { return position && !isValid(); }
};
