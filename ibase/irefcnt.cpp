#include "irefcnt.hpp"
#include "iexcept.hpp"
#include "platform/kernel/system.h"

unsigned long IReferenceCounter::numberOfProcessors()
{
    uint32_t count = 0;
    DosQuerySysInfo(QSV_NUMPROCESSORS, QSV_NUMPROCESSORS, &count, sizeof count);
    return count;
}

void IRefCounted::addRef() { IReferenceCounter::increment(useCount); }

void IRefCounted::removeRef()
{
    if (!IReferenceCounter::decrement(useCount))
        delete this;
}

void throwEmptyReference(const char* function)
{
    IException::throwLibraryError(58, IExceptionLocation("irefcnt", function, 100));
    __builtin_unreachable();
}
