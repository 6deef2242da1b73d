// Frames that are shown modally, and how they are dismissed.
#include "iexcept.hpp"
#include "iframe_data.h"
#include "platform/window/dialogs.h"
#include "windowwatch.h"

unsigned long IFrameWindow::showModally()
{
    if (parent() == owner())
        IException::assertState("this->parent() != this->owner()",
                                IExceptionLocation::in("iframe", "IFrameWindow::showModally()"));
    const std::shared_ptr<IFrameWindowData> data = frameData;
    const IWindowWatch self(*this);
    updateFormat();
    if (self.isGone()) // who was asked for a size has deleted the frame
        return data->result;
    struct Run
    {
        explicit Run(std::shared_ptr<IFrameWindowData> frame) : frame(std::move(frame))
        {
            this->frame->set(IFrameWindowData::modal);
        }
        ~Run() { frame->set(IFrameWindowData::modal, false); }
        const std::shared_ptr<IFrameWindowData> frame;
    } run(data);
    const unsigned short flags = windowUShort(QWS_FLAGS);
    setWindowData(QWS_FLAGS, static_cast<unsigned short>(flags & ~FF_DLGDISMISSED));

    WinProcessDlg(handle());

    // The frame may be deleted by now; its data is still there.
    if (run.frame->has(IFrameWindowData::deleteAfterModalLoop))
        delete this;
    return run.frame->result;
}

IFrameWindow& IFrameWindow::dismiss(unsigned long result)
{
    setResult(result);
    if (isModal()) {
        WinDismissDlg(handle(), result & 0xFFFF);
        return *this;
    }
    const bool wasActive = WinQueryActiveWindow(WINDOW_DESKTOP) == handle();
    IWindow* const owner = this->owner();
    IWindow* const heir = owner ? owner : parent();
    hide(); // observers may delete the frame, and others
    if (wasActive && heir && isWindowObject(heir))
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
