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
#include "tests/platform/window/comestrue.h"
#include "tests/platform/window/realserver.h"
#include <sys/wait.h>
#include <thread>

// Its text covers the place.
struct Writer
{
    // The frame has to stand before the field, which takes its address as parent and owner when it
    // is made.
    IFrameWindow frame;
    IMultiLineEdit field{1, &frame, &frame};

    Writer(const char* title, long left, const IString& text) : frame(title, 1)
    {
        // The limit comes first so that no text is cut: the longest one here, 500 times "表漢", has
        // 3000 bytes in UTF-8.
        field.setLimit(5000).setText(text);
        // With left at 50 and at 400 the windows cover x 50 to 350 and 400 to 700. They don't
        // overlap, and dragFrom can press at 100 and go on to 500.
        frame.setClient(&field).moveSizeTo(IRectangle(left, 100, left + 300, 400));
        IDMHandler::enableDragDropFor(&field);
        frame.show();
    }
};

// As long as the variable tells: what fits into the longest name goes that way.
static const IString longText = [] {
    const char* const length = getenv("LENGTH");
    // Without LENGTH all 1000 characters are taken. Source and target each build this text for
    // themselves, so both have to be given the same LENGTH.
    return IString("long text ").replicate(100).subString(1, length ? atoi(length) : 1000);
}();

// By a file the programs tell each other that something has happened.
static bool isSigned() { return access(getenv("SIGN"), F_OK) == 0; }
static void giveSign(const char* file) { fclose(fopen(file, "w")); }

// Until the sign, which is also seen during a drag.
static int offer(const char* title, const IString& text)
{
    struct Look : ITimerFn
    {
        explicit Look(IFrameWindow& frame) : frame(frame) {}
        void run(unsigned long) override
        {
            // Closing the frame ends run() below, so the program leaves with 0, which Display::run
            // demands.
            if (isSigned())
                frame.close();
        }
        IFrameWindow& frame;
    };
    Writer writer(title, 50, text);
    const ITimer timer(new Look(writer.frame), 20);
    IApplication::current().run();
    return 0;
}

struct Program
{
    check::ChildBody body;
    // Further settings as NAME=value. The list they go into ends at the first null, so the second
    // one counts only together with the first. Just the pointers are kept, so the strings have to
    // live until the run is over.
    const char *variable = nullptr, *other = nullptr;
};

struct Display : Server
{
    const std::string file = std::string(folder) + "/sign", sign = "SIGN=" + file;

    void run(const Program& program) const
    {
        const char* const variables[] = {display.c_str(), sign.c_str(), program.variable,
                                         program.other, nullptr};
        const check::Ending ending = check::run(program.body, "", variables);
        CHECK_EQUAL(ending.exitCode, 0);
        CHECK_EQUAL(ending.errors, "");
    }
    // The sign comes when the target has ended, and goes when the source has.
    void run(const Program& source, const Program& target) const
    {
        // Each run waits for its program to end, so source and target need a thread each. A source
        // made by offer stays in its loop until the sign, so the sign has to be given before the
        // join, or that would wait forever.
        std::thread beside([&] {
            run(source);
            remove(file.c_str());
        });
        run(target);
        giveSign(file.c_str());
        beside.join();
    }
};

CHILD(offers) { return offer("offers", longText); }

// Brings the text of one program over the one that takes it.
static void dragFrom(const std::string& title)
{
    // The press would go to nothing if a window wasn't there yet.
    CHECK(comesTrue([&] { return isOnScreen(title) && isOnScreen("takes"); }));
    // The short way from 100,300 to 120,310 with button 3 down starts the drag, and the last move
    // is one more motion inside the target. The button stays down, so the caller decides about the
    // drop.
    CHECK(userDoes("mousemove 100 300 mousedown 3 mousemove 120 310 mousemove 500 300"
                   " mousemove 510 310"));
}

static bool isOver() { return static_cast<bool>(IDMTargetOperation::targetOperation()); }

static int take(const std::string& title, const IString& text, IDMItemProvider* provider = nullptr)
{
    Writer writer("takes", 400, "");
    if (provider)
        IDMItemProvider::setProviderFor(&writer.field, provider);
    // The mouse has a thread of its own because this one must be free to answer the drag. Compare
    // isBusy, which moves the mouse itself and so keeps its window from hearing anything.
    std::thread user([&] {
        dragFrom(title);
        CHECK(userDoes("mouseup 3"));
    });
    // The field was empty before, so the text can only come from the drop. If it doesn't come, the
    // 1 that is returned fails the check in Display::run.
    const bool isTaken = comesTrue([&] { return writer.field.text() == text; });
    user.join();
    return isTaken ? 0 : 1;
}
CHILD(takes) { return take("offers", longText); }

