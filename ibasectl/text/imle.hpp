// Several lines of text for the user to change. Positions count bytes from 0, a line end as one;
// lines count from 0. Rows that word wrap makes are no lines.
//
// Ctrl+A, C, V, X, Z and Y select all, copy, paste, cut, undo and redo. A frame's table of keys
// comes first: a menu names these keys in its texts only.
//
//   IMultiLineEdit letter(1, &canvas, &canvas);
//   letter.setText("Dear Ada,\n").enableWordWrap();
//   letter.exportToFile("ada.txt");
#pragma once
#include "itextctl.hpp"

struct ICaller;

class IMultiLineEdit : public ITextControl
{
public:
    using Style = IStyleOf<IMultiLineEdit>;
    static constexpr Style noStyle{0, 0};
    static constexpr Style wordWrap{0x01, 0};
    static constexpr Style border{0x02, 0};
    static constexpr Style verticalScroll{0x04, 0};
    static constexpr Style horizontalScroll{0x08, 0};
    static constexpr Style readOnly{0x10, 0};
    static constexpr Style ignoreTab{0x20, 0}; // the tab key leads out of the field
    static constexpr Style classDefaultStyle{0x80000007, 0};
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    // dataUpdateId tells whether the user may change the text, textId what he types.
    static const INotificationId dataUpdateId, limitId;

    IMultiLineEdit(unsigned long id, IWindow* parent, IWindow* owner,
                   const IRectangle& initial = {}, const Style& style = defaultStyle());
    // Wrap a field that exists, as in a dialog.
    IMultiLineEdit(unsigned long id, IWindow* parentDialog);
    explicit IMultiLineEdit(const IWindowHandle& handle);
    ~IMultiLineEdit() override;

    // The whole text, or one line of it with its line end.
    IString text() const override;
    virtual IString text(unsigned long line) const;
    unsigned long textLength() const override;
    IMultiLineEdit& setText(const char* text) override;
    IMultiLineEdit& setText(const IResourceId& text) override;
    // Here and below, a length of 0 is that of the text up to its zero.
    virtual IMultiLineEdit& setText(const char* text, unsigned long length);
    virtual IMultiLineEdit& removeAll();

    // How line ends leave the field: as CR and LF, or as LF alone.
    enum EOLFormat { cfText, noTranslate, mleFormat };
    virtual IMultiLineEdit& add(const char* text, unsigned long length = 0,
                                EOLFormat format = cfText); // where the cursor is
    virtual IMultiLineEdit& add(const char* text, unsigned long position, unsigned long length,
                                EOLFormat format = cfText);
    // Also where the cursor is, but of a text that is too long as much as there is room for.
    IMultiLineEdit& insertText(const char* text, unsigned long length = 0,
                               unsigned char format = cfText);
    virtual IMultiLineEdit& addAsLast(const char* text, unsigned long length = 0,
                                      EOLFormat format = cfText);
    virtual IMultiLineEdit& addLine(const char* text, unsigned long line,
                                    EOLFormat format = cfText);
    virtual IMultiLineEdit& addLineAsLast(const char* text, EOLFormat format = cfText);
    virtual IMultiLineEdit& removeLine(unsigned long line);

    // Parts of the text from a position on, which moves behind the part. Answer how much it was.
    // -1 stands for the cursor.
    unsigned long import(long* position, unsigned long length, const char* text);
    unsigned long export_(long* position, unsigned long length, char* buffer) const;
    unsigned long formatTextLength() const; // of the text as it leaves the field

    // Files end with an end-of-file mark, which is no part of the text, but other programs show it:
    // what they are to read is written as in samples/letters/textfile.cpp. Answer the text's
    // length. What can't be read, as a file that isn't there yet, is an IAccessError; writing
    // answers 0.
    virtual unsigned long importFromFile(const char* fileName, EOLFormat format = cfText);
    virtual unsigned long exportToFile(const char* fileName, EOLFormat format = cfText);
    virtual unsigned long exportSelectedTextToFile(const char* fileName, EOLFormat format = cfText);

    // From the first to the last character that is selected. The cursor stands at the range's end.
    static constexpr long endOfText = -2;
    virtual IMultiLineEdit& selectRange(const IRange& range);
    virtual IRange selectedRange() const; // throws where nothing is: ask hasSelectedText()
    virtual IString selectedText() const;
    virtual unsigned long selectedTextLength() const;
    virtual Boolean hasSelectedText() const;

