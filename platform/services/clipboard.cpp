/*
 * Keeps the program's clipboard and joins it to the one of the host. One thread at a time has it
 * open; what it changed is offered to other programs when it closes. An entry is either data or a
 * promise, which the owner window keeps when asked by message, or another program through the
 * host. When another program has filled the host's clipboard, its formats replace the entries here
 * as promises, and the data is fetched when it is first read.
 */
#include "platform/services/clipboard.h"
#include "platform/graphics/errors.h"
#include "platform/kernel/threads.h"
#include "platform/services/clipboardformats.h"
#include "platform/services/hostclipboard.h"
#include "platform/window/core/host.h"
#include "platform/window/messages/delivery.h"
#include <algorithm>
#include <atomic>
#include <chrono>
#include <mutex>
#include <stdlib.h>
#include <thread>
#include <unistd.h>

namespace {

struct Datum
{
    uint32_t format, form;
    MessageWord data; // 0: promised
};

struct Clipboard
{
    std::mutex lock;                  // never held while others are asked
    // 0 while it is closed. Atomic, as hasOpen() and followHost() read it without the lock.
    std::atomic<uint32_t> holder = 0; // the thread that has it open
    bool isChanged = false;           // by the holder
    WindowHandle owner = 0;
    WindowHandle keeper = 0; // the owner, while it is keeping promises
    std::vector<Datum> data;
    // Decides who keeps the promises: the other program if there are names here, else the owner.
    std::vector<std::string> foreignNames; // of the data that another program promises

    // Call it with the lock held, and don't use the pointer after that: the entries may move or
    // go.
    Datum* find(uint32_t format)
    {
        const auto found = std::ranges::find(data, format, &Datum::format);
        return found == data.end() ? nullptr : &*found;
    }
};

}

static Clipboard& clipboard()
{
    // Never destroyed, because the handlers for the end of threads and of the process still use
    // it.
    static Clipboard& only = *new Clipboard;
    return only;
}

static HostClipboard* hostClipboard()
{
    Host* host = screen().host;
    return host ? &host->clipboard() : nullptr;
}

// ---- The owner

static WindowHandle ownOwner()
{
    std::lock_guard guard(clipboard().lock);
    return clipboard().owner;
}

static void setOwner(WindowHandle window)
{
    {
        std::lock_guard guard(clipboard().lock);
        clipboard().owner = window;
    }
    if (HostClipboard* host = hostClipboard())
        host->setOwner(window);
}

bool WinSetClipbrdOwner(AnchorBlock, WindowHandle window)
{
    if (window && !WinQueryAnchorBlock(window))
        return fail(WINERR_INVALID_WINDOW);
    setOwner(window);
    return true;
}

WindowHandle WinQueryClipbrdOwner(AnchorBlock)
{
    const WindowHandle own = ownOwner();
    HostClipboard* const host = hostClipboard();
    // While the offer is this program's, or there is no host, its own owner is the answer, even if
    // that is 0. Only otherwise is the host asked for a foreign one.
    return own || !host || host->isOffered() ? own : host->owner();
}

// ---- Its contents come and go

static void freeAll(const std::vector<Datum>& data)
{
    for (const Datum& datum : data)
        freeClipboardData(datum.format, datum.form, datum.data);
}

static std::vector<Datum> promisedAs(const std::vector<std::string>& foreignNames)
{
    std::vector<Datum> data;
    // Several names can stand for one format, which is listed once. Nothing is fetched yet: the 0
    // marks each entry as a promise.
    for (const std::string& name : foreignNames)
        for (const uint32_t format : formatsOf(name))
            if (!std::ranges::count(data, format, &Datum::format))
                data.push_back(
                    {format, format == CLIPBOARD_BITMAP ? CLIPBOARD_HANDLE : CLIPBOARD_MEMORY, 0});
    return data;
}

