// Two programs on one display.
#include "check.h"
#include "iapp.hpp"
#include "idmhndlr.hpp"
#include "idmmleit.hpp"
#include "idmtgtev.hpp"
#include "idmtgtop.hpp"
#include "iframe.hpp"
#include "imle.hpp"
#include "imsgbox.hpp"
#include "itimer.hpp"
#include "platform/kernel/windowprograms.h"
#include "platform/services/drag.h"
#include "platform/window/messages.h"
#include "tests/platform/window/realserver.h"
#include <functional>
#include <sys/wait.h>
#include <thread>

// Its text covers the place.
struct Writer
{
    IFrameWindow frame;
    IMultiLineEdit field{1, &frame, &frame};

    Writer(const char* title, long left, const IString& text) : frame(title, 1)
    {
        field.setLimit(5000).setText(text);
        frame.setClient(&field).moveSizeTo(IRectangle(left, 100, left + 300, 400));
        IDMHandler::enableDragDropFor(&field);
        frame.show();
    }
};

static const IString longText = IString("long ").replicate(200);

// Runs until something has come true.
static void runUntil(Writer& writer, const std::function<bool()>& isTrue)
{
    struct Look : ITimerFn
    {
        Look(Writer& writer, const std::function<bool()>& isTrue) : writer(writer), isTrue(isTrue)
        {}
        void run(unsigned long) override
        {
            if (isTrue())
                writer.frame.close();
        }
        Writer& writer;
        const std::function<bool()> isTrue;
    };
    ITimer timer(new Look(writer, isTrue), 20);
    IApplication::current().run();
}

// By a file the programs tell each other that something has happened.
static bool isSigned() { return access(getenv("SIGN"), F_OK) == 0; }
static void sign(const char* file) { fclose(fopen(file, "w")); }

struct Display : Server
{
    const std::string file = std::string(folder) + "/sign", variable = "SIGN=" + file;
    const char* const variables[3] = {display.c_str(), variable.c_str(), nullptr};
    ~Display() { remove(file.c_str()); }
};

CHILD(offers)
{
    Writer writer("offers", 50, longText);
    runUntil(writer, isSigned);
    return 0;
}

// Brings the text of one program over the one that takes it.
static void dragFrom(const std::string& title)
{
    CHECK(userDoes("search --sync --name '^" + title + "$'"));
    CHECK(userDoes("mousemove 100 300 mousedown 3 mousemove 120 310 sleep 0.1"
                   " mousemove 500 300 sleep 0.1 mousemove 510 310"));
}

static int take(const std::string& title, const IString& text)
{
    Writer writer("takes", 400, "");
    std::thread user([&] {
        dragFrom(title);
        CHECK(userDoes("sleep 0.1 mouseup 3"));
    });
    runUntil(writer, [&] { return writer.field.text() == text; });
    user.join();
    return 0;
}
CHILD(takes) { return take("offers", longText); }

TEST("text is dragged from program to program, however long it is")
{
    const Display display;
    std::thread source([&] { CHECK_EQUAL(check::run(offers, "", display.variables).exitCode, 0); });
    const check::Ending ending = check::run(takes, "", display.variables);
    CHECK_EQUAL(ending.exitCode, 0);
    CHECK_EQUAL(ending.errors, "");
    sign(display.file.c_str());
    source.join();
}

// Reads the texts of a drag as slowly as if there were thousands of items.
CHILD(takesSlowly)
{
    struct : IDMItemProviderFor<IDMMLEItem>
    {
        IDMItem::Handle targetItemFor(const IDMItem::Handle& item) override
        {
            for (int i = 0; i < 3; ++i) {
                std::this_thread::sleep_for(std::chrono::milliseconds(600));
                IDMItem::stringFromHandle(IStringHandle(item->dragItem()->types));
            }
            return IDMItemProviderFor::targetItemFor(item);
        }
    } provider;
    Writer writer("takes", 400, "");
    IDMItemProvider::setProviderFor(&writer.field, &provider);
    std::thread user([] {
        dragFrom("offers");
        CHECK(userDoes("mouseup 3"));
    });
    runUntil(writer, [&] { return writer.field.text() == longText; });
    user.join();
    return 0;
}

TEST("a target may take its time to read what is dragged")
{
    const Display display;
    std::thread source([&] { CHECK_EQUAL(check::run(offers, "", display.variables).exitCode, 0); });
    CHECK_EQUAL(check::run(takesSlowly, "", display.variables).exitCode, 0);
    sign(display.file.c_str());
    source.join();
}

