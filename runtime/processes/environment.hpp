#pragma once

// Makes the environment array from what the process was given.
bool startEnvironment();

// The value of a variable that says where files are, or null. The user of a program with more
// rights than his own doesn't choose its files.
const char* placeInEnvironment(const char* variable);
