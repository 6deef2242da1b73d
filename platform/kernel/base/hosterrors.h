// The layer's return codes for what the host answers.
#pragma once
#include "platform/kernel/errors.h"

ReturnCode fromHostError(int hostError);
// Of the host call that has just failed.
ReturnCode lastHostError();
