/*
 * Uses the clipboard from a test window, first with data stored at once, then with data only
 * promised. In the second case the window that owns the clipboard is asked for them when they are
 * read. Secretary, attached to that window as a handler, supplies them and notes each request in
 * heard, which shows what was asked and in which order.
 */
#include "check.h"
#include "iclipbrd.hpp"
#include "iclphdr.hpp"
#include "iexcept.hpp"
#include "igbitmap.hpp"
#include "igrafctx.hpp"
#include "testwindow.h"

static const char notes[] = "Notes";

// Makes notes when they are wanted.
class Secretary : public IClipboardHandler
{
public:
    IString heard;

protected:
    Boolean clipboardEmptied(IEvent&) override { return hear("emptied"); }
    Boolean renderFormat(IEvent& event, const IString& format) override
    {
        IClipboard(event.handle()).setData(format, "a note", 6);
        return hear(format);
    }
    Boolean renderAllFormats(IEvent&) override { return hear("all"); }

private:
    Boolean hear(const IString& what)
    {
        heard += what + " ";
        return true;
    }
};

TEST("texts, pictures and a program's own data go to the clipboard and come back")
{
    TestWindow window;
    IClipboard clipboard(window.handle());
    clipboard.empty().setText("one");
    CHECK(!clipboard.isOpen() && clipboard.hasText() && !clipboard.hasBitmap());
    CHECK(IClipboard::owner() == window.handle());
    CHECK_EQUAL(IClipboard().text(), "one");
    clipboard.setText("");
    CHECK(clipboard.hasText() && clipboard.text() == "");
    CHECK_THROWS(IInvalidRequest, clipboard.hasData("never registered"));

    IClipboard::registerFormat(notes);
    CHECK_THROWS(IInvalidRequest, clipboard.data(notes));
    // The failed call must not leave the clipboard open.
    CHECK(!clipboard.isOpen());
    const IGBitmap picture(IGraphicContext(ISize(9, 9)), {0, 0, 3, 2});
    // An explicit open lasts over several calls, whereas empty and setText above left the
    // clipboard closed.
    clipboard.open().setData(notes, "two\0three", 9).setBitmap(picture.handle());
    CHECK(clipboard.isOpen());
    // Given a length, IString takes the zero within the data as well: 3 + 1 + 5 = 9 bytes.
    const IString both(clipboard.data(notes), 9);
    CHECK_EQUAL(both, IString("two\0three", 9));
    CHECK(IGBitmap(clipboard.bitmap()).size() == ISize(3, 2));
    clipboard.close().close();

    const IString first = IClipboard::firstFormat();
    // The empty text, the notes and the picture make three, since open did not empty the
    // clipboard.
    CHECK(first == "#1" && IClipboard::numberOfFormats() == 3);
    clipboard.empty();
    IClipboard::Cursor cursor(clipboard);
    CHECK(!cursor.setToFirst() && IClipboard::numberOfFormats() == 0);
    CHECK_THROWS(IInvalidParameter, IClipboard::format(cursor));
    CHECK_THROWS(IInvalidParameter, IClipboard(IWindowHandle(0)));
}

TEST("the owner makes the data when somebody wants them")
{
    TestWindow window;
    Secretary secretary;
    secretary.handleEventsFor(&window);
    IClipboard::registerFormat(notes);
    // A null pointer only promises the data; renderFormat is to deliver them later.
    IClipboard(window.handle()).empty().setData(notes, nullptr, 0);
    IClipboard reader;
    // Asking whether there are data must not yet have them made.
    CHECK(reader.hasData(notes) && secretary.heard == "");
    CHECK_EQUAL(static_cast<const char*>(reader.data(notes)), "a note");
    reader.close().empty();
    CHECK_EQUAL(secretary.heard, "Notes emptied ");
    // secretary is destroyed before window, so it must let go first.
    secretary.stopHandlingEventsFor(&window);
}
