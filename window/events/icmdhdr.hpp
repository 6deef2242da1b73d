// Commands: of push buttons, menus and accelerators, for the window that owns them. A key that is
// held down repeats its command.
//
//   struct Commands : ICommandHandler
//   {
//       Boolean command(ICommandEvent& event) override
//       {
//           if (event.commandId() != 12)
//               return false; // others may know it
//           frame.close();
//           return true;
//       }
//   } commands;
//   commands.handleEventsFor(&frame);
#pragma once
#include "ihandler.hpp"

class ICommandEvent : public IEvent
{
public:
    enum CommandSource { pushButton, menu, accelerator, other };

    explicit ICommandEvent(const IEvent& event) : IEvent(event) {}
    unsigned long commandId() const { return parameter1().lowHalf(); }
    CommandSource source() const;
    // Whether a frame or a canvas has passed the command on. The bit stands beside the source.
    Boolean isForwarded() const { return parameter2().lowHalf() & forwarded; }
    static constexpr unsigned forwarded = 0x8000;
};

class ICommandHandler : public IHandler
{
public:
    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    virtual Boolean command(ICommandEvent& event);
    virtual Boolean systemCommand(ICommandEvent& event);
};
