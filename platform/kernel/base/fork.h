// A process made by a fork has one thread, its own id, and none of its parent's locks held by
// threads that it does not have.
#pragma once

void prepareForForks();

// What each part does in the new process.
void loseOtherThreads();
void loseWaitingSignals();
void loseOtherMutexOwners();
void loseChildren();
void renewProcessId();
void forgetOwnProcess();
