#include "imsgbox_help.h"
#include "iexcept.hpp"
#include "ihelpwnd.hpp"
#include "itrace.hpp"
#include "librarymessages.h"
#include "platform/window/window.h"

static thread_local const IMessageBoxHelp* newest;

static bool explainBox(int32_t mode, uint32_t topic, uint32_t, const PelRect*)
{
    return mode == HELP_FRAME && newest && newest->explain(topic);
}

IMessageBoxHelp::IMessageBoxHelp(const IWindow* owner, unsigned long helpId)
    : helpWindow(IHelpWindow::helpWindow(owner)), helpId(helpId), around(newest)
{
    if (!helpWindow)
        IException::throwLibraryError(LibraryMessage::noHelpInGroup, IEXCEPTION_LOCATION());
    WinSetHook(0, QUEUE_CURRENT, HK_HELP, explainBox, 0);
    newest = this;
}

IMessageBoxHelp::~IMessageBoxHelp()
{
    newest = around;
    WinReleaseHook(0, QUEUE_CURRENT, HK_HELP, explainBox, 0);
}

bool IMessageBoxHelp::explain(unsigned long topic) const
{
    static constexpr unsigned long highestPanel = 64000;
    if (topic != helpId || topic > highestPanel)
        return false;
    try {
        helpWindow->show(IResourceId(helpId));
    } catch (IException&) { // the box has to go on
        ITrace::write("Exception during message box help processing.");
    }
    return true;
}
