/*
 * Counts the uses of an object with atomic operations and reports the use of an empty reference.
 * The removeRef() that brings the count to zero deletes the object, so nothing may touch it
 * afterwards. For the report, the class name is cut out of the caller's signature.
 */
#include "irefcnt.hpp"
#include "iexcept.hpp"
#include "librarymessages.h"
#include "platform/kernel/system.h"
#include <mutex>
#include <set>
#include <string>
#include <string_view>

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

// Locations keep their texts by pointer, so each signature is made once and stays.
static const char* referenceSignature(std::string_view caller, std::string_view operation)
{
    // GCC and Clang end a template's signature with a text like [Object = Work]; from that comes
    // IReference<Work>::operator*() const.
    constexpr std::string_view before = "Object = ";
    std::string_view type = caller.substr(caller.find(before) + before.size());
    type = type.substr(0, type.find_first_of(";]"));
    std::string signature = "IReference<";
    signature.append(type).append(">::").append(operation).append(" const");

    static constinit std::mutex lock;
    // The set keeps its strings in place when others are added and is never destroyed, so the
    // pointers stay valid.
    static std::set<std::string>& signatures = *new std::set<std::string>;
    std::lock_guard guard(lock);
    return signatures.insert(std::move(signature)).first->c_str();
}

void throwEmptyReference(const char* signature, const char* operation)
{
    IException::throwLibraryError(
        LibraryMessage::emptyReference,
        IExceptionLocation::in("irefcnt", referenceSignature(signature, operation), 100));
    __builtin_unreachable();
}
