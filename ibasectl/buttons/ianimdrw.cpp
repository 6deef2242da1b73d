#include "ianimdrw.hpp"
#include "ianimbut.hpp"
#include "igbitmap.hpp"
#include "windowwatch.h"

IAnimatedButtonDrawHandler& IAnimatedButtonDrawHandler::instance()
{
    static IAnimatedButtonDrawHandler& handler = *new IAnimatedButtonDrawHandler;
    return handler;
}

// At the top when there is a text below it.
static IPoint drawBitmap(IGBitmap& picture, ICustomButtonDrawEvent& event, bool hasText)
{
    const IRectangle area = event.itemRect();
    const ISize free = area.size() - picture.size();
    const IPoint place =
        area.bottomLeft() + IPoint(free.width() / 2, hasText ? free.height() : free.height() / 2);
    picture.moveTo(place).drawOn(event.graphicContext());
    return place;
}

void IAnimatedButtonDrawHandler::drawText(ICustomButtonDrawEvent& event)
{
    const auto* const animated = dynamic_cast<const IAnimatedButton*>(event.customButton());
    if (!animated) // a custom button with the same id
        return ICustomButtonDrawHandler::drawText(event);
    const IAnimatedButton& button = *animated;
    const IRectangle area = event.itemRect();
    const IWindowWatch watch(button);
    const bool hasText = button.textLength() != 0;
    if (watch.isGone())
        return;
    if (const IBitmapHandle bitmap = button.bitmap(button.currentBitmapIndex())) {
        IGBitmap picture(bitmap);
        if (button.areFromLibrary)
            picture.setTransparentColor(IColor::pink);
        const IPoint place = drawBitmap(picture, event, hasText);
        event.setItemRect({area.bottomLeft(), ISize(area.width(), place.y())});
    }
    if (hasText)
        ICustomButtonDrawHandler::drawText(event);
    event.setItemRect(area);
}
