/*
 * Runs the file and font dialogs with simulated keys and checks what they return, what their
 * handlers hear and what is left when they close. A modal dialog keeps its constructor busy until
 * it ends, so the user's actions are handed to User::does() beforehand. Modeless dialogs return at
 * once, and the test itself presses the keys and calls testRun(). Folder supplies files to choose
 * from, and Clerk records what a file dialog asks its handler.
 */
#include "check.h"
#include "icolor.hpp"
#include "icoordsy.hpp"
#include "iexcept.hpp"
#include "ifiledlg.hpp"
#include "ifont.hpp"
#include "ifontdlg.hpp"
#include "testframe.h"
#include "user.h"
#include <filesystem>
#include <fstream>
#include <stdlib.h>

struct Folder
{
    char name[24] = "/tmp/dialogs-XXXXXX";
    // mkdtemp() replaces the X's in name with the real ending, so name must be declared first to
    // be initialized first.
    const std::filesystem::path path = mkdtemp(name);
    Folder()
    {
        for (const char* file : {"one.txt", "two.txt"})
            std::ofstream(path / file) << file;
    }
    // Takes everything with it, also files that a test has added.
    ~Folder() { std::filesystem::remove_all(path); }
    IString file(const char* name) const { return (path / name).c_str(); }
};

struct Clerk : public IFileDialogHandler
{
    // Accepts whatever it is shown, so the record has the whole list in the order in which the
    // dialog built it.
    Boolean filterFile(const IString& file, IWindow*) override
    {
        listed += std::string(file) + " ";
        return true;
    }
    // False refuses the file and keeps the dialog open for another try. The exception has to
    // travel out through the dialog to whoever opened it.
    Boolean validateFile(const IString& file, IWindow*) override
    {
        if (file.includes("broken"))
            throw IAccessError("broken");
        return !file.includes("one");
    }
    Boolean modelessDialogEnded(IFileDialog* dialog) override
    {
        ended = dialog;
        return true;
    }
    std::string listed;
    IFileDialog* ended = nullptr;
};

TEST("the user chooses a file in a modal dialog, and the program refuses another one")
{
    const Folder folder;
    TestFrame frame;
    frame.setBackgroundColor(IColor(1, 2, 3)).show();
    Clerk clerk;
    IFileDialog::Settings settings;
    const IResourceId missing(9999);
    // Nothing has the id 9999, and a text that can't be found must leave the title set before it
    // as it was.
    settings.setTitle("Letters").setTitle(missing).setOKButtonText(missing);
    settings.setFileName(folder.name).addFileType("*.txt");
    settings.setInitialFileType("*.txt");
    std::string title;
    User::does([&] {
        char text[20];
        WinQueryWindowText(WinQueryActiveWindow(WINDOW_DESKTOP), sizeof text, text);
        title = text;
        // The frame behind is painted in a colour of its own, so another one in the middle shows
        // that the dialog has drawn itself.
        const PelPoint at = middleOf(WinQueryActiveWindow(WINDOW_DESKTOP));
        CHECK(testPixel(at.x, at.y) != 0x010203);
        // The clerk refuses this name, so the dialog is still there for the second one. Ctrl+a
        // selects the old name, and typing replaces it.
        testType("one.txt");
        testStroke("Return");
        testStroke("Ctrl+a");
        testType("two.txt");
        testStroke("Return");
    });
    const IFileDialog dialog(nullptr, &frame, &clerk, IFileDialog::defaultStyle(), settings);
    CHECK(dialog.okPressed() && !dialog.isModeless() && dialog.selectedFileCount() == 1);
    CHECK_EQUAL(dialog.fileName(), folder.file("two.txt"));
    // Chosen files count from 0, so with a single one the number 1 gives an empty name.
    CHECK(dialog.selectedType() == "*.txt" && dialog.fileName(1) == "" && title == "Letters");
    CHECK_EQUAL(clerk.listed, "one.txt two.txt ");

    User::does([] { testStroke("Escape"); });
    CHECK(!IFileDialog(nullptr, &frame, settings).okPressed());

    User::does([] {
        testType("broken");
        testStroke("Return");
    });
    settings.setSaveAsDialog();
    // The exception comes out of the constructor, so no object is left to close the dialog. That
    // the frame is active again shows that its window has gone too.
    CHECK_THROWS(IAccessError,
                 IFileDialog(nullptr, &frame, &clerk, IFileDialog::noStyle, settings));
    CHECK_EQUAL(WinQueryActiveWindow(WINDOW_DESKTOP), frame.handle().value());
}