// Ends when its question has the keyboard, though the user has worked in the other program.
CHILD(asksAboutDrop)
{
    struct Doubtful : IDMMLEItem
    {
        using IDMMLEItem::IDMMLEItem;
        Boolean targetDrop(IDMTargetDropEvent& event) override
        {
            IMessageBox(event.window())
                .setTitle("Question")
                .show("Take it?", IMessageBox::okButton);
            return false;
        }
    };
    IDMItemProviderFor<Doubtful> provider;
    Writer writer("takes", 400, "");
    IDMItemProvider::setProviderFor(&writer.field, &provider);
    std::thread user([] {
        CHECK(userDoes("search --sync --name '^offers$' windowactivate --sync"));
        dragFrom("offers");
        CHECK(userDoes("mouseup 3"));
        for (int looks = 0; looks < 200; ++looks)
            if (userDoes("getwindowfocus getwindowname 2>&1 | grep -q Question"))
                _exit(0);
        _exit(1);
    });
    IApplication::current().run();
    return 1;
}

TEST("what a program asks about a drop from another one has the keyboard")
{
    const Display display;
    std::optional<Process> manager;
    startManager(display, manager);
    std::thread source([&] { CHECK_EQUAL(check::run(offers, "", display.variables).exitCode, 0); });
    CHECK_EQUAL(check::run(asksAboutDrop, "", display.variables).exitCode, 0);
    sign(display.file.c_str());
    source.join();
}

// "表" is 95 5C in its code page, "漢" 8A BF.
CHILD(offersJapanese)
{
    Writer writer("\x8A\xBF", 50, IString("\x95\x5C\x8A\xBF").replicate(atoi(getenv("TIMES"))));
    runUntil(writer, isSigned);
    return 0;
}

CHILD(takesJapanese) { return take("漢", IString("表漢").replicate(atoi(getenv("TIMES")))); }

CHILD(offersMore)
{
    Writer writer("offers", 50, "表é漢");
    runUntil(writer, isSigned);
    return 0;
}
CHILD(takesWhatItHas) { return take("offers", "\x95\x5C?\x8A\xBF"); }

TEST("a text loses what the code page of the other program lacks")
{
    const Display display;
    const char* const japanese[] = {display.variables[0], "ORVIK_CODEPAGE=932", nullptr};
    std::thread source(
        [&] { CHECK_EQUAL(check::run(offersMore, "", display.variables).exitCode, 0); });
    CHECK_EQUAL(check::run(takesWhatItHas, "", japanese).exitCode, 0);
    sign(display.file.c_str());
    source.join();
}

TEST("text and titles are read by programs in other code pages")
{
    for (const char* times : {"TIMES=40", "TIMES=500"}) {
        const Display display;
        const char* const japanese[] = {display.variables[0], display.variables[1], times,
                                        "ORVIK_CODEPAGE=932", nullptr};
        const char* const variables[] = {display.variables[0], times, nullptr};
        std::thread source(
            [&] { CHECK_EQUAL(check::run(offersJapanese, "", japanese).exitCode, 0); });
        CHECK_EQUAL(check::run(takesJapanese, "", variables).exitCode, 0);
        sign(display.file.c_str());
        source.join();
    }
}

CHILD(dies)
{
    Writer writer("offers", 50, "text");
    runUntil(writer, [] {
        if (isSigned())
            _exit(0);
        return false;
    });
    return 1;
}

CHILD(forgets)
{
    Writer writer("takes", 400, "");
    std::thread user([] { dragFrom("offers"); });
    runUntil(writer, [] {
        const bool isOver = static_cast<bool>(IDMTargetOperation::targetOperation());
        if (isOver && !isSigned())
            sign(getenv("SIGN"));
        return !isOver && isSigned();
    });
    user.join();
    return 0;
}

TEST("a target hears of the end when the program dies that drags something over it")
{
    const Display display;
    std::thread source([&] { CHECK_EQUAL(check::run(dies, "", display.variables).exitCode, 0); });
    CHECK_EQUAL(check::run(forgets, "", display.variables).exitCode, 0);
    source.join();
}

CHILD(isBusy)
{
    Writer writer("takes", 400, "");
    int looks = 0;
    runUntil(writer, [&] {
        if (++looks == 1) // the source gives up waiting and lets go
            CHECK(userDoes("search --sync --name '^offers$'") &&
                  userDoes("mousemove 100 300 mousedown 3 mousemove 120 310 sleep 0.1"
                           " mousemove 500 300 sleep 0.1 mouseup 3 sleep 1.5"));
        return looks == 5;
    });
    return IDMTargetOperation::targetOperation() ? 1 : 0;
}

TEST("a program that was busy while something was dragged over it hears the drag in its order")
{
    const Display display;
    std::thread source([&] { CHECK_EQUAL(check::run(offers, "", display.variables).exitCode, 0); });
    const check::Ending ending = check::run(isBusy, "", display.variables);
    CHECK_EQUAL(ending.exitCode, 0);
    CHECK_EQUAL(ending.errors, "");
    sign(display.file.c_str());
    source.join();
}

