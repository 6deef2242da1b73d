// Tells windows where a device has come to: at the points they named, and in regular steps. Times
// are in 1/3000 s.
#pragma once
#include "platform/window/window.h"
#include <map>
#include <mutex>

class PositionWatch
{
public:
    struct Listener
    {
        WindowHandle window;
        uint16_t userWord;
    };

    void addCuePoint(uint32_t time, Listener listener);
    bool removeCuePoint(uint32_t time);
    void setInterval(uint32_t interval, Listener listener); // 0 for no steps

    // The device went through this stretch; its end belongs to the next one.
    void pass(uint32_t from, uint32_t to);
    // Or it was sent there.
    void jumpTo(uint32_t time);

private:
    std::mutex lock;
    std::map<uint32_t, Listener> cuePoints;
    uint32_t interval = 0;
    Listener stepListener{};
};