// Runs in a process of its own, since the language comes from the environment that the test below
// passes to it.
CHILD(listsInGerman)
{
    const Folder folder;
    for (const char* name : {"Zoo", "Äpfel", "birne"})
        std::ofstream(folder.path / name) << name;
    TestFrame frame;
    Clerk clerk;
    User::does([] { testStroke("Escape"); });
    IFileDialog(nullptr, &frame, &clerk, IFileDialog::noStyle,
                IFileDialog::Settings().setFileName(folder.name));
    // By bytes, Zoo would come first and Äpfel last. German order puts Ä with A and pays no heed
    // to capitals.
    CHECK_EQUAL(clerk.listed, "Äpfel birne one.txt two.txt Zoo ");
    return 0;
}
TEST("files are listed in the order of the user's language")
{
    const char* const german[] = {"LC_ALL=de_DE.UTF-8", nullptr};
    CHECK_EQUAL(check::run(listsInGerman, "", german).exitCode, 0);
}

TEST("the user is told that a folder can't be read, which looks empty")
{
    const Folder folder;
    create_directory(folder.path / "sub");
    TestFrame frame;
    bool isTold = false;
    User::does([&] {
        const WindowHandle dialog = WinQueryActiveWindow(WINDOW_DESKTOP);
        // The dialog has read the folders by now and still lists this one, so the user can choose
        // something that can't be read any more.
        remove(folder.path / "sub");
        for (const char* key :
             {"Shift+Tab", "Shift+Tab", "End", "Return"}) // in the list of folders
            testStroke(key);
        // Handed over ahead of the message, for which it then waits. The handle is copied, because
        // the outer function has returned by the time this runs.
        User::does([&isTold, dialog] {
            // The message must belong to the dialog, not to the frame. The first key then closes
            // the message and the second the dialog.
            isTold = WinQueryWindow(WinQueryActiveWindow(WINDOW_DESKTOP), QW_OWNER) == dialog;
            testStroke("Return");
            testStroke("Escape");
        });
    });
    IFileDialog(nullptr, &frame, IFileDialog::Settings().setFileName(folder.name));
    CHECK(isTold);
}

TEST("dialogs come up where the program wants them, also counted from the upper left")
{
    TestFrame frame;
    IFileDialog::Settings file;
    IFontDialog::Settings font;
    file.setPosition({20, 30});
    font.setPosition({20, 30});
    // The same numbers must come back whichever corner they are counted from. Both dialogs go at
    // the end of a pass, before the origin changes.
    for (const unsigned char origin : {0, 1}) {
        ICoordinateOrigin::setApplicationOrigin(origin);
        const IFileDialog fileDialog(nullptr, &frame, file, IFileDialog::modeless);
        const IFontDialog fontDialog(nullptr, &frame, font, IFontDialog::modeless);
        CHECK_EQUAL(fileDialog.position(), IPoint(20, 30));
        CHECK_EQUAL(fontDialog.position(), IPoint(20, 30));
    }
}

TEST("a modeless file dialog tells its handler when it ends, and goes with its object")
{
    const Folder folder;
    TestFrame frame;
    Clerk clerk;
    IFileDialog::Settings settings;
    settings.setFileName(folder.file("new")).setSaveAsDialog().setPosition({20, 30});
    CHECK(settings.position() == IPoint(20, 30) && settings.fileName() == folder.file("new"));
    IFileDialog dialog(nullptr, &frame, &clerk, IFileDialog::modeless, settings);
    testRun();
    CHECK(dialog.isModeless() && dialog.isValid() && dialog.position() == IPoint(20, 30));
    testStroke("Return");
    testRun();
    // The window has gone but the object still answers for the user's choice. A file that doesn't
    // exist yet is accepted, as this is a dialog for saving.
    CHECK(clerk.ended == &dialog && dialog.okPressed() && !dialog.isValid());
    CHECK_EQUAL(dialog.fileName(), folder.file("new"));

    IWindowHandle window;
    {
        const IFileDialog other(nullptr, &frame, IFileDialog::modeless);
        window = other.handle();
        // The handle is kept beyond the object, to show that deleting the object closes a dialog
        // still open.
        CHECK(window.isValid());
    }
    CHECK(!window.isValid());

    struct : IFileDialogHandler
    {
        // The dialog calls this while it is ending, so it must not touch itself afterwards.
        Boolean modelessDialogEnded(IFileDialog* dialog) override { return delete dialog, true; }
    } deleter;
    // The first dialog is deleted while open, which must not lead to a second delete by the
    // handler. The next one is left to the handler, which deletes it after Escape.
    delete new IFileDialog(nullptr, &frame, &deleter, IFileDialog::modeless, {});
    new IFileDialog(nullptr, &frame, &deleter, IFileDialog::modeless, {});
    testRun();
    testStroke("Escape");
    testRun();
}