// What was read stays until the clipboard is closed; the next who asks finds out.
static void makeWay(std::vector<std::string> foreignNames)
{
    std::vector<Datum> data = promisedAs(foreignNames);
    WindowHandle owner;
    {
        std::lock_guard guard(clipboard().lock);
        // followHost() has looked at the holder, too, but without the lock, and a thread may have
        // opened the clipboard since.
        if (clipboard().holder)
            return;
        // Now data has the old entries. They are freed, and the old owner is told, only after the
        // lock is free.
        std::swap(clipboard().data, data);
        owner = std::exchange(clipboard().owner, 0);
        clipboard().foreignNames = std::move(foreignNames);
    }
    freeAll(data);
    notifyWindow(owner, WM_DESTROYCLIPBOARD, 0, 0);
}

void dropOffer() { makeWay({}); }

// When another program has filled the clipboard, its formats are what there is now.
static void followHost()
{
    HostClipboard* host = hostClipboard();
    if (host && !host->isOffered() && !clipboard().holder)
        makeWay(host->formats());
}

// A program may end with its windows open. Its child, which has the display only by inheritance,
// leaves it alone.
static void endProcess()
{
    PendingException unheard;
    unheard.run([] {
        const WindowHandle owner = ownOwner();
        // The owner is asked to keep its promises only if its window belongs to the thread that
        // ends the process. This precedes the handing over, so that the data is there by then.
        if (owner && WinQueryAnchorBlock(owner) == currentThreadId())
            leaveClipboard(owner);
        handOverClipboard();
    });
}

static void offer(HostClipboard& host)
{
    static const pid_t program = getpid();
    // Being static, the handler is registered once, with the first offer. A forked child inherits
    // it, which is why it compares the process.
    [[maybe_unused]] static const int isReady = atexit([] {
        if (getpid() == program)
            endProcess();
    });
    host.offer();
}

// ---- Opening

static bool take()
{
    std::lock_guard guard(clipboard().lock);
    const uint32_t holder = clipboard().holder, self = currentThreadId();
    // A thread that has it open may open it again. Openings aren't counted, so the first close
    // ends them all.
    if (holder && holder != self)
        return false;
    clipboard().holder = self;
    return true;
}

static bool hasOpen() { return clipboard().holder == currentThreadId(); }

bool WinOpenClipbrd(AnchorBlock)
{
    using std::chrono::steady_clock, std::chrono::milliseconds;
    const auto end = steady_clock::now() + milliseconds(500);
    // Has to come before take(), since makeWay() changes nothing while there is a holder.
    followHost();
    while (!take()) {
        if (steady_clock::now() > end)
            return fail(WINERR_IN_USE);
        // The holder may be sending a message to a window of this thread, as WinEmptyClipbrd()
        // does to the owner. Without an answer it couldn't go on to close the clipboard, and both
        // would wait.
        serveSentMessages();
        std::this_thread::sleep_for(milliseconds(1));
    }
    return true;
}

// Others hear of new contents when they are complete: some fetch them at once.
bool WinCloseClipbrd(AnchorBlock)
{
    if (!hasOpen())
        return true;
    HostClipboard* host = hostClipboard();
    // The offer comes before the holder is cleared. In the other order a thread could open the
    // clipboard in between, find the host's contents foreign and replace the new data with them.
    if (std::exchange(clipboard().isChanged, false) && host)
        offer(*host);
    clipboard().holder = 0;
    return true;
}

// A thread may end with the clipboard open.
static void endThread(uint32_t) { WinCloseClipbrd(0); }
[[gnu::constructor]] static void watchThreads() { addThreadExitHook(endThread); }

bool WinEmptyClipbrd(AnchorBlock)
{
    if (!hasOpen())
        return fail(WINERR_NOT_FOUND);
    // Sent without the lock and while the entries are still there, as the owner may call the
    // clipboard in its answer.
    if (const WindowHandle owner = ownOwner())
        WinSendMsg(owner, WM_DESTROYCLIPBOARD, 0, 0);
    std::vector<Datum> old;
    {
        std::lock_guard guard(clipboard().lock);
        old = std::exchange(clipboard().data, {});
        clipboard().foreignNames.clear();
    }
    setOwner(0);
    freeAll(old);
    // Emptying is a change as well, so closing offers the clipboard even if nothing was added.
    clipboard().isChanged = true;
    return true;
}

