#include "itbardrw.h"
#include "idmhndlr.hpp"
#include "igbitmap.hpp"
#include "itbarbut.hpp"
#include "itbarmsg.h"

IToolBarButtonDrawHandler& IToolBarButtonDrawHandler::instance()
{
    static IToolBarButtonDrawHandler& handler = *new IToolBarButtonDrawHandler;
    return handler;
}

IBase::Boolean IToolBarButtonDrawHandler::dispatchHandlerEvent(IEvent& event)
{
    auto* const button = dynamic_cast<IToolBarButton*>(event.dispatchingWindow());
    if (!button)
        return ICustomButtonDrawHandler::dispatchHandlerEvent(event);
    switch (event.eventId()) {
    case TBM_SHOWBITMAP:
    case TBM_SHOWTEXT:
    case TBM_SHOWBOTH:
        button->setView(static_cast<IToolBar::ButtonView>(event.eventId() - TBM_SHOWBITMAP));
        return true;
    case TBM_QUERYBITMAP:
        event.setResult(button->isBitmapVisible());
        return true;
    case TBM_QUERYTEXT:
        event.setResult(button->isTextVisible());
        return true;
    case TBM_REQUEST:
        if (event.parameter1() == TBR_ALLOWDRAG && !IDMItemProvider::providerFor(button))
            IDMHandler::enableDragDropFor(button);
        if (event.parameter1() == TBR_ISMEMBER)
            event.setResult(true);
        return true;
    default:
        return ICustomButtonDrawHandler::dispatchHandlerEvent(event);
    }
}

// Above a text, the bitmaps of buttons of standard size lie in a band of the same height.
long IToolBarButtonDrawHandler::drawBitmap(ICustomButtonDrawEvent& event,
                                           const IToolBarButton& button)
{
    IGBitmap& bitmap = event.isDown() && button.latched ? *button.latched : *button.normal;
    const IRectangle area = event.itemRect();
    const ISize size = bitmap.size(), free = area.size() - size;
    const long band =
        button.isStandardSize() ? IToolBarButton::standardBitmapSize().height() : size.height();
    const long lower = area.top() - band - 1;
    long bottom = area.bottom() + free.height() / 2;
    if (button.isTextVisible())
        bottom = lower + (band - size.height()) / 2 - (event.isUp() ? 0 : 1);
    bitmap.moveTo({area.left() + free.width() / 2, bottom}).drawOn(event.graphicContext());
    return lower;
}

void IToolBarButtonDrawHandler::drawText(ICustomButtonDrawEvent& event)
{
    const auto& button = static_cast<const IToolBarButton&>(*event.customButton());
    const IRectangle all = event.itemRect();
    IRectangle area = all;
    if (button.isBitmapVisible() && button.normal) {
        const long lower = drawBitmap(event, button);
        area = {all.left(), all.bottom(), all.right(), lower + (event.isUp() ? 0 : 1)};
    }
    if (!button.isTextVisible())
        return;
    if (button.isStandardSize()) {
        static constexpr long indent = 4;
        const long left = all.left() + indent;
        const long width = IToolBarButton::standardTextWidth();
        area = {left, area.bottom(), left + width, area.top()};
    }
    event.setItemRect(area);
    ICustomButtonDrawHandler::drawText(event);
    event.setItemRect(all);
}
