/*
 * Puts text, bitmaps and other data on the system clipboard and reads them back, with formats
 * looked up by name in the system atom table. Two flags carry the state between calls: holdsIt
 * says that this object has the clipboard open, onlyForAWhile that it was opened for one operation
 * and is to be closed after it. Setting and reading try the system call first and open the
 * clipboard only when that fails. data() then leaves it open, and text() and bitmap() close it
 * once they have copied what was found.
 */
#include "iclipbrd.hpp"
#include "iexcept.hpp"
#include "igbitmap.hpp"
#include "ireshndl.hpp"
#include "librarymessages.h"
#include "platform/graphics/bitmaps.h"
#include "platform/kernel/memory.h"
#include "platform/services/clipboard.h"
#include "require.h"
#include <algorithm>
#include <cstring>
#include <memory>

IClipboard::IClipboard(const IWindowHandle& owner) : window(owner)
{
    if (!owner || !owner.isValid())
        IException::assertParameter(
            "clipboardWindow!=0 && clipboardWindow.isValid()",
            IExceptionLocation::in("iclipbrd", "IClipboard::IClipboard(const IWindowHandle&)"));
}

IClipboard::~IClipboard()
{
    // The system is called directly and its result ignored, because close() reports a failure
    // through require(), which has no place in a destructor.
    if (holdsIt)
        WinCloseClipbrd(0);
}

// ---- Opening

IClipboard& IClipboard::open()
{
    if (!holdsIt)
        require(WinOpenClipbrd(0), "OpenClipboard",
                IExceptionLocation::in("iclipbrd", "IClipboard::open()"));
    holdsIt = true;
    // This turns a passing opening, such as data() leaves behind, into a lasting one that text()
    // or setData() won't close.
    onlyForAWhile = false;
    return *this;
}

IClipboard& IClipboard::close()
{
    if (holdsIt)
        require(WinCloseClipbrd(0), "CloseClipboard",
                IExceptionLocation::in("iclipbrd", "IClipboard::close()"));
    holdsIt = onlyForAWhile = false;
    return *this;
}

void IClipboard::openForAWhile()
{
    // Neither flag changes when the clipboard is open already, so an opening made by open()
    // outlasts closeAfterAWhile().
    if (isOpen())
        return;
    open();
    // Must come after open(), which clears the flag.
    onlyForAWhile = true;
}

void IClipboard::closeAfterAWhile()
{
    if (onlyForAWhile)
        close();
}

// The clipboard may be open by other means, so a call is tried before it is opened.
template <class Call>
auto IClipboard::withRetry(const Call& call)
{
    // The call may run twice, so it must bear repeating after a failure. A clipboard opened here
    // is still open on return: the caller has to end with closeAfterAWhile().
    auto result = call();
    if (!result && !isOpen()) {
        openForAWhile();
        result = call();
    }
    return result;
}

IClipboard& IClipboard::empty()
{
    openForAWhile();
    // The result is kept until the clipboard is closed again, so that a failure doesn't leave it
    // open behind the exception.
    const bool isEmpty = WinEmptyClipbrd(0);
    closeAfterAWhile();
    require(isEmpty, "EmptyClipboard", IExceptionLocation::in("iclipbrd", "IClipboard::empty()"));
    // The window is made owner only once the emptying has succeeded. It is the one asked later for
    // data that setData() merely promised.
    require(WinSetClipbrdOwner(0, window), "WinSetClipboardOwner",
            IExceptionLocation::in("iclipbrd", "IClipboard::empty()"));
    return *this;
}

IClipboard& IClipboard::setOwner()
{
    require(WinSetClipbrdOwner(0, window), "SetOwner",
            IExceptionLocation::in("iclipbrd", "IClipboard::setOwner()"));
    return *this;
}
IWindowHandle IClipboard::owner() { return WinQueryClipbrdOwner(0); }

// ---- Putting data there

