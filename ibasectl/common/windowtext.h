// The text of a window, and how much room texts take in its font.
#pragma once
#include "irect.hpp"

class IExceptionLocation;
class IString;
class IWindow;
class IWindowHandle;

IString windowText(const IWindow& window);
IString windowText(const IWindowHandle& window);
ISize textExtent(const IWindow& window, const IString& text, const IExceptionLocation& failure);

// A width that average characters would take, with what a text of few characters may need beyond it
// in a proportional font.
long widened(long width, unsigned long characters);
