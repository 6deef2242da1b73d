// A balloon with a line of text at the corner of what it describes, above all other windows.
//
// No event tells that the pointer has left a window: who explains parts of a drawing by an
// IMouseHandler looks at IWindow::pointerPosition() from time to time, and hides the balloon then,
// or when the drawing isn't isVisible() any more, as on a notebook page that a key has turned.
// It also hides it in IFrameHandler::deactivated: the balloon stays in front of dialogs and other
// programs.
//
//   IWindow& desktop = *IWindow::desktopWindow();
//   const IPoint corner = IWindow::mapPoint({}, canvas.handle(), desktop.handle());
//   IFlyText balloon(1, &frame);
//   balloon.setText("Saved").positionFor({corner, canvas.size()}).show();
#pragma once
#include "ipainhdr.hpp"
#include "itextctl.hpp"
#include <vector>

class IPointArray;

class IFlyText : public ITextControl
{
public:
    IFlyText(unsigned long id, IWindow* owner);
    ~IFlyText() override;

    // On one line; the balloon fits itself to it.
    IFlyText& setText(const char* text) override;
    IFlyText& setText(const IResourceId& text) override;

    // Puts the balloon at a corner of the rectangle, which is one of the desktop, where there is
    // room for it on the same monitor.
    virtual IFlyText& positionFor(const IRectangle& target);
    virtual IRectangle targetRectangle() const { return target; }

private:
    friend class IFlyTextPaintHandler;

    enum Corner : unsigned char { upperLeft, upperRight, lowerRight, lowerLeft };

    IPointArray outline() const;
    std::vector<PelRect> shownParts() const;
    void drawBalloon(IGraphicContext& context) const;

    IRectangle target;
    Corner corner = upperLeft; // with the tail
};

// Draws the balloon, and brings it up when the window hears so. One handler serves all of them.
class IFlyTextPaintHandler : public IPaintHandler
{
public:
    static IFlyTextPaintHandler& instance();
    static constexpr unsigned long showMessage = 0xFFEC;

    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    Boolean paintWindow(IPaintEvent& event) override;
};
