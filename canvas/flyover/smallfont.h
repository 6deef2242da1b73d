// The small font of tool-bar buttons and fly-over texts.
#pragma once

class IWindow;

void useSmallFont(IWindow& window);
