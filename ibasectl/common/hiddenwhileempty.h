// Hides a visible window that has no area while it is changed, so that nothing of it appears.
#pragma once
#include "iwindow.hpp"
#include "windowwatch.h"

class HiddenWhileEmpty
{
public:
    explicit HiddenWhileEmpty(IWindow& window)
        : window(window), watch(window),
          isHidden(IRectangle(window.size()).area() == 0 && window.isVisible())
    {
        if (isHidden)
            window.hide();
    }
    ~HiddenWhileEmpty()
    {
        if (isHidden && !watch.isGone())
            window.show();
    }
    HiddenWhileEmpty(const HiddenWhileEmpty&) = delete;
    HiddenWhileEmpty& operator=(const HiddenWhileEmpty&) = delete;

private:
    IWindow& window; // may go meanwhile
    const IWindowWatch watch;
    const bool isHidden;
};
