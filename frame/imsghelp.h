// While it lives, the owner's help window explains the message box that the owner shows.
#pragma once

class IWindow;

class IMessageBoxHelp
{
public:
    // Throws when the owner has no help window.
    IMessageBoxHelp(const IWindow* owner, unsigned long helpId);
};
