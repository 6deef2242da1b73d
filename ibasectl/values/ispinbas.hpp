// What all spin buttons share: a field whose arrows lead through numbers (INumericSpinButton),
// texts (ITextSpinButton) or either (ISpinButton). How wide it is at least follows its limit.
// One of 1 or 2 characters, as for a day, is wider than one of 4: setMinimumSize() corrects that.
//
// setFocus() selects nothing, and a field that is as full as its limit takes no digit then. For
// typing that replaces the value, select it: IEntryField(day.id(), &day).selectRange({0, 9}).
#pragma once
#include "icontrol.hpp"
#include <optional>
#include <vector>

class IBaseSpinButton : public IControl
{
public:
    using Style = IStyleOf<IBaseSpinButton>;
    static constexpr Style noStyle{0, 0};
    static constexpr Style master{0x10, 0}; // has arrows, which also lead its servants
    static constexpr Style servant{0, 0x8};
    static constexpr Style readOnly{0x2, 0};
    static constexpr Style leftAlign{0x8, 0};
    static constexpr Style centerAlign{0, 0x10};
    static constexpr Style rightAlign{0x4, 0};
    static constexpr Style noBorder{0x20, 0};
    static constexpr Style fastSpin{0x100, 0}; // faster the longer an arrow is held

    enum Alignment { left, right, center };
    class TextCursor;

    static const INotificationId valueId;
    static const INotificationId textId;

    virtual IBaseSpinButton& enableDataUpdate(Boolean enable = true);
    virtual IBaseSpinButton& disableDataUpdate();
    virtual IBaseSpinButton& enableFastSpin(Boolean enable = true);
    virtual IBaseSpinButton& disableFastSpin();
    virtual IBaseSpinButton& enableBorder(Boolean enable = true);
    virtual IBaseSpinButton& disableBorder();
    virtual IBaseSpinButton& setAlignment(Alignment alignment);
    // Of what stands in the field, in bytes. It cuts longer texts.
    virtual IBaseSpinButton& setLimit(unsigned long limit);
    // The arrows of the master lead this one while it has the focus. It needs the style
    // IWindow::visible | servant: that of default buttons makes masters.
    virtual IBaseSpinButton& setMaster(IBaseSpinButton& master);
    virtual IBaseSpinButton& spinDown(unsigned long steps = 1);
    virtual IBaseSpinButton& spinUp(unsigned long steps = 1);
    // Whether the button holds what stands in the field.
    virtual Boolean isValid(Boolean checkLocally = false) const = 0;

    unsigned long limit() const { return mostCharacters; }
    Alignment alignment() const;
    Boolean hasBorder() const;
    Boolean isFastSpin() const;
    Boolean isWriteable() const;
    Boolean isMaster() const;
    Boolean isServant() const { return !isMaster(); }

    IBaseSpinButton& enable(Boolean enable = true) override;
    IBaseSpinButton& setLayoutChanged(unsigned long flags, unsigned long flagsToClear = 0) override;
    IRectangle layoutRectangle() const override;
    IColor foregroundColor() const override;

    unsigned long platformStyleBits(const IWindow::Style& style,
                                    Boolean extendedOnly = false) const override;
    ISize calcMinimumSize() const override;

protected:
    IBaseSpinButton() = default;
    ~IBaseSpinButton() override;

    // For constructors.
    void initialize(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial,
                    const IStyleBits& style);
    void wrap(unsigned long id, IWindow* parent);
    void wrap(const IWindowHandle& handle);
    virtual void attachHandlers();

    IString fieldText() const;
    void setFieldText(const char* text);
    void setFieldNumber(long number);

    // Of numbers, or of the texts' indexes.
    Boolean holdsNumbers() const;
    void setLimits(const IRange& limits, Boolean keepNumber);
    IRange limits() const;
    Boolean showTexts(const std::vector<IString>& texts);
    Boolean setCurrent(long value);
    // What stands in the field, when the button holds it. If not, the field can go back to the
    // value before.
    std::optional<long> fieldValue(Boolean correct = false) const;

    // What the button leads through unless it holds numbers. Cursors notice another version.
    std::vector<IString> texts;
    virtual unsigned long textVersion() const { return texts.size(); }

private:
    IWindowHandle field() const;
    long contentWidth(const IFont& font) const;

    unsigned long mostCharacters = 255;
};

// Walks through the texts of a spin button. Invalid once these have another version.
class IBaseSpinButton::TextCursor : public IVBase
{
public:
    // Moving an invalid cursor takes it to the first or last text.
    virtual Boolean setToFirst();
    virtual Boolean setToNext();
    virtual Boolean setToPrevious();
    virtual Boolean setToLast();
    virtual Boolean isValid() const;
    virtual void invalidate() { position = 0; }

protected:
    explicit TextCursor(const IBaseSpinButton& spinButton) : spinButton(&spinButton) {}

private:
    friend class ISpinButton;
    friend class ITextSpinButton;
    Boolean setTo(unsigned long newPosition);
    unsigned long index() const; // of a valid cursor

    const IBaseSpinButton* spinButton;
    unsigned long position = 0; // from 1
    unsigned long version = 0;
};
