// The services of the platform that the multimedia library loads when it first needs them. While a
// module or one of its functions is missing, these throw.
#pragma once

// Messages of the library's own to a device's window.
enum DeviceMessage : unsigned long {
    DM_COMPANION_ENDED = 0xFFF7,
    DM_MODE_CHANGED, // or nearly so; for who follows the device
};

// The media services. Each answers 0 or the number of an error.
unsigned long mmSendCommand(unsigned short deviceId, unsigned short command, unsigned long flags,
                            void* block, unsigned short userWord);
unsigned long mmSendString(const char* text, char* buffer, unsigned short size,
                           unsigned long window, unsigned short userWord);
unsigned long mmGetErrorString(unsigned long error, char* buffer, unsigned short size);

// Make the window classes known that aren't the window system's own.
bool mmRegisterCircularSlider();
bool mmRegisterSelectionSlider();
bool mmRegisterGraphicButton();
