// Writes letters. What you see here: a text field, the clipboard, dialogs for files and fonts,
// help, menu items that follow what is possible, and settings that last.
#include "letters.h"
#include <filesystem>
#include <fstream>
#include <iapp.hpp>
#include <icmdhdr.hpp>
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
#include <iterator>
#include <string>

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
        if (settings.containsKeyName("font"))
            text.setFont(IFont(settings.elementWithKey("font"), settings.integerWithKey("size")));

        setClient(&text);
        ICommandHandler::handleEventsFor(this);
        IMenuHandler::handleEventsFor(this);
        IFrameHandler::handleEventsFor(this);
        text.setFocus();
        show();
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
        case ID_CUT:
            return text.cut(), true;
        case ID_COPY:
            return text.copy(), true;
        case ID_PASTE:
            return text.paste(), true;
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
        if (!dialog.okPressed())
            return;
        std::ifstream letter(dialog.fileName());
        const std::string content{std::istreambuf_iterator<char>(letter), {}};
        if (letter)
            take(dialog.fileName(), content.c_str());
        else
            IMessageBox(this).show("The letter could not be read.", IMessageBox::warning);
    }

    bool save() { return file.length() ? write() : saveAs(); }
    bool saveAs()
    {
        const IFileDialog dialog(nullptr, this,
                                 IFileDialog::Settings().setSaveAsDialog().setFileName(file));
        if (!dialog.okPressed() || !mayReplace(dialog.fileName()))
            return false;
        file = dialog.fileName();
        return write();
    }
    bool mayReplace(const IString& name)
    {
        return name == file || !std::filesystem::exists(std::string(name)) ||
               IMessageBox(this).show("Replace what is in " + name + "?",
                                      IMessageBox::yesNoButton | IMessageBox::queryIcon) ==
                   IMessageBox::yes;
    }
    bool write()
    {
        std::ofstream letter(file);
        if (!(letter << text.text().change("\r\n", "\n")).flush()) {
            IMessageBox(this).show("The letter could not be written.", IMessageBox::warning);
            return false;
        }
        text.resetChangedFlag();
        return true;
    }

    void chooseFont()
    {
        IFont font = text.font();
        font.setNonPropOnly(false); // the next one may be of any kind
        if (!IFontDialog(nullptr, this, IFontDialog::Settings(&font)).okPressed())
            return;
        text.setFont(font);
        settings.addOrReplaceElementWithKey("font", font.name());
        settings.addOrReplaceElementWithKey("size", static_cast<long>(font.pointSize()));
    }

    IProfile settings = IProfile::userProfile();
    IString file;
    IMultiLineEdit text;
    IInfoArea info;
    IHelpWindow help;
};

int main()
{
    LettersWindow window;
    IApplication::current().run();
}
