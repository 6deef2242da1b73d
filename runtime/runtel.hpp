// The run time's functions and types for C++ sources that use the host's headers.
#pragma once
