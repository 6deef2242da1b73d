// Sleeping until another thread changes a word of memory. Locks are built on it.
#pragma once
#include "platform/kernel/errors.h"

enum WordScope : uint32_t { WORD_IN_PROCESS, WORD_BETWEEN_PROCESSES };

LAYER_CALLS_BEGIN

// Sleeps while the word holds the value. NO_ERROR after a wake or when it holds another,
// ERROR_TIMEOUT, or ERROR_INTERRUPT.
ReturnCode sleepOnWord(uint32_t* word, uint32_t value, uint32_t timeout, WordScope scope);
void wakeSleepers(uint32_t* word, uint32_t most, WordScope scope);
LAYER_CALLS_END
