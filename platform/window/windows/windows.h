// Windows that end together with their thread.
#pragma once
#include "platform/window/messages/delivery.h"

// All of the calling thread's, which makes no new ones from then on.
void destroyOwnWindows(PendingException& exception);
