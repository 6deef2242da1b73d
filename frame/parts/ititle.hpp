// The title of a frame, in one form for all programs: what is shown, which view of it, and the
// number of the view, as in "Sales - Details:2". The title bar stays when the object goes.
//
// The whole bar is coloured by setActiveColor() and setInactiveColor(); the backgrounds of the text
// lie behind its letters only.
//
//   ITitle title(&frame, "Letters", "unnamed");
//   title.setViewText("ada.txt"); // "Letters - ada.txt"
#pragma once
#include "ireslib.hpp"
#include "itextctl.hpp"

class ITitle : public ITextControl
{
public:
    static const INotificationId objectTextId, viewTextId, viewNumberId,
        activeTextForegroundColorId, activeTextBackgroundColorId, inactiveTextForegroundColorId,
        inactiveTextBackgroundColorId;

    // Without an object text the title stays as it is.
    explicit ITitle(IWindow* frame, const char* objectText = nullptr,
                    const char* viewText = nullptr, unsigned long viewNumber = 0);
    ITitle(IWindow* frame, const IResourceId& objectText, const IResourceId& viewText = 0,
           unsigned long viewNumber = 0);

    IString titleText() const { return text(); } // all of it
    // The parts are read from the title, where the first " - " ends the object text. A title with
    // more of them is set whole, by setTitleText().
    virtual IString objectText() const;
    virtual IString viewText() const;
    unsigned long viewNumber() const;
    virtual ITitle& setObjectText(const char* text);
    virtual ITitle& setObjectText(const IResourceId& text);
    virtual ITitle& setViewText(const char* text);
    virtual ITitle& setViewText(const IResourceId& text);
    virtual ITitle& setViewNumber(unsigned long number);
    // Renames the frame in the window list, too.
    virtual ITitle& setTitleText(const char* objectText, const char* viewText = nullptr,
                                 unsigned long viewNumber = 0);
    virtual ITitle& setTitleText(const IResourceId& objectText, const IResourceId& viewText = 0,
                                 unsigned long viewNumber = 0);

    IColor borderColor() const override;
    IColor activeColor() const override;
    IColor inactiveColor() const override;
    virtual IColor activeTextForegroundColor() const;
    virtual IColor activeTextBackgroundColor() const;
    virtual IColor inactiveTextForegroundColor() const;
    virtual IColor inactiveTextBackgroundColor() const;
    virtual ITitle& setActiveTextForegroundColor(const IColor& color);
    virtual ITitle& setActiveTextBackgroundColor(const IColor& color);
    virtual ITitle& setInactiveTextForegroundColor(const IColor& color);
    virtual ITitle& setInactiveTextBackgroundColor(const IColor& color);
    virtual ITitle& resetActiveTextForegroundColor();
    virtual ITitle& resetActiveTextBackgroundColor();
    virtual ITitle& resetInactiveTextForegroundColor();
    virtual ITitle& resetInactiveTextBackgroundColor();

    enum ColorArea {
        active,
        inactive,
        activeTextForeground,
        inactiveTextForeground,
        activeTextBackground,
        inactiveTextBackground,
        border
    };
    using IWindow::color, IWindow::setColor;
    IColor color(ColorArea area) const;
    ITitle& setColor(ColorArea area, const IColor& color);
    ITitle& enableNotification(Boolean enable = true) override;
    static IWindowNotifyHandler& notifyHandler();

private:
    ITitle& changePart(const char* objectText, const char* viewText, unsigned long viewNumber,
                       const INotificationId& id, const IEventData& part);

    IWindowHandle frame;
};
