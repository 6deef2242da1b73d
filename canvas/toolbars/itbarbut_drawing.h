// Draws tool-bar buttons: flat, with a frame while something is up with them, and a bitmap in the
// middle or above the text. It also answers the tool bars for them.
#pragma once
#include "icustdrw.hpp"

class IToolBarButton;

class IToolBarButtonDrawHandler : public ICustomButtonDrawHandler
{
public:
    static IToolBarButtonDrawHandler& instance();
    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    void drawBorder(ICustomButtonDrawEvent& event, ISize margin = {}) override;
    void drawBackground(ICustomButtonDrawEvent& event) override;
    void drawText(ICustomButtonDrawEvent& event) override;

private:
    // Answers where its lower edge is.
    static long drawBitmap(ICustomButtonDrawEvent& event, const IToolBarButton& button);
};
