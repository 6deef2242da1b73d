// The user moves a tool bar: to a side of its frame, before or behind another tool bar, or to any
// other place, where it floats. The pointer shows what would happen on release.
#pragma once
#include "ireshndl.hpp"
#include "itbar.hpp"
#include <optional>

struct PelPoint;

class IToolBarDrag
{
public:
    explicit IToolBarDrag(IToolBar& toolBar) : moved(toolBar.handle()) {}
    // The tool bar comes under a pointer that is so far beside it. False: the user has given it up.
    bool run(const IPoint& beside = {});

private:
    class Tick;
    class Watch;

    // Null when the program has deleted it meanwhile.
    IToolBar* toolBar() const { return dynamic_cast<IToolBar*>(IWindow::windowWithHandle(moved)); }
    void lookAround();
    void findToolBarAt(const IFrameWindow& frame, const IWindowHandle& window,
                       const PelPoint& pointer);
    void showPointer();
    void postMove() const;

    const IWindowHandle moved;
    std::optional<IToolBar::Location> side; // that it would be docked at
    IWindowHandle neighbour;                // a tool bar there, or none
    bool isBefore = false;
    IPointerHandle shown;
};
