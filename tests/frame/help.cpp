/*
 * Drives the help of a frame with calls, messages and keystrokes, and judges it by the title on
 * the cover page or by what a handler heard. The handler appends a word per event to one string,
 * so a single comparison checks both which events came and in what order. The search for a missing
 * help file runs as a child, because it needs its own HELP variable and its error output is read
 * back.
 */
#include "check.h"
#include "iexcept.hpp"
#include "iframe.hpp"
#include "ihelphdr.hpp"
#include "ihelpwnd.hpp"
#include "imsgbox.hpp"
#include "platform/help/helpitems.h"
#include "tests/window/testwindow.h"
#include "user.h"
#include <string>

static std::string pageOf(const IHelpWindow& help)
{
    char text[200] = "";
    WinQueryWindowText(WinWindowFromID(help.coverPageHandle(), HELP_TITLE), sizeof text, text);
    return text;
}

struct Listener : public IHelpHandler
{
    Boolean subitemNotFound(IHelpSubitemNotFoundEvent& event) override
    {
        // Returning false lets the search go on, which is why "frame " is followed by "no help "
        // when WM_HELP finds nothing.
        heard += event.isFrame() ? "frame " : "other ";
        return false;
    }
    Boolean noHelp(IEvent&) override { return heard += "no help ", true; }
    Boolean pageOpened(IHelpNotifyEvent& event) override
    {
        heard += event.windowHandle().isValid() ? "opened " : "nothing ";
        return true;
    }
    Boolean error(IHelpErrorEvent& event) override
    {
        heard += event.error() == IHelpErrorEvent::panelNotFound ? "not found " : "error ";
        return true;
    }
    std::string heard;
};

TEST("a frame's help window shows pages and finds the one for what the user is at")
{
    TestWindow opensScreen;
    IFrameWindow frame("Letters", 7);
    IWindow* const noWindow = nullptr;
    CHECK(!IHelpWindow::helpWindow(&frame) && !IHelpWindow::helpWindow(noWindow));
    const IHelpWindow::Settings settings =
        IHelpWindow::Settings().setTitle("Help").setLibraries("testletters");
    IHelpWindow help(settings, &frame);
    Listener listener;
    listener.handleEventsFor(&frame);
    CHECK(IHelpWindow::helpWindow(&frame) == &help);
    help.show("print");
    CHECK_EQUAL(pageOf(help), "Printing");
    enum { keysPage = 1020 };
    // There is no page 9, so the second call adds "not found " and leaves the Keys page up.
    help.show(keysPage).show(IResourceId(9));
    CHECK_EQUAL(pageOf(help), "Keys");
    frame.setFocus().show();
    frame.sendEvent(WM_HELP);
    CHECK_EQUAL(listener.heard, "opened not found frame no help ");

    help.setHelpId(1);
    frame.setHelpId(1000);
    frame.sendEvent(WM_HELP);
    CHECK_EQUAL(pageOf(help), "Letters");
    CHECK(!help.activeViewPort());
    IWindow page(help.coverPageHandle());
    // The view port is known only once an IWindow object exists for the cover page, hence null
    // before and the address of page now.
    CHECK(help.activeViewPort() == &page);
    help.moveTo({30, 40});
    CHECK(WinQueryWindow(help.coverPageHandle(), QW_PARENT) == WINDOW_DESKTOP);
    CHECK_THROWS(IInvalidRequest, help.addLibraries("no such file"));
    // The failed addLibraries must not cost the help its earlier library, so "print" is still
    // found.
    CHECK_EQUAL(pageOf(help.show("print")), "Printing");
    help.show(IHelpWindow::index);
    CHECK(help.indexHandle() && help.pageHandle() && !help.contentsHandle());
    // The cast picks the overload for plain windows, which refuses even though the object is a
    // frame.
    CHECK_THROWS(IInvalidRequest, listener.handleEventsFor(static_cast<IWindow*>(&frame)));
    listener.stopHandlingEventsFor(&frame);
}

TEST("a help table that isn't there is an error, and leaves no help behind")
{
    TestWindow opensScreen;
    IFrameWindow frame("Letters", 7);
    IHelpWindow::Settings settings;
    settings.setHelpTable(99);
    // Gives the text of the access error, or an empty string if nothing was thrown; other
    // exceptions pass through.
    const auto textAfter = [](const auto& making) {
        try {
            making();
        } catch (const IAccessError& error) {
            return std::string(error.text());
        }
        return std::string();
    };
    // The order counts: the last entry changes settings by naming a module, so the second must
    // have used them before that.
    const std::string texts[] = {
        textAfter([&] { IHelpWindow(IResourceId(99), &frame); }),
        textAfter([&] { IHelpWindow(settings, &frame); }),
        textAfter([&] { IHelpWindow(settings.setHelpTableModule("PANELRES"), &frame); }),
    };
    CHECK(texts[0].starts_with("WinCreateHelpInstance") && texts[1] == texts[0]);
    CHECK(texts[2].starts_with("WinLoadHelpTable(IResourceId:99)"));
    CHECK(!IHelpWindow::helpWindow(&frame));
}

CHILD(lacksHelpFile)
{
    TestWindow opensScreen;
    IFrameWindow frame("Letters", 7);
    IHelpWindow help(IHelpWindow::Settings().setLibraries("nowhere"), &frame);
    Listener listener;
    listener.handleEventsFor(&frame);
    help.show(IHelpWindow::contents);
    CHECK_EQUAL(listener.heard, "error ");
    // With the handler gone, the same request now ends up on stderr instead of in heard.
    listener.stopHandlingEventsFor(&frame);
    help.show(IHelpWindow::contents);
    return 0;
}

TEST("a help file that isn't there is told to the program, else on stderr")
{
    const char* const variables[] = {"HELP=/one:/two", nullptr};
    const check::Ending ending = check::run(lacksHelpFile, "", variables);
    CHECK_EQUAL(ending.exitCode, 0);
    const std::string told = ending.errors;
    // The directories from HELP stand between others in the list. The only newline is the last
    // character, so the request that the listener handled printed nothing.
    CHECK(told.starts_with("There is no help file \"nowhere\" in /") &&
          told.find(", /one, /two, /") != told.npos && told.find('\n') == told.size() - 1);
}

TEST("a message box with a help id is explained by its owner's help")
{
    TestWindow opensScreen;
    IFrameWindow frame("Letters", 7);
    CHECK_THROWS(IInvalidRequest, IMessageBox(&frame).show("?", IMessageBox::okButton, 1010));
    IHelpWindow help(IHelpWindow::Settings().setLibraries("testletters"), &frame);
    frame.setFocus().show();
    // The strokes are arranged beforehand because show returns only when the box is closed.
    User::does([] {
        testStroke("F1");
        testRun();
        testStroke("Escape"); // the help window
        testStroke("Escape"); // the box
    });
    IMessageBox(&frame).show("Print?", IMessageBox::okButton, 1010);
    CHECK_EQUAL(pageOf(help), "Printing");
}
