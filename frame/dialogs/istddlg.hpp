// What the dialogs for files and fonts have in common. The window exists while the user chooses,
// the object keeps what was chosen.
#pragma once
#include "iframe.hpp"

class IStandardDialog : public IFrameWindow
{
public:
    virtual Boolean okPressed() const;
    virtual long dialogResult() const = 0;   // the button that ended it
    virtual long platformResult() const = 0; // 0 when all went well
    virtual Boolean isModeless() const = 0;

protected:
    static constexpr unsigned flagIf(bool isWanted, unsigned flag) { return isWanted ? flag : 0; }
    static const char* textOrNone(const IString& text)
    {
        return text.length() ? static_cast<const char*>(text) : nullptr;
    }
    // A text that is missing changes nothing.
    static void takeText(IString& text, const IResourceId& id);
    // The module with the dialogs is loaded for the first of them.
    static void* entryPoint(const char* name);

    IStandardDialog();
    ~IStandardDialog() override;

    // The window's messages, and the procedure for those that no handler takes.
    unsigned long dispatchMessage(unsigned long window, unsigned message, unsigned long parameter1,
                                  unsigned long parameter2);
    virtual void windowStarts(); // its handlers may be attached
    // Tells the window system where the program wants the dialog.
    void takePlace(const IPoint& place, std::int16_t& x, std::int16_t& y) const;
    virtual void windowEnds() {}
    void finishDialog();

    IHandler* handler = nullptr; // the program's, from the start
};