TEST("text is dragged from program to program, however long it is")
{
    // One length on each side of the border between the two ways that a text can go.
    for (const char* length : {"LENGTH=255", "LENGTH=256"})
        Display().run({offers, length}, {takes, length});
}

TEST("text is dragged to a program that has no memory in common with others")
{
    const Display display;
    // Only the target gets this directory, so the two programs look in different places. The text
    // has its full 1000 characters here, too many for a name.
    const std::string elsewhere = std::string("XDG_RUNTIME_DIR=") + display.folder;
    display.run({offers}, {takes, elsewhere.c_str()});
}

// Reads the texts of a drag as slowly as if there were thousands of items.
CHILD(takesSlowly)
{
    struct : IDMItemProviderFor<IDMMLEItem>
    {
        IDMItem::Handle targetItemFor(const IDMItem::Handle& item) override
        {
            // Six pauses of 200 milliseconds are 1.2 seconds, as long as isBusy sleeps until its
            // source gives up. Here a text of the drag is read after each pause.
            for (int i = 0; i < 6; ++i) {
                std::this_thread::sleep_for(std::chrono::milliseconds(200));
                IDMItem::stringFromHandle(IStringHandle(item->dragItem()->types));
            }
            return IDMItemProviderFor::targetItemFor(item);
        }
    } provider;
    return take("offers", longText, &provider);
}

TEST("a target may take its time to read what is dragged")
{
    Display().run({offers}, {takesSlowly});
}

// Ends when its question has the keyboard, though the user has worked in the other program.
CHILD(asksAboutDrop)
{
    struct Doubtful : IDMMLEItem
    {
        using IDMMLEItem::IDMMLEItem;
        // The box is shown from within the drop, so the drop is still unanswered while the user
        // thread looks at who has the keyboard.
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
        CHECK(comesTrue([] { return isOnScreen("offers"); }));
        // This gives the keyboard to the source, so that the box has to win it from another
        // program.
        CHECK(userDoes("search --name '^offers$' windowactivate --sync"));
        dragFrom("offers");
        CHECK(userDoes("mouseup 3"));
        const bool isAnswered =
            comesTrue([] { return userDoes("getwindowfocus getwindowname | grep -q Question"); });
        // The main thread is still inside the box, so the process is ended from here without
        // waiting for it.
        _exit(isAnswered ? 0 : 1);
    });
    IApplication::current().run();
    return 1;
}

TEST("what a program asks about a drop from another one has the keyboard")
{
    const Display display;
    // Declared after the display, so it is destroyed first and the manager doesn't outlive its
    // server.
    std::optional<Process> manager;
    startManager(display, manager);
    display.run({offers}, {asksAboutDrop});
}

// "表" is 95 5C in its code page, "漢" 8A BF.
CHILD(offersJapanese)
{
    // The title is "漢" in this code page, and takesJapanese looks for it in its own. The second
    // byte of "表", 5C, is a backslash when bytes are read one by one.
    return offer("\x8A\xBF", IString("\x95\x5C\x8A\xBF").replicate(atoi(getenv("TIMES"))));
}

CHILD(takesJapanese) { return take("漢", IString("表漢").replicate(atoi(getenv("TIMES")))); }

CHILD(offersMore) { return offer("offers", "表é漢"); }
// There is no "é" in code page 932, so a question mark stands in its place and the letters around
// it stay whole.
CHILD(takesWhatItHas) { return take("offers", "\x95\x5C?\x8A\xBF"); }

TEST("a text loses what the code page of the other program lacks")
{
    Display().run({offersMore}, {takesWhatItHas, "ORVIK_CODEPAGE=932"});
}

TEST("text and titles are read by programs in other code pages")
{
    // 40 times two letters are 160 bytes in code page 932 and 240 in UTF-8, both below 256; 500
    // times are 2000 and 3000.
    for (const char* times : {"TIMES=40", "TIMES=500"})
        Display().run({offersJapanese, times, "ORVIK_CODEPAGE=932"}, {takesJapanese, times});
}

