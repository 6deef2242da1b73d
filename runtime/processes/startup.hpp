#pragma once

// Writes what waits in the streams. Other threads may still run and use what they hold, so nothing
// is freed.
void writeLastOutput();
