#include "imle.hpp"
#include "icolarea.h"
#include "ifont.hpp"
#include "imlenot.hpp"
#include "imoushdr.hpp"
#include "irequire.h"
#include "ireslib.hpp"
#include "iwcname.hpp"
#include "iwinspc.h"
#include "iwinwtch.h"
#include "platform/controls/multilineedit.h"
#include "platform/graphics/graphics.h"
#include "platform/kernel/memory.h"
#include "runtel.hpp"
#include <algorithm>
#include <cstring>
#include <memory>
#include <string>

constinit const INotificationId IMultiLineEdit::dataUpdateId = "IMultiLineEdit::dataUpdate";
constinit const INotificationId IMultiLineEdit::limitId = "IMultiLineEdit::limit";

constinit static IMultiLineEdit::Style currentDefaultStyle = IMultiLineEdit::classDefaultStyle;
IMultiLineEdit::Style IMultiLineEdit::defaultStyle() { return currentDefaultStyle; }
void IMultiLineEdit::setDefaultStyle(const Style& style) { currentDefaultStyle = style; }

static IExceptionLocation in(const char* function, unsigned long line = __builtin_LINE())
{
    return {"imle", function, line};
}

// Changes that take several steps show only when all are done. Observers may delete the field
// meanwhile.
class IMultiLineEdit::UpdatePause
{
public:
    explicit UpdatePause(const IMultiLineEdit& edit)
        : window(edit.showsUpdates ? edit.handle() : IWindowHandle())
    {
        if (window)
            window.sendEvent(MLM_DISABLEREFRESH);
    }
    ~UpdatePause()
    {
        if (window)
            window.sendEvent(MLM_ENABLEREFRESH);
    }
    UpdatePause(const UpdatePause&) = delete;
    UpdatePause& operator=(const UpdatePause&) = delete;

private:
    const IWindowHandle window;
};

// ---- Making

IMultiLineEdit::IMultiLineEdit(unsigned long id, IWindow* parent, IWindow* owner,
                               const IRectangle& initial, const Style& style)
{
    if (!parent)
        IException::assertParameter(
            "pwndParent!=0",
            in("IMultiLineEdit::IMultiLineEdit(unsigned long,IWindow*,IWindow*,const "
               "IRectangle&,const Style&)"));
    createControl(id, *parent, owner, initial, style, className(CLASS_MLE));
    setEditRegion();
    IControlPointerHandler::instance().handleEventsFor(this);
}

IMultiLineEdit::IMultiLineEdit(unsigned long id, IWindow* parentDialog)
{
    setAutoDestroyWindow(false);
    startHandlingEventsFor(id, parentDialog);
    setEditRegion();
    IControlPointerHandler::instance().handleEventsFor(this);
}

IMultiLineEdit::IMultiLineEdit(const IWindowHandle& handle)
{
    setAutoDestroyWindow(false);
    startHandlingEventsFor(handle);
    IControlPointerHandler::instance().handleEventsFor(this);
}

IMultiLineEdit::~IMultiLineEdit()
{
    IControlPointerHandler::instance().stopHandlingEventsFor(this);
}

unsigned long IMultiLineEdit::platformStyleBits(const IWindow::Style& style,
                                                Boolean extendedOnly) const
{
    static constexpr unsigned long options = 0x7F;
    const unsigned long bits = ITextControl::platformStyleBits(style, extendedOnly);
    return extendedOnly ? bits : bits | (style.windowBits() & options);
}

// ---- Moving text in and out

namespace {
// Where the window finds the text that it takes, and leaves the text that it gives.
class TransferBuffer
{
public:
    static constexpr unsigned long size = 63005, chunk = 63000;

    explicit TransferBuffer(const IExceptionLocation& location)
    {
        static constexpr uint32_t kind = MEMORY_READ | MEMORY_WRITE | MEMORY_COMMIT | MEMORY_TILED;
        if (const ReturnCode code = DosAllocMem(&memory, size, kind))
            IException::throwSystemError(code, "DosAllocMem", location);
    }
    ~TransferBuffer() { DosFreeMem(memory); }
    TransferBuffer(const TransferBuffer&) = delete;
    TransferBuffer& operator=(const TransferBuffer&) = delete;

    void* memory = nullptr;
};
}

static const char importFunction[] = "IMultiLineEdit::import(long*,unsigned long,const char*)";

static void requireRoom(const IMultiLineEdit& edit, unsigned long length)
{
    if (edit.limit() < length)
        IException::throwLibraryError(57, in(importFunction), IException::invalidParameter);
}

