#pragma once

// For an allocation that has failed: makes room for another attempt, or throws.
void callNewHandler();
