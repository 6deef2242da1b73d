// The base of every control that carries a text.
#pragma once
#include "icontrol.hpp"

class IResourceId;

class ITextControl : public IControl
{
public:
    static const INotificationId textId;

    virtual ITextControl& setText(const char* text);
    virtual ITextControl& setText(const IResourceId& text);
    virtual IString text() const;
    virtual unsigned long textLength() const; // in bytes

    // What a text takes in the control's font; without one, the control's own text.
    virtual ISize displaySize(const char* text = nullptr) const;

    // Whether there is a text to paste.
    static Boolean clipboardHasTextFormat();

    // True while setText() changes the window's text.
    Boolean isSettingText() const { return changesText; }

    // A new font asks for a new minimum size.
    ITextControl& setLayoutChanged(unsigned long flags, unsigned long flagsToClear = 0) override;

protected:
    ITextControl() = default;

private:
    bool changesText = false;
    bool hadMnemonic = false; // the latest text that was set
};