unsigned long IMultiLineEdit::import(long* position, unsigned long length, const char* text)
{
    requireRoom(*this, textLength() + length);
    const TransferBuffer buffer(in(importFunction));
    const IWindowHandle window = handle(); // whoever hears of the text may delete the field
    window.sendEvent(MLM_SETIMPORTEXPORT, buffer.memory, buffer.size);
    auto place = static_cast<int32_t>(*position);
    unsigned long taken = 0;
    for (unsigned long done = 0; done < length; done += buffer.chunk) {
        const unsigned long count = std::min(buffer.chunk, length - done);
        std::memcpy(buffer.memory, text + done, count);
        taken += window.sendEvent(MLM_IMPORT, &place, count);
    }
    *position = place;
    return taken;
}

unsigned long IMultiLineEdit::export_(long* position, unsigned long length, char* text) const
{
    const TransferBuffer buffer(in("IMultiLineEdit::export(long*,unsigned long,const char*)"));
    sendEvent(MLM_SETIMPORTEXPORT, buffer.memory, buffer.chunk);
    auto place = static_cast<int32_t>(*position);
    unsigned long given = 0;
    while (given < length) {
        auto count = static_cast<int32_t>(std::min(buffer.chunk, length - given));
        sendEvent(MLM_EXPORT, &place, &count);
        if (count <= 0)
            break;
        std::memcpy(text + given, buffer.memory, count);
        given += count;
    }
    *position = place;
    return given;
}

unsigned long IMultiLineEdit::formatTextLength() const
{
    return sendEvent(MLM_QUERYFORMATTEXTLENGTH, 0, -1);
}

// Answers the position behind the text.
long IMultiLineEdit::insert(const char* text, long position, unsigned long length, EOLFormat format)
{
    sendEvent(MLM_FORMAT, format);
    import(&position, length || !text ? length : std::strlen(text), text);
    return position;
}

// ---- Text

static IString exportedText(const IMultiLineEdit& edit, long position, unsigned long length)
{
    std::string text(length, 0);
    text.resize(edit.export_(&position, length, text.data()));
    return {text.data(), static_cast<unsigned>(text.size())};
}

IString IMultiLineEdit::text() const { return exportedText(*this, 0, formatTextLength()); }

IString IMultiLineEdit::text(unsigned long line) const
{
    if (line >= numberOfLines())
        return {};
    const unsigned long start = startOfLine(line);
    const unsigned long length = sendEvent(MLM_QUERYLINELENGTH, start);
    return exportedText(*this, start, sendEvent(MLM_QUERYFORMATTEXTLENGTH, start, length));
}

unsigned long IMultiLineEdit::textLength() const { return sendEvent(MLM_QUERYTEXTLENGTH); }

IMultiLineEdit& IMultiLineEdit::setText(const char* newText) { return setText(newText, 0); }

IMultiLineEdit& IMultiLineEdit::setText(const IResourceId& newText)
{
    return setText(newText.resourceLibrary().loadString(newText.id()), 0);
}

IMultiLineEdit& IMultiLineEdit::setText(const char* newText, unsigned long length)
{
    if (!newText)
        return removeAll();
    if (!length)
        length = std::strlen(newText);
    requireRoom(*this, length); // else the old text stays
    const IWindowWatch self(*this);
    removeAll();
    long cursor = -1;
    if (!self.isGone())
        import(&cursor, length, newText);
    return *this;
}

IMultiLineEdit& IMultiLineEdit::removeAll()
{
    const UpdatePause pause(*this);
    sendEvent(MLM_DELETE, 0, textLength());
    return *this;
}

IMultiLineEdit& IMultiLineEdit::add(const char* text, unsigned long length, EOLFormat format)
{
    const IWindowWatch self(*this);
    const long end = insert(text, -1, length, format);
    if (!self.isGone())
        setCursorPosition(end);
    return *this;
}

IMultiLineEdit& IMultiLineEdit::add(const char* text, unsigned long position, unsigned long length,
                                    EOLFormat format)
{
    const unsigned long cursor = cursorPosition();
    const IWindowHandle window = handle();
    const unsigned long end = insert(text, position, length, format);
    if (position < cursor) {
        const unsigned long moved = cursor + end - position;
        window.sendEvent(MLM_SETSEL, moved, moved);
    }
    return *this;
}

IMultiLineEdit& IMultiLineEdit::addAsLast(const char* text, unsigned long length, EOLFormat format)
{
    insert(text, textLength(), length, format);
    return *this;
}

// ---- Lines

unsigned long IMultiLineEdit::startOfLine(unsigned long line) const
{
    return sendEvent(MLM_CHARFROMLINE, line);
}

