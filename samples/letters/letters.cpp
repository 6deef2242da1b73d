// Writes letters. What you see here: a text field, the clipboard, a tool bar, dialogs for files and
// fonts, help, menu items that follow what is possible, errors shown to the user, the arguments of
// a program, settings that last, and work that outlives the end of the session.
#include "letters.h"
#include "textfile.h"
#include <filesystem>
#include <iapp.hpp>
#include <icmdhdr.hpp>
#include <iexcept.hpp>
#include <ifiledlg.hpp>
#include <iflyhhdr.hpp>
#include <iflytext.hpp>
#include <ifont.hpp>
#include <ifontdlg.hpp>
#include <iframe.hpp>
#include <iframhdr.hpp>
#include <ihelpwnd.hpp>
#include <iinfoa.hpp>
#include <imenuhdr.hpp>
#include <imle.hpp>
#include <imsgbox.hpp>
#include <iprofile.hpp>
#include <itbar.hpp>
#include <itbarbut.hpp>
#include <stdexcept>

// The window handles its own commands, menus and frame events. Menu, keys and tool bar send the
// same ids, so all of them end in command. A letter comes in through take and goes out through
// content, and mayLeave stands before whatever would discard changes. What is kept in settings is
// the font and, under the application name in copies, letters left unsaved.
class LettersWindow : public IFrameWindow,
                      public ICommandHandler,
                      public IMenuHandler,
                      public IFrameHandler
{
public:
    LettersWindow()
        : IFrameWindow(ID_LETTERS, defaultStyle() | menuBar | resourceAccelerator),
          text(ID_TEXT, this, this), info(this), tools(ID_TOOLS, this),
          newLetter(ID_NEW, &tools, &tools), openLetter(ID_OPEN, &tools, &tools),
          saveLetter(ID_SAVE, &tools, &tools), balloon(ID_BALLOON, this),
          explanations(&balloon, &info, 500, 200),
          help(IHelpWindow::Settings().setTitle("Letters").setLibraries("letters"), this)
    {
        setHelpId(PAGE_LETTERS);
        explain();
        // Has to come before useLastFont, which names only keys and so relies on this application
        // name.
        settings.setDefaultApplicationName("Letters");
        useLastFont();

        setClient(&text);
        ICommandHandler::handleEventsFor(this);
        IMenuHandler::handleEventsFor(this);
        IFrameHandler::handleEventsFor(this);
        text.setFocus();
        show();
        // A letter named on the command line goes first; an unsaved copy then stays in the
        // settings for a start without an argument.
        if (const IString name = IApplication::current().argv(1); name.length())
            read(name);
        else
            takeCopy();
    }
    // Detaches the handlers while the members they work with still exist.
    ~LettersWindow()
    {
        explanations.stopHandlingEventsFor(this);
        IFrameHandler::stopHandlingEventsFor(this);
        IMenuHandler::stopHandlingEventsFor(this);
        ICommandHandler::stopHandlingEventsFor(this);
    }

protected:
    Boolean command(ICommandEvent& event) override
    {
        switch (event.commandId()) {
        case ID_NEW:
            // Asks before take, which replaces the text and clears the changed flag.
            if (mayLeave())
                take("", "");
            return true;
        case ID_OPEN:
            return open(), true;
        case ID_SAVE:
            return save(), true;
        case ID_SAVE_AS:
            return saveAs(), true;
        case ID_UNDO:
            return text.undo(), true;
        case ID_CUT: // the selection and the clipboard may have changed since the menu showed
            if (text.hasSelectedText())
                text.cut();
            return true;
        case ID_COPY:
            if (text.hasSelectedText())
                text.copy();
            return true;
        case ID_PASTE:
            if (IMultiLineEdit::clipboardHasTextFormat())
                text.paste();
            return true;
        case ID_WRAP:
            return text.enableWordWrap(!text.isWordWrap()), true;
        case ID_FONT:
            return chooseFont(), true;
        case ID_CONTENTS:
            return help.show(IHelpWindow::contents), true;
        }
        return false;
    }

    // The menu offers what is possible now.
    Boolean menuShowing(IMenuEvent&, ISubmenu& menu) override
    {
        // False leaves the other menus as they are.
        if (menu.id() != ID_EDIT)
            return false;
        menu.enableItem(ID_UNDO, text.isUndoable());
        menu.enableItem(ID_CUT, text.hasSelectedText());
        menu.enableItem(ID_COPY, text.hasSelectedText());
        menu.enableItem(ID_PASTE, IMultiLineEdit::clipboardHasTextFormat());
        menu.checkItem(ID_WRAP, text.isWordWrap());
        return true;
    }

    Boolean closed(IFrameEvent& event) override
    {
        // True ends the handling here, so the window stays open when the user cancels or saving
        // fails. Only after mayLeave agrees does the base class get the event.
        return !mayLeave() || IFrameHandler::closed(event);
    }

    // The session ends, or the display has gone and nobody can answer whether to save.
    Boolean saveApplication(IFrameEvent& event) override
    {
        // Only the text is kept, not the name of its file, so the copy comes back as a letter
        // without a name.
        if (text.isChanged())
            settings.addOrReplaceElementWithKey(copy, content(), copies);
        return IFrameHandler::saveApplication(event);
    }

private:
    // All texts are in letters.resdef: those of the buttons under their ids, the others behind.
    void explain()
    {
        tools.setButtonView(IToolBar::textOnly);
        tools.addAsLast(&newLetter).addAsLast(&openLetter).addAsLast(&saveLetter);
        info.setStringIdOffset(LONG_TEXT).setInactiveText(ID_HINT);
        // The offsets are added to the id of a button: ID_OPEN is 102, so its short text is 1102
        // and its long one 2102.
        explanations.setFlyTextStringTableOffset(FLY_TEXT).setLongTextStringTableOffset(LONG_TEXT);
        explanations.handleEventsFor(this);
    }

    // Makes newText the current letter; an empty newFile means that it has no name yet. The flag
    // is reset after the text is set, so a fresh letter counts as unchanged.
    void take(const IString& newFile, const IString& newText)
    {
        text.setText(newText).resetChangedFlag();
        file = newFile;
        // The count of "\n" includes those within "\r\n". With 10 line ends, 6 pairs give 6 > 5
        // and the letter keeps "\r\n", while 5 give 5 > 5 and it gets "\n". An empty letter gets
        // "\n" too.
        const bool isMostlyCrLf = newText.occurrencesOf("\r\n") > newText.occurrencesOf("\n") / 2;
        lineEnd = isMostlyCrLf ? "\r\n" : "\n";
    }
    IString content() const { return text.text().change("\r\n", lineEnd); }
    void warn(const IString& what)
    {
        IMessageBox(this).show(what, IMessageBox::okButton | IMessageBox::warningIcon);
    }

    // True means that the current text may go: it is unchanged, has just been saved, or the user
    // gives it up. Cancelling, here or in the save dialog, and a failed write give false.
    bool mayLeave()
    {
        if (!text.isChanged())
            return true;
        switch (IMessageBox(this).show("Save the changes?",
                                       IMessageBox::yesNoCancelButton | IMessageBox::queryIcon)) {
        case IMessageBox::yes:
            return save();
        case IMessageBox::no:
            return forgetCopy(), true;
        default:
            return false;
        }
    }

    void open()
    {
        if (!mayLeave())
            return;
        // If this dialog is cancelled, the letter stays, and still counts as changed if the user
        // chose not to save it.
        const IFileDialog dialog(nullptr, this, IFileDialog::Settings().setFileName(file));
        if (dialog.okPressed())
            read(dialog.fileName());
    }
    void read(const IString& name)
    try {
        // readText throws before take begins, so a failure leaves the current letter and its name
        // alone. It also refuses text with a NUL, at which c_str() would cut the letter short.
        take(name, readText(std::string(name)).c_str());
    } catch (const std::runtime_error& error) {
        warn(IString("The letter could not be read: ") + error.what());
    }

    bool save() { return file.length() ? write(file) : saveAs(); }
    // Each step runs only if the one before it agreed, so nothing is written after a cancel or a
    // no.
    bool saveAs()
    {
        const IFileDialog dialog(nullptr, this,
                                 IFileDialog::Settings().setSaveAsDialog().setFileName(file));
        return dialog.okPressed() && mayReplace(dialog.fileName()) && write(dialog.fileName());
    }
    bool mayReplace(const IString& name)
    {
        std::error_code failure; // without one to fill, the call throws
        // The letter's own file needs no question. If exists fails, it yields false and nothing is
        // asked; write then meets the problem and reports it.
        return name == file || !std::filesystem::exists(std::string(name), failure) ||
               IMessageBox(this).show("Replace what is in " + name + "?",
                                      IMessageBox::yesNoButton | IMessageBox::queryIcon) ==
                   IMessageBox::yes;
    }
    bool write(const IString& name)
    try {
        // Comes first because it may throw: the changed flag, the name and the unsaved copy are
        // touched only once the file is written.
        writeText(std::string(name), std::string(content()));
        text.resetChangedFlag();
        file = name;
        return forgetCopy(), true;
    } catch (const std::runtime_error& error) {
        return warn(IString("The letter could not be written: ") + error.what()), false;
    }

    // A letter that was left unsaved comes back at the next start.
    void takeCopy()
    {
        const IProfile::Cursor first(settings, copies);
        if (!first.isValid())
            return;
        // Takes over the key of the copy it found, so that saveApplication overwrites this entry
        // and forgetCopy deletes it. Further copies wait for later starts.
        copy = settings.applicationOrKeyAt(first);
        take("", settings.elementWithKey(copy, copies));
        // take has just cleared the flag. Without this, the window would close without asking,
        // though no file holds the text.
        text.setChangedFlag();
        info.setInactiveText(ID_UNSAVED);
    }
    void forgetCopy()
    try {
        info.setInactiveText(ID_HINT);
        // Often there is no copy, as one is written only when the session ends with changes.
        if (settings.containsKeyName(copy, copies))
            settings.deleteElementWithKey(copy, copies);
    } catch (const IAccessError&) {
        // As on a full disk. So it comes once more.
    }

    void chooseFont()
    {
        IFont font = text.font();
        font.setNonPropOnly(false); // the next one may be of any kind
        // The dialog puts the choice into font, a copy, so cancelling leaves the text as it was.
        if (!IFontDialog(nullptr, this, IFontDialog::Settings(&font)).okPressed())
            return;
        text.setFont(font);
        try {
            settings.addOrReplaceElementWithKey("font", font.name());
            settings.addOrReplaceElementWithKey("size", static_cast<long>(font.pointSize()));
            // Calls the getter of each row through its pointer and stores the answer as a number,
            // which useLastFont hands to the setter of the same row.
            for (const FontStyle& style : fontStyles)
                settings.addOrReplaceElementWithKey(style.key, long{(font.*style.isOn)()});
        } catch (const IAccessError&) { // as on a full disk
            warn("The font is for this time only: the settings could not be written.");
        }
    }
    void useLastFont()
    {
        if (!settings.containsKeyName("font"))
            return;
        try {
            IFont font(settings.elementWithKey("font"), settings.integerWithKey("size"));
            for (const FontStyle& style : fontStyles)
                if (settings.containsKeyName(style.key))
                    (font.*style.set)(settings.integerWithKey(style.key));
            // Comes last, so an exception on the way leaves the font of the text untouched. A
            // missing style key is no error; that style is just not set.
            text.setFont(font);
        } catch (const IException&) {
            // They were saved by half, or somebody edited them. The usual font serves.
        }
    }
    // Ties a key in the settings to the getter and the setter of one style. Saving and loading
    // both walk the table, so another style takes only another row.
    struct FontStyle
    {
        const char* key;
        Boolean (IFont::*isOn)() const;
        IFont& (IFont::*set)(Boolean);
    };
    static constexpr FontStyle fontStyles[] = {
        {"bold", &IFont::isBold, &IFont::setBold},
        {"italic", &IFont::isItalic, &IFont::setItalic},
        {"underscore", &IFont::isUnderscore, &IFont::setUnderscore},
        {"strikeout", &IFont::isStrikeout, &IFont::setStrikeout},
    };

    static constexpr char copies[] = "Unsaved letters"; // in the settings
    IProfile settings = IProfile::userProfile();
    IString copy = IString(IApplication::current().id().value()); // no other that runs has it
    IString file, lineEnd = "\n";
    IMultiLineEdit text;
    // The info area and the balloon stand before explanations, which is built with their addresses
    // and destroyed before them.
    IInfoArea info;
    IToolBar tools;
    IToolBarButton newLetter, openLetter, saveLetter;
    IFlyText balloon;
    IFlyOverHelpHandler explanations;
    IHelpWindow help;
};

// An exception that no handler catches would end the program, and the letter with it.
class ErrorBox : public IWindowExceptionHook
{
    // True marks the exception as handled, so the event loop goes on and the letter stays open.
    Boolean handleException(IException& exception, IEvent& event) override
    {
        IMessageBox(event.window())
            .show(exception.text(), IMessageBox::okButton | IMessageBox::warningIcon);
        return true;
    }
};

int main(int argc, char* argv[])
{
    // Declared before the window and so destroyed after it: the hook is there as long as the
    // window is.
    ErrorBox errors;
    IWindow::setExceptionHook(&errors);
    // Has to come before the window, whose constructor reads the first argument.
    IApplication::current().setArgs(argc, argv);
    LettersWindow window;
    IApplication::current().run();
}