// A typed "what?" could be a pattern, as "wh*" is here. A name picked from the list has to be
// returned as it is.
TEST("a file that the user picks from the list is meant, whatever its name looks like")
{
    const Folder folder;
    TestFrame frame;
    const IString odd = folder.file("what?");
    std::ofstream(static_cast<const char*>(odd)) << "text";
    IFileDialog::Settings settings;
    settings.setFileName(folder.file("wh*"));
    User::does([] {
        testStroke("Shift+Tab"); // from the name to the files
        testStroke("Down");
        testStroke("Return");
    });
    const IFileDialog dialog(nullptr, &frame, settings);
    CHECK(dialog.okPressed() && dialog.fileName() == odd);
    std::remove(odd);
}

TEST("a font is set to what the user chooses, unless that is cancelled")
{
    TestFrame frame;
    IFont font("Liberation Sans", 12);
    User::does([] { testStroke("Escape"); });
    CHECK(!IFontDialog(nullptr, &frame, IFontDialog::Settings(&font)).okPressed());
    User::does([] { testStroke("Return"); });
    // Without a font in the settings, the dialog starts from the one that the frame uses.
    const IFontDialog usual(nullptr, &frame, IFontDialog::Settings());
    CHECK(usual.fontFamily() == IFont(&frame).name() &&
          usual.pointSize() == static_cast<long>(IFont(&frame).pointSize()));
    CHECK(font.name() == "Liberation Sans" && !font.isBold());

    User::does([] {
        // The list starts at the given font, and one step up from Liberation Sans is Liberation
        // Mono. Then come bold and, in the field for the size, 20 in place of 12.
        testStroke("Up");
        testStroke("Alt+b");
        testStroke("Alt+s");
        testStroke("Ctrl+a");
        testType("20");
        testStroke("Return");
    });
    const IFontDialog dialog(nullptr, &frame, IFontDialog::Settings(&font));
    CHECK(dialog.okPressed() && dialog.pointSize() == 20);
    CHECK_EQUAL(dialog.fontFamily(), "Liberation Mono");
    CHECK(font.name() == "Liberation Mono" && font.pointSize() == 20 && font.isBold());

    IFont fixed("Courier", 14, true);
    // Accepting without a change must give back the same family and size, and not the nearest
    // scalable font.
    User::does([] { testStroke("Return"); });
    CHECK(IFontDialog(nullptr, &frame, IFontDialog::Settings(&fixed)).okPressed());
    CHECK(fixed.name() == "Courier" && fixed.pointSize() == 14);

    IFont plain("Liberation Sans", 12);
    User::does([] {
        testStroke("Up");
        testStroke("Return");
    });
    const IFontDialog scalable(nullptr, &frame, IFontDialog::vectorOnly,
                               IFontDialog::Settings(&plain));
    CHECK(scalable.okPressed() && plain.name() == "Liberation Mono");
}

TEST("a modeless font dialog tells its handler when it applies the font and when it ends")
{
    struct : IFontDialogHandler
    {
        Boolean modelessDialogEnded(IFontDialog* dialog) override
        {
            ended = dialog;
            return IFontDialogHandler::modelessDialogEnded(dialog);
        }
        // Notes the size at the moment of applying, which the test compares with the font itself.
        void fontApplied(IFontDialog* dialog) override { applied = dialog->pointSize(); }
        IFontDialog* ended = nullptr;
        long applied = 0;
    } handler;
    TestFrame frame;
    IFont font("Liberation Sans", 12);
    const IFontDialog dialog(nullptr, &frame, &handler,
                             IFontDialog::modeless | IFontDialog::applyButton,
                             IFontDialog::Settings(&font));
    testRun();
    testStroke("Alt+s");
    testStroke("Ctrl+a");
    testType("20");
    testStroke("Alt+a");
    testRun();
    // Applying has already changed the program's font, although the dialog is still open and its
    // end hasn't been reported.
    CHECK(dialog.isModeless() && !handler.ended && handler.applied == 20 && font.pointSize() == 20);
    testStroke("Alt+s");
    testStroke("Ctrl+a");
    testType("no size"); // so it is the first one
    testStroke("Return");
    testRun();
    // Return sets the font once more, from the applied 20 to 12.
    CHECK(handler.ended == &dialog && dialog.okPressed() && font.pointSize() == 12);
}