// ---- Promises

// While the owner answers, it may add data without having the clipboard open.
class Keeping
{
public:
    Keeping()
    {
        std::lock_guard guard(clipboard().lock);
        owner = clipboard().owner;
        // The former keeper is put back at the end, so that one promise can be kept while another
        // is.
        before = std::exchange(clipboard().keeper, owner);
    }
    ~Keeping()
    {
        std::lock_guard guard(clipboard().lock);
        clipboard().keeper = before;
    }
    Keeping(const Keeping&) = delete;

    WindowHandle owner, before;
};

static void storeIfPromised(uint32_t format, MessageWord data)
{
    std::lock_guard guard(clipboard().lock);
    // The data was awaited without the lock, so the entry is looked up anew. It is filled only if
    // it is still there and still a promise.
    if (Datum* datum = clipboard().find(format); datum && !datum->data)
        datum->data = data;
}

// Who was kept waiting for one name does not try the others, too.
static void fetch(uint32_t format, uint32_t form, const std::vector<std::string>& offered)
{
    using std::chrono::steady_clock, std::chrono::seconds;
    const auto end = steady_clock::now() + seconds(2);
    for (const std::string& name : travelNames(format, form)) {
        // Looked at between two names only, so a single slow answer can take longer than the 2
        // seconds.
        if (steady_clock::now() > end)
            return;
        const bool isOffered = std::ranges::count(offered, name);
        if (const auto data = isOffered ? hostClipboard()->data(name) : std::nullopt)
            return storeIfPromised(format, unpacked(format, name, *data));
    }
}

// Sees to it that the format has data, if anyone can supply it. Does nothing for a format that is
// absent or has its data. It reports no result: callers look the entry up again and must expect
// that it is still 0.
static void keepPromise(uint32_t format)
{
    std::vector<std::string> foreignNames;
    uint32_t form;
    {
        std::lock_guard guard(clipboard().lock);
        const Datum* datum = clipboard().find(format);
        if (!datum || datum->data)
            return;
        // Copied, because the other program or the owner is asked without the lock.
        foreignNames = clipboard().foreignNames;
        form = datum->form;
    }
    if (!foreignNames.empty())
        return fetch(format, form, foreignNames);
    const Keeping keeping;
    // The owner answers with WinSetClipbrdData(), which mayAdd() allows it while keeping lasts.
    WinSendMsg(keeping.owner, WM_RENDERFMT, format, 0);
}

static bool hasPromised(WindowHandle window)
{
    std::lock_guard guard(clipboard().lock);
    return clipboard().owner == window && clipboard().foreignNames.empty() &&
           std::ranges::count(clipboard().data, MessageWord{}, &Datum::data);
}

// For a window that gives up the clipboard: it may first turn all its promises into data, which
// then outlasts it.
void leaveClipboard(WindowHandle window)
{
    if (hasPromised(window)) {
        const Keeping keeping;
        WinSendMsg(window, WM_RENDERALLFMTS, 0, 0);
    }
    // Asked again, as the owner may have changed while the message was answered.
    if (ownOwner() != window)
        return;
    setOwner(0);
    std::lock_guard guard(clipboard().lock);
    // Promises still open have nobody left to keep them and go. Those of another program don't
    // depend on this window and stay.
    if (clipboard().foreignNames.empty())
        std::erase_if(clipboard().data, [](const Datum& datum) { return !datum.data; });
}

void handOverClipboard()
{
    HostClipboard* host = hostClipboard();
    if (host && host->isOffered() && !offeredFormats().empty())
        host->leave();
}

// ---- Its data

static bool mayAdd()
{
    WindowHandle keeper;
    {
        std::lock_guard guard(clipboard().lock);
        if (hasOpen())
            return true;
        keeper = clipboard().keeper;
    }
    // Any window of the keeper's thread will do, as the thread is what is compared.
    return keeper && WinQueryAnchorBlock(keeper) == currentThreadId();
}

