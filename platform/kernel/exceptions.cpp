/*
 * Keeps each thread's handlers in a list linked through the registrations themselves, newest
 * first.
 */
#include "platform/kernel/exceptions.h"

static constinit thread_local ExceptionRegistration* chain = nullptr;

ReturnCode DosSetExceptionHandler(ExceptionRegistration* registration)
{
    registration->older = chain;
    chain = registration;
    return NO_ERROR;
}

ReturnCode DosUnsetExceptionHandler(ExceptionRegistration* registration)
{
    // What is newer than the registration goes with it.
    chain = registration->older;
    return NO_ERROR;
}
