// Processes. IApplication::current() is the calling one: it has the program's arguments and the
// libraries that texts, bitmaps and menus come from.
//
//   #include <istring.hpp>
//   ICurrentApplication& program = IApplication::current();
//   program.setArgs(argc, argv);
//   const IString file = program.argv(1);
//   program.run();
#pragma once
#include "ihandle.hpp"
#include "ivbase.hpp"
#include <memory>
#include <vector>

class ICurrentApplication;
class IResourceLibrary;
struct ProcessInfo;

class IProcessId : public IHandle
{
public:
    using IHandle::IHandle;
};

class IApplication : public IVBase
{
public:
    enum PriorityClass : unsigned char {
        noChange,
        idleTime,
        regular,
        timeCritical,
        foregroundServer
    };

    explicit IApplication(const IProcessId& id) : process(id) {}
    IString asString() const override;
    IString asDebugInfo() const override;
    static ICurrentApplication& current();

    virtual IProcessId id() const;
    virtual void setId(const IProcessId& id);
    // With descendants, the processes that it started change too.
    virtual void adjustPriority(long change, Boolean withDescendants = false);
    virtual void setPriority(PriorityClass priorityClass, long level = 0,
                             Boolean withDescendants = false);

private:
    IProcessId process;
};

class ICurrentApplication : public IApplication
{
public:
    ~ICurrentApplication() override;
    IProcessId id() const override;
    IString asDebugInfo() const override;

    // The arguments that setArgs() was given, from 0; an empty text for others.
    virtual long argc() const;
    virtual IString argv(long index) const;
    virtual void setArgs(int count, char** arguments);

    // Where the program's own resources come from: the program itself, unless a name is set.
    virtual IResourceLibrary& userResourceLibrary();
    virtual void setUserResourceLibrary(const char* name);
    // Where the library's come from: "PANELRES", or what "ORVIK RESLIB" names.
    virtual IResourceLibrary& resourceLibrary();
    virtual void setResourceLibrary(const char* name);

    // The main loop. It ends with the last frame that has no owner. One that is only hidden keeps
    // the program running. It also returns when the display has gone, after the frames have heard
    // IFrameHandler::saveApplication() and closed(): a copy of unsaved work is deleted only where
    // the user gives his changes up. Where there is no display from the start, a window that shows
    // ends the program here, or in its modal dialog, with exit code 1. An exception that no handler
    // catches ends the program. Its text goes to stderr, which nobody sees who started the program
    // from the desktop: IWindow::setExceptionHook() takes an object that shows it, as in
    // samples/letters.
    virtual void run();
    [[noreturn]] virtual void exit();

    // What the window system's kernel knows of the process.
    static const ProcessInfo* processInfoBlock();

private:
    friend class IApplication;
    ICurrentApplication();

    std::unique_ptr<IResourceLibrary> ownLibrary, userLibrary;
    std::vector<IString> arguments;
};
