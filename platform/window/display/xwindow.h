// A top-level window on the X server. It shows a picture in memory that both sides see.
#pragma once
#include "platform/window/display/xhost.h"
#include <chrono>
#include <vector>

class XWindow final : public HostWindow
{
public:
    XWindow(XHost& host, WindowHandle window, const PelRect& where, HostRole role, XWindow* owner);
    ~XWindow() override;

    void place(const PelRect& where) override;
    bool show(bool visible) override;
    void map();
    void setOwner(HostWindow& owner) override;
    void leaveOwner() override;
    void moveToTop() override;
    void moveToBottom() override;
    void moveBehind(HostWindow& front) override;
    bool requestFocus() override;
    void askForFocus(bool forUser); // the manager, or the server
    void setTitle(const std::string& title) override;
    void setIcon(PointerHandle icon) override;
    void setMinimized(bool minimized) override;
    void setMaximized(bool maximized) override;
    void setListed(bool listed) override;
    void setUrgent(bool urgent) override;
    void setModal(bool modal) override;
    void setEnabled(bool enabled) override;
    void setSmallest(PelSize size) override;
    void askToMinimize(); // the manager
    XWindow* minimizedOwner() const;
    void noteFocus(); // it has the keyboard
    bool letUserTrack(uint32_t edges, PelPoint pressedAt) override;
    void endTracking();
    void showParts(std::span<const PelRect> parts) override;
    void present() override;
    void answerHost(uint32_t time) override;
    // What the server has lost there, and only that: the program may be drawing the rest.
    void repair(const xcb_rectangle_t& place, bool isLast);
    bool isAt(const PelRect& r) const;
    // The manager is about to change the place or state, maybe in several steps.
    void noteNormalPlace();

    const WindowHandle window;
    const xcb_window_t id;
    const HostRole role;
    const bool managed;
    bool shown = false;
    bool isAway = false;       // minimized, as the manager has told
    bool isFollowing = false;  // its owner, which is minimized; not every manager sees to that
    PointerHandle pointer = 0; // that it shows
    bool listed = true, owned = false, urgent = false;
    bool full = false; // to the manager, in front of its panels
    // When the program last changed its place or state, and the manager.
    std::chrono::steady_clock::time_point changed, followed;

private:
    void describeToManager();
    bool ownsActive() const;
    void configure(const PelRect& to);
    void showNormalPlace();
    void appear(bool quietly);
    void writeRole(HostRole role);
    void writeTitle();
    void clearGained(PelSize size);
    void resizePicture();
    bool makeRoom(PelSize size);
    void freeRoom();
    void hideRest(const std::vector<xcb_rectangle_t>& parts);
    void presentPart(Area damage);
    void putPicture(const PelRect& part);
    void sendAgain(const PelRect& part);
    void putChanges(const PelRect& part);
    void putRows(const PelRect& part);
    PelRect takeChanges(PelRect row);
    void moveToEnd(uint32_t end);
    template <class Event>
    void sendToManager(const Event& event);
    void tellManager(xcb_atom_t message, const std::array<uint32_t, 5>& words);
    void tellState(bool on, XAtom first, XAtom second);
    void writeState();
    bool isFull() const;
    void writeHints();
    void writeSizeHints();
    template <class Item>
    void setProperty(XAtom name, xcb_atom_t type, const Item* items, size_t count);

    XHost& host;
    bool modal = false, enabled = true;
    bool becomesModal = false;           // to the manager, when the user comes to it
    std::optional<std::string> newTitle; // that the manager doesn't know yet
    int titlesInARow = 0;
    bool isPlaced;                      // where the program or the user wants it
    PelSize smallest{}, hinted{-1, -1}; // for the user: as wanted, and as the manager knows it
    uint32_t* memory = nullptr;
    PelSize room{};             // of the memory
    xcb_shm_seg_t shared = 0;   // 0: pictures travel through the connection
    std::vector<uint32_t> sent; // there, in the order of the memory
    bool awaitsSight = false;
};