CHILD(dies)
{
    const Writer writer("offers", 50, "text");
    // The main thread may be in the middle of the drag, so another one ends the process. With
    // _exit no destructor runs that could take leave of the target.
    std::thread([] { _exit(comesTrue(isSigned) ? 0 : 1); }).detach();
    IApplication::current().run();
    return 1;
}

CHILD(forgets)
{
    const Writer writer("takes", 400, "");
    dragFrom("offers");
    CHECK(comesTrue(isOver));
    // The target gives the sign itself, since Display::run would give it only after this program
    // has ended. The button is still down, so no drop can end the operation instead.
    giveSign(getenv("SIGN"));
    return comesTrue([] { return !isOver(); }) ? 0 : 1;
}

TEST("a target hears of the end when the program dies that drags something over it")
{
    Display().run({dies}, {forgets});
}

CHILD(isBusy)
{
    const Writer writer("takes", 400, "");
    dragFrom("offers");
    CHECK(userDoes("mouseup 3 sleep 1.2")); // the source gives up waiting
    return comesTrue([] { return !isOver(); }) ? 0 : 1;
}

TEST("a program that was busy while something was dragged over it hears the drag in its order")
{
    Display().run({offers}, {isBusy});
}

CHILD(isBusyUntilTheEnd)
{
    const Writer writer("takes", 400, "");
    dragFrom("offers");
    giveSign(getenv("SIGN"));
    // Sleeps without handling messages until Display::run has removed the sign, which it does when
    // the source's process has ended. Only then does testRun let the window hear what has piled
    // up.
    while (isSigned())
        usleep(10'000);
    return testRun() ? 0 : 1;
}

TEST("a drag that is over with its program is nothing to a window that hears late")
{
    Display().run({offers}, {isBusyUntilTheEnd});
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
            // The drag runs within the handling of this message, so the other handlers go first
            // and the program ends after them. At the other messages it ends at once, without an
            // answer.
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
    const Writer writer("takes", 400, "");
    std::thread user([] { dragFrom("offers"); });
    CHECK(comesTrue(isOver));
    user.join();
    CHECK(userDoes("mouseup 3 sleep 0.2")); // the source is gone before the drop is looked at
    return comesTrue([] { return !isOver(); }) ? 0 : 1;
}

TEST("a drop fails when the program dies that it came from")
{
    for (const long last : {long{WM_BEGINDRAG}, long{WM_RENDERPREPARE}, long{WM_RENDER}}) {
        const check::Case label(last);
        // Program keeps only the pointer, so the string needs a name that lasts for the whole run.
        const std::string variable = "LAST=" + std::to_string(last);
        Display().run({diesAfterDrop, variable.c_str()}, {losesSource});
    }
}

// Begins as the one dies that it was started by, and gets its number when all others had their
// turn. Gives up after a while.
CHILD(takesThePlace)
{
    // The parent's number changes as soon as the parent has died.
    while (getppid() == atoi(getenv("PARENT")))
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    constexpr int otherNumbers = 124; // than those of the two that this is about
    for (int i = 0; i < otherNumbers; ++i) {
        // Each child takes one number and ends before the next one starts, so the numbers are used
        // up one after the other.
        if (fork() == 0)
            _exit(ownWindowProgram() == 0);
        wait(nullptr);
    }
    const IFrameWindow frame("next", 1);
    // Waits up to five seconds, with its window open, for asks to remove the sign. If asks is
    // still stuck then, the sign is removed here, so its own remove fails later and with it the
    // test.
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
            // Set before the fork, so that the child inherits it. The number has to be that of
            // this process, whose end the child waits for.
            setenv("PARENT", std::to_string(getpid()).c_str(), true);
            if (fork() == 0)
                execl("/proc/self/exe", "test", "--child", "takesThePlace", nullptr);
            _exit(0);
        }
    } end;
    IFrameWindow frame("asked", 1);
    end.handleEventsFor(&frame);
    // The number is written under another name and then renamed, so that asks can't find a sign
    // without a whole number in it.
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
    // The receiver exits instead of answering. This call has to return all the same, although a
    // new program may by then have the number of the old one.
    IWindowHandle(asked).sendEvent(0x1000);
    return remove(getenv("SIGN")); // the next one still waits for that
}

TEST("nobody waits for the answer of a program that died and was started again")
{
    const Display display;
    const std::string apart = "XDG_RUNTIME_DIR=" + std::string(display.folder); // disturbs nobody
    std::thread asked([&] { display.run({diesWhenAsked, apart.c_str()}); });
    display.run({asks, apart.c_str()});
    asked.join();
}
