// How loud either side of a device is. A change can take its time.
#pragma once
#include <mutex>
#include <stddef.h>
#include <stdint.h>

class Volume
{
public:
    // The channel is an AudioChannel, levels go from 0 to 100.
    void setLevel(uint32_t channel, uint32_t level, uint32_t milliseconds);
    void enable(uint32_t channel, bool enable, uint32_t milliseconds);
    uint32_t levels() const; // left | right << 16
    bool isEnabled(uint32_t channel) const;

    void apply(int16_t* samples, size_t frames, size_t channels) const;

private:
    struct Side
    {
        uint32_t level = 100;
        bool isOn = true;
        double before = 1, start = 0, duration = 0; // of the latest change

        double wanted() const { return isOn ? level / 100.0 : 0; }
        double now() const;
        void beginChange(uint32_t milliseconds);
    };
    template <class Change>
    void change(uint32_t channel, uint32_t milliseconds, const Change& change);

    mutable std::mutex lock;
    Side sides[2];
};
