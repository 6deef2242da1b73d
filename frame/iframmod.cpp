// Frames that are shown modally, and how they are dismissed.
#include "iexcept.hpp"
#include "iframdat.h"
#include "platform/window/dialogs.h"

unsigned long IFrameWindow::showModally()
{
    if (parent() == owner())
        IException::assertState("this->parent() != this->owner()",
                                {"iframe", "IFrameWindow::showModally()", __LINE__});
    const std::shared_ptr<IFrameWindowData> data = frameData;
    updateFormat();
    data->set(IFrameWindowData::modal);
    const unsigned short flags = windowUShort(QWS_FLAGS);
    setWindowData(QWS_FLAGS, static_cast<unsigned short>(flags & ~FF_DLGDISMISSED));

    WinProcessDlg(handle());

    // The frame may be deleted by now.
    data->set(IFrameWindowData::modal, false);
    const unsigned long result = data->result;
    if (data->has(IFrameWindowData::deleteAfterModalLoop))
        delete this;
    return result;
}

IFrameWindow& IFrameWindow::dismiss(unsigned long result)
{
    setResult(result);
    if (isModal()) {
        WinDismissDlg(handle(), result & 0xFFFF);
        return *this;
    }
    const bool wasActive = WinQueryActiveWindow(WINDOW_DESKTOP) == handle();
    hide();
    if (!wasActive)
        return *this;
    IWindow* heir = owner();
    if (!heir)
        heir = parent();
    if (heir)
        heir->setFocus();
    return *this;
}

unsigned long IFrameWindow::result() const { return frameData->result; }

IFrameWindow& IFrameWindow::setResult(unsigned long result)
{
    frameData->result = result;
    return *this;
}

IBase::Boolean IFrameWindow::isModal() const { return frameData->has(IFrameWindowData::modal); }

void IFrameWindow::postCommandToOwner(unsigned long id, unsigned char source,
                                      unsigned short pointer)
{
    if (IWindow* owner = this->owner())
        owner->postEvent(WM_COMMAND, id, IEventParameter2(source, pointer));
}
