// A question or a notice that the user answers before going on.
//
//   IMessageBox box(&frame);
//   if (box.show("Save the list?", IMessageBox::yesNoButton) == IMessageBox::yes)
//       box.show("There is no paper.", IMessageBox::okButton | IMessageBox::warningIcon);
//
// The buttons speak the language that LC_ALL, LC_MESSAGES or LANG names: German, Spanish, French,
// Italian, Japanese, else English. So do the system menu, the help window and the dialogs for files
// and fonts.
#pragma once
#include "ireslib.hpp"
#include "istyle.hpp"

class IErrorInfo;
class IException;
class IWindow;

class IMessageBox : public IVBase
{
public:
    using Style = IStyleOf<IMessageBox>;
    static constexpr Style okButton{0x0000, 0};
    static constexpr Style okCancelButton{0x0001, 0};
    static constexpr Style retryCancelButton{0x0002, 0};
    static constexpr Style abortRetryIgnoreButton{0x0003, 0};
    static constexpr Style yesNoButton{0x0004, 0};
    static constexpr Style yesNoCancelButton{0x0005, 0};
    static constexpr Style cancelButton{0x0006, 0};
    static constexpr Style enterButton{0x0007, 0};
    static constexpr Style enterCancelButton{0x0008, 0};
    static constexpr Style defButton1{0x0000, 0};
    static constexpr Style defButton2{0x0100, 0};
    static constexpr Style defButton3{0x0200, 0};
    static constexpr Style noIcon{0x0000, 0};
    static constexpr Style queryIcon{0x0010, 0};
    static constexpr Style warningIcon{0x0020, 0};
    static constexpr Style informationIcon{0x0030, 0};
    static constexpr Style errorIcon{0x0040, 0};
    static constexpr Style applicationModal{0x0000, 0};
    static constexpr Style systemModal{0x1000, 0};
    static constexpr Style moveable{0x4000, 0};

    // Each stands for an icon and buttons.
    enum Severity {
        information,       // informationIcon, okButton
        warning,           // warningIcon, enterCancelButton
        action,            // queryIcon, retryCancelButton
        recoverableError,  // errorIcon, retryCancelButton
        unrecoverableError // errorIcon, okButton
    };
    enum Response : unsigned char {
        enter,
        ok,
        cancel,
        abort,
        retry,
        ignore,
        yes,
        no,
        otherResponse
    };

    // The owner waits, with the style systemModal every frame of the program. There may be none.
    // Else show() answers only when the dialogs that the user opens in other frames meanwhile are
    // over, too. By then he may have closed the owner, whose object has gone if it deletes itself.
    explicit IMessageBox(IWindow* owner);

    // Without a title the owner's is shown.
    virtual IMessageBox& setTitle(const char* title);
    virtual IMessageBox& setTitle(const IResourceId& title);

    // With a help id the owner's help window explains the box.
    virtual Response show(const char* text, Severity severity, unsigned long helpId = 0);
    virtual Response show(const IResourceId& text, Severity severity, unsigned long helpId = 0);
    virtual Response show(const IResourceId& text, const Style& style, unsigned long helpId = 0);
    virtual Response show(const char* text, const Style& style, unsigned long helpId = 0);
    // With the buttons "Retry" and "Cancel" if it isRecoverable(), else with "OK" alone.
    virtual Response show(const IException& exception, unsigned long helpId = 0);
    virtual Response show(const IErrorInfo& error, unsigned long helpId = 0);
    // Answers the window system's number of the button.
    unsigned long showMessageBox(const char* text, const char* caption, unsigned long helpId,
                                 const Style& style);

private:
    IString caption() const;

    IString title;
    IWindow* owner;
};
