// How dates and times write themselves.
#pragma once
#include "istring.hpp"
#include "runtel.hpp"

// What strftime makes of a format, however long it grows.
IString timeText(const char* format, const runtel::tm& time);
