// How much room a text takes in the font of a window.
#pragma once
#include "irect.hpp"

class IExceptionLocation;
class IString;
class IWindow;

ISize textExtent(const IWindow& window, const IString& text, const IExceptionLocation& failure);
