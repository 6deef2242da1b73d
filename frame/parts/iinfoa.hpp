// A line of text below a frame's client: while a menu is open, what the highlighted item does; else
// a text of the program's choice. An item's text is the string resource with its id.
//
// A new inactive text shows at once, also instead of the one for an item or a button. So what
// changes all the time, such as a clock, is better an IStaticText of its own. The texts for disabled
// items and for those without one show as they are set, too: set the inactive text last.
//
//   IInfoArea info(&frame);
//   info.setInactiveText("Ready");
#pragma once
#include "imenuhdr.hpp"
#include "istattxt.hpp"
#include <memory>

class IFrameWindow;

class IInfoArea : public IStaticText, public IMenuHandler
{
public:
    static const INotificationId inactiveTextId, disabledTextId, missingTextId, resourceLibraryId;

    // The texts come from the application's user resource library, unless another one is given.
    explicit IInfoArea(IFrameWindow* frame, unsigned long id = 0);
    IInfoArea(IFrameWindow* frame, const char* resourceLibrary, unsigned long id);
    IInfoArea(IFrameWindow* frame, const IModuleHandle& resourceLibrary, unsigned long id = 0);
    IInfoArea(IFrameWindow* frame, unsigned long id, const char* resourceLibrary);
    ~IInfoArea() override;

    // Null or 0: the program itself.
    virtual const IResourceLibrary& resourceLibrary() const;
    virtual IInfoArea& setResourceLibrary(const IModuleHandle& module);
    virtual IInfoArea& setResourceLibrary(const char* name);
    // Added to an item's id for the id of its text.
    virtual long stringIdOffset() const;
    virtual IInfoArea& setStringIdOffset(long offset);
    virtual IString textForItem(unsigned long itemId) const;

    // Without a menu, for an item that can't be chosen, and for one without a text of its own.
    virtual IString inactiveText() const;
    virtual IString disabledText() const;
    virtual IString missingText() const;
    virtual IInfoArea& setInactiveText(const IString& text);
    virtual IInfoArea& setDisabledText(const IString& text);
    virtual IInfoArea& setMissingText(const IString& text);
    virtual IInfoArea& setInactiveText(unsigned long id);
    virtual IInfoArea& setDisabledText(unsigned long id);
    virtual IInfoArea& setMissingText(unsigned long id);

    virtual unsigned long lineCount() const;
    virtual IInfoArea& setLineCount(unsigned long lines);

    // Other frames whose menus it is to explain.
    virtual IInfoArea& handleEventsFor(IFrameWindow* frame);
    virtual IInfoArea& stopHandlingEventsFor(IFrameWindow* frame);
    IHandler& handleEventsFor(IWindow* window) override;
    IHandler& stopHandlingEventsFor(IWindow* window) override;

    using IStaticText::asDebugInfo;
    using IStaticText::asString;
    using IStaticText::disable;
    using IStaticText::enable;
    using IStaticText::isEnabled;
    Boolean dispatchHandlerEvent(IEvent& event) override;

    ISize calcMinimumSize() const override;

protected:
    IRectangle textArea() const override;
    Boolean menuSelected(IMenuEvent& event) override;
    Boolean menuEnded(IMenuEvent& event) override;

private:
    void attachTo(IFrameWindow& frame);
    IString loadText(unsigned long id) const;
    IInfoArea& replaceLibrary(std::unique_ptr<IResourceLibrary> library);
    IInfoArea& replaceText(IString& text, const IString& newText, const INotificationId& id);
    IInfoArea& showText(const IString& text, bool isOfMenu = true);

    std::unique_ptr<IResourceLibrary> library;
    long idOffset = 0;
    unsigned long lines = 1;
    IString whenInactive, whenDisabled, whenMissing;
    bool showsMenuText = false;
};
