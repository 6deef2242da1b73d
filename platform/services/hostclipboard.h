// What programs hand each other through the display. Formats go by the names that all desktops use:
// "UTF8_STRING", "image/png", and the names of atoms for what only some programs know.
#pragma once
#include "platform/window/records.h"
#include <optional>
#include <string>
#include <vector>

class HostClipboard
{
public:
    virtual ~HostClipboard() = default;

    // Until another program does the same, all others ask this one.
    virtual void offer() = 0;
    virtual bool isOffered() const = 0;
    virtual void setOwner(WindowHandle window) = 0; // for others to see

    // Of the program that offers something now. They wait for it, though not for long.
    virtual WindowHandle owner() = 0; // 0 when it has no such windows
    virtual std::vector<std::string> formats() = 0;
    virtual std::optional<std::string> data(const std::string& format) = 0;

    // The program is about to end: the desktop may keep what it offers.
    virtual void leave() = 0;
};

// What the host's thread needs of the clipboard. It may have to wait for a promise to be kept.
std::vector<std::string> offeredFormats();
std::optional<std::string> offeredData(const std::string& format);
// Another program offers something.
void dropOffer();
