#pragma once

// Exceptions that nobody catches end the program through the run time's handlers from now on.
bool startTermination();
