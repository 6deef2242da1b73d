#pragma once

// From now on a process made by a fork finds all of the run time whole, and nothing locked by
// threads that it doesn't have.
void startForks();
