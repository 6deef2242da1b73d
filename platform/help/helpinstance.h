// One help instance: its books, its table, the frames that it helps, and the window that shows it.
#pragma once
#include "platform/help/helpservices.h"
#include "platform/help/helptable.h"
#include "platform/help/helpviewer.h"
#include <memory>

class HelpInstance
{
public:
    HelpInstance(WindowHandle window, HelpTable table, const HelpCreation& creation);

    // The instance of a window, or nothing.
    static HelpInstance* find(WindowHandle window);
    // The one that serves the frame.
    static HelpInstance* serving(WindowHandle frame);

    MessageWord hear(uint32_t message, MessageWord p1, MessageWord p2);
    // The user asks about an item that the table has under a topic, the id of the frame or of a
    // dialog of its own. False: nobody knows anything.
    bool explain(WindowHandle frame, uint32_t topic, uint32_t item, int32_t kind);

    HelpTable table;
    std::vector<WindowHandle> frames;
    const WindowHandle window;

private:
    HelpViewer& viewer();
    bool show(const HelpPage* page, uint32_t error = HELP_PANEL_NOT_FOUND);
    void reportLack(HelpReport message, uint32_t error = 0) const;
    bool showGeneral(uint32_t topic);
    bool showList(HelpNotice kind);
    bool showKeys();
    bool hearRequest();
    bool setLibraries(const char* names);
    MessageWord report(uint32_t message, MessageWord p1 = 0, MessageWord p2 = 0) const;
    WindowHandle frame() const; // whose help is asked for

    HelpBook book;
    std::string missing; // the file that could not be opened
    HelpDesign design;
    bool hasIds = false;
    uint32_t helpForHelp = 0;
    WindowHandle active = 0;
    std::unique_ptr<HelpViewer> view;
};
