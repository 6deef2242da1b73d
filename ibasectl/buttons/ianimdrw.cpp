/*
 * Paints the current bitmap of an animated button and leaves the text to the base handler. For
 * that call the event's rectangle is cut down to the room below the picture, and afterwards it is
 * put back.
 */
#include "ianimdrw.hpp"
#include "ianimbut.hpp"
#include "igbitmap.hpp"
#include "platform/window/drawing.h"
#include "windowwatch.h"

IAnimatedButtonDrawHandler& IAnimatedButtonDrawHandler::instance()
{
    // Never deleted, so buttons destroyed late in the program can still remove it.
    static IAnimatedButtonDrawHandler& handler = *new IAnimatedButtonDrawHandler;
    return handler;
}

// At the top when there is a text below it.
static IPoint placeOf(const IGBitmap& picture, const IRectangle& area, bool hasText)
{
    // Counts from the bottom left. In an area of 100 by 60 at the origin, a 20 by 17 picture
    // leaves 80 by 43: it goes to (40, 43) above a text and to (40, 21) without one.
    const ISize free = area.size() - picture.size();
    return area.bottomLeft() +
           IPoint(free.width() / 2, hasText ? free.height() : free.height() / 2);
}

void IAnimatedButtonDrawHandler::drawText(ICustomButtonDrawEvent& event)
{
    const auto* const animated = dynamic_cast<const IAnimatedButton*>(event.customButton());
    if (!animated) // a custom button with the same id
        return ICustomButtonDrawHandler::drawText(event);
    const IAnimatedButton& button = *animated;
    const IRectangle area = event.itemRect();
    // The question for the text length can end the button, which must not be touched after that.
    const IWindowWatch watch(button);
    const bool hasText = button.textLength() != 0;
    if (watch.isGone())
        return;
    if (const IBitmapHandle bitmap = button.bitmap(button.currentBitmapIndex())) {
        IGBitmap picture(bitmap);
        const IPoint place = placeOf(picture, area, hasText);
        IGraphicContext& context = event.graphicContext();
        if (button.areFromLibrary)
            drawLibraryPicture(static_cast<SpaceHandle>(context.handle().value()),
                               IRectangle(place, picture.size()).asRECTL(),
                               static_cast<BitmapHandle>(bitmap.value()));
        else
            picture.moveTo(place).drawOn(context);
        event.setItemRect({area.bottomLeft(), ISize(area.width(), place.y())});
    }
    if (hasText)
        ICustomButtonDrawHandler::drawText(event);
    // Whoever uses the event next gets the full area again.
    event.setItemRect(area);
}
