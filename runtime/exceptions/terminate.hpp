#pragma once
#include <exception>

// Exceptions that nobody catches end the program through the run time's handlers from now on.
bool startTermination();

// What runtel.hpp offers under the same name.
using WhereThrown = const char* (*)(const std::exception& exception);
[[gnu::visibility("default")]] extern WhereThrown whereThrown __asm__("_R_whereThrown");
