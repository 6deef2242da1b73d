/*
 * Draws a row of stars and turns clicks and keys into a number from 0 to most. Whatever the input,
 * it ends in setNumber, which limits the number, stores it, asks for painting and tells the
 * observers; painting only reads what is stored. The control also observes itself, to paint anew
 * when the focus changes.
 */
#include "stars.h"
#include <algorithm>
#include <cmath>
#include <igrafctx.hpp>
#include <igshapes.hpp>
#include <numbers>

Stars::Stars(unsigned long id, IWindow* parent, IWindow* owner) : ICanvas(id, parent, owner)
{
    IPaintHandler::handleEventsFor(this);
    IMouseHandler::handleEventsFor(this);
    IKeyboardHandler::handleEventsFor(this);
    handleNotificationsFor(*this);
    enableNotification();
}

Stars::~Stars()
{
    stopHandlingNotificationsFor(*this);
    IKeyboardHandler::stopHandlingEventsFor(this);
    IMouseHandler::stopHandlingEventsFor(this);
    IPaintHandler::stopHandlingEventsFor(this);
}

Stars& Stars::setNumber(int number)
{
    // Callers need not check the range. The left arrow at 0 asks for -1, which becomes 0 again,
    // and so nothing is painted or reported.
    number = std::clamp(number, 0, most);
    if (number == given)
        return *this;
    given = number;
    refresh();
    // Must follow the assignment, because observers call number() when they hear of this.
    notifyObservers(numberId);
    return *this;
}

// In proportion to the letters, which are larger on some screens.
ISize Stars::calcMinimumSize() const
{
    const long side = 2 * characterSize().height();
    return {most * side, side};
}

// ---- How it looks

static IGPolygon starAt(const IPoint& center, double radius)
{
    IPointArray corners;
    for (int i = 0; i < 10; ++i) {
        // Ten corners, 36 degrees apart, lie in turn on the full radius and on 0.45 of it. For a
        // radius of 20, corner 0 is at (0, 20) from the center, and corner 1, at a distance of 9,
        // is at (5, 7).
        const double angle = i * std::numbers::pi / 5, distance = i % 2 ? radius * 0.45 : radius;
        corners.add(center + IPair(std::lround(distance * std::sin(angle)),
                                   std::lround(distance * std::cos(angle))));
    }
    return IGPolygon(corners);
}

IBase::Boolean Stars::paintWindow(IPaintEvent& event)
{
    event.clearBackground(backgroundColor());
    IGraphicContext context(event.presSpaceHandle());
    // In 200 by 40, each star has a step of 40 and a radius of 40 * 2 / 5 = 16, with centers at
    // 20, 60, 100, 140 and 180. The smaller of step and height decides, so stars neither overlap
    // nor get cut off.
    const long step = size().width() / most, radius = std::min(step, size().height()) * 2 / 5;
    IPoint center(step / 2, size().height() / 2);
    context.setPenColor(IColor(176, 128, 16));
    for (int i = 0; i < most; ++i, center += IPair(step, 0)) {
        context.setFillColor(i < given ? IColor(250, 196, 48) : backgroundColor());
        context.draw(starAt(center, radius));
    }
    if (hasFocus()) {
        // Only a frame, since a filled rectangle would cover the stars that are already drawn.
        context.setDrawOperation(IGraphicBundle::frame)
            .setPenColor(IGUIColor(IGUIColor::hiliteBackground));
        context.draw(IGRectangle(IRectangle(IPoint(), size() - IPair(1))).setRounding({8, 8}));
    }
    return true;
}

// ---- What the user does. True: nobody else needs to hear of it.

IBase::Boolean Stars::mouseClicked(IMouseClickEvent& event)
{
    if (event.mouseButton() != IMouseClickEvent::button1 ||
        event.mouseAction() != IMouseClickEvent::down)
        return false;
    setFocus();
    // At a width of 200, x from 0 to 39 gives 1, and 199 gives 199 * 5 / 200 + 1 = 5. Multiplying
    // first matters, as x / width alone would be 0 in whole numbers. A click gives at least one
    // star; none at all takes the Home key or a typed 0.
    setNumber(event.mousePosition().x() * most / size().width() + 1);
    return true;
}

IBase::Boolean Stars::virtualKeyPress(IKeyboardEvent& event)
{
    switch (event.virtualKey()) {
    case IKeyboardEvent::left:
        return setNumber(given - 1), true;
    case IKeyboardEvent::right:
        return setNumber(given + 1), true;
    case IKeyboardEvent::home:
        return setNumber(0), true;
    case IKeyboardEvent::end:
        return setNumber(most), true;
    default:
        return false; // the Tab key, for one, which leads on
    }
}

IBase::Boolean Stars::characterKeyPress(IKeyboardEvent& event)
{
    if (event.isAltDown() || event.isCtrlDown()) // it may be meant for a menu or a label
        return false;
    const IString typed = event.mixedCharacter(); // all bytes of it
    // A typed 7 is left to others, not cut down to 5 as setNumber would do.
    if (!typed.isDigits() || typed.asInt() > most)
        return false;
    setNumber(static_cast<int>(typed.asInt()));
    return true;
}

// It shows whether it has the focus.
IObserver& Stars::dispatchNotificationEvent(const INotificationEvent& event)
{
    if (event.id() == focusId)
        refresh();
    return *this;
}
