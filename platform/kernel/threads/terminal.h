// The terminal of the process: its controlling terminal, or the standard handles without one.
#pragma once

struct Terminal
{
    int input, output;
};
const Terminal& terminal();

// In key mode the terminal gives each key at once and shows none. It stays so between two keys:
// else what is typed meanwhile would be shown, and Ctrl-Z would stop the program. Reading the
// terminal as a file, starting another program and every end of the process put it back.
void enterKeyMode();
// Safe in handlers of the host. Does nothing when the terminal is as usual.
void leaveKeyMode();
void leaveKeyModeFor(int file);
// In a new process made by a fork, whose parent still reads keys.
void forgetKeyMode();
