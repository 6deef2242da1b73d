// The run time's locks against the host's mutexes.
#include "bench/turns.h"
#include "runtime/core/crtsem.hpp"
#include <pthread.h>

static CrtSem ours;
static pthread_mutex_t hosts = PTHREAD_MUTEX_INITIALIZER;

int main()
{
    raceTurns([] { requestSem(&ours, WAIT_FOREVER); }, [] { releaseSem(&ours); },
              [] { pthread_mutex_lock(&hosts); }, [] { pthread_mutex_unlock(&hosts); });
}