CHILD(isBusyUntilTheEnd)
{
    Writer writer("takes", 400, "");
    int looks = 0;
    runUntil(writer, [&] {
        if (++looks == 1) {
            dragFrom("offers");
            sign(getenv("SIGN"));
            sleep(2); // the source waits a while for the answer
        }
        return looks == 5;
    });
    return 0;
}

TEST("a drag that is over with its program is nothing to a window that hears late")
{
    const Display display;
    std::thread source([&] { CHECK_EQUAL(check::run(offers, "", display.variables).exitCode, 0); });
    const check::Ending ending = check::run(isBusyUntilTheEnd, "", display.variables);
    CHECK_EQUAL(ending.exitCode, 0);
    CHECK_EQUAL(ending.errors, "");
    source.join();
}

// Ends at a certain message of the drag, or when its drag is over.
CHILD(diesAfterDrop)
{
    struct : IHandler
    {
        Boolean dispatchHandlerEvent(IEvent& event) override
        {
            if (event.eventId() != last)
                return false;
            if (last == WM_BEGINDRAG)
                event.dispatchingWindow()->dispatchRemainingHandlers(event);
            exit(0);
        }
        const unsigned long last = strtoul(getenv("LAST"), nullptr, 10);
    } end;
    Writer writer("offers", 50, longText);
    end.handleEventsFor(&writer.field);
    IApplication::current().run();
    return 1;
}

CHILD(losesSource)
{
    Writer writer("takes", 400, "");
    std::thread user([] { dragFrom("offers"); });
    bool isDropped = false;
    runUntil(writer, [&] {
        const bool isOver = static_cast<bool>(IDMTargetOperation::targetOperation());
        if (isOver && !isDropped) // the source is gone before the drop is looked at
            isDropped = userDoes("sleep 0.2 mouseup 3 sleep 0.2");
        return !isOver && isDropped;
    });
    user.join();
    return 0;
}

TEST("a drop fails when the program dies that it came from")
{
    for (const long last : {long{WM_BEGINDRAG}, long{WM_RENDERPREPARE}, long{WM_RENDER}}) {
        const check::Case label(last);
        const Display display;
        const std::string variable = "LAST=" + std::to_string(last);
        const char* const variables[] = {display.display.c_str(), variable.c_str(), nullptr};
        std::thread source(
            [&] { CHECK_EQUAL(check::run(diesAfterDrop, "", variables).exitCode, 0); });
        const check::Ending ending = check::run(losesSource, "", display.variables);
        CHECK_EQUAL(ending.exitCode, 0);
        CHECK_EQUAL(ending.errors, "");
        source.join();
    }
}

// Begins as the one dies that it was started by, and gets its number when all others had their
// turn. Gives up after a while.
CHILD(takesThePlace)
{
    while (getppid() == atoi(getenv("PARENT")))
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    constexpr int otherNumbers = 124; // than those of the two that this is about
    for (int i = 0; i < otherNumbers; ++i) {
        if (fork() == 0)
            _exit(ownWindowProgram() == 0);
        wait(nullptr);
    }
    const IFrameWindow frame("next", 1);
    for (int i = 0; i < 500 && isSigned(); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    remove(getenv("SIGN"));
    return 0;
}

CHILD(diesWhenAsked)
{
    struct : IHandler
    {
        Boolean dispatchHandlerEvent(IEvent& event) override
        {
            if (event.eventId() != 0x1000)
                return false;
            setenv("PARENT", std::to_string(getpid()).c_str(), true);
            if (fork() == 0)
                execl("/proc/self/exe", "test", "--child", "takesThePlace", nullptr);
            _exit(0);
        }
    } end;
    IFrameWindow frame("asked", 1);
    end.handleEventsFor(&frame);
    const std::string file = getenv("SIGN"), fresh = file + ".new";
    FILE* const handle = fopen(fresh.c_str(), "w");
    fprintf(handle, "%lu", frame.handle().value());
    fclose(handle);
    rename(fresh.c_str(), file.c_str());
    IApplication::current().run();
    return 1;
}

CHILD(asks)
{
    const IFrameWindow frame("asks", 1);
    while (!isSigned())
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    unsigned long asked = 0;
    FILE* const handle = fopen(getenv("SIGN"), "r");
    CHECK_EQUAL(fscanf(handle, "%lu", &asked), 1);
    fclose(handle);
    IWindowHandle(asked).sendEvent(0x1000);
    return remove(getenv("SIGN")); // the next one still waits for that
}

TEST("nobody waits for the answer of a program that died and was started again")
{
    const Display display;
    std::thread asked(
        [&] { CHECK_EQUAL(check::run(diesWhenAsked, "", display.variables).exitCode, 0); });
    CHECK_EQUAL(check::run(asks, "", display.variables).exitCode, 0);
    asked.join();
}
