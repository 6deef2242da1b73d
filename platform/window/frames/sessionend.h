// When the user logs out: what the program's frames have to say to that. From any thread that has
// no windows; it waits for those that have.
#pragma once

void saveFrames();
// As the user does it, one after the other. False when one stays open.
bool closeFrames();
