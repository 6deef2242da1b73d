// Takes over the texts that the user edits in a container, and gives each edit field an object
// while it is open. Texts are read-only until their object, and in the details view their column,
// lets the user change them.
//
//   ICnrCtl container(1, &frame, &frame);
//   auto* ada = new ICnrObj("Ada");
//   ada->enableDataUpdate();
//   container.addObject(ada);
//   ICnrEditHandler editing;
//   editing.handleEventsFor(&container);
//
// To refuse what the user typed, as when a file can't be renamed:
//
//   struct Renaming : ICnrEditHandler
//   {
//       Boolean reallocateString(ICnrReallocStringEvent& event) override
//       {
//           if (std::rename(event.currentText(), event.newText()) == 0)
//               return ICnrEditHandler::reallocateString(event);
//           event.setResult(false);
//           return true;
//       }
//   };
//
// The field closes in either case, and endEdit is called: the object then has its new text already,
// and the answer doesn't matter. An override of endEdit has to call the base class.
//
// The object has the new text when the field closes. Frames leave it open for keys and menus, since
// "Copy" or "Insert date" are meant for it. A command that needs the text, as it saves the objects or
// fills the container anew, closes the field and is posted again behind it:
//
//   #include <icmdhdr.hpp>
//   struct Saving : ICommandHandler
//   {
//       Boolean command(ICommandEvent& event) override
//       {
//           if (!container->editField())
//               return save();
//           container->closeEdit();
//           event.window()->postEvent(event);
//           return true;
//       }
//       ICnrCtl* container;
//       bool save();
//   };
//
// To lead the user from row to row by Enter, an IKeyboardHandler of the edit fields calls
// container.editObject() for the next one. In endEdit, behind the call of the base class, it would
// follow Esc and clicks elsewhere, too.
// In a text of several lines, such as a name above a price, Enter begins another one, unless such a
// handler takes the key and calls container.closeEdit(). Shift+Enter begins one in any text.
//
// Deleting an object that the user edits calls endEdit, too, with event.object() being null. A list
// of the program's own that endEdit walks has to be without the object by then.
#pragma once
#include "icnrctl.hpp"
#include "icnreevt.hpp"
#include "ityphdr.hpp"

class IMultiLineEdit;

class ICnrEditHandler : public ITypedHandler<ICnrEditHandler, ICnrCtl>
{
public:
    // Cells of the details view are IStrings, or texts made by new char[].
    explicit ICnrEditHandler(Boolean hasPlainCellTexts = false);
    Boolean dispatchHandlerEvent(IEvent& event) override;

    // Receives the events of every edit field.
    virtual ICnrEditHandler& setEditFieldHandler(IHandler* handler);

protected:
    virtual Boolean beginEdit(ICnrBeginEditEvent& event);
    virtual Boolean reallocateString(ICnrReallocStringEvent& event);
    virtual Boolean endEdit(ICnrEndEditEvent& event);
    virtual IMultiLineEdit* newEditField(const IWindowHandle& window);

private:
    IHandler* fieldHandler = nullptr;
    Boolean hasPlainCellTexts;
};
