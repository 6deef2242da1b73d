/*
 * Checks static texts, and with them what other text controls share: notifications, colours, the
 * clipboard and being deleted in the middle of a call. Layout is judged by the screen: ShownText
 * fills a frame with a text, redraws it and gives the smallest rectangle around all pixels of a
 * colour, which the tests compare with sizes that the control reports. Font smoothing is turned
 * off before that, since smoothed edges would have colours between black and white that the search
 * doesn't count. The test that needs an Arabic code page runs its body in a child process.
 */
#include "check.h"
#include "ianimbut.hpp"
#include "ibidiset.hpp"
#include "icheckbx.hpp"
#include "icoordsy.hpp"
#include "icustbut.hpp"
#include "ientryfd.hpp"
#include "ifont.hpp"
#include "igroupbx.hpp"
#include "ipushbut.hpp"
#include "istattxt.hpp"
#include "platform/graphics/spaces.h"
#include "platform/services/clipboard.h"
#include "tests/frame/testframe.h"
#include <memory>
#include <optional>

TEST("an alignment is kept in the style, and others are refused")
{
    TestFrame frame;
    IStaticText text(1, &frame, &frame);
    CHECK_EQUAL(text.alignment(), IStaticText::topLeft);
    // Counts down from the last alignment, so that the first call already changes the default,
    // topLeft.
    for (int alignment = IStaticText::bottomRight; alignment >= 0; --alignment) {
        check::Case label(alignment);
        text.setAlignment(static_cast<IStaticText::Alignment>(alignment));
        CHECK_EQUAL(text.alignment(), alignment);
    }
    CHECK_THROWS(IInvalidParameter, text.setAlignment(static_cast<IStaticText::Alignment>(10)));
    CHECK_THROWS(IInvalidParameter, IStaticText(1, nullptr, &frame));
}

TEST("observers hear of every change, once")
{
    TestFrame frame;
    IStaticText text(1, &frame, &frame);
    Listener listener(text);
    // Hands over what was heard and empties it, so each check sees just the notices since the one
    // before.
    auto heard = [&] { return std::exchange(listener.heard, {}); };
    text.setText("Name").setText("Name");
    CHECK_EQUAL(heard(), "ITextControl::text;");
    // A text with a mnemonic is always set, and so is the one after it.
    text.setText("~Name").setText("~Name").setText("~Name");
    CHECK_EQUAL(heard(), "ITextControl::text;ITextControl::text;ITextControl::text;");
    // Switching on what is on already is silent, so strikeout is heard once. Underscore goes on
    // and off again, which makes two notices.
    text.enableStrikeout().enableStrikeout().enableUnderscore().disableUnderscore();
    CHECK_EQUAL(heard(), "IStaticText::strikeout;IStaticText::underscore;IStaticText::underscore;");
    text.enableHalftone().disableFillBackground().disableFillBackground();
    CHECK_EQUAL(heard(), "IStaticText::halftone;IStaticText::fillBackground;");
    // Neither call makes a difference to the colour that the text fills with already, so nobody is
    // told.
    text.resetFillColor().setFillColor(IColor::paleGray);
    CHECK_EQUAL(heard(), "");
    // Here the colour does change, to yellow and back, which gives two notices. The limit is set
    // twice to the same number and heard once.
    text.setFillColor(IColor::yellow).resetFillColor().setLimit(5).setLimit(5);
    CHECK_EQUAL(heard(), "IStaticText::fillColor;IStaticText::fillColor;IStaticText::limit;");
    CHECK(text.fillColor() == text.backgroundColor());
}

// The observer owns the control and deletes it from within the notification that setText sends.
// The rest of setText then runs for an object that is gone, so a control may not touch its own
// members after it has told its observers.
template <class Control>
static void deleteByObserver()
{
    TestFrame frame;
    struct : IObserver
    {
        IObserver& dispatchNotificationEvent(const INotificationEvent&) override
        {
            // The observer itself lives on in the test function, so returning it afterwards is
            // valid.
            control.reset();
            return *this;
        }
        std::unique_ptr<Control> control;
    } observer;
    observer.control = std::make_unique<Control>(1, &frame, &frame);
    observer.control->enableNotification().addObserver(observer);
    observer.control->setText("Name");
    CHECK(!observer.control);
}

