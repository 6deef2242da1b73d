/*
 * Turns a handle into text, alone or within its debug description.
 */
#include "ihandle.hpp"

IString IHandle::asString() const { return IString(handle); }

IString IHandle::asDebugInfo() const
{
    return "IHandle(" + IBase::asDebugInfo() + ",handle=" + asString() + ")";
}
