/*
 * Builds an error object from the services' text, or from a fixed sentence without one.
 */
#include "immerror.hpp"
#include "mediamodules.h"

IMMErrorInfo::IMMErrorInfo(unsigned long error, const char* callName)
{
    char text[513];
    id = error;
    isFound = mmGetErrorString(error, text, sizeof text) == 0;
    setText(callName, isFound ? text : "No error text is available.");
}
