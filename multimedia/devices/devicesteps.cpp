/*
 * Holds back notifications about a device while a function of it takes several steps. The steps
 * alive on a thread form a chain, and the outermost one for that device gathers the notifications
 * and delivers them when it ends.
 */
#include "devicesteps.h"
#include "immdev.hpp"
#include "immowin.hpp"
#include <utility>

static constinit thread_local IMMDeviceSteps* innermost = nullptr;

IMMDeviceSteps::IMMDeviceSteps(const IMMDevice& device)
    : device(device), watch(*device.messageWindow()), outer(std::exchange(innermost, this))
{}

IMMDeviceSteps::~IMMDeviceSteps() noexcept(false)
{
    // Unlinked first, so that what observers cause now is told at once instead of growing the list
    // being walked.
    innermost = outer;
    if (std::uncaught_exceptions() > exceptionsBefore)
        return;
    for (const auto& notification : waiting) {
        if (watch.isGone())
            return;
        notification();
    }
}

void IMMDeviceSteps::notify(const IMMDevice& device, const std::function<void()>& notification)
{
    IMMDeviceSteps* outermost = nullptr;
    for (IMMDeviceSteps* each = innermost; each; each = each->outer)
        if (&each->device == &device)
            outermost = each;
    if (outermost)
        outermost->waiting.push_back(notification);
    else
        notification();
}
