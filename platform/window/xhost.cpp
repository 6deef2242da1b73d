#include "platform/window/host.h"
bool connectHost(Screen&) { return false; }
