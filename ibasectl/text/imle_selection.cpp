// What is selected in a multi-line edit, its cursor, and its ways with the clipboard.
#include "imle_data.h"
#include "require.h"
#include <algorithm>
#include <string>

// ---- Selection

IRange IMultiLineEdit::selection() const
{
    // An empty selection has both ends equal, so their difference is the number of selected
    // positions.
    return {static_cast<long>(sendEvent(MLM_QUERYSEL, SELECTION_START)),
            static_cast<long>(sendEvent(MLM_QUERYSEL, SELECTION_END))};
}

void IMultiLineEdit::requireSelection(const ICaller& caller) const
{
    if (!hasSelectedText())
        IException::assertState("hasSelectedText()", IExceptionLocation::in("imle", caller));
}

IMultiLineEdit& IMultiLineEdit::selectRange(const IRange& range)
{
    const auto placeOf = [this](long end) {
        // The cast lets a -2 that came through a 32-bit unsigned number still count as endOfText
        // where long is wider. Other negative ends become 0.
        const bool isEnd = static_cast<int32_t>(end) == endOfText;
        return isEnd ? static_cast<long>(textLength()) + 1 : std::max(end, 0L);
    };
    long anchor = placeOf(range.lowerBound()), cursor = placeOf(range.upperBound());
    // The range counts its last character in, the window's positions do not: 2 to 4 becomes anchor
    // 2 and cursor 5, while 4 to 2 becomes anchor 5 and cursor 2. Equal ends, 3 and 3, select one
    // character.
    ++(cursor < anchor ? anchor : cursor); // the position behind the last character
    sendEvent(MLM_SETSEL, anchor, cursor);
    return *this;
}

IRange IMultiLineEdit::selectedRange() const
{
    requireSelection("IMultiLineEdit::selectedRange() const");
    const IRange selection = this->selection();
    return {selection.lowerBound(), selection.upperBound() - 1};
}

unsigned long IMultiLineEdit::selectedTextLength() const
{
    const IRange selection = this->selection();
    const long length = selection.upperBound() - selection.lowerBound();
    // Counts bytes as they leave the field, so a line end may count as two though it is one
    // position. Nothing selected is answered without asking the window.
    return length ? sendEvent(MLM_QUERYFORMATTEXTLENGTH, selection.lowerBound(), length)
                  : IEventResult();
}

IString IMultiLineEdit::selectedText() const
{
    std::string text(selectedTextLength(), 0);
    if (!text.empty())
        sendEvent(MLM_QUERYSELTEXT, text.data());
    return {text.data(), static_cast<unsigned>(text.size())};
}

IBase::Boolean IMultiLineEdit::hasSelectedText() const { return selectedTextLength() != 0; }

// ---- The cursor and what is in sight

unsigned long IMultiLineEdit::cursorPosition() const
{
    return sendEvent(MLM_QUERYSEL, SELECTION_CURSOR);
}
unsigned long IMultiLineEdit::cursorLinePosition() const
{
    return sendEvent(MLM_LINEFROMCHAR, cursorPosition());
}

IMultiLineEdit& IMultiLineEdit::setCursorPosition(unsigned long position)
{
    sendEvent(MLM_SETSEL, position, position);
    // Setting both ends alike has dropped the selection. setTop() throws if the window refuses.
    return setTop(sendEvent(MLM_LINEFROMCHAR, position));
}

IMultiLineEdit& IMultiLineEdit::setCursorLinePosition(unsigned long line)
{
    const unsigned long start = startOfLine(line);
    // Unlike setCursorPosition(), this asks for no new top line.
    sendEvent(MLM_SETSEL, start, start);
    return *this;
}

IMultiLineEdit& IMultiLineEdit::setTop(unsigned long line)
{
    require(sendEvent(MLM_SETFIRSTCHAR, startOfLine(line)), "MLM_SETFIRSTCHAR",
            IExceptionLocation::in("imle", "IMultiLineEdit::setTop(unsigned long)"));
    return *this;
}
unsigned long IMultiLineEdit::top() const
{
    return sendEvent(MLM_LINEFROMCHAR, sendEvent(MLM_QUERYFIRSTCHAR));
}

// ---- Clipboard

IMultiLineEdit& IMultiLineEdit::cut(unsigned long)
{
    static const char function[] = "IMultiLineEdit::cut(unsigned long)";
    // Tells a missing selection from a cut that failed: the first is a wrong state, the second a
    // refused message.
    requireSelection(function);
    require(sendEvent(MLM_CUT), "MLM_CUT", IExceptionLocation::in("imle", function));
    return *this;
}

IMultiLineEdit& IMultiLineEdit::copy(unsigned long)
{
    static const char function[] = "IMultiLineEdit::copy(unsigned long)";
    requireSelection(function);
    require(sendEvent(MLM_COPY), "MLM_COPY", IExceptionLocation::in("imle", function));
    return *this;
}

IMultiLineEdit& IMultiLineEdit::paste()
{
    static const char function[] = "IMultiLineEdit::paste()";
    if (!clipboardHasTextFormat())
        IException::assertState("clipboardHasTextFormat()",
                                IExceptionLocation::in("imle", function));
    require(sendEvent(MLM_PASTE), "MLM_PASTE", IExceptionLocation::in("imle", function));
    return *this;
}

// Line ends stay.
IMultiLineEdit& IMultiLineEdit::clear(unsigned long)
{
    requireSelection("IMultiLineEdit::clear(unsigned long)");
    const IString selected = selectedText();
    // Every byte but CR and LF becomes a blank, so "ab\r\nc" turns into two blanks, the line end
    // and one blank. Zeros are replaced too, so c_str() below can't end the text early.
    std::string text(selected, selected.length());
    std::ranges::replace_if(
        text, [](char c) { return c != '\r' && c != '\n'; }, ' ');
    const UpdatePause pause(*this);
    sendEvent(MLM_INSERT, text.c_str());
    return *this;
}

IMultiLineEdit& IMultiLineEdit::discard()
{
    static const char function[] = "IMultiLineEdit::discard()";
    requireSelection(function);
    require(sendEvent(MLM_CLEAR), "MLM_CLEAR", IExceptionLocation::in("imle", function));
    return *this;
}

IMultiLineEdit& IMultiLineEdit::undo()
{
    // Throws nothing: where the window can't undo, what it holds for undoing is dropped.
    if (!sendEvent(MLM_UNDO))
        sendEvent(MLM_RESETUNDO);
    return *this;
}
IBase::Boolean IMultiLineEdit::isUndoable() const { return sendEvent(MLM_QUERYUNDO); }