unsigned long IMultiLineEdit::numberOfLines() const
{
    const unsigned long count = sendEvent(MLM_QUERYLINECOUNT);
    const bool isLastEmpty = !sendEvent(MLM_QUERYLINELENGTH, startOfLine(count));
    return count - isLastEmpty;
}

// What was selected stays selected by its positions.
IMultiLineEdit& IMultiLineEdit::addLine(const char* text, unsigned long line, EOLFormat format)
{
    const IString lineEnd = format == noTranslate ? "\n" : "\r\n";
    const bool isLast = line >= numberOfLines();
    const long position = isLast ? textLength() : startOfLine(line);
    const IString added = !isLast ? text + lineEnd : position ? lineEnd + text : IString(text);
    insert(added, position, added.length(), format);
    return *this;
}

IMultiLineEdit& IMultiLineEdit::addLineAsLast(const char* text, EOLFormat format)
{
    return addLine(text, numberOfLines() + 1, format);
}

IMultiLineEdit& IMultiLineEdit::removeLine(unsigned long line)
{
    if (line < numberOfLines()) {
        const unsigned long start = startOfLine(line);
        sendEvent(MLM_DELETE, start, sendEvent(MLM_QUERYLINELENGTH, start));
    }
    return *this;
}

unsigned long IMultiLineEdit::numberOfVisibleLines() const
{
    return editRegionHeight() / font().maxCharHeight();
}

// ---- Files

namespace {
struct CloseFile
{
    void operator()(runtel::FILE* file) const { runtel::fclose(file); }
};
using File = std::unique_ptr<runtel::FILE, CloseFile>;
}

static constexpr char endOfFile = 0x1A;

// Files of other programs may lack the end-of-file mark.
static std::string contentsOf(const char* fileName, const IExceptionLocation& location)
{
    runtel::FileStatus status{};
    if (runtel::_stat(fileName, &status) != 0)
        status.size = 0;
    const File file(runtel::fopen(fileName, "rb"));
    if (!file)
        IException::throwCLibError(IString("fopen : ") + fileName, location);
    std::string text(status.size, 0);
    text.resize(runtel::fread(text.data(), 1, text.size(), file.get()));
    require(text.size() > 1, "fread", location);
    if (text.back() == endOfFile)
        text.pop_back();
    return text;
}

unsigned long IMultiLineEdit::importFromFile(const char* fileName, EOLFormat format)
{
    const std::string text =
        contentsOf(fileName, in("IMultiLineEdit::importFromFile(const char*,EOLFormat)"));
    const UpdatePause pause(*this);
    add(text.data(), text.size(), format);
    return text.size();
}

unsigned long IMultiLineEdit::writeToFile(const char* fileName, long position,
                                          unsigned long length) const
{
    File file(runtel::fopen(fileName, "wb"));
    if (!file)
        return 0;
    std::string text(length, 0);
    text.resize(export_(&position, length, text.data()));
    text += endOfFile;
    const bool isWritten = runtel::fwrite(text.data(), text.size(), 1, file.get()) == 1;
    const bool isClosed = runtel::fclose(file.release()) == 0;
    return isWritten && isClosed ? text.size() - 1 : 0;
}

unsigned long IMultiLineEdit::exportToFile(const char* fileName, EOLFormat format)
{
    if (!textLength())
        return 0;
    sendEvent(MLM_FORMAT, format);
    return writeToFile(fileName, 0, formatTextLength());
}

unsigned long IMultiLineEdit::exportSelectedTextToFile(const char* fileName, EOLFormat format)
{
    requireSelection("IMultiLineEdit::exportSelectedTextToFile(const char*,EOLFormat)");
    sendEvent(MLM_FORMAT, format);
    return writeToFile(fileName, selection().lowerBound(), selectedTextLength());
}

// ---- Selection

IRange IMultiLineEdit::selection() const
{
    return {static_cast<long>(sendEvent(MLM_QUERYSEL, SELECTION_START)),
            static_cast<long>(sendEvent(MLM_QUERYSEL, SELECTION_END))};
}

void IMultiLineEdit::requireSelection(const char* function) const
{
    if (!hasSelectedText())
        IException::assertState("hasSelectedText()", in(function));
}

IMultiLineEdit& IMultiLineEdit::selectRange(const IRange& range)
{
    const auto placeOf = [this](long end) {
        const bool isEnd = static_cast<int32_t>(end) == endOfText;
        return isEnd ? static_cast<long>(textLength()) + 1 : std::max(end, 0L);
    };
    long anchor = placeOf(range.lowerBound()), cursor = placeOf(range.upperBound());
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
    return setTop(sendEvent(MLM_LINEFROMCHAR, position));
}

