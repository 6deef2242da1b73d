/*
 * Holds what the library shares: its version, the name of its message file and the default
 * descriptions of objects. The name is settled at the first request or by setMessageFile(), and is
 * then read without a lock through an atomic pointer. Each name lives in a list that only grows,
 * so a pointer once handed out stays valid.
 */
#include "ibase.hpp"
#include "imsgtext.hpp"
#include "istring.hpp"
#include "orvikinit.hpp"
#include <atomic>
#include <cstdlib>
#include <cstring>
#include <mutex>

namespace {
// A name that was ever set stays, because a reader on another thread may still hold it.
struct Name
{
    Name* older;
    // The text runs on past the end of the struct, into memory allocated along with it.
    char text[1];
};
}

static constinit std::mutex namesLock;
static constinit Name* names = nullptr;
static constinit std::atomic<const char*> currentMessageFile = nullptr;

// Null without memory.
static const char* lastingCopy(const char* text)
{
    std::lock_guard guard(namesLock);
    // A name seen before is used again, so switching between the same few names does not let the
    // list grow.
    for (Name* name = names; name; name = name->older)
        if (std::strcmp(name->text, text) == 0)
            return name->text;

    // The size of Name already includes one character, which leaves the place for the closing NUL.
    void* memory = std::malloc(sizeof(Name) + std::strlen(text));
    if (!memory)
        return nullptr;
    // The old head is read into older before names is changed, so the list stays linked.
    names = new (memory) Name{names, ""};
    return std::strcpy(names->text, text);
}

IBase::Version IBase::version() { return {0x0136, 0x0322}; }

const char* IBase::messageFile()
{
    const char* current = currentMessageFile;
    if (current)
        return current;

    const char* wanted = secure_getenv("ORVIK MSGFILE");
    const char* first = wanted ? lastingCopy(wanted) : nullptr;
    // Without the variable, or without memory for its copy, the built-in name serves, so the
    // answer is never null.
    if (!first)
        first = "CORVELMS.MSG";
    // If another thread has set a name meanwhile, the exchange fails and loads that name into
    // current, so both threads answer the same one.
    return currentMessageFile.compare_exchange_strong(current, first) ? first : current;
}

void IBase::setMessageFile(const char* name)
{
    if (!name)
        return;
    const char* copy = lastingCopy(name);
    if (!copy)
        ORVIK_Init::newHandler();
    currentMessageFile = copy;
}

IMessageText IBase::messageText(unsigned long number, const char* text1, const char* text2,
                                const char* text3, const char* text4, const char* text5,
                                const char* text6, const char* text7, const char* text8,
                                const char* text9)
{
    return IMessageText(number, messageFile(), text1, text2, text3, text4, text5, text6, text7,
                        text8, text9);
}

IString IBase::asString() const { return "IBase object"; }

IString IBase::asDebugInfo() const
{
    // Not virtual: called through an IBase, this describes the base even for a derived object.
    return "IBase(@" + IString(reinterpret_cast<unsigned long>(this)).decimalToHex() + ")";
}
