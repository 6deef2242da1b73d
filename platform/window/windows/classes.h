// Window classes by number or name.
#pragma once
#include "platform/window/windowclass.h"

// Null for a class that nobody registered.
const WindowClass* findClass(const char* nameOrNumber);
