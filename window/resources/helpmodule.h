// The help services: a module that is loaded when they are first needed.
#pragma once

// Throws while the module or its function is missing.
void* helpEntryPoint(const char* name);
