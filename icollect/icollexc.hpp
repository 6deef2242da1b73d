// The exceptions of the collections, and the functions that throw them.
#pragma once
#include "iexcept.hpp"
#include <memory>

// A declaration is enough to name the unique_ptr below, but code that lets one be destroyed needs
// the full class.
class IMessageText;

// The common base of the exceptions for wrong use of a collection: one handler for it also catches
// those that follow, up to ICyclicAttachException.
IEXCEPTION_CLASS(IPreconditionViolation, IException);
IEXCEPTION_CLASS(IFullException, IPreconditionViolation);
IEXCEPTION_CLASS(IEmptyException, IPreconditionViolation);
IEXCEPTION_CLASS(INotEmptyException, IPreconditionViolation);
IEXCEPTION_CLASS(INotBoundedException, IPreconditionViolation);
IEXCEPTION_CLASS(ICursorInvalidException, IPreconditionViolation);
IEXCEPTION_CLASS(IPositionInvalidException, IPreconditionViolation);
IEXCEPTION_CLASS(INotContainsKeyException, IPreconditionViolation);
IEXCEPTION_CLASS(IKeyAlreadyExistsException, IPreconditionViolation);
IEXCEPTION_CLASS(IRootAlreadyExistsException, IPreconditionViolation);
IEXCEPTION_CLASS(IChildAlreadyExistsException, IPreconditionViolation);
IEXCEPTION_CLASS(IIdenticalCollectionException, IPreconditionViolation);
IEXCEPTION_CLASS(IInvalidReplacementException, IPreconditionViolation);
IEXCEPTION_CLASS(ICyclicAttachException, IPreconditionViolation);
// Stands apart from the others: a handler for IPreconditionViolation doesn't catch it, while one
// for IOutOfMemory, such as that in reportOutOfMemory, does.
IEXCEPTION_CLASS(IOutOfCollectionMemory, IOutOfMemory);

// The values serve both as message ids and as indexes into the built-in texts of icollexc.cpp. A
// new one goes at the end, together with its text there; inserting one earlier would shift the
// texts of all that follow.
enum ICollectionText : unsigned long {
    childAlreadyExistsText = 1,
    collectionEmptyText,
    cursorNotContainedText,
    cursorNotForGivenText,
    cursorNotForThisText,
    identicalCollectionText,
    invalidCursorText,
    invalidPositionText,
    invalidReplacementText,
    keyAlreadyExistsText,
    keyNotContainedText,
    notBoundedText,
    // Has no built-in text of its own, so without a message from the file it reads as unknown.
    outOfCollectionMemoryText,
    rootAlreadyExistsText,
    cyclicAttachText
};

// From the collection message file, else built in. Null when there is no memory for it.
std::unique_ptr<IMessageText> collectionExceptionText(unsigned long id);

// Each logs its exception and throws it. File and line are those of the caller.
[[noreturn]] void throwPreconditionViolation(unsigned long textId, const char* file,
                                             unsigned long line);
[[noreturn]] void throwFull(unsigned long textId, const char* file, unsigned long line);
// Throws IEmptyException. The templates call it when a first, last or any element is asked of an
// empty collection.
[[noreturn]] void throwCollectionEmpty(unsigned long textId, const char* file, unsigned long line);
[[noreturn]] void throwNotEmpty(unsigned long textId, const char* file, unsigned long line);
[[noreturn]] void throwNotBounded(unsigned long textId, const char* file, unsigned long line);
// Serves two cases that only the text id tells apart: invalidCursorText for a cursor on no
// element, and cursorNotForThisText for a cursor of another collection.
[[noreturn]] void throwCursorInvalid(unsigned long textId, const char* file, unsigned long line);
// Thrown for positions outside 1 to the number of elements: with 3 elements, 0 and 4 both end
// here.
[[noreturn]] void throwPositionInvalid(unsigned long textId, const char* file, unsigned long line);
[[noreturn]] void throwNotContainsKey(unsigned long textId, const char* file, unsigned long line);
[[noreturn]] void throwKeyAlreadyExists(unsigned long textId, const char* file, unsigned long line);
[[noreturn]] void throwRootAlreadyExists(unsigned long textId, const char* file,
                                         unsigned long line);
[[noreturn]] void throwChildAlreadyExists(unsigned long textId, const char* file,
                                          unsigned long line);
// For operations that take a second collection and can't work on the same one twice, such as
// addAllFrom.
[[noreturn]] void throwIdenticalCollection(unsigned long textId, const char* file,
                                           unsigned long line);
[[noreturn]] void throwInvalidReplacement(unsigned long textId, const char* file,
                                          unsigned long line);
[[noreturn]] void throwCyclicAttach(unsigned long textId, const char* file, unsigned long line);
// Called when a node can't be allocated. As it never returns, makeNode can end with this call and
// needs no return value behind it.
[[noreturn]] void throwOutOfCollectionMemory(unsigned long textId, const char* file,
                                             unsigned long line);
