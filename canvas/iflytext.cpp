/*
 * Shows a line of text in a plain bordered box, in a window of its own at a corner of a target
 * rectangle. setText fits the window to the text, and positionFor compares four places by that
 * size, so it is called after setText. One paint handler, attached by the constructor and removed
 * by the destructor, draws box and text for all these windows.
 */
#include "iflytext.hpp"
#include "icolor.hpp"
#include "icoordsy.hpp"
#include "ifont.hpp"
#include "igrafctx.hpp"
#include "igshapes.hpp"
#include "ireslib.hpp"
#include "ismallft.h"
#include "platform/controls/static.h"

static constexpr long edge = 4; // around the text

IFlyTextPaintHandler& IFlyTextPaintHandler::instance()
{
    static IFlyTextPaintHandler& handler = *new IFlyTextPaintHandler;
    return handler;
}

IBase::Boolean IFlyTextPaintHandler::dispatchHandlerEvent(IEvent& event)
{
    if (event.eventId() == showMessage)
        event.window()->positionOnSiblings().show();
    return IPaintHandler::dispatchHandlerEvent(event);
}

IBase::Boolean IFlyTextPaintHandler::paintWindow(IPaintEvent& event)
{
    const auto& text = static_cast<const IFlyText&>(*event.window());
    IGraphicContext context(event.presSpaceHandle());
    context.setPenColor(text.borderColor()).setFillColor(text.backgroundColor());
    // The far lines are drawn at the size given, so one pel is taken off: a window of 58 by 20 has
    // them at 57 and 19, still inside.
    context.draw(IGRectangle({IPoint(), text.size() - ISize(1, 1)}));
    const long baseLine = edge + text.font().maxDescender();
    event.drawText(text.text(), {edge, baseLine}, text.foregroundColor());
    return true;
}

IFlyText::IFlyText(unsigned long id, IWindow* owner)
{
    startHandlingEventsFor(create(id, nullptr, saveBits.windowBits() | SS_TEXT,
                                  className(CLASS_STATIC), desktopWindow()->handle(),
                                  owner ? owner->handle() : IWindowHandle(), {}));
    addHandler(&IFlyTextPaintHandler::instance());
    useSmallFont(*this);
    setBorderColor(IColor::black)
        .setBackgroundColor(IColor::white)
        .setForegroundColor(IColor::black);
}

IFlyText::~IFlyText() { removeHandler(&IFlyTextPaintHandler::instance()); }

IFlyText& IFlyText::setText(const char* text)
{
    const IString line = IString::change(IString(text), "\n", "");
    ITextControl::setText(line);
    const IFont font = this->font();
    // The border lies within the 4 pels on each side. A text of 50 by 12 gives a window of 58 by
    // 20.
    sizeTo(ISize(font.textWidth(line), font.maxCharHeight()) + ISize(2 * edge, 2 * edge));
    return *this;
}
IFlyText& IFlyText::setText(const IResourceId& text)
{
    return setText(text.resourceLibrary().loadString(text));
}

// In the window system's coordinates. The first corner with room for the whole box is taken, else
// the one with most room.
IFlyText& IFlyText::positionFor(const IRectangle& newTarget)
{
    target = newTarget;
    const ISize desktop = desktopWindow()->size(), box = size();
    const IRectangle around = ICoordinateOrigin::toNative(target, desktop), screen(desktop);
    // Below right, below left, above left and above right, with y growing upwards. For a target
    // from (100, 300) to (200, 400) and a box of 58 by 20 the first place is (200, 280).
    const IPoint corners[] = {around.bottomRight() - IPoint(0, box.height()),
                              around.bottomLeft() - box, around.topLeft() - IPoint(box.width(), 0),
                              around.topRight()};
    IRectangle best;
    long mostSeen = -1;
    for (const IPoint& corner : corners) {
        const IRectangle place(corner, box);
        const long seen = (place & screen).area();
        // Starting from -1 accepts the first place even if none of it is seen; among equals the
        // earlier one stays.
        if (seen > mostSeen) {
            mostSeen = seen;
            best = place;
        }
    }
    moveSizeTo(ICoordinateOrigin::toApplication(best, desktop));
    return *this;
}