    // With what is selected; the number means nothing. Each throws where there is nothing to do:
    // ask hasSelectedText(), before paste() clipboardHasTextFormat(), and isWriteable().
    virtual IMultiLineEdit& cut(unsigned long = 0);
    virtual IMultiLineEdit& copy(unsigned long = 0);
    virtual IMultiLineEdit& paste();
    virtual IMultiLineEdit& clear(unsigned long = 0); // leaves blanks
    virtual IMultiLineEdit& discard();                // leaves nothing
    virtual IMultiLineEdit& undo();
    Boolean isUndoable() const;

    // An empty last line does not count.
    unsigned long numberOfLines() const;
    unsigned long numberOfVisibleLines() const;
    // And shows its line on top. setCursorPosition(position).setTop(top), with what top() was,
    // moves the cursor alone.
    virtual IMultiLineEdit& setCursorPosition(unsigned long position);
    virtual IMultiLineEdit& setCursorLinePosition(unsigned long line);
    unsigned long cursorPosition() const;
    unsigned long cursorLinePosition() const;
    virtual IMultiLineEdit& setTop(unsigned long line);
    unsigned long top() const;

    // The text may not be longer than its limit: what adds to it throws an IInvalidParameter then,
    // but for insertText().
    virtual IMultiLineEdit& setLimit(unsigned long limit);
    unsigned long limit() const;
    // Whether the user may change the text.
    virtual IMultiLineEdit& enableDataUpdate(Boolean enable = true);
    virtual IMultiLineEdit& disableDataUpdate();
    Boolean isWriteable() const;
    Boolean isReadOnly() const { return !isWriteable(); }
    // Whether the text was changed since the flag was reset.
    virtual IMultiLineEdit& setChangedFlag(Boolean changed = true);
    virtual IMultiLineEdit& resetChangedFlag();
    Boolean isChanged() const;
    IMultiLineEdit& setChanged(Boolean changed = true) { return setChangedFlag(changed); }
    IMultiLineEdit& resetChanged() { return resetChangedFlag(); }
    Boolean hasChanged() const { return isChanged(); }

    virtual IMultiLineEdit& enableWordWrap(Boolean enable = true);
    virtual IMultiLineEdit& disableWordWrap();
    Boolean isWordWrap() const;
    // How far apart the stops for tabs are. That the key leads out of the field is ignoreTab.
    virtual IMultiLineEdit& setTab(unsigned long pels);
    // What the text is laid out for: the window, or a size of its own.
    virtual IMultiLineEdit& setEditRegion();
    virtual IMultiLineEdit& setEditRegion(const ISize& size);
    virtual IMultiLineEdit& setEditRegionWidth(long width);
    virtual IMultiLineEdit& setEditRegionHeight(long height);
    unsigned long editRegionWidth() const;
    unsigned long editRegionHeight() const;

    // Without updates changes do not show until they are enabled again.
    IMultiLineEdit& enableUpdate(Boolean enable = true) override;
    IMultiLineEdit& disableUpdate() override;

    IMultiLineEdit& setFont(const IFont& font) override;
    IMultiLineEdit& resetFont() override;
    IColor foregroundColor() const override;
    IColor backgroundColor() const override;
    enum ColorArea { foreground, background, borderArea };
    using IWindow::color, IWindow::setColor;
    IColor color(ColorArea area) const;
    virtual IMultiLineEdit& setColor(ColorArea area, const IColor& color);

    IMultiLineEdit& enableNotification(Boolean enable = true) override;
    static IWindowNotifyHandler& notifyHandler();

    unsigned long platformStyleBits(const IWindow::Style& style,
                                    Boolean extendedOnly = false) const override;

private:
    class UpdatePause;

    long insert(const char* text, long position, unsigned long length, EOLFormat format);
    void setFormatRectangle(const ISize& size, unsigned long flags, const ICaller& caller);
    unsigned long writeToFile(const char* fileName, long position, unsigned long length) const;
    unsigned long startOfLine(unsigned long line) const;
    IRange selection() const; // its first position and the one behind it
    void requireSelection(const ICaller& caller) const;

    bool showsUpdates = true;
};
