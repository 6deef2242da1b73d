/*
 * Declares the lock for changes to the private event table.
 */
#pragma once
#include "platform/kernel/base/futex.h"

extern Lock eventsLock;
