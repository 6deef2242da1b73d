/*
 * Stands for processes and for the calling one in particular: priorities go to DosSetPriority(),
 * while the single ICurrentApplication holds the arguments and two resource libraries. The
 * libraries are opened on first use under a lock that both share, unless a setter has chosen one
 * before. run() and exit() hand over to the current thread.
 */
#include "iapp.hpp"
#include "idynlib.hpp"
#include "iexcept.hpp"
#include "ithread.hpp"
#include "platform/kernel/threads.h"
#include "tablelock.h"
#include <algorithm>
#include <cstdlib>

// ---- Any process

IString IApplication::asString() const { return "IApplication(" + process.asString() + ")"; }

IString IApplication::asDebugInfo() const
{
    return "IApplication(" + IVBase::asDebugInfo() + ",id=" + process.asString() + ")";
}

IProcessId IApplication::id() const { return process; }
void IApplication::setId(const IProcessId& id) { process = id; }

static void changePriority(unsigned long process, IBase::Boolean withDescendants,
                           PriorityClass priorityClass, long change, const ICaller& caller)
{
    const ReturnCode code = DosSetPriority(
        withDescendants ? PRIORITY_PROCESS_TREE : PRIORITY_PROCESS, priorityClass, change, process);
    if (code != NO_ERROR)
        IException::throwSystemError(code, "DosSetPriority",
                                     IExceptionLocation::in("iapp", caller));
}

void IApplication::adjustPriority(long change, Boolean withDescendants)
{
    changePriority(process, withDescendants, PRIORITY_NO_CHANGE, change,
                   "IApplication::adjustPriority(long,IBase::Boolean)");
}

void IApplication::setPriority(PriorityClass priorityClass, long level, Boolean withDescendants)
{
    // DosSetPriority() gets the calling thread's class in place of noChange; adjustPriority() is
    // the one that passes PRIORITY_NO_CHANGE.
    if (priorityClass == noChange)
        priorityClass = IThread::current().priorityClass();
    changePriority(process, withDescendants, static_cast<::PriorityClass>(priorityClass), level,
                   "IApplication::setPriority(PriorityClass,long,IBase::Boolean)");
}

// ---- The calling process

ICurrentApplication& IApplication::current()
{
    // Never deleted, so it stays usable during static destruction, and its libraries are not
    // closed by its destructor.
    static ICurrentApplication& current = *new ICurrentApplication;
    return current;
}

ICurrentApplication::ICurrentApplication() : IApplication(processInfoBlock()->id) {}
ICurrentApplication::~ICurrentApplication() = default;

const ProcessInfo* ICurrentApplication::processInfoBlock()
{
    ProcessInfo* process;
    DosGetInfoBlocks(nullptr, &process);
    return process;
}

// Asks the system anew instead of reading the stored id, so setId() does not change this answer.
IProcessId ICurrentApplication::id() const { return processInfoBlock()->id; }

static IString addressOf(const void* object)
{
    return IString(reinterpret_cast<unsigned long>(object));
}

IString ICurrentApplication::asDebugInfo() const
{
    IString texts;
    for (const IString& argument : arguments)
        texts += (&argument == &arguments.front() ? "" : ",") + argument.asDebugInfo();
    return "ICurrentApplication(" + IApplication::asDebugInfo() +
           ",orvikLib=" + addressOf(ownLibrary.get()) + ",userLib=" + addressOf(userLibrary.get()) +
           ",argCount=" + IString(argc()) + ",argValue=" + addressOf(arguments.data()) + "->[" +
           texts + "],pPIB=" + addressOf(processInfoBlock()) + ")";
}

long ICurrentApplication::argc() const { return arguments.size(); }

IString ICurrentApplication::argv(long index) const
{
    return index >= 0 && index < argc() ? arguments[index] : IString();
}

void ICurrentApplication::setArgs(int count, char** newArguments)
{
    // A negative count is taken as 0 and leaves no arguments.
    arguments.assign(newArguments, newArguments + std::max(count, 0));
}

// Several threads may be the first to use a library.
static IPrivateResource& librariesLock()
{
    static IPrivateResource& lock = *new ITableLock;
    return lock;
}

static std::unique_ptr<IResourceLibrary> openLibrary(const char* name)
{
    if (name)
        return std::make_unique<IDynamicLinkLibrary>(name);
    return std::make_unique<IResourceLibrary>();
}

IResourceLibrary& ICurrentApplication::userResourceLibrary()
{
    // The lock spans the test and the opening, so two threads arriving first do not both open a
    // library. The reference returned is valid until the library is next replaced.
    const IResourceLock guard(librariesLock());
    if (!userLibrary)
        setUserResourceLibrary(nullptr);
    return *userLibrary;
}

void ICurrentApplication::setUserResourceLibrary(const char* name)
{
    // The old library is given up only after the new one has been opened; if opening throws, it
    // stays in use.
    userLibrary = openLibrary(name);
}

IResourceLibrary& ICurrentApplication::resourceLibrary()
{
    const IResourceLock guard(librariesLock());
    if (!ownLibrary) {
        // secure_getenv() also gives null in a program that runs with raised privileges, and
        // PANELRES is used then.
        const char* name = secure_getenv("ORVIK RESLIB"); // it is loaded as code
        setResourceLibrary(name ? name : "PANELRES");
    }
    return *ownLibrary;
}

void ICurrentApplication::setResourceLibrary(const char* name)
{
    // Here the old library goes first, so the two are not held at once. If opening then throws,
    // none is set and the next resourceLibrary() starts over with its own choice of name.
    ownLibrary.reset();
    ownLibrary = openLibrary(name);
}

void ICurrentApplication::run() { IThread::current().processMsgs(); }
void ICurrentApplication::exit()
{
    IThread::current().exit(0);
    // Behaviour is undefined if this is reached, so no override of the thread's exit() may return.
    __builtin_unreachable(); // the compiler forgets it of a virtual function
}