namespace {
struct FreeMemory
{
    void operator()(void* memory) const { DosFreeMem(memory); }
};
}

// The caller's until the clipboard has it.
static std::unique_ptr<void, FreeMemory> sharedCopy(const void* data, unsigned long length)
{
    void* copy;
    // One byte more than the data, so that text ends with a zero: for "abc" 3 bytes are copied
    // into 4.
    const ReturnCode error = DosAllocSharedMem(&copy, nullptr, length + 1,
                                               MEMORY_GIVEABLE | MEMORY_COMMIT | MEMORY_WRITE);
    if (error != NO_ERROR)
        IException::throwSystemError(
            error, "DosAllocSharedMem",
            IExceptionLocation::in("iclipbrd",
                                   "IClipboard::setData(const char*,const void*,unsigned long)"));
    std::memcpy(copy, data, length); // the rest is zero
    return std::unique_ptr<void, FreeMemory>(copy);
}

IClipboard& IClipboard::setData(const char* format, const void* data, unsigned long length)
{
    if (data && !length)
        IException::assertParameter(
            "dataLength!=0",
            IExceptionLocation::in("iclipbrd",
                                   "IClipboard::setData(const char*,const void*,unsigned long)"));
    // An unknown format throws here, before memory is allocated.
    const FormatHandle handle = formatAsHandle(format);
    // Without data the pointer stays null and goes to the system as 0, which promises the format
    // instead of delivering it.
    auto copy = data ? sharedCopy(data, length) : nullptr;
    const bool isSet = withRetry([&] {
        return WinSetClipbrdData(0, reinterpret_cast<MessageWord>(copy.get()), handle,
                                 CLIPBOARD_MEMORY);
    });
    // The memory is the clipboard's now. It is let go before closeAfterAWhile(), since an
    // exception from there would otherwise free what the clipboard holds. After a failed call the
    // pointer keeps the copy and frees it.
    if (isSet)
        copy.release();
    closeAfterAWhile();
    require(isSet, "SetClipboardData",
            IExceptionLocation::in("iclipbrd",
                                   "IClipboard::setData(const char*,const void*,unsigned long)"));
    return *this;
}

IClipboard& IClipboard::setHandle(const char* format, unsigned long data)
{
    const FormatHandle handle = formatAsHandle(format);
    const bool wasOpen = isOpen();
    const bool isSet =
        withRetry([=] { return WinSetClipbrdData(0, data, handle, CLIPBOARD_HANDLE); });
    // Unlike setData(), this ends only an opening that it made itself; one left by an earlier
    // data() goes on.
    if (!wasOpen)
        closeAfterAWhile();
    require(isSet, "WinSetClipbrdData",
            IExceptionLocation::in("iclipbrd", "IClipboard::setHandle(const char*,unsigned long)"));
    return *this;
}

IClipboard& IClipboard::setText(const char* text)
{
    if (!text)
        IException::assertParameter(
            "text!=0", IExceptionLocation::in("iclipbrd", "IClipboard::setText(const char*)"));
    const std::size_t length = std::strlen(text);
    // setData() rejects data of length 0, so "" goes with length 1: its terminator is copied, and
    // the added byte follows it.
    return setData(textFormat, text, std::max<std::size_t>(length, 1)); // or its zero alone
}

IClipboard& IClipboard::setBitmap(const IBitmapHandle& bitmap)
{
    const IBitmapHandle copy = IGBitmap::copyBitmap(bitmap);
    try {
        return setHandle(bitmapFormat, copy);
    } catch (...) {
        GpiDeleteBitmap(copy);
        throw;
    }
}

// ---- Reading

void* IClipboard::data(const char* format)
{
    const FormatHandle handle = formatAsHandle(format);
    const MessageWord found = withRetry([=] { return WinQueryClipbrdData(0, handle); });
    if (!found) {
        // Nothing is handed out, so an opening made by the retry ends before the exception.
        closeAfterAWhile();
        IException::throwLibraryError(
            LibraryMessage::notInClipboard,
            IExceptionLocation::in("iclipbrd", "IClipboard::data(const char*)"));
    }
    return reinterpret_cast<void*>(found);
}

