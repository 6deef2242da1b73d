/*
 * Rethrows the exception being handled to learn its type, and logs a copy if memory ran out.
 */
#include "icollimp.hpp"

void reportOutOfMemory(const IExceptionLocation& location)
{
    try {
        // Ends the program when no exception is being handled.
        throw;
    } catch (const IOutOfMemory& exception) {
        IOutOfMemory copy(exception);
        copy.addLocation(location);
        copy.logExceptionData();
    } catch (...) {
    }
}