// Adds or replaces the entry of a format; data of 0 makes it a promise of the owner.
bool WinSetClipbrdData(AnchorBlock, MessageWord data, uint32_t format, uint32_t form)
{
    if (!format || (form != CLIPBOARD_MEMORY && form != CLIPBOARD_HANDLE))
        return fail(WINERR_INVALID_PARAMETER);
    if (!mayAdd())
        return fail(WINERR_NOT_FOUND);

    Datum old{};
    {
        std::lock_guard guard(clipboard().lock);
        std::vector<Datum>& all = clipboard().data;
        // With the first data of its own the program takes over the contents. What was already
        // fetched stays, but open foreign promises go, since without the names the owner would be
        // asked for them.
        if (!std::exchange(clipboard().foreignNames, {}).empty())
            std::erase_if(all, [](const Datum& datum) { return !datum.data; });
        if (Datum* datum = clipboard().find(format))
            old = std::exchange(*datum, {format, form, data});
        else
            all.push_back({format, form, data});
    }
    // Setting the same data again must not free it, for it is now the entry's.
    if (old.data != data)
        freeClipboardData(old.format, old.form, old.data);
    // An owner that keeps a promise without having it open adds nothing new to what was offered,
    // so no further offer is due.
    if (hasOpen())
        clipboard().isChanged = true;
    return true;
}

MessageWord WinQueryClipbrdData(AnchorBlock, uint32_t format)
{
    if (!hasOpen())
        return fail(WINERR_NOT_FOUND);
    // Called before the lock is taken, because the owner needs that lock to deliver. The result is
    // still the clipboard's: emptying or refilling it frees the data.
    keepPromise(format);
    std::lock_guard guard(clipboard().lock);
    const Datum* datum = clipboard().find(format);
    return datum ? datum->data : 0;
}

bool WinQueryClipbrdFmtInfo(AnchorBlock, uint32_t format, uint32_t* form)
{
    followHost();
    std::lock_guard guard(clipboard().lock);
    const Datum* datum = clipboard().find(format);
    if (datum && form)
        *form = datum->form;
    // A promise counts as present, and asking for its form doesn't fetch it.
    return datum;
}

uint32_t WinEnumClipbrdFmts(AnchorBlock, uint32_t previous)
{
    // Only at the start, so that the walk itself doesn't exchange the list under way.
    if (!previous)
        followHost();
    std::lock_guard guard(clipboard().lock);
    const std::vector<Datum>& all = clipboard().data;
    auto next = all.begin();
    if (previous) {
        next = std::ranges::find(all, previous, &Datum::format);
        if (next != all.end())
            ++next;
    }
    return next == all.end() ? 0 : next->format;
}

// ---- For other programs

std::vector<std::string> offeredFormats()
{
    // Promises are named like data, so other programs can ask for what doesn't exist yet.
    std::lock_guard guard(clipboard().lock);
    std::vector<std::string> names;
    for (const Datum& datum : clipboard().data)
        std::ranges::move(travelNames(datum.format, datum.form), std::back_inserter(names));
    return names;
}

static uint32_t offeredFormat(const std::string& name)
{
    std::lock_guard guard(clipboard().lock);
    for (const Datum& datum : clipboard().data)
        if (std::ranges::count(travelNames(datum.format, datum.form), name))
            return datum.format;
    return 0;
}

std::optional<std::string> offeredData(const std::string& name)
{
    const uint32_t format = offeredFormat(name);
    // May wait for the owner's answer. If no entry goes by that name the format is 0, which
    // WinSetClipbrdData() refuses, so nothing is found and the answer is empty.
    keepPromise(format);
    std::lock_guard guard(clipboard().lock);
    const Datum* datum = clipboard().find(format);
    // Packed under the lock, so that no other thread can replace and free the data meanwhile.
    return datum && datum->data ? packed(format, name, datum->data) : std::nullopt;
}
