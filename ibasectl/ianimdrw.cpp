/*
 * Draws the current bitmap of an animated button, then lets the base class write the text. Both
 * work by the item rectangle of the event, which is set anew for the text and put back at the end.
 */
#include "ianimdrw.hpp"
#include "ianimbut.hpp"
#include "igbitmap.hpp"

IAnimatedButtonDrawHandler& IAnimatedButtonDrawHandler::instance()
{
    static IAnimatedButtonDrawHandler& handler = *new IAnimatedButtonDrawHandler;
    return handler;
}

// At the top when there is a text below it.
static IPoint placeFor(const IBitmapHandle& bitmap, const IRectangle& area, bool hasText)
{
    const ISize free = area.size() - IGBitmap(bitmap).size();
    // Heights count upwards from the bottom. A bitmap of 40 by 20 in an area of 100 by 60 leaves
    // 60 by 40 free, so it is moved by (30, 40) with a text and by (30, 20) without.
    return area.bottomLeft() + IPoint(free.width() / 2, hasText ? free.height() : free.height() / 2);
}

void IAnimatedButtonDrawHandler::drawText(ICustomButtonDrawEvent& event)
{
    auto& button = static_cast<IAnimatedButton&>(*event.customButton());
    const IRectangle area = event.itemRect();
    const bool hasText = button.textLength() != 0;
    if (const IBitmapHandle bitmap = button.bitmap(button.currentBitmapIndex())) {
        button.bitmapPlace = placeFor(bitmap, area, hasText);
        button.drawBitmap(event.graphicContext());
        event.setItemRect({area.bottomLeft(), ISize(area.width(), button.bitmapPlace.y())});
    }
    if (hasText)
        ICustomButtonDrawHandler::drawText(event);
    // drawDisabled() comes after this step and takes its area from the event.
    event.setItemRect(area);
}
