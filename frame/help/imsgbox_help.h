// While it lives, the owner's help window explains the message box that the owner shows.
#pragma once

class IHelpWindow;
class IWindow;

class IMessageBoxHelp
{
public:
    // Throws when the owner has no help window.
    IMessageBoxHelp(const IWindow* owner, unsigned long helpId);
    ~IMessageBoxHelp();
    IMessageBoxHelp(const IMessageBoxHelp&) = delete;
    IMessageBoxHelp& operator=(const IMessageBoxHelp&) = delete;

    // What the user is asked about: the newest box of the thread.
    bool explain(unsigned long topic) const;

private:
    IHelpWindow* const helpWindow;
    const unsigned long helpId;
    const IMessageBoxHelp* const around;
};
