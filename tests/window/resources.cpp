/*
 * Checks how texts, menus, dialogs, tables of keys and pictures are loaded from the program or a
 * library, and who owns them afterwards. Failing loads go through failureOf, which turns the
 * exception into a text that a table of cases can compare. Shared pictures and libraries are
 * counted by the objects that hold them; the tests keep plain numbers beside these, which hold no
 * reference, to ask later whether the thing still exists. The last tests change the current
 * application, one object for the whole process, and so set its libraries back to null.
 */
#include "platform/window/resources.h"
#include "check.h"
#include "iapp.hpp"
#include "idynlib.hpp"
#include "iexcept.hpp"
#include "igbcache.hpp"
#include "igbitmap.hpp"
#include "igrafctx.hpp"
#include "igshapes.hpp"
#include "ireslib.hpp"
#include "platform/graphics/graphics.h"
#include "platform/kernel/modules.h"
#include "testwindow.h"
#include <cstdlib>
#include <cstring>
#include <functional>
#include <unistd.h>

static const IResourceLibrary program;

// Gives the text of the IAccessError that the action throws, copied before the exception is gone,
// or "(none)" if it throws nothing. An exception of another type passes through to the test.
static std::string failureOf(const std::function<void()>& action)
{
    try {
        action();
    } catch (const IAccessError& error) {
        return error.text();
    }
    return "(none)";
}
static bool startsWith(const std::string& text, const char* start)
{
    return text.compare(0, strlen(start), start) == 0;
}

TEST("texts of any length come whole, and into a buffer of the caller's cut")
{
    CHECK_EQUAL(program.loadString(1), "Sales");
    CHECK_EQUAL(program.loadMessage(1), "List %1 is empty.");
    // Each of these texts has its own length as its number and ends in a digit derived from it: 97
    // gives '6', 250 gives '9'. IString counts from 1, so text[length] is the last character, and
    // a text cut short would show.
    for (unsigned length : {97, 98, 99, 250}) {
        const IString text = program.loadString(length);
        CHECK_EQUAL(text.length(), length);
        CHECK_EQUAL(text[length], static_cast<char>('0' + (length - 1) % 10));
    }
    char buffer[4];
    // Four bytes hold three characters and the closing zero, so "Sales" is cut to "Sal".
    CHECK(program.loadText(true, 1, buffer, sizeof buffer, true) == buffer);
    CHECK_EQUAL(buffer, "Sal");
    CHECK_EQUAL(program.tryToLoadString(77), "");
    CHECK(!program.loadText(false, 77, nullptr, 0, false));
}

TEST("what is missing is told by the call and the number")
{
    TestWindow window;
    const struct
    {
        std::function<void()> load;
        const char* failure;
    } cases[] = {
        {[] { program.loadString(77); }, "WinLoadString(IResourceId:77)"},
        {[] { program.loadMessage(77); }, "WinLoadMessage(IResourceId:77)"},
        {[&] { program.loadMenu(77, &window); }, "WinLoadMenu(IResourceId:77)"},
        {[&] { program.loadDialog(77, nullptr, &window, WinDefDlgProc); },
         "WinLoadDlg(IResourceId:77)"},
        {[] { program.loadAccelTable(77); }, "WinLoadAccelTable(IResourceId:77)"},
        {[] { program.loadIcon(77); }, "ILOADPOINTER(IResourceId:77)"},
        {[] { program.loadMousePointer(77, false); }, "ILOADPOINTER(IResourceId:77)"},
        {[] { program.loadBitmap(77); }, "GpiLoadBitmapId: 77 "},
        {[] { IResourceLibrary::systemBitmap(9999); }, "IGETSYSBITMAP"},
        {[] { IResourceLibrary::systemPointer(9999); }, "IQUERYSYSPOINTER"},
    };
    for (const auto& one : cases) {
        check::Case name(one.failure);
        // Only the start is compared, so a case names the failing call and the number but not the
        // details that may follow.
        CHECK(startsWith(failureOf(one.load), one.failure));
    }
    // These two ways of loading report a missing picture with an empty handle instead of an
    // exception.
    CHECK(!program.loadPointer(77) && !program.tryToLoadBitmap(77));
}

