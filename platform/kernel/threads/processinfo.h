#pragma once
#include "platform/kernel/threads.h"

ProcessInfo& processInfo();
