// Draws custom buttons: their frame, the background and the text. Derived handlers
// change single steps; one that is attached to a button draws it in place of the library's own.
//
//   #include <igshapes.hpp>
//   struct RoundButton : ICustomButtonDrawHandler
//   {
//       void drawBackground(ICustomButtonDrawEvent& event) override
//       {
//           event.graphicContext().draw(IGEllipse(event.itemRect()));
//       }
//   };
#pragma once
#include "ictlevt.hpp"
#include "igrafctx.hpp"
#include "ihandler.hpp"

class ICustomButton;

class ICustomButtonDrawEvent : public IControlEvent
{
public:
    explicit ICustomButtonDrawEvent(const IEvent& event);

    // What is left to draw on. An IGRectangle, which also draws its corner, has to be a pel
    // smaller: else it covers the frame while the button is pressed.
    virtual ICustomButtonDrawEvent& setItemRect(const IRectangle& rectangle);
    IRectangle itemRect() const { return area; }
    IGraphicContext& graphicContext() { return context; }

    virtual ICustomButton* customButton() const;
    Boolean isEnabled() const;
    // One of the three holds. A button is down while it is latched.
    enum ButtonState { up, pressed, down };
    ButtonState buttonState() const;
    Boolean isUp() const { return buttonState() == up; }
    Boolean isPressed() const { return buttonState() == pressed; }
    Boolean isDown() const { return buttonState() == down; }

private:
    IGraphicContext context;
    IRectangle area;
};

class ICustomButtonDrawHandler : public IHandler
{
public:
    static ICustomButtonDrawHandler& instance();
    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    ICustomButtonDrawHandler() = default;

    // True when the button is drawn.
    virtual Boolean draw(ICustomButtonDrawEvent& event);
    // The steps. The first leaves the inside of the edge to the others.
    virtual void drawBorder(ICustomButtonDrawEvent& event, ISize margin = {});
    virtual void drawBackground(ICustomButtonDrawEvent& event);
    virtual void drawText(ICustomButtonDrawEvent& event);
    virtual void drawDisabled(ICustomButtonDrawEvent& event);

    // The whole button in the colours of its state. A flat one is as what is around it, and has a
    // frame only while something is up with it.
    static void drawFace(ICustomButtonDrawEvent& event, const IRectangle& place, bool isFlat);
};
