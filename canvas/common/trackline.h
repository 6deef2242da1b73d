// Lets the user move a line over a canvas and its children. All in native coordinates.
#pragma once
#include "iwindow.hpp"

// Where the pointer was when the latest message came.
IPoint pointerIn(const IWindow& canvas);

// Answers where the line is then; it stays inside the reach. Other messages of the program arrive
// meanwhile, which may delete the canvas.
IRectangle trackLine(IWindow& canvas, const IRectangle& line, const IRectangle& reach);
