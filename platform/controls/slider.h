// Sliders and progress bars: an arm that travels along a shaft, with up to two scales beside it.
// Ticks and offsets count from the arm's home.
#pragma once
#include "platform/window/namedbits.h"
#include "platform/window/window.h"

enum SliderStyle : uint32_t {
    SLS_HORIZONTAL,
    SLS_VERTICAL = 0x1,
    SLS_BOTTOM = 0x2, // the shaft; or left
    SLS_TOP = 0x4,    // or right; neither: in the middle
    SLS_SNAPTOINCREMENT = 0x8,
    SLS_BUTTONSBOTTOM = 0x10, // or left
    SLS_BUTTONSTOP = 0x20,    // or right
    SLS_OWNERDRAW = 0x40,
    SLS_READONLY = 0x80, // a progress bar
    SLS_RIBBONSTRIP = 0x100,
    SLS_HOMETOP = 0x200, // or right
    SLS_PRIMARYSCALE2 = 0x400,
};

// Which styles of the class can set.
constexpr uint32_t SLS_OPTIONS = namedBits<SliderStyle> & ~(SLS_BUTTONSBOTTOM | SLS_BUTTONSTOP);

constexpr uint32_t operator|(WindowStyle one, SliderStyle other) { return uint32_t{one} | other; }
constexpr uint32_t operator|(SliderStyle one, SliderStyle other) { return uint32_t{one} | +other; }

// The second parameter is the arm's offset.
enum SliderNotification : uint16_t { SLN_CHANGE = 1, SLN_SLIDERTRACK, SLN_SETFOCUS, SLN_KILLFOCUS };

// Control data. Spacing 0: the ticks are spread over the shaft.
struct SliderData
{
    uint32_t size = sizeof(SliderData);
    uint16_t scale1Ticks = 0, scale1Spacing = 0;
    uint16_t scale2Ticks = 0, scale2Spacing = 0;
};
static_assert(sizeof(SliderData) == 12);

constexpr uint16_t EVERY_TICK = 0xFFFF; // to SLM_SETTICKSIZE

enum SliderInfo : uint32_t {
    SLIDER_SHAFTSIZE,
    SLIDER_SHAFTPOSITION,
    SLIDER_ARMSIZE,
    SLIDER_ARMOFFSET,
    SLIDER_ARMTICK = 0x10003,
};

// What an owner is asked to draw.
enum SliderItem : int32_t { SDA_RIBBONSTRIP = 1, SDA_SLIDERSHAFT, SDA_BACKGROUND, SDA_SLIDERARM };
