// The file through which the programs of a user share their area.
#pragma once

// Opens the area that others have made, or makes one. -1 where nothing can be shared.
int openAreaFile();

// Gives a new file an empty area.
bool prepareAreaFile(int file);
