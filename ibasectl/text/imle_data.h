// What the source files of the multi-line edit share.
#pragma once
#include "iexcept.hpp"
#include "imle.hpp"
#include "platform/controls/multilineedit.h"

// Changes that take several steps show only when all are done. Observers may delete the field
// meanwhile.
class IMultiLineEdit::UpdatePause
{
public:
    explicit UpdatePause(const IMultiLineEdit& edit)
        : window(edit.showsUpdates ? edit.handle() : IWindowHandle())
    {
        if (window)
            window.sendEvent(MLM_DISABLEREFRESH);
    }
    ~UpdatePause()
    {
        if (window)
            window.sendEvent(MLM_ENABLEREFRESH);
    }
    UpdatePause(const UpdatePause&) = delete;
    UpdatePause& operator=(const UpdatePause&) = delete;

private:
    const IWindowHandle window;
};

// Observers hear of a change that takes several steps when all are done.
template <class Steps>
void changeAtOnce(const IWindowHandle& window, const Steps& steps)
{
    window.sendEvent(MLM_JOINCHANGES, true);
    try {
        steps();
    } catch (...) {
        window.sendEvent(MLM_JOINCHANGES, false);
        throw;
    }
    window.sendEvent(MLM_JOINCHANGES, false);
}