TEST("menus, dialogs and tables of keys are made for a window")
{
    TestWindow window;
    CHECK(IWindowHandle(program.loadMenu(1, &window)).isValid());
    const IWindowHandle dialog = program.loadDialog(1, nullptr, nullptr, WinDefDlgProc);
    // With no parent given, the dialog becomes a child of the desktop, so no other window takes it
    // along and the test destroys it itself.
    CHECK_EQUAL(WinQueryWindow(dialog, QW_PARENT), WINDOW_DESKTOP);
    WinDestroyWindow(dialog);

    const IAccelTblHandle first = program.loadAccelTable(1), second = program.loadAccelTable(2);
    window.setAcceleratorHandle(first).setAcceleratorHandle(second);
    // Asked without a buffer, WinCopyAccelTable gives the size of a table, so 0 means that the
    // table is gone. Setting the second table has destroyed the first.
    CHECK_EQUAL(WinCopyAccelTable(first, nullptr, 0), 0);
    CHECK(WinCopyAccelTable(second, nullptr, 0) && window.acceleratorHandle() == second);
    // Setting the table that is already set must not destroy it as the old one.
    window.setAcceleratorHandle(second);
    CHECK(WinCopyAccelTable(second, nullptr, 0));

    const IAccelTblHandle foreign = program.loadAccelTable(1);
    // This call goes past the window object. The object must still report the table that is really
    // set, leave the second one alone, and destroy the foreign one when an empty handle replaces
    // it.
    WinSetAccelTable(0, foreign, window.handle());
    CHECK(window.acceleratorHandle() == foreign && WinCopyAccelTable(second, nullptr, 0));
    window.setAcceleratorHandle({});
    CHECK(!WinCopyAccelTable(foreign, nullptr, 0) && !window.acceleratorHandle());
}

TEST("what a resource's picture leaves out is white until its bitmap has a transparent colour")
{
    // Draws the bitmap over a blue sheet and reads the last pixel of row 0, so a corner the
    // picture leaves out shows either its own colour or the blue below.
    const auto corner = [](const IGBitmap& bitmap) {
        IGraphicContext sheet(ISize(9, 9));
        sheet.setDrawOperation(IGraphicBundle::fill).setFillColor(IColor(0, 0, 255));
        sheet.draw(IGRectangle(IRectangle(0, 0, 8, 8)));
        bitmap.drawOn(sheet);
        const PelPoint point{static_cast<std::int32_t>(bitmap.size().width()) - 1, 0};
        return GpiQueryPel(sheet.handle(), &point);
    };
    IGBitmap bitmap(program.loadBitmap(1));
    CHECK_EQUAL(corner(bitmap), 0xFFFEFF);
    bitmap.setTransparentColor(IColor(255, 0, 255));
    CHECK_EQUAL(corner(bitmap), 0x0000FF);
    // The transparent colour must survive the change of size; at 4 by 4 the pixel read is at x =
    // 3.
    CHECK_EQUAL(corner(bitmap.sizeTo({4, 4})), 0x0000FF);
}

// Both overloads ask the system itself about the handle, not the table of shared pictures, so they
// also notice a picture deleted elsewhere.
static bool exists(const IBitmapHandle& bitmap)
{
    BitmapHeaderShort header{};
    return GpiQueryBitmapParameters(bitmap, &header);
}
static bool exists(const IPointerHandle& pointer)
{
    PointerInfo info;
    return WinQueryPointerInfo(pointer, &info);
}

// Loads with and without sharing, and what becomes of the pictures.
template <class Handle, class Load>
static void checkSharing(const Load& load)
{
    // A plain number counts as no reference, so it can outlive the handles without keeping the
    // picture.
    unsigned long shared;
    {
        const Handle one = load(true);
        shared = one;
        // The second load finds the same picture, and its temporary handle gives its reference
        // back at the end of the statement, which leaves the count at 1.
        CHECK(one && load(true) == one);
        Handle copy = one;
        // The copy makes the count 2. Assigning a handle to itself must leave it there, so addRef
        // gives 3 and removeRef 2 again.
        copy = *&copy;
        CHECK_EQUAL(IResourceLibrary::addRef(one), 3);
        CHECK_EQUAL(IResourceLibrary::removeRef(one), 2);
        const Handle own = load(false);
        CHECK(own != one);
        // The copy lets go of the shared picture here, so the count falls from 2 to 1 and the next
        // addRef gives 2.
        copy = own;
        CHECK_EQUAL(IResourceLibrary::addRef(one), 2);
        CHECK_EQUAL(IResourceLibrary::removeRef(one), 1);
        // A picture loaded without sharing is not in the table, so there is no count to raise and
        // the answer is 0.
        CHECK_EQUAL(IResourceLibrary::addRef(own), 0);
        shared = one;
        CHECK(exists(one));
    }
    CHECK(!exists(Handle(shared)));
}

