// The services of the platform that the multimedia library loads when it first needs them. While a
// module or one of its functions is missing, these throw.
#pragma once

// Make the window classes known that aren't the window system's own.
bool mmRegisterCircularSlider();
bool mmRegisterSelectionSlider();
bool mmRegisterGraphicButton();
