// The text of a multi-line edit: how it gets in and out, as a whole, by lines, and with files.
#include "imle_data.h"
#include "ireslib.hpp"
#include "librarymessages.h"
#include "platform/kernel/memory.h"
#include "platform/services/filereplacement.h"
#include "platform/services/plainfiles.h"
#include "require.h"
#include "runtel.hpp"
#include "windowwatch.h"
#include <algorithm>
#include <cstring>
#include <memory>
#include <string>
#include <string_view>

// ---- Moving text in and out

namespace {
// Where the window finds the text that it takes, and leaves the text that it gives.
class TransferBuffer
{
public:
    // import() offers the window the whole size but fills at most a chunk of it; export_() offers
    // a chunk, so no more can come back at a time.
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

// Where each line end is one character.
static unsigned long lengthInField(std::string_view text)
{
    // Starts from the bytes and takes one off for each pair of CR and LF: "a\r\nb\r\n" has 6 bytes
    // and 4 positions. A lone CR or LF stays one.
    unsigned long length = text.size();
    for (size_t at = 0; (at = text.find("\r\n", at)) != text.npos; ++at)
        --length;
    return length;
}

static void requireRoom(const IMultiLineEdit& edit, unsigned long used, std::string_view text)
{
    if (edit.limit() < used + lengthInField(text))
        IException::throwLibraryError(LibraryMessage::textOverLimit,
                                      IExceptionLocation::in("imle", importFunction),
                                      IException::invalidParameter);
}

unsigned long IMultiLineEdit::import(long* position, unsigned long length, const char* text)
{
    // Comes before the first chunk, so a text that is too long leaves the field as it was.
    requireRoom(*this, textLength(), {text, length});
    const TransferBuffer buffer(IExceptionLocation::in("imle", importFunction));
    const IWindowHandle window = handle(); // whoever hears of the text may delete the field
    // The window moves this on with each chunk, so the next one follows the last; it is 32 bits
    // wide for the message, whatever the width of long.
    auto place = static_cast<int32_t>(*position);
    unsigned long taken = 0;
    changeAtOnce(window, [&] {
        // 130000 bytes go in as 63000, 63000 and 4000, and observers hear of them as one change. A
        // length of 0 sends no text, so a null pointer is fine with it.
        for (unsigned long done = 0; done < length; done += buffer.chunk) {
            const unsigned long count = std::min(buffer.chunk, length - done);
            std::memcpy(buffer.memory, text + done, count);
            window.sendEvent(MLM_SETIMPORTEXPORT, buffer.memory, buffer.size);
            taken += window.sendEvent(MLM_IMPORT, &place, count);
        }
    });
    *position = place;
    return taken;
}

unsigned long IMultiLineEdit::export_(long* position, unsigned long length, char* text) const
{
    const TransferBuffer buffer(
        IExceptionLocation::in("imle", "IMultiLineEdit::export(long*,unsigned long,const char*)"));
    auto place = static_cast<int32_t>(*position);
    unsigned long given = 0;
    while (given < length) {
        auto count = static_cast<int32_t>(std::min(buffer.chunk, length - given));
        sendEvent(MLM_SETIMPORTEXPORT, buffer.memory, buffer.chunk);
        sendEvent(MLM_EXPORT, &place, &count);
        // count went in as the bytes wanted and came back as the bytes given. Without this test
        // the loop would not end when the text is shorter than length; the answer is then smaller,
        // and callers cut their buffer to it.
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
    // import() has moved position behind the new text, counted in the field's positions, so add()
    // can take the difference.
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
    // The line's length is in positions; the bytes for the buffer depend on how line ends leave
    // the field, so they are asked for separately.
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
    requireRoom(*this, 0, {newText, length}); // else the old text stays
    // The order matters: the old text goes, the new one is put at the cursor, and the undo state
    // is reset last, so that undo can't bring back the old text. removeAll() and import() join
    // changes of their own inside this one.
    changeAtOnce(handle(), [&] {
        removeAll();
        long cursor = -1;
        import(&cursor, length, newText);
        sendEvent(MLM_RESETUNDO);
    });
    return *this;
}

IMultiLineEdit& IMultiLineEdit::removeAll()
{
    // Declared first, so it ends last: the refresh comes back after the observers have heard,
    // through a handle of its own, as they may have deleted the field.
    const UpdatePause pause(*this);
    changeAtOnce(handle(), [this] {
        sendEvent(MLM_DELETE, 0, textLength());
        sendEvent(MLM_RESETUNDO);
    });
    return *this;
}

IMultiLineEdit& IMultiLineEdit::add(const char* text, unsigned long length, EOLFormat format)
{
    // Set up before the insert, since an observer of the new text may delete the field; the cursor
    // is then left alone.
    const IWindowWatch self(*this);
    const long end = insert(text, -1, length, format);
    if (!self.isGone())
        setCursorPosition(end);
    return *this;
}

IMultiLineEdit& IMultiLineEdit::add(const char* text, unsigned long position, unsigned long length,
                                    EOLFormat format)
{
    const IRange selected = selection();
    const unsigned long cursor = cursorPosition();
    // The end of the selection where the cursor is not: for 3 to 8 with the cursor at 3 it is 3 +
    // 8 - 3 = 8, with the cursor at 8 it is 3.
    const unsigned long anchor = selected.lowerBound() + selected.upperBound() - cursor;
    const IWindowHandle window = handle();
    const unsigned long added = insert(text, position, length, format) - position;
    if (position >= cursor || anchor == cursor) // a cursor alone goes along
        return *this;
    // Kept and put back, so that setting the selection does not leave the text scrolled.
    const unsigned long firstSeen = window.sendEvent(MLM_QUERYFIRSTCHAR);
    // With anchor 3 and cursor 8, two characters added at 5 give 3 and 10, so the selection grows;
    // added at 1 they give 5 and 10, so it moves along.
    window.sendEvent(MLM_SETSEL, position <= anchor ? anchor + added : anchor, cursor + added);
    window.sendEvent(MLM_SETFIRSTCHAR, firstSeen);
    return *this;
}

IMultiLineEdit& IMultiLineEdit::insertText(const char* text, unsigned long length,
                                           unsigned char format)
{
    const IWindowHandle window = handle();
    const unsigned long cursor = cursorPosition();
    window.sendEvent(MLM_FORMAT, format);
    // MLM_INSERT replaces what is selected, so the selection is first reduced to the cursor.
    window.sendEvent(MLM_SETSEL, cursor, cursor);
    window.sendEvent(MLM_INSERT, text, length);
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
    // With 3 lines counted and the last one empty the answer is 2; the bool takes off 1 or 0.
    const bool isLastEmpty = !sendEvent(MLM_QUERYLINELENGTH, startOfLine(count));
    return count - isLastEmpty;
}

// What was selected stays selected by its positions.
IMultiLineEdit& IMultiLineEdit::addLine(const char* text, unsigned long line, EOLFormat format)
{
    const IString lineEnd = format == noTranslate ? "\n" : "\r\n";
    const bool isLast = line >= numberOfLines();
    const long position = isLast ? textLength() : startOfLine(line);
    // Before another line the text brings its line end behind it; at the end the line end goes
    // first, so "b" after "a" gives "a\r\nb". In an empty field, at position 0, it needs none.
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
        // The length includes the line end, so the lines behind close up. A line past the end
        // changes nothing.
        sendEvent(MLM_DELETE, start, sendEvent(MLM_QUERYLINELENGTH, start));
    }
    return *this;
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
static constexpr int cannotBeOpened = 10; // an errno of the run time

// Files of other programs may lack the end-of-file mark.
static std::string contentsOf(const char* fileName, const IExceptionLocation& location)
{
    runtel::FileStatus status{};
    const bool isKnown = runtel::_stat(fileName, &status) == 0;
    const HeldFile held(fileName);
    // Without a name fopen() is not called and can't set errno, so it is set by hand for the
    // exception.
    if (!held.name())
        *runtel::_errno() = cannotBeOpened;
    const File file(held.name() ? runtel::fopen(held.name(), "rb") : nullptr);
    if (!file)
        IException::throwCLibError(IString("fopen : ") + fileName, location,
                                   IException::accessError, IException::recoverable,
                                   held.name() ? ICLibrary::host : ICLibrary::runTime);
    std::string text(status.size, 0);
    text.resize(runtel::fread(text.data(), 1, text.size(), file.get()));
    // An empty file is no error, but one with a size of which nothing could be read is.
    require(isKnown && (status.size == 0 || !text.empty()), "fread", location);
    if (text.ends_with(endOfFile))
        text.pop_back();
    return text;
}

unsigned long IMultiLineEdit::importFromFile(const char* fileName, EOLFormat format)
{
    const std::string text = contentsOf(
        fileName,
        IExceptionLocation::in("imle", "IMultiLineEdit::importFromFile(const char*,EOLFormat)"));
    // The file has been read by now, so a failure there leaves the field untouched.
    const UpdatePause pause(*this);
    add(text.data(), text.size(), format);
    return text.size();
}

unsigned long IMultiLineEdit::writeToFile(const char* fileName, long position,
                                          unsigned long length) const
{
    char path[PATH_LIMIT];
    if (hostPathAsGiven(fileName, path, sizeof path) != NO_ERROR)
        return 0;
    std::string text(length, 0);
    text.resize(export_(&position, length, text.data()));
    text += endOfFile;
    const bool isWritten = writeTextAnew(path, 0666, text);
    // The mark is not counted: for "abc" 4 bytes are written and 3 is the answer. An empty text
    // gives 0 even when written, the same as a failure.
    return isWritten ? text.size() - 1 : 0;
}

// Without a text no file is made, but one that is there is emptied: what the user has deleted would
// come back.
unsigned long IMultiLineEdit::exportToFile(const char* fileName, EOLFormat format)
{
    runtel::FileStatus status{};
    if (!textLength() && runtel::_stat(fileName, &status) != 0)
        return 0;
    // Set first, because formatTextLength() counts line ends in this format.
    sendEvent(MLM_FORMAT, format);
    return writeToFile(fileName, 0, formatTextLength());
}

unsigned long IMultiLineEdit::exportSelectedTextToFile(const char* fileName, EOLFormat format)
{
    requireSelection("IMultiLineEdit::exportSelectedTextToFile(const char*,EOLFormat)");
    sendEvent(MLM_FORMAT, format);
    return writeToFile(fileName, selection().lowerBound(), selectedTextLength());
}
