#pragma once

// Makes the environment array from what the process was given.
bool startEnvironment();
