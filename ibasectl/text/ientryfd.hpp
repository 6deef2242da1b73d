// One line of text for the user to change. Positions and limits count bytes, positions from 0.
//
// How wide a field is at least follows its limit, which is best set to what it has to hold. Ctrl+A,
// C, V and X select all, copy, paste and cut. A frame's table of keys comes first: a menu names
// these keys in its texts only.
//
// The Tab key selects the whole text as it leads there, a click only sets the cursor.
//
// Enter presses the default push button. Without one, an IKeyboardHandler of the field hears the
// keys IKeyboardEvent::newLine and enter.
//
//   IEntryField year(1, &canvas, &canvas);
//   year.setLimit(4).setText("2024").enableTabStop();
//   const long number = year.text().asInt();
#pragma once
#include "itextctl.hpp"

struct ICaller;

class IEntryField : public ITextControl
{
public:
    using Style = IStyleOf<IEntryField>;
    static constexpr Style leftAlign{0, 0x1};
    static constexpr Style centerAlign{0x0001, 0};
    static constexpr Style rightAlign{0x0002, 0};
    static constexpr Style autoScroll{0x0004, 0}; // sideways, so that the cursor stays in sight
    static constexpr Style margin{0x0008, 0};
    static constexpr Style readOnly{0x0020, 0};
    static constexpr Style command{0x0040, 0};
    static constexpr Style unreadable{0x0080, 0}; // for passwords
    // The character that fills the field moves the focus on, and only then gets into the text: an
    // IEditHandler hears of it, while IFocusHandler::lostFocus still finds the text without it.
    static constexpr Style autoTab{0, 0x8};
    static constexpr Style anyData{0, 0x2};
    static constexpr Style sbcsData{0x1000, 0}; // characters of one byte, in a classic code page
    static constexpr Style dbcsData{0x2000, 0}; // of two
    static constexpr Style mixedData{0, 0x4};
    static constexpr Style classDefaultStyle{0x8000000C, 0x3};
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    // dataUpdateId tells whether the user may change the text, textId what he types.
    static const INotificationId dataUpdateId, limitId, characterTypeId, insertModeId;

    IEntryField(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial = {},
                const Style& style = defaultStyle());
    // Wrap a field that exists, as in a dialog. That of a spin button has the button's own id here,
    // that of a combo box 0x29B: IEntryField countField(count.id(), &count).
    IEntryField(unsigned long id, IWindow* parent);
    explicit IEntryField(const IWindowHandle& handle);

    enum Alignment { left, center, right };
    virtual IEntryField& setAlignment(Alignment alignment);
    Alignment alignment() const;
    enum CharType { sbcs, dbcs, any, mixed };
    virtual IEntryField& setCharType(CharType type);
    CharType charType() const;

    virtual IEntryField& enableCommand(Boolean enable = true);
    virtual IEntryField& disableCommand();
    Boolean isCommand() const;
    virtual IEntryField& enableAutoTab(Boolean enable = true);
    virtual IEntryField& disableAutoTab();
    Boolean isAutoTab() const;
    virtual IEntryField& enableAutoScroll(Boolean enable = true);
    virtual IEntryField& disableAutoScroll();
    Boolean isAutoScroll() const;
    virtual IEntryField& enableMargin(Boolean enable = true);
    virtual IEntryField& disableMargin();
    Boolean hasMargin() const;

    // Whether the user may change the text.
    virtual IEntryField& enableDataUpdate(Boolean enable = true);
    virtual IEntryField& disableDataUpdate();
    Boolean isWriteable() const;
    Boolean isReadOnly() const { return !isWriteable(); }
    // After disable() a field is read-only, too, until it is enabled, and has handed the focus on;
    // enable(false) leaves the focus there.
    IEntryField& enable(Boolean enable = true) override;
    IEntryField& disable() override;

    // Whether characters are typed between the others or over them, in all fields.
    virtual IEntryField& enableInsertMode(Boolean enable = true);
    virtual IEntryField& disableInsertMode();
    Boolean isInsertMode() const;

    // The text may not be longer than its limit.
    virtual IEntryField& setLimit(unsigned long limit);
    virtual IEntryField& setLimit(const IResourceId& limit);
    unsigned long limit() const;
    Boolean isEmpty() const;
    virtual IEntryField& removeAll();

    // The first and the last character that are selected; {0, endOfText} is all of them. The cursor
    // stands behind them. The Tab key selects all, so that typing replaces it; setFocus() doesn't.
    static constexpr unsigned long endOfText = 0xFFFFFFFE;
    virtual IEntryField& selectRange(const IRange& range);
    IRange selectedRange() const; // throws where nothing is: ask hasSelectedText()
    IString selectedText() const;
    unsigned long selectedTextLength() const;
    Boolean hasSelectedText() const;
    // The first character that is selected, and the one behind the last.
    IRange cursorInfo() const;
    IEntryField& setCursorInfo(const IRange& selection);
    virtual IEntryField& setCursorPosition(unsigned long position);
    unsigned long cursorPosition() const;
    virtual IEntryField& setLeftIndex(unsigned long index); // of the first character in sight
    unsigned long leftIndex() const;

    // With what is selected; the number means nothing. Each throws where there is nothing to do, so
    // ask right before, as the clipboard may have changed since a menu showed:
    //   if (name.hasSelectedText() && name.isWriteable())
    //       name.cut();
    //   if (ITextControl::clipboardHasTextFormat() && name.isWriteable())
    //       name.paste();
    // copy() and cut() throw in a field for passwords, too.
    virtual IEntryField& cut(unsigned long = 0);
    virtual IEntryField& copy(unsigned long = 0);
    virtual IEntryField& paste();                  // line ends become blanks, tabs stay
    virtual IEntryField& clear(unsigned long = 0); // leaves blanks
    virtual IEntryField& discard();                // leaves nothing

    // Whether the text was changed since the flag was reset. wasChanged() resets it.
    Boolean isChanged() const;
    Boolean wasChanged();
    virtual IEntryField& setChangedFlag(Boolean changed = true);
    IEntryField& markChanged(Boolean changed = true);
    IEntryField& resetChangedFlag();

    IColor foregroundColor() const override;
    IColor backgroundColor() const override;
    enum ColorArea { foreground, background, disabledForeground, hiliteForeground, border };
    using IWindow::color, IWindow::setColor;
    IColor color(ColorArea area) const;
    IEntryField& setColor(ColorArea area, const IColor& color);

    IEntryField& enableNotification(Boolean enable = true) override;
    static IWindowNotifyHandler& notifyHandler();

    unsigned long platformStyleBits(const IWindow::Style& style,
                                    Boolean extendedOnly = false) const override;
    ISize calcMinimumSize() const override;

protected:
    // For derived classes, which create their own window.
    IEntryField() = default;

private:
    IEntryField& switchLook(const Style& look, Boolean on);
    void requireSelection(const ICaller& caller) const;

    bool isLocked = false; // read-only because it is disabled
};
