// The window in which help pages are read: a list of them, the page, and where it leads.
#pragma once
#include "platform/help/helpbook.h"
#include "platform/help/helpservices.h"
#include "platform/window/accelerators.h"
#include <functional>
#include <initializer_list>

// What the program wants of the window.
struct HelpDesign
{
    std::string title, tutorial;
    ModuleHandle menuModule = 0;
    uint32_t menuId = 0, acceleratorId = 0;
};

class HelpViewer
{
public:
    // Takes a HelpReport and its parameters to the program, which may end the help meanwhile.
    using Report = std::function<MessageWord(uint32_t message, MessageWord p1, MessageWord p2)>;

    HelpViewer(const HelpBook& book, const HelpDesign& design, Report report);
    ~HelpViewer();
    HelpViewer(const HelpViewer&) = delete;

    void show(const HelpPage& page);
    void showList(HelpNotice kind); // contents, index or history
    void hide();
    void putBeside(WindowHandle other);
    void setTitle(const std::string& title);
    void showIds(bool on);
    WindowHandle handle() const { return window; }
    WindowHandle find(HelpQuery part) const;

private:
    static MessageWord procedure(WindowHandle window, uint32_t message, MessageWord p1,
                                 MessageWord p2);
    void addMenu(const HelpDesign& design);
    void arrange();
    void keepRoom(TrackInfo& info) const;
    void center();
    bool isShowing() const;
    std::vector<const HelpPage*> pagesOf(HelpNotice kind) const;
    void list();
    void open(const HelpPage& page, bool isNew);
    void follow(const HelpLink& link);
    void goBack();
    void present(uint16_t item, HelpNotice opened);
    void tell(std::initializer_list<HelpNotice> opened) const;
    void hear(uint32_t item, uint32_t code);
    bool leaveSearch(uint16_t key);
    void obey(uint32_t command, uint32_t source);
    WindowHandle commanded() const;

    const HelpBook& book;
    const Report report;
    const std::string tutorial;
    const WindowHandle window;
    AccelTableHandle accelerators = 0;
    WindowHandle asking = 0; // where the reader came from
    std::vector<const HelpPage*> listed, visited;
    const HelpPage* page = nullptr;
    HelpNotice listKind = HELP_CONTENTS_OPENED;
    bool hasIds = false, isChanging = false, isSearching = false, isUnseen = true;
};
