// Takes over the texts that the user edits in a container, and gives each edit field an object
// while it is open. Texts are read-only until their object, and in the details view their column,
// lets the user change them.
//
//   ICnrEditHandler editing;
//   editing.handleEventsFor(&container);
//   customer->enableDataUpdate();
//   towns.enableDataUpdate();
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
