// The window in which help pages are read: a list of them, the page, and where it leads.
#pragma once
#include "platform/help/helpbook.h"
#include "platform/window/window.h"

class HelpViewer
{
public:
    HelpViewer(const HelpBook& book, const std::string& title);
    ~HelpViewer();
    HelpViewer(const HelpViewer&) = delete;

    void show(const HelpPage& page);
    void showList(bool isSorted);
    void hide();
    void putBeside(WindowHandle other);
    void setTitle(const std::string& title);
    void showIds(bool on);
    bool isShowing() const;
    WindowHandle handle() const { return window; }

private:
    static MessageWord procedure(WindowHandle window, uint32_t message, MessageWord p1,
                                 MessageWord p2);
    void arrange();
    void center();
    void list();
    void open(const HelpPage& page, bool isNew);
    void goBack();
    void hear(uint32_t item, uint32_t code);

    const HelpBook& book;
    WindowHandle window;
    std::vector<const HelpPage*> listed, visited;
    const HelpPage* page = nullptr;
    bool isSorted = false, hasIds = false, isChanging = false;
};
