// Does what the buttons of a player panel say, and keeps them in step. Override what a button of
// your own panel shall do.
//
//   struct Buttons : IMMPlayerPanelHandler
//   {
//       Boolean stop(const IMMPlayerPanel& panel) override
//       {
//           return IMMPlayerPanelHandler::stop(panel) && IMMPlayerPanelHandler::rewind(panel);
//       }
//   };
#pragma once
#include "icmdhdr.hpp"

class IMMPlayerPanel;

class IMMPlayerPanelHandler : public ICommandHandler
{
public:
    // Of the buttons.
    enum CommandId : std::uint16_t {
        fastForwardId = 0x7113,
        rewindId = 0x7114,
        pauseId = 0x7116,
        stopId = 0x7119,
        stepForwardId = 0x711A,
        stepBackwardId = 0x711B,
        playId = 0x7129,
    };

protected:
    Boolean command(ICommandEvent& event) override;

    // The panel has to have a device.
    virtual Boolean play(const IMMPlayerPanel& panel);
    virtual Boolean stop(const IMMPlayerPanel& panel);
    virtual Boolean pause(const IMMPlayerPanel& panel);
    virtual Boolean fastForward(const IMMPlayerPanel& panel);
    virtual Boolean rewind(const IMMPlayerPanel& panel);
    virtual Boolean stepForward(const IMMPlayerPanel& panel);
    virtual Boolean stepBackward(const IMMPlayerPanel& panel);
};
