// What the window system's own files say takes the place of these.
#include "platform/window/errors.h"
#include "platform/window/look.h"

[[gnu::weak]] bool fail(WindowError) { return false; }
[[gnu::weak]] const char* lookFont() { return "10.Helv"; }
[[gnu::weak]] int32_t lookScale() { return 100; }
