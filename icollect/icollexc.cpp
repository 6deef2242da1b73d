/*
 * Turns a text id into a logged and thrown collection exception. The id is looked up through an
 * IMessageText, with a built-in English text as its default, and the result goes into an exception
 * of the wanted class. That exception gets the caller's file and line as its location before it is
 * logged and thrown. The macro at the end makes name() and the throwing function of each class, so
 * they all share logAndThrow.
 */
#include "icollexc.hpp"
#include "imsgtext.hpp"
#include <cstdlib>
#include <iterator>
#include <new>

static const char unknownText[] = "unknown exception text";

static const char* builtInText(unsigned long id)
{
    // Indexed by ICollectionText, so both must keep the same order. Index 0 belongs to no id.
    // Index 13, outOfCollectionMemoryText, holds the unknown text so that rootAlreadyExistsText,
    // 14, still finds its own.
    static constexpr const char* texts[] = {
        unknownText,
        "child already exists",
        "collection is empty",
        "cursor not contained in collection",
        "cursor not for given collection",
        "cursor not for this collection",
        "identical collection",
        "invalid cursor",
        "invalid position",
        "invalid replacement",
        "key already exists",
        "key not contained",
        "collection is unbounded",
        unknownText,
        "root already exists",
        "cyclic child attachment",
    };
    // With 16 texts, 15 is the last id that has an entry; 16 and above get the unknown text.
    return id < std::size(texts) ? texts[id] : unknownText;
}

std::unique_ptr<IMessageText> collectionExceptionText(unsigned long id)
{
    // Null when the variable is not set, and also when the process runs with raised privileges, so
    // the default file name is used then too.
    const char* file = secure_getenv("ORVCCMSG");
    // Without memory for the object this is null instead of a std::bad_alloc, which would hide the
    // exception being prepared.
    std::unique_ptr<IMessageText> text(new (std::nothrow)
                                           IMessageText(id, file ? file : "KWT7C01E.MSG"));
    if (text)
        text->setDefaultText(builtInText(id));
    return text;
}

template <class Exception>
[[noreturn]] static void logAndThrow(unsigned long textId, const char* file, unsigned long line)
{
    auto text = collectionExceptionText(textId);
    // The text object must live until the exception is built from it. Without one the exception is
    // still thrown, with the unknown text.
    Exception exception(text ? text->text() : unknownText, 0, IException::unrecoverable);
    exception.addLocation(IExceptionLocation(file, "", line));
    exception.logExceptionData();
    // Thrown as its exact class, so handlers for that class and for its bases match.
    throw exception;
}

// Ends with a function body, so its uses need no semicolon.
#define COLLECTION_EXCEPTION(Class, function)                                                      \
    const char* Class::name() const { return #Class; }                                             \
    void function(unsigned long textId, const char* file, unsigned long line)                      \
    {                                                                                              \
        logAndThrow<Class>(textId, file, line);                                                    \
    }

COLLECTION_EXCEPTION(IPreconditionViolation, throwPreconditionViolation)
COLLECTION_EXCEPTION(IFullException, throwFull)
COLLECTION_EXCEPTION(IEmptyException, throwCollectionEmpty)
COLLECTION_EXCEPTION(INotEmptyException, throwNotEmpty)
COLLECTION_EXCEPTION(INotBoundedException, throwNotBounded)
COLLECTION_EXCEPTION(ICursorInvalidException, throwCursorInvalid)
COLLECTION_EXCEPTION(IPositionInvalidException, throwPositionInvalid)
COLLECTION_EXCEPTION(INotContainsKeyException, throwNotContainsKey)
COLLECTION_EXCEPTION(IKeyAlreadyExistsException, throwKeyAlreadyExists)
COLLECTION_EXCEPTION(IRootAlreadyExistsException, throwRootAlreadyExists)
COLLECTION_EXCEPTION(IChildAlreadyExistsException, throwChildAlreadyExists)
COLLECTION_EXCEPTION(IIdenticalCollectionException, throwIdenticalCollection)
COLLECTION_EXCEPTION(IInvalidReplacementException, throwInvalidReplacement)
COLLECTION_EXCEPTION(ICyclicAttachException, throwCyclicAttach)
COLLECTION_EXCEPTION(IOutOfCollectionMemory, throwOutOfCollectionMemory)