TEST("a shared picture is loaded once and goes with its last handle; others are the caller's")
{
    TestWindow window;
    checkSharing<IBitmapHandle>([](bool shared) { return program.loadBitmap(1, shared); });
    checkSharing<IPointerHandle>([](bool shared) { return program.loadIcon(1, shared); });

    const IBitmapHandle small = program.loadBitmap(1, {5, 5}),
                        large = program.loadBitmap(1, {9, 9});
    // The size is part of what makes a picture the same: equal sizes share one bitmap, different
    // sizes do not.
    CHECK(small != large && program.loadBitmap(1, {5, 5}) == small);

    unsigned long own;
    {
        // The temporary handle is gone after this line, but an unshared bitmap does not go with
        // it; the test must delete it below.
        own = program.loadBitmap(1, false);
    }
    CHECK(exists(IBitmapHandle(own)) && GpiDeleteBitmap(own));
}

TEST("the system's pictures are shared, its pointers the system's own unless copied")
{
    TestWindow window;
    unsigned long bitmap;
    {
        const ISystemBitmapHandle folder(ISystemBitmapHandle::folder);
        bitmap = folder;
        CHECK(ISystemBitmapHandle(ISystemBitmapHandle::folder) == folder && exists(folder));
        CHECK(ISystemBitmapHandle(ISystemBitmapHandle::sizeBox) != folder);
        CHECK(IResourceLibrary::bitmapRefTable().findByHandle(bitmap)->id == SYSBITMAP_FOLDER);
    }
    CHECK(!exists(IBitmapHandle(bitmap)) &&
          !IResourceLibrary::bitmapRefTable().findByHandle(bitmap));

    unsigned long pointer, copy;
    {
        const ISystemPointerHandle move(ISystemPointerHandle::move),
            ownMove(ISystemPointerHandle::move, true);
        pointer = move;
        copy = ownMove;
        CHECK(pointer != copy);
    }
    // The system's own pointer outlives its handle, while the copy made with true is destroyed
    // with its last one.
    CHECK(exists(IPointerHandle(pointer)) && !exists(IPointerHandle(copy)));
    CHECK_EQUAL(pointer, WinQuerySysPointer(WINDOW_DESKTOP, POINTER_MOVE, false));
}

TEST("a picture that can't be deleted stays in its table, and its handle goes quietly")
{
    TestWindow window;
    unsigned long bitmap;
    {
        const IBitmapHandle selected = program.loadBitmap(1);
        bitmap = selected;
        // Deletes the bitmap behind the handle's back, so the deletion fails when the handle goes
        // at the end of the block.
        CHECK(GpiDeleteBitmap(bitmap));
    }
    IGBitmapCache& cache = IResourceLibrary::bitmapRefTable();
    IGBitmapCache::Entry* entry = cache.findByHandle(bitmap);
    // The entry stays in the table with a count of 0.
    CHECK(entry && entry->useCount == 0);
    IGBitmapCache::Entry equal(entry->id, entry->handle, entry->name);
    cache.add(&equal);
    // Two equal entries are in the table now. Removing one must take out just that entry and leave
    // the other to be found by name.
    cache.remove(*entry);
    CHECK(cache.findByName(equal.name) == &equal && cache.find(1, equal.name) == &equal);
    // This entry lives on the stack and must leave the table before the test returns. Since remove
    // only unlinks, the first entry is deleted by hand below.
    cache.remove(equal);
    CHECK(!cache.findByHandle(bitmap));
    delete entry;
}

static std::string moduleState()
{
    const char* state = std::getenv("TEST_MODULE");
    return state ? state : "";
}

TEST("a library is loaded once however many objects name it, and freed with the last one")
{
    {
        IDynamicLinkLibrary one("TestModule");
        CHECK(one.isOpen() && moduleState() == "attached");
        IDynamicLinkLibrary other(one.handle()), copy(other);
        IDynamicLinkLibrary none(nullptr);
        CHECK(!none.isOpen() && !none.handle() && none.loadString(1) == program.loadString(1));
        none = copy;
        none = *&none;
        // The four objects one, other, copy and none hold the library, as assigning none to itself
        // changes nothing; so addRef gives 5 and removeRef goes back to 4.
        CHECK_EQUAL(IDynamicLinkLibrary::addRef(one.handle()), 5);
        CHECK_EQUAL(IDynamicLinkLibrary::removeRef(one.handle()), 4);
        none = IDynamicLinkLibrary(nullptr);
        CHECK_EQUAL(one.loadString(7), "seven");
        CHECK(one.asString() == "IDynamicLinkLibrary(Filename(" + one.fileName() + "))");
        CHECK(one.fileName().includes("TestModule"));
    }
    CHECK_EQUAL(moduleState(), "detached");
    CHECK_EQUAL(IDynamicLinkLibrary::addRef(IModuleHandle(12345)), 0);

    // Opened by its handle, a library stays.
    ModuleHandle loaded;
    CHECK_EQUAL(DosLoadModule(nullptr, 0, "TestModule", &loaded), 0);
    // The temporary object ends at once and gives back only what it took, so the reference from
    // DosLoadModule keeps the module attached.
    IDynamicLinkLibrary{IModuleHandle(loaded)};
    CHECK_EQUAL(moduleState(), "attached");
}

