// The clipboard as one window uses it. What needs the clipboard open opens it for the while; a
// program that does several things in a row opens it itself. Formats go by name.
//
//   IClipboard(frame.handle()).empty().setText("to be pasted elsewhere");
//
// Without empty() a picture that the program copied before stays beside the text, and may be pasted
// in its place.
#pragma once
#include "iguihndl.hpp"
#include "istring.hpp"

class IBitmapHandle;

class IClipboard : public IVBase
{
public:
    using FormatHandle = unsigned long;
    static constexpr const char *textFormat = "#1", *bitmapFormat = "#2";
    // Always known, for whatever programs agree upon.
    static constexpr const char *format3 = "#3", *format4 = "#4", *format5 = "#5", *format6 = "#6";

    class Cursor;

    // The window becomes the owner of what is put on the clipboard after it was emptied.
    explicit IClipboard(const IWindowHandle& owner);
    IClipboard() = default;
    ~IClipboard() override;
    IClipboard(const IClipboard&) = delete;
    IClipboard& operator=(const IClipboard&) = delete;

    virtual IClipboard& open();
    virtual IClipboard& close();
    virtual IClipboard& empty();
    virtual Boolean isOpen() const { return holdsIt; }

    // The clipboard keeps copies. No data: the owner makes them when they are asked for, with an
    // IClipboardHandler.
    virtual IClipboard& setText(const char* text);
    virtual IClipboard& setBitmap(const IBitmapHandle& bitmap);
    virtual IClipboard& setData(const char* format, const void* data, unsigned long length);
    // The clipboard takes what the handle stands for.
    virtual IClipboard& setHandle(const char* format, unsigned long handle);

    virtual Boolean hasText() const;
    virtual Boolean hasBitmap() const;
    // An IInvalidRequest for a format that nobody has registered: call registerFormat() first.
    virtual Boolean hasData(const char* format) const;

    // These three throw an IInvalidRequest when there is nothing. Ask hasText() and its like first,
    // and catch it all the same: the program that has the text may refuse it, or have ended.
    virtual IString text();
    virtual IBitmapHandle bitmap(); // the caller's
    // Data or a handle, the clipboard's. It stays open so that they stay valid.
    virtual void* data(const char* format);

    virtual IClipboard& setOwner();
    static IWindowHandle owner();

    // A format of the program's own is registered before it is used, also before hasData(). So are
    // those of other programs, such as "text/html", or "text/uri-list" for copied files.
    static FormatHandle registerFormat(const char* name);
    static FormatHandle formatAsHandle(const char* name);
    static IString format(const FormatHandle& handle);
    static IString format(const Cursor& cursor);

    static unsigned long numberOfFormats();
    static IString firstFormat(); // throws when there is none

private:
    template <class Call>
    auto withRetry(const Call& call);
    void openForAWhile();
    void closeAfterAWhile();

    IWindowHandle window;
    bool holdsIt = false, onlyForAWhile = false;
};

// Walks through the formats that are on the clipboard.
class IClipboard::Cursor : public IVBase
{
public:
    explicit Cursor(const IClipboard& clipboard);

    virtual Boolean setToFirst();
    virtual Boolean setToNext();
    virtual Boolean isValid() const { return current; }
    virtual void invalidate() { current = 0; }

private:
    friend class IClipboard;
    FormatHandle current = 0;
};