TEST("an observer of a control's text may delete the control")
{
    deleteByObserver<IStaticText>();
    deleteByObserver<IGroupBox>();
    deleteByObserver<IPushButton>();
}

// Works like deleteByObserver, but the control goes while its window is being asked for its text,
// which is before setText or minimumSize has its answer. Both have to notice that and stop.
template <class Control>
static void deleteByHandler()
{
    TestFrame frame;
    struct : IHandler
    {
        Boolean dispatchHandlerEvent(IEvent& event) override
        {
            // The pointer is set to null before the delete begins, so a further query, even one
            // sent during the destruction, finds nothing left to delete.
            if (event.eventId() == WM_QUERYWINDOWPARAMS)
                delete std::exchange(control, nullptr);
            return false;
        }
        Control* control;
    } handler;
    // Each way of asking gets a new control, because the one before is deleted by its handler. The
    // check at the end also shows that the query was really sent.
    for (const bool isMeasured : {true, false}) {
        Control* const control = new Control(1, &frame, &frame);
        handler.handleEventsFor(control);
        handler.control = control;
        if (isMeasured)
            control->minimumSize();
        else
            control->setText("Name");
        CHECK(!handler.control);
    }
}

TEST("a handler that is asked for a control's text may delete the control")
{
    deleteByHandler<IStaticText>();
    deleteByHandler<IGroupBox>();
    deleteByHandler<IPushButton>();
    deleteByHandler<ICheckBox>();
    deleteByHandler<ICustomButton>();
    deleteByHandler<IAnimatedButton>();
    deleteByHandler<IEntryField>();
}

TEST("a limit keeps room for characters to come")
{
    TestFrame frame;
    IStaticText text(1, &frame, &frame);
    text.setText("x");
    const ISize ofText = text.displaySize("x");
    // With no limit set, the least size is just that of the text.
    CHECK(text.minimumSize() == ofText);
    const long character = IFont(&text).avgCharWidth();
    // The expected width is limit * average character width * factor + extra, where the extra
    // counts once for the text and not for each character. With characters of 6 pels, a limit of 2
    // gives 2 * 6 * 3 = 36, one of 16 gives 96 + 5 = 101 and one of 17 gives 102 + 4 = 106. The
    // rows stand on both sides of the limits at which the rule changes.
    static constexpr struct
    {
        unsigned long limit;
        long factor, extra;
    } cases[] = {{2, 3, 0}, {3, 1, 5}, {16, 1, 5}, {17, 1, 4}, {48, 1, 1}, {49, 1, 0}};
    for (const auto& row : cases) {
        check::Case label(row.limit);
        text.setLimit(row.limit);
        const long width = row.limit * character * row.factor + row.extra;
        CHECK_EQUAL(text.minimumSize().width(), width);
    }
    // In a font whose characters are equally wide nothing is added: three characters take three
    // widths.
    text.setFont(IFont("Liberation Mono", 10));
    text.setLimit(3);
    CHECK_EQUAL(text.limitSize().width(), 3 * text.characterSize().width());
    // A limit of 0 takes the reserve away, and the text alone counts again, now measured in the
    // new font.
    CHECK(text.setLimit(0).minimumSize() == text.displaySize("x"));
}

namespace {
// A text on the screen, with what can be seen of it.
class ShownText
{
public:
    explicit ShownText(const char* characters) : text(5, &frame, &frame)
    {
        frame.setClient(&text);
        text.setText(characters);
        text.setForegroundColor(IColor::black).setBackgroundColor(IColor::white);
        frame.show();
        CHECK(testRun());
    }
    // Around everything that has the colour, in the text's own window.
    IRectangle extentOf(const IColor& color)
    {
        text.refresh(IWindow::immediate);
        const PelPoint origin = IWindow::mapPoint({0, 0}, text.handle(), WINDOW_DESKTOP).asPOINTL();
        const ISize size = text.size();
        std::optional<IRectangle> extent;
        for (int y = 0; y < size.height(); ++y)
            for (int x = 0; x < size.width(); ++x)
                if (testPixel(origin.x + x, origin.y + y) == color.asRGBLong()) {
                    const IRectangle pixel(x, y, x + 1, y + 1);
                    extent = extent ? *extent | pixel : pixel;
                }
        return extent.value_or(IRectangle());
    }
    // The frame has to be declared before the text, which is built with it as parent and owner and
    // must go before it.
    TestFrame frame;
    IStaticText text;
};
}

