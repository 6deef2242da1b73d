// While one of these exists, the observers of its device wait: what a function does in several
// steps they hear when it is done, since any of them may delete the device.
#pragma once
#include "windowwatch.h"
#include <exception>
#include <functional>
#include <vector>

class IMMDevice;

class IMMDeviceSteps
{
public:
    explicit IMMDeviceSteps(const IMMDevice& device);
    // Throws what an observer throws. A function that fails tells nothing but its own exception.
    ~IMMDeviceSteps() noexcept(false);
    IMMDeviceSteps(const IMMDeviceSteps&) = delete;

    // Notifies at once unless the calling thread is amid steps of the device.
    static void notify(const IMMDevice& device, const std::function<void()>& notification);

private:
    const IMMDevice& device;
    const IWindowWatch watch;
    IMMDeviceSteps* const outer;
    const int exceptionsBefore = std::uncaught_exceptions();
    std::vector<std::function<void()>> waiting;
};
