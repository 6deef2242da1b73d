// What happens to frames: they are closed, activated, laid out, and pass commands on to their
// client. Every frame has the default handler; others that are attached come first.
//
//   #include <imsgbox.hpp>
//   struct Question : IFrameHandler
//   {
//       Boolean closed(IFrameEvent& event) override
//       {
//           IMessageBox box(event.window());
//           return box.show("Close without saving?", IMessageBox::yesNoButton) == IMessageBox::no;
//       }
//   };
#pragma once
#include "iframevt.hpp"
#include "ihandler.hpp"

class ICommandEvent;

class IFrameHandler : public IHandler
{
public:
    IFrameHandler() = default;
    static IFrameHandler& defaultHandler();
    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    // The default tells the observers and the client, and destroys the frame when that is wanted.
    // True keeps the frame open, but not when its owner goes or the frame that it lies in. Whether
    // the user wants that, the handler of that one asks, also for all that goes with it. Their
    // handlers are called then, too, and must not ask again: of a frame that goes with its owner,
    // owner() is null, of one that goes with the frame around it, parent() is. A frame that hides
    // itself instead needs no setFocus(): its owner gets the keyboard.
    virtual Boolean closed(IFrameEvent& event);
    virtual Boolean activated(IFrameEvent& event);
    virtual Boolean deactivated(IFrameEvent& event);
    // The user is about to be logged out, or the display has gone: the last chance to save without a
    // question. The frame is closed next, if it may still ask.
    virtual Boolean saveApplication(IFrameEvent& event);
    // The default leaves the command to the frame's other handlers, and sends it to the client when
    // none of them wants it. A class that is an ICommandHandler, too, has one function for both: a
    // command that it answers with false comes twice.
    virtual Boolean command(ICommandEvent& event);

    // Layout. The defaults make room for the frame's extensions.
    virtual unsigned long extensionCount(IFrameWindow* frame);
    virtual Boolean format(IFrameFormatEvent& event) { return formatFrame(event); }
    // Adds their places to the first ones of the array; answers how many there are then.
    virtual unsigned long formatExtensions(IFrameFormatEvent& event, unsigned long count);
    virtual Boolean calcRect(IFrameEvent& event) { return calcFrameRect(event); }
    virtual Boolean paint(IFrameEvent& event) { return paintFrame(event); }
    // Other names of these three, which may be overridden just as well.
    virtual Boolean formatFrame(IFrameFormatEvent& event);
    virtual Boolean calcFrameRect(IFrameEvent& event);
    virtual Boolean paintFrame(IFrameEvent& event);

private:
    Boolean requestClose(IEvent& event);
    bool isLeftToOthers(IEvent& event) const;
    void frameDestroyed(IEvent& event);
};