IMultiLineEdit& IMultiLineEdit::setCursorLinePosition(unsigned long line)
{
    const unsigned long start = startOfLine(line);
    sendEvent(MLM_SETSEL, start, start);
    return *this;
}

IMultiLineEdit& IMultiLineEdit::setTop(unsigned long line)
{
    require(sendEvent(MLM_SETFIRSTCHAR, startOfLine(line)), "MLM_SETFIRSTCHAR",
            in("IMultiLineEdit::setTop(unsigned long)"));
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
    requireSelection(function);
    require(sendEvent(MLM_CUT), "MLM_CUT", in(function));
    return *this;
}

IMultiLineEdit& IMultiLineEdit::copy(unsigned long)
{
    static const char function[] = "IMultiLineEdit::copy(unsigned long)";
    requireSelection(function);
    require(sendEvent(MLM_COPY), "MLM_COPY", in(function));
    return *this;
}

IMultiLineEdit& IMultiLineEdit::paste()
{
    static const char function[] = "IMultiLineEdit::paste()";
    if (!clipboardHasTextFormat())
        IException::assertState("clipboardHasTextFormat()", in(function));
    require(sendEvent(MLM_PASTE), "MLM_PASTE", in(function));
    return *this;
}

// Line ends stay.
IMultiLineEdit& IMultiLineEdit::clear(unsigned long)
{
    requireSelection("IMultiLineEdit::clear(unsigned long)");
    const IString selected = selectedText();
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
    require(sendEvent(MLM_CLEAR), "MLM_CLEAR", in(function));
    return *this;
}

IMultiLineEdit& IMultiLineEdit::undo()
{
    if (!sendEvent(MLM_UNDO))
        sendEvent(MLM_RESETUNDO);
    return *this;
}
IBase::Boolean IMultiLineEdit::isUndoable() const { return sendEvent(MLM_QUERYUNDO); }

// ---- State

IMultiLineEdit& IMultiLineEdit::setLimit(unsigned long newLimit)
{
    if (newLimit != limit())
        require(!sendEvent(MLM_SETTEXTLIMIT, newLimit), "MLM_SETTEXTLIMIT",
                in("IMultiLineEdit::setLimit(unsigned long)"));
    return *this;
}

// No limit is -1, the largest number.
unsigned long IMultiLineEdit::limit() const { return sendEvent(MLM_QUERYTEXTLIMIT); }

IMultiLineEdit& IMultiLineEdit::enableDataUpdate(Boolean enable)
{
    if (enable != isWriteable())
        sendEvent(MLM_SETREADONLY, !enable);
    return *this;
}
IMultiLineEdit& IMultiLineEdit::disableDataUpdate() { return enableDataUpdate(false); }
IBase::Boolean IMultiLineEdit::isWriteable() const { return !sendEvent(MLM_QUERYREADONLY); }

IMultiLineEdit& IMultiLineEdit::setChangedFlag(Boolean changed)
{
    sendEvent(MLM_SETCHANGED, changed);
    return *this;
}
IMultiLineEdit& IMultiLineEdit::resetChangedFlag() { return setChangedFlag(false); }
IBase::Boolean IMultiLineEdit::isChanged() const { return sendEvent(MLM_QUERYCHANGED); }

IMultiLineEdit& IMultiLineEdit::enableUpdate(Boolean enable)
{
    if (sendEvent(enable ? MLM_ENABLEREFRESH : MLM_DISABLEREFRESH))
        showsUpdates = enable;
    return *this;
}
IMultiLineEdit& IMultiLineEdit::disableUpdate() { return enableUpdate(false); }

// ---- Layout

IMultiLineEdit& IMultiLineEdit::enableWordWrap(Boolean enable)
{
    if (enable != isWordWrap())
        require(sendEvent(MLM_SETWRAP, enable), "MLM_SETWRAP",
                in("IMultiLineEdit::enableWordWrap(Boolean)"));
    return *this;
}
IMultiLineEdit& IMultiLineEdit::disableWordWrap() { return enableWordWrap(false); }
IBase::Boolean IMultiLineEdit::isWordWrap() const { return sendEvent(MLM_QUERYWRAP); }

IMultiLineEdit& IMultiLineEdit::setTab(unsigned long pels)
{
    require(static_cast<long>(sendEvent(MLM_SETTABSTOP, pels).word()) >= 0, "MLM_SETTABSTOP",
            in("IMultiLineEdit::setTab(unsigned long)"));
    return *this;
}

