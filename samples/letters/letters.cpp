// Writes letters. What you see here: a text field, the clipboard, dialogs for files and fonts,
// help, menu items that follow what is possible, errors shown to the user, the arguments of a
// program, and settings that last.
#include "letters.h"
#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iapp.hpp>
#include <icmdhdr.hpp>
#include <iexcept.hpp>
#include <ifiledlg.hpp>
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
#include <string>
#include <unistd.h>

class LettersWindow : public IFrameWindow,
                      public ICommandHandler,
                      public IMenuHandler,
                      public IFrameHandler
{
public:
    LettersWindow()
        : IFrameWindow(ID_LETTERS, defaultStyle() | menuBar | resourceAccelerator),
          text(ID_TEXT, this, this), info(this),
          help(IHelpWindow::Settings().setTitle("Letters").setLibraries("letters"), this)
    {
        setHelpId(PAGE_LETTERS);
        info.setInactiveText(ID_HINT);
        settings.setDefaultApplicationName("Letters");
        useLastFont();

        setClient(&text);
        ICommandHandler::handleEventsFor(this);
        IMenuHandler::handleEventsFor(this);
        IFrameHandler::handleEventsFor(this);
        text.setFocus();
        show();
        if (const IString name = IApplication::current().argv(1); name.length())
            read(name);
    }
    ~LettersWindow()
    {
        IFrameHandler::stopHandlingEventsFor(this);
        IMenuHandler::stopHandlingEventsFor(this);
        ICommandHandler::stopHandlingEventsFor(this);
    }

protected:
    Boolean command(ICommandEvent& event) override
    {
        switch (event.commandId()) {
        case ID_NEW:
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
        return !mayLeave() || IFrameHandler::closed(event);
    }

private:
    void take(const IString& newFile, const IString& newText)
    {
        text.setText(newText).resetChangedFlag();
        file = newFile;
        lineEnd = newText.includes("\r\n") ? "\r\n" : "\n";
    }
    void warn(const char* what)
    {
        IMessageBox(this).show(what, IMessageBox::okButton | IMessageBox::warningIcon);
    }

    bool mayLeave()
    {
        if (!text.isChanged())
            return true;
        switch (IMessageBox(this).show("Save the changes?",
                                       IMessageBox::yesNoCancelButton | IMessageBox::queryIcon)) {
        case IMessageBox::yes:
            return save();
        case IMessageBox::no:
            return true;
        default:
            return false;
        }
    }

    void open()
    {
        if (!mayLeave())
            return;
        const IFileDialog dialog(nullptr, this, IFileDialog::Settings().setFileName(file));
        if (dialog.okPressed())
            read(dialog.fileName());
    }
    void read(const IString& name)
    {
        std::ifstream letter(name, std::ios::binary);
        std::string content;
        std::getline(letter, content, '\0');
        if (!letter.is_open() || letter.bad())
            warn("The letter could not be read.");
        else if (!letter.eof()) // there is a NUL
            warn("This is no text.");
        else
            take(name, content.c_str());
    }

    bool save() { return file.length() ? write(file) : saveAs(); }
    bool saveAs()
    {
        const IFileDialog dialog(nullptr, this,
                                 IFileDialog::Settings().setSaveAsDialog().setFileName(file));
        return dialog.okPressed() && mayReplace(dialog.fileName()) && write(dialog.fileName());
    }
    bool mayReplace(const IString& name)
    {
        std::error_code failure; // without one to fill, the call throws
        return name == file || !std::filesystem::exists(std::string(name), failure) ||
               IMessageBox(this).show("Replace what is in " + name + "?",
                                      IMessageBox::yesNoButton | IMessageBox::queryIcon) ==
                   IMessageBox::yes;
    }
    bool write(const IString& name)
    {
        if (!replace(name, text.text().change("\r\n", lineEnd))) {
            warn("The letter could not be written.");
            return false;
        }
        text.resetChangedFlag();
        file = name;
        return true;
    }
    // The old letter stays until the new one is whole, which gets its permissions.
    static bool replace(const IString& name, const IString& content)
    {
        std::error_code failure;
        const std::string target = std::filesystem::weakly_canonical(std::string(name), failure);
        if (access(target.c_str(), W_OK) != 0 && errno != ENOENT)
            return false; // it is read-only
        std::string fresh;
        std::FILE* const letter = createBeside(target, fresh);
        if (!letter)
            return false;
        if (const auto old = std::filesystem::status(target, failure); exists(old))
            permissions(std::filesystem::path(fresh), old.permissions(), failure);
        const bool isWhole = std::fwrite(content, 1, content.length(), letter) == content.length();
        if (std::fclose(letter) == 0 && isWhole) {
            std::filesystem::rename(fresh, target, failure);
            if (!failure)
                return true;
        }
        std::filesystem::remove(fresh, failure);
        return false;
    }
    // A new file under a name that nobody has. Mode "x" fails where there is a file or a link.
    static std::FILE* createBeside(const std::string& target, std::string& fresh)
    {
        std::FILE* created = nullptr;
        errno = EEXIST;
        for (int number = 1; !created && errno == EEXIST; ++number) {
            fresh = target + "." + std::to_string(number);
            created = std::fopen(fresh.c_str(), "wx");
        }
        return created;
    }

    void chooseFont()
    {
        IFont font = text.font();
        font.setNonPropOnly(false); // the next one may be of any kind
        if (!IFontDialog(nullptr, this, IFontDialog::Settings(&font)).okPressed())
            return;
        text.setFont(font);
        try {
            settings.addOrReplaceElementWithKey("font", font.name());
            settings.addOrReplaceElementWithKey("size", static_cast<long>(font.pointSize()));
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
            text.setFont(font);
        } catch (const IException&) {
            // They were saved by half, or somebody edited them. The usual font serves.
        }
    }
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

    IProfile settings = IProfile::userProfile();
    IString file, lineEnd = "\n";
    IMultiLineEdit text;
    IInfoArea info;
    IHelpWindow help;
};

// An exception that no handler catches would end the program, and the letter with it.
class ErrorBox : public IWindowExceptionHook
{
    Boolean handleException(IException& exception, IEvent& event) override
    {
        IMessageBox(event.window())
            .show(exception.text(), IMessageBox::okButton | IMessageBox::warningIcon);
        return true;
    }
};

int main(int argc, char* argv[])
{
    ErrorBox errors;
    IWindow::setExceptionHook(&errors);
    IApplication::current().setArgs(argc, argv);
    LettersWindow window;
    IApplication::current().run();
}
