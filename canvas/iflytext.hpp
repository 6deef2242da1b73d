// A small box with a line of text at the corner of what it describes, above all other windows.
#pragma once
#include "ipainhdr.hpp"
#include "itextctl.hpp"

class IFlyText : public ITextControl
{
public:
    IFlyText(unsigned long id, IWindow* owner);
    ~IFlyText() override;

    // On one line; the box fits itself to it.
    IFlyText& setText(const char* text) override;
    IFlyText& setText(const IResourceId& text) override;

    // Puts the box at a corner of the rectangle, where there is room for it on the screen.
    virtual IFlyText& positionFor(const IRectangle& target);
    virtual IRectangle targetRectangle() const { return target; }

private:
    IRectangle target;
};

// Draws the box, and brings it up when the window hears so. One handler serves all of them.
class IFlyTextPaintHandler : public IPaintHandler
{
public:
    static IFlyTextPaintHandler& instance();
    static constexpr unsigned long showMessage = 0xFFEC;

    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    Boolean paintWindow(IPaintEvent& event) override;
};
