#include "platform/window/core/host.h"
#include "platform/kernel/programs.h"
#include "platform/window/core/core.h"

void renewScreen()
{
    static constinit std::mutex renewing;
    Screen& lost = screen();
    if (!lost.host || !lost.host->isGone())
        return;
    std::lock_guard guard(renewing);
    static auto& former = *new std::vector<Host*>; // windows that are left still speak to them
    Host* const before = lost.host;
    if (!before->isGone() || !connectHost(lost))
        return;
    former.push_back(before);
    markAsFailed(false);
    CoreLock lock(coreMutex);
    inputFocus = {};
    desktop().size = lost.size;
}
