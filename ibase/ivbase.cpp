/*
 * Gives objects a fixed text and a debug text with their address.
 */
#include "ivbase.hpp"
#include "istring.hpp"

IString IVBase::asString() const { return "IVBase object"; }

IString IVBase::asDebugInfo() const
{
    return "IVBase(@" + IString(reinterpret_cast<unsigned long>(this)).decimalToHex() + ")";
}
