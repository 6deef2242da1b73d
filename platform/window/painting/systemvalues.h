// The system's measures and colours as programs ask for them.
#pragma once

// Every window hears that the colours have changed, and all is painted anew.
void tellOfSystemColors();
