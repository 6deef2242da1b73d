// The base of everything that lies in a window for the user to work with: controls and canvases.
#pragma once
#include "iwindow.hpp"

class IControl : public IWindow
{
public:
    using Style = IStyleOf<IControl>;
    static constexpr Style group{0x00010000, 0};   // the arrow keys stay between two such controls
    static constexpr Style tabStop{0x00020000, 0}; // the tab key stops here

    virtual IControl& enableGroup(Boolean enable = true);
    virtual IControl& disableGroup();
    virtual IControl& enableTabStop(Boolean enable = true);
    virtual IControl& disableTabStop();
    Boolean isGroup() const override;
    Boolean isTabStop() const override;

    // The background of a control that lies in the window and has no colour of its own.
    static IColor defaultColorFor(const IWindowHandle& window);
    // The frame around a window. None when there is no frame.
    static IWindowHandle frameOf(const IWindowHandle& window);

protected:
    IControl() = default;

    // For constructors: makes the window of the control and starts handling its events.
    void createControl(unsigned long id, IWindow& parent, IWindow* owner, const IRectangle& initial,
                       const IStyleBits& style, const char* windowClass,
                       const void* controlData = nullptr);

    // Answer whether the window's style is another one now.
    Boolean switchStyle(unsigned long bits, Boolean on);
    Boolean switchExtendedStyle(unsigned long bits, Boolean on);
    Boolean changeStyle(unsigned long newStyle);
    Boolean changeExtendedStyle(unsigned long newStyle);
};
