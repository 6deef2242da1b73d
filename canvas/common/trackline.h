// Lets the user move a line over a canvas and its children.
#pragma once
#include "iwindow.hpp"

// In native coordinates. Answers where the line is then; it stays inside the reach. Other
// messages of the program arrive meanwhile, which may delete the canvas.
IRectangle trackLine(IWindow& canvas, const IRectangle& line, const IRectangle& reach);
