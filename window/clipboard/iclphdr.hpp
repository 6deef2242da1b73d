// Lets a window that owns the clipboard's contents make them when somebody wants them.
//
//   #include <iclipbrd.hpp>
//   struct Letter : IClipboardHandler
//   {
//       Boolean clipboardEmptied(IEvent&) override { return false; }
//       Boolean renderFormat(IEvent& event, const IString&) override
//       {
//           return IClipboard(event.handle()).setText("Dear Ada"), true;
//       }
//       Boolean renderAllFormats(IEvent& event) override { return renderFormat(event, {}); }
//   } letter;
//   letter.handleEventsFor(&frame);
//   IClipboard(frame.handle()).empty().setData(IClipboard::textFormat, nullptr, 0);
#pragma once
#include "ihandler.hpp"

class IClipboardHandler : public IHandler
{
public:
    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    virtual Boolean clipboardEmptied(IEvent& event) = 0;
    // Puts the data on the clipboard, which need not be opened for it.
    virtual Boolean renderFormat(IEvent& event, const IString& format) = 0;
    // The window is about to go. What was promised and is not made now is lost.
    virtual Boolean renderAllFormats(IEvent& event) = 0;
};
