#include "icollimp.hpp"

void reportOutOfMemory(const IOutOfMemory& exception, const IExceptionLocation& location)
{
    IOutOfMemory copy(exception);
    copy.addLocation(location);
    copy.logExceptionData();
}