void IMultiLineEdit::setFormatRectangle(const ISize& size, unsigned long flags,
                                        const char* function)
{
    const PelSize pels{static_cast<int32_t>(size.width()), static_cast<int32_t>(size.height())};
    const UpdatePause pause(*this);
    if (!sendEvent(MLM_SETFORMATRECT, &pels, flags))
        IException::throwLibraryError(44, in(function),
                                      flags == FORMAT_MATCHWINDOW ? IException::accessError
                                                                  : IException::invalidParameter);
}

IMultiLineEdit& IMultiLineEdit::setEditRegion()
{
    setFormatRectangle({}, FORMAT_MATCHWINDOW, "IMultiLineEdit::setEditRegion()");
    return *this;
}
IMultiLineEdit& IMultiLineEdit::setEditRegion(const ISize& size)
{
    setFormatRectangle(size, FORMAT_WIDTH | FORMAT_HEIGHT,
                       "IMultiLineEdit::setEditRegion(const ISize&)");
    return *this;
}
IMultiLineEdit& IMultiLineEdit::setEditRegionWidth(long width)
{
    setFormatRectangle({width, 0}, FORMAT_WIDTH, "IMultiLineEdit::setEditRegionWidth(long)");
    return *this;
}
IMultiLineEdit& IMultiLineEdit::setEditRegionHeight(long height)
{
    setFormatRectangle({0, height}, FORMAT_HEIGHT, "IMultiLineEdit::setEditRegionHeight(long)");
    return *this;
}

static PelSize editRegion(const IMultiLineEdit& edit)
{
    PelSize size{};
    uint32_t flags = 0;
    edit.sendEvent(MLM_QUERYFORMATRECT, &size, &flags);
    return size;
}
unsigned long IMultiLineEdit::editRegionWidth() const { return editRegion(*this).cx; }
unsigned long IMultiLineEdit::editRegionHeight() const { return editRegion(*this).cy; }

// ---- Look

// A scalable font is as large as the window's device needs it.
static void setSize(FontAttributes& font, long points, WindowHandle window)
{
    const IWindowSpace space(window);
    int32_t dotsPerInch[2] = {};
    DevQueryCaps(GpiQueryDevice(space), CAPS_HORIZONTAL_FONT_RES, 2, dotsPerInch);
    font.fsFontUse |= FONT_USE_TRANSFORMABLE;
    font.lAveCharWidth = static_cast<int32_t>(dotsPerInch[0] * points / 72);
    font.lMaxBaselineExt = static_cast<int32_t>(dotsPerInch[1] * points / 72);
}

IMultiLineEdit& IMultiLineEdit::setFont(const IFont& font)
{
    FontAttributes attributes = *font.fontAttrs();
    if (attributes.fsSelection & FONT_OUTLINE)
        attributes.fsFontUse |= FONT_USE_OUTLINE;
    if (font.isVectorOnly())
        setSize(attributes, font.pointSize(), handle());
    require(sendEvent(MLM_SETFONT, &attributes), "MLM_SETFONT",
            in("IMultiLineEdit::setFont(const IFont&)"));
    return *this;
}

IColor IMultiLineEdit::foregroundColor() const
{
    return color(PP_FOREGROUND, IGUIColor(isWriteable() ? IColor::windowText : IColor::outputText));
}
IColor IMultiLineEdit::backgroundColor() const
{
    return color(PP_BACKGROUND, IGUIColor(IColor::entryFieldBackground));
}

static constexpr AreaColor colorAreas[] = {foregroundArea, backgroundArea, borderArea};

IColor IMultiLineEdit::color(ColorArea area) const
{
    return colorOf(*this, area, colorAreas,
                   {"ibctlobs", "IMultiLineEdit::color(ColorArea) const", __LINE__});
}

IMultiLineEdit& IMultiLineEdit::setColor(ColorArea area, const IColor& color)
{
    setColorOf(*this, area, colorAreas, color,
               {"ibctlobs", "IMultiLineEdit::setColor(ColorArea,const IColor&)", __LINE__});
    return *this;
}

// ---- Observers

IWindowNotifyHandler& IMultiLineEdit::notifyHandler()
{
    static IMultiLineEditNotifyHandler& handler = *new IMultiLineEditNotifyHandler;
    return handler;
}

IMultiLineEdit& IMultiLineEdit::enableNotification(Boolean enable)
{
    if (!notificationHandler())
        setNotificationHandler(&notifyHandler());
    ITextControl::enableNotification(enable);
    return *this;
}