TEST("the text stands where the alignment says")
{
    setSmoothing(false);
    // A single thin bar, so that the middle of its pixels tells in which third of the window it
    // stands.
    ShownText shown("|");
    const ISize size = shown.text.size();
    for (const unsigned char mirrored : {0, 1}) {
        shown.text.setBidiSettings(IWindow::BidiSettings(shown.text).setShapeOption(mirrored));
        for (int alignment = 0; alignment <= IStaticText::bottomRight; ++alignment) {
            check::Case label(alignment);
            shown.text.setAlignment(static_cast<IStaticText::Alignment>(alignment));
            const IPoint middle = shown.extentOf(IColor::black).center();
            // Alignments 0 and 1 share the upper left place, and the others follow row by row.
            // Alignment 6, for example, has place 5, which is column 2 and row 1: at the right,
            // halfway up. Mirroring turns that column into 2 - 2 = 0.
            const int place = alignment ? alignment - 1 : 0, column = place % 3, row = place / 3;
            CHECK_EQUAL(3 * middle.x() / size.width(), mirrored ? 2 - column : column);
            // Rows are counted from the top but y from below, hence 2 - row.
            CHECK_EQUAL(3 * middle.y() / size.height(), 2 - row);
        }
    }
}

TEST("a text breaks at words, down to the lower edge")
{
    setSmoothing(false);
    ShownText shown("one two three four five six seven eight nine ten eleven twelve thirteen "
                    "fourteen fifteen sixteen seventeen");
    const long line = shown.text.characterSize().height();
    // Without wrapping, the long text stays on one line.
    CHECK(shown.extentOf(IColor::black).height() <= line);
    shown.text.setAlignment(IStaticText::topLeftWrapped);
    const IRectangle lines = shown.extentOf(IColor::black);
    CHECK(lines.height() > line && lines.height() <= 3 * line);
    CHECK(lines.right() <= shown.text.size().width());
    // Letters this large need more lines than the window has room for. The text is still drawn
    // down to the lower edge, instead of ending at the last line that fits whole.
    shown.text.setFont(IFont("Helv", 60));
    CHECK(shown.extentOf(IColor::black).bottom() < line);
}

TEST("a label has letters of any size that the font dialog offers")
{
    TestFrame frame;
    IStaticText text(1, &frame, &frame);
    const auto heightAt = [&](unsigned points) {
        text.setFont(IFont("Helv", points));
        return text.displaySize("A").height();
    };
    // 999 is about 3.9 times 255, so the letters must be more than three times as high. A size
    // kept in a single byte would fail here, as 999 would become 231.
    CHECK(heightAt(999) > 3 * heightAt(255));
}

TEST("dots stand for text that has no room, and text keeps clear of a frame's border")
{
    setSmoothing(false);
    ShownText shown("||||||||||||||||||||||||||||||||||||||||||||||||||||||||||||||||||||||||||||");
    shown.text.sizeTo({100, 20});
    const IRectangle cut = shown.extentOf(IColor::black);
    const PelPoint end =
        IWindow::mapPoint({cut.right() - 1, cut.center().y()}, shown.text.handle(), WINDOW_DESKTOP)
            .asPOINTL();
    // Looks at the last black column, halfway up the text. A bar would be black there, while dots
    // lie low and leave that height free. The right edge is one past the last pixel, hence the - 1
    // above.
    CHECK(testPixel(end.x, end.y) != 0);

    IStaticText status(6, &shown.frame, &shown.frame);
    status.setText("|");
    const long least = status.minimumSize().width();
    shown.frame.addExtension(&status, IFrameWindow::belowClient);
    // As an extension of the frame the same text needs 12 pels more in width, which keep it off
    // the border.
    CHECK_EQUAL(status.minimumSize().width(), least + 12);
}