TEST("functions are found by name, by the name in capitals and by number")
{
    const IDynamicLinkLibrary library("TestModule");
    using Function = int(int);
    auto call = [](void* address, int value) {
        return reinterpret_cast<Function*>(address)(value);
    };
    CHECK_EQUAL(call(library.procAddress("timesTwo"), 4), 8);
    // There is no function under this spelling; the search finds it by the name in capitals.
    // isEntryPoint32Bit does not search that way, so the same name fails in the cases below.
    CHECK_EQUAL(call(library.procAddress("Negate"), 4), -4);
    CHECK_EQUAL(call(library.procAddress(306ul), 4), 8);
    CHECK(library.isEntryPoint32Bit("timesTwo") && library.isEntryPoint32Bit(306ul));

    const struct
    {
        std::function<void()> action;
        const char* failure;
    } cases[] = {
        {[&] { library.procAddress("absent"); }, "DosQueryProcAddr: absent"},
        {[&] { library.procAddress(5ul); }, "DosQueryProcAddr #: 5"},
        {[&] { library.isEntryPoint32Bit("Negate"); }, "DosQueryProcType: Negate"},
        {[&] { library.isEntryPoint32Bit(5ul); }, "DosQueryProcType #: 5"},
        {[] { IDynamicLinkLibrary("nowhere"); }, "DosLoadModule : nowhere"},
        {[] { IDynamicLinkLibrary(IModuleHandle(12345)); }, "DosQueryModuleName"},
    };
    for (const auto& one : cases) {
        check::Case name(one.failure);
        CHECK(startsWith(failureOf(one.action), one.failure));
    }
}

TEST("a library that can't be freed is no reason to end the program")
{
    // The count is already down when the temporary object is destroyed, so its destructor has
    // nothing left to free and must not throw.
    IDynamicLinkLibrary("testpictures").removeRef();
    {
        const IDynamicLinkLibrary library("testpictures"), other(library);
        // Takes the module away from under both objects, whose destructors must bear that. The
        // library can be loaded anew afterwards.
        DosFreeModule(library.handle());
    }
    CHECK_EQUAL(IDynamicLinkLibrary("testpictures").loadString(100), "Pictures");
}

TEST("the application has arguments, and libraries that resources come from")
{
    ICurrentApplication& application = IApplication::current();
    CHECK(&application == &IApplication::current() &&
          application.id().value() == static_cast<unsigned long>(getpid()));
    char first[] = "sales", second[] = "--all";
    char* arguments[] = {first, second};
    application.setArgs(2, arguments);
    CHECK_EQUAL(application.argc(), 2);
    CHECK_EQUAL(application.argv(1), "--all");
    CHECK(application.argv(2) == "" && application.argv(-1) == "");
    application.setArgs(0, nullptr);
    CHECK(application.argc() == 0 && application.argv(0) == "");

    CHECK(!application.userResourceLibrary().handle());
    CHECK_EQUAL(IResourceId(1).resourceLibrary().loadString(1), "Sales");
    CHECK_EQUAL(IResourceId(1).asString(), "IResourceId(Id(1)");
    application.setUserResourceLibrary("testpictures");
    const IResourceId pictures(100);
    CHECK_EQUAL(pictures.resourceLibrary().loadString(pictures), "Pictures");
    application.setUserResourceLibrary(nullptr);

    application.setPriority(IApplication::noChange);
    application.adjustPriority(0, true);
    // No process has this number, so even a change by 0 fails, while the same call for the current
    // process passes.
    CHECK_THROWS(IAccessError, IApplication(IProcessId(0x7FFFFFFF)).adjustPriority(0));
}

TEST("the library's own resources come from where the environment says")
{
    ICurrentApplication& application = IApplication::current();
    setenv("ORVIK RESLIB", "nowhere", true);
    CHECK_THROWS(IAccessError, application.resourceLibrary());
    // The failed load above must not be remembered: the variable is read again and the library
    // then found is kept for later calls.
    setenv("ORVIK RESLIB", "testpictures", true);
    IResourceLibrary& library = application.resourceLibrary();
    CHECK(library.loadString(100) == "Pictures" && &library == &application.resourceLibrary());
    // Null means the program's own resources, even though the variable still names another
    // library.
    application.setResourceLibrary(nullptr);
    CHECK_EQUAL(application.resourceLibrary().loadString(1), "Sales");
}
