// A spin button that leads through texts. How wide it is at least follows its limit and its texts.
//
//   ITextSpinButton days(1, &canvas, &canvas);
//   days.addAsLast("Monday").addAsLast("Tuesday").spinTo(0).setLimit(9);
#pragma once
#include "ispinbas.hpp"
#include <concepts>

class IExceptionLocation;
class IResourceId;

class ITextSpinButton : public IBaseSpinButton
{
public:
    using Style = IStyleOf<ITextSpinButton>;
    static constexpr Style classDefaultStyle{0x80000018, 0};
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    class Cursor;

    ITextSpinButton(unsigned long id, IWindow* parent, IWindow* owner,
                    const IRectangle& initial = {}, const Style& style = defaultStyle());
    // Wrap one that exists, as in a dialog.
    ITextSpinButton(unsigned long id, IWindow* parent);
    explicit ITextSpinButton(const IWindowHandle& handle);

    // What stands in the field, be it among the texts or not. One of them is better given by
    // spinTo(): the arrows go on from there when the user has typed something else, not from the
    // first text.
    virtual ITextSpinButton& setText(const char* text);
    virtual ITextSpinButton& setText(const IResourceId& text);
    virtual IString text() const;
    Boolean isValid(Boolean checkLocally = false) const override;

    virtual IString elementAt(unsigned long index) const;
    virtual IString elementAt(const Cursor& cursor) const;
    // The cursor is on the new text; others stay valid.
    virtual ITextSpinButton& replaceAt(const char* text, Cursor& cursor);
    virtual ITextSpinButton& replaceAt(const IResourceId& text, Cursor& cursor);
    // The cursor is on the next text; others become invalid, as after every addition.
    virtual ITextSpinButton& removeAt(Cursor& cursor);
    virtual ITextSpinButton& removeAll();

    // Before the cursor's text, or behind it. The cursor is on the new text.
    virtual ITextSpinButton& add(const char* text, Cursor& cursor);
    virtual ITextSpinButton& add(const IResourceId& text, Cursor& cursor);
    virtual ITextSpinButton& addAsNext(const char* text, Cursor& cursor);
    virtual ITextSpinButton& addAsNext(const IResourceId& text, Cursor& cursor);
    // At an index; behind all others when there are fewer.
    virtual ITextSpinButton& add(const char* text, unsigned long index);
    virtual ITextSpinButton& add(const IResourceId& text, unsigned long index);
    virtual ITextSpinButton& add(const char* const* texts, unsigned long index,
                                 unsigned long count);
    virtual ITextSpinButton& addAsFirst(const char* text);
    virtual ITextSpinButton& addAsFirst(const IResourceId& text);
    virtual ITextSpinButton& addAsLast(const char* text);
    virtual ITextSpinButton& addAsLast(const IResourceId& text);

    // Indexes count from 0, and one without a text changes nothing: a month is best given by name.
    virtual ITextSpinButton& spinTo(unsigned long index);
    template <std::integral Index>
    ITextSpinButton& spinTo(Index index)
    {
        return spinTo(static_cast<unsigned long>(index));
    }
    virtual ITextSpinButton& spinTo(const Cursor& cursor);
    virtual ITextSpinButton& spinTo(const char* text, Boolean caseSensitive = true);

    ITextSpinButton& enableNotification(Boolean enable = true) override;
    static IWindowNotifyHandler& notifyHandler();
    // Gives the window the texts as they are now. Every change does it.
    ITextSpinButton& refreshText();

private:
    void requireTexts(const IExceptionLocation& location) const;
    ITextSpinButton& insert(const char* text, unsigned long index, Cursor& cursor);
    unsigned long textVersion() const override { return version; }
    unsigned long version = 0;
};

class ITextSpinButton::Cursor : public TextCursor
{
public:
    explicit Cursor(const ITextSpinButton& spinButton) : TextCursor(spinButton) {}
};