TEST("the fill colour surrounds the text, which keeps its background")
{
    setSmoothing(false);
    ShownText shown("Text");
    const IRectangle all(shown.text.size());
    CHECK(shown.extentOf(IColor::white) == all);
    shown.text.setFillColor(IColor::yellow);
    CHECK(shown.extentOf(IColor::yellow) == all);
    // The fill reaches all edges, and white is left only behind the letters.
    CHECK(shown.extentOf(IColor::white).width() < all.width() / 2);
    const long solid = shown.extentOf(IColor::black).area();
    CHECK(solid > 0);
    shown.text.setText("");
    CHECK(shown.extentOf(IColor::black) == IRectangle());
}

TEST("controls take their colour from the kind of frame around them")
{
    TestFrame window, dialog;
    // The flag alone makes the second frame count as a dialog. It is otherwise built like the
    // first.
    WinSetWindowUShort(dialog.handle(), QWS_FLAGS, FF_DIALOGBOX);
    IStaticText inWindow(1, &window, &window), inDialog(1, &dialog, &dialog);
    CHECK(inWindow.backgroundColor() == IGUIColor(IColor::windowBackground));
    CHECK(inDialog.backgroundColor() == IGUIColor(IColor::dialogBackground));
    inWindow.enableGroup().enableTabStop();
    CHECK(inWindow.isGroup() && inWindow.isTabStop());
    CHECK(!inWindow.disableGroup().isGroup() && !inWindow.disableTabStop().isTabStop());
}

TEST("controls see whether there is a text to paste")
{
    TestFrame frame;
    WinOpenClipbrd(0);
    WinEmptyClipbrd(0);
    CHECK(!ITextControl::clipboardHasTextFormat());
    // Offers the text format without any data. The question is only whether the format is there,
    // so this is enough for a yes.
    WinSetClipbrdData(0, 0, CLIPBOARD_TEXT, CLIPBOARD_MEMORY);
    CHECK(ITextControl::clipboardHasTextFormat());
    WinEmptyClipbrd(0);
    WinCloseClipbrd(0);
}

TEST("a text that exists is wrapped and stays")
{
    TestFrame frame;
    const IWindowHandle window =
        WinCreateWindow(frame.handle(), className(CLASS_STATIC), "made elsewhere", 1, 0, 0, 90, 20,
                        frame.handle(), WINDOW_TOP, 77, nullptr, nullptr);
    {
        IStaticText text(77, &frame);
        CHECK(text.handle() == window && text.isFillBackground());
        CHECK_EQUAL(text.text(), "made elsewhere");
    }
    // The object only wrapped the window and didn't create it, so its end leaves the window
    // standing.
    CHECK(window.isValid());
}

// One word a line, from the same place on.
CHILD(wrapsArabic)
{
    setSmoothing(false);
    ShownText shown("\xC8\xCA");
    shown.text.setAlignment(IStaticText::topLeftWrapped);
    const IRectangle word = shown.extentOf(IColor::black);
    shown.frame.moveSizeToClient(IRectangle(100, 100, 100 + 3 * word.width() / 2, 300));
    CHECK(testRun());
    shown.text.setText("\xC8\xCA \xC8\xCA \xC8\xCA");
    const IRectangle lines = shown.extentOf(IColor::black);
    // More than two words high means that all three stand on lines of their own.
    CHECK(lines.height() > 2 * word.height());
    CHECK_EQUAL(lines.left(), word.left());
    CHECK_EQUAL(lines.width(), word.width());
    return 0;
}

TEST("the blank at which an Arabic line ends isn't drawn")
{
    // The code page is handed over in the environment, so only the child has it and the other
    // tests keep theirs. Its error output has to be empty too, besides the exit code of 0.
    const char* const arabic[] = {"ORVIK_CODEPAGE=864", nullptr};
    const check::Ending ending = check::run(wrapsArabic, "", arabic);
    CHECK_EQUAL(ending.exitCode, 0);
    CHECK_EQUAL(ending.errors, "");
}