IString IClipboard::text()
{
    // The IString is built while the clipboard is still open, as the pointer from data() is good
    // only for that long.
    const IString text = static_cast<const char*>(data(textFormat));
    closeAfterAWhile();
    return text;
}

IBitmapHandle IClipboard::bitmap()
{
    const IBitmapHandle copy =
        IGBitmap::copyBitmap(reinterpret_cast<unsigned long>(data(bitmapFormat)));
    closeAfterAWhile();
    return copy;
}

IBase::Boolean IClipboard::hasText() const { return hasData(textFormat); }
IBase::Boolean IClipboard::hasBitmap() const { return hasData(bitmapFormat); }
IBase::Boolean IClipboard::hasData(const char* format) const
{
    // Only the presence of the format counts, so no place is given for its details.
    return WinQueryClipbrdFmtInfo(0, formatAsHandle(format), nullptr);
}

// ---- Formats

IClipboard::FormatHandle IClipboard::registerFormat(const char* name)
{
    // Adding a name that the table already has gives the same atom, so programs that register the
    // same name share the format.
    const FormatHandle handle = WinAddAtom(WinQuerySystemAtomTable(), name);
    if (!handle)
        IException::throwLibraryError(
            LibraryMessage::clipboardFormatNotRegistered,
            IExceptionLocation::in("iclipbrd", "IClipboard::registerFormat(const char*)"),
            IException::accessError);
    return handle;
}

IClipboard::FormatHandle IClipboard::formatAsHandle(const char* name)
{
    const FormatHandle handle = WinFindAtom(WinQuerySystemAtomTable(), name);
    if (!handle)
        IException::throwLibraryError(
            LibraryMessage::noSuchClipboardFormat,
            IExceptionLocation::in("iclipbrd", "IClipboard::formatAsHandle(const char*)"));
    return handle;
}

IString IClipboard::format(const FormatHandle& handle)
{
    char name[256];
    if (!WinQueryAtomName(WinQuerySystemAtomTable(), handle, name, sizeof name))
        IException::throwLibraryError(
            LibraryMessage::noSuchClipboardFormat,
            IExceptionLocation::in("iclipbrd", "IClipboard::format(const FormatHandle&)"));
    return name;
}

IString IClipboard::format(const Cursor& cursor)
{
    if (!cursor.isValid())
        IException::assertParameter(
            "cursor.isValid()",
            IExceptionLocation::in("iclipbrd", "IClipboard::format(const Cursor&)"));
    return format(cursor.current);
}

unsigned long IClipboard::numberOfFormats()
{
    const IClipboard clipboard;
    Cursor cursor(clipboard);
    unsigned long count = 0;
    for (bool isThere = cursor.setToFirst(); isThere; isThere = cursor.setToNext())
        ++count;
    return count;
}

IString IClipboard::firstFormat()
{
    const IClipboard clipboard;
    Cursor cursor(clipboard);
    // On an empty clipboard the cursor stays invalid, which format() then reports.
    cursor.setToFirst();
    return format(cursor);
}

// The argument isn't kept: the enumeration call takes no IClipboard, so cursors made from
// different objects walk the same system clipboard.
IClipboard::Cursor::Cursor(const IClipboard&) {}

IBase::Boolean IClipboard::Cursor::setToFirst()
{
    invalidate();
    return setToNext();
}
IBase::Boolean IClipboard::Cursor::setToNext()
{
    // 0 asks for the first format and comes back after the last: with formats 1 and 2 the steps
    // give 1, 2, 0. One more setToNext() would begin anew.
    current = WinEnumClipbrdFmts(0, current);
    return isValid();
}
