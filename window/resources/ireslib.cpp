#include "ireslib.hpp"
#include "helpmodule.h"
#include "iapp.hpp"
#include "iexcept.hpp"
#include "igbcache.hpp"
#include "igbitmap.hpp"
#include "iwindow.hpp"
#include "platform/kernel/threads.h"
#include "platform/window/resources.h"
#include "tablelock.h"
#include <memory>

// ---- The library

IString IResourceLibrary::asString() const
{
    return "IResourceLibrary(Filename(" + fileName() + "))";
}
IString IResourceLibrary::asDebugInfo() const { return asString(); }

// The program's name as it was started.
IString IResourceLibrary::fileName() const
{
    return ICurrentApplication::processInfoBlock()->commandLine;
}

IBase::Boolean IResourceLibrary::isOpen() const { return true; }
IModuleHandle IResourceLibrary::handle() const { return {}; }

IPrivateResource& IResourceLibrary::tableLock()
{
    static IPrivateResource& lock = *new ITableLock;
    return lock;
}

// ---- Texts, menus, dialogs, tables

static AnchorBlock anchorBlock() { return WinQueryAnchorBlock(WINDOW_DESKTOP); }

static void throwNotLoaded(const char* call, unsigned long id, const ICaller& caller,
                           const char* file = "ireslib")
{
    IException::throwGUIError(IString(call) + "(IResourceId:" + IString(id) + ")",
                              IExceptionLocation::in(file, caller));
}

// In a buffer that is large enough.
template <class Load>
static std::unique_ptr<char[]> wholeText(const Load& load)
{
    for (unsigned long size = 100;; size *= 2) {
        std::unique_ptr<char[]> text(new char[size]);
        const unsigned long length = load(text.get(), size);
        if (!length)
            return nullptr;
        if (length < size - 2)
            return text; // a longer one may have been cut
    }
}

char* IResourceLibrary::loadText(Boolean fromStringTable, unsigned long id, char* buffer,
                                 unsigned long bufferSize, Boolean throwOnError) const
{
    const auto load = [&](char* text, unsigned long size) {
        return (fromStringTable ? WinLoadString : WinLoadMessage)(anchorBlock(), handle(), id, size,
                                                                  text);
    };
    char* text = !buffer ? wholeText(load).release() : load(buffer, bufferSize) ? buffer : nullptr;
    if (!text && throwOnError)
        throwNotLoaded(fromStringTable ? "WinLoadString" : "WinLoadMessage", id,
                       "IResourceLibrary::loadText(IBase::Boolean,unsigned long,char*,unsigned "
                       "long,IBase::Boolean) const");
    return text;
}

static IString takeText(char* text)
{
    const std::unique_ptr<char[]> owned(text);
    return text;
}

IString IResourceLibrary::loadString(unsigned long id) const
{
    return takeText(loadText(true, id, nullptr, 0, true));
}
IString IResourceLibrary::loadMessage(unsigned long id) const
{
    return takeText(loadText(false, id, nullptr, 0, true));
}
IString IResourceLibrary::tryToLoadString(unsigned long id) const
{
    return takeText(loadText(true, id, nullptr, 0, false));
}
IString IResourceLibrary::findString(unsigned long id) const { return tryToLoadString(id); }

IMenuHandle IResourceLibrary::loadMenu(unsigned long id, IWindow* owner) const
{
    const WindowHandle menu = WinLoadMenu(owner->handle(), handle(), id);
    if (!menu)
        throwNotLoaded("WinLoadMenu", id,
                       "IResourceLibrary::loadMenu(unsigned long,IWindow*) const");
    return menu;
}

IWindowHandle IResourceLibrary::loadDialog(unsigned long id, IWindow* parent, IWindow* owner,
                                           IWinProc* dialogProcedure, void* createParameters) const
{
    const WindowHandle dialog = WinLoadDlg(
        parent ? parent->handle() : IWindowHandle(WINDOW_DESKTOP),
        owner ? owner->handle() : IWindowHandle(), dialogProcedure, handle(), id, createParameters);
    if (!dialog)
        throwNotLoaded("WinLoadDlg", id,
                       "IResourceLibrary::loadDialog(unsigned long,IWindow*,IWindow*,IWinProc*,"
                       "void*) const");
    return dialog;
}

IAccelTblHandle IResourceLibrary::loadAccelTable(unsigned long id) const
{
    const AccelTableHandle table = WinLoadAccelTable(anchorBlock(), handle(), id);
    if (!table)
        throwNotLoaded("WinLoadAccelTable", id,
                       "IResourceLibrary::loadAccelTable(unsigned long) const");
    return table;
}

const IResourceLibrary& IResourceLibrary::loadHelpTable(IWindow* helpWindow, unsigned long id) const
{
    using Load = bool(WindowHandle help, uint32_t id, ModuleHandle module);
    static Load* const load = reinterpret_cast<Load*>(helpEntryPoint("Win32LoadHelpTable"));
    if (!load(helpWindow->handle(), id, handle()))
        throwNotLoaded("WinLoadHelpTable", id,
                       "IResourceLibrary::loadHelpTable(IWindow*,unsigned long) const");
    return *this;
}

// ---- Pictures

// The picture that an equal load brought before, else a new one.
template <class PictureHandle, class Load>
static PictureHandle sharedPicture(IGBitmapCache& table, unsigned long id, const IString& name,
                                   const ISize& size, const Load& load)
{
    IResourceLock lock(IResourceLibrary::tableLock());
    if (const IGBitmapCache::Entry* known = table.find(id, name, size))
        return known->handle;
    const unsigned long picture = load();
    if (picture)
        table.add(new IGBitmapCache::Entry(id, picture, name, size));
    return picture;
}

IPointerHandle IResourceLibrary::loadPointer(unsigned long id, Boolean shared) const
{
    const auto load = [&] { return WinLoadPointer(WINDOW_DESKTOP, handle(), id); };
    if (!shared)
        return load();
    return sharedPicture<IPointerHandle>(pointerRefTable(), id, fileName(), {}, load);
}

IPointerHandle IResourceLibrary::loadIcon(unsigned long id, Boolean shared) const
{
    IPointerHandle pointer = loadPointer(id, shared);
    if (!pointer)
        throwNotLoaded("ILOADPOINTER", id,
                       "IResourceLibrary::loadIcon(unsigned long,IBase::Boolean) const",
                       "ireslib3");
    return pointer;
}

IPointerHandle IResourceLibrary::loadMousePointer(unsigned long id, Boolean shared) const
{
    return loadIcon(id, shared);
}

IBitmapHandle IResourceLibrary::tryToLoadBitmap(unsigned long id, const ISize& size,
                                                Boolean shared) const
{
    const auto load = [&] { return IGBitmap::tryToLoadBitmap(id, handle(), size); };
    if (!shared)
        return load();
    return sharedPicture<IBitmapHandle>(bitmapRefTable(), id, fileName(), size, load);
}

IBitmapHandle IResourceLibrary::loadBitmap(unsigned long id, const ISize& size,
                                           Boolean shared) const
{
    IBitmapHandle bitmap = tryToLoadBitmap(id, size, shared);
    if (!bitmap)
        IException::throwGUIError(
            "GpiLoadBitmapId: " + IString(id) + " ",
            IExceptionLocation::in(
                "ireslib2",
                "IResourceLibrary::loadBitmap(unsigned long,const ISize&,IBase::Boolean) const"));
    return bitmap;
}

IBitmapHandle IResourceLibrary::tryToLoadBitmap(unsigned long id, Boolean shared) const
{
    return tryToLoadBitmap(id, {}, shared);
}
IBitmapHandle IResourceLibrary::loadBitmap(unsigned long id, Boolean shared) const
{
    return loadBitmap(id, {}, shared);
}

IBitmapHandle IResourceLibrary::systemBitmap(unsigned long id)
{
    const auto load = [=] { return WinGetSysBitmap(WINDOW_DESKTOP, id); };
    IBitmapHandle bitmap = sharedPicture<IBitmapHandle>(bitmapRefTable(), id, {}, {}, load);
    if (!bitmap)
        IException::throwGUIError(
            "IGETSYSBITMAP",
            IExceptionLocation::in("ireslib2", "IResourceLibrary::systemBitmap(unsigned long)"));
    return bitmap;
}

IPointerHandle IResourceLibrary::systemPointer(unsigned long id, Boolean copy, Boolean)
{
    const unsigned long pointer = WinQuerySysPointer(WINDOW_DESKTOP, id, copy);
    if (!pointer)
        IException::throwGUIError(
            "IQUERYSYSPOINTER",
            IExceptionLocation::in(
                "ireslib3",
                "IResourceLibrary::systemPointer(unsigned long,IBase::Boolean,IBase::Boolean)"));
    if (copy)
        pointerRefTable().add(new IGBitmapCache::Entry(id, pointer, {}));
    return pointer;
}

// ---- Their uses

IGBitmapCache& IResourceLibrary::bitmapRefTable()
{
    static IGBitmapCache& bitmaps = *new IGBitmapCache;
    return bitmaps;
}

IGBitmapCache& IResourceLibrary::pointerRefTable()
{
    static IGBitmapCache& pointers = *new IGBitmapCache;
    return pointers;
}

// ---- Uses

static unsigned long addUse(const IGBitmapCache& table, unsigned long picture)
{
    if (!picture)
        return 0;
    IResourceLock lock(IResourceLibrary::tableLock());
    IGBitmapCache::Entry* entry = table.findByHandle(picture);
    return entry ? ++entry->useCount : 0;
}

static unsigned long removeUse(IGBitmapCache& table, unsigned long picture,
                               bool (*destroy)(uint32_t), const char* failure,
                               const IExceptionLocation& location)
{
    if (!picture)
        return 0;
    IResourceLock lock(IResourceLibrary::tableLock());
    IGBitmapCache::Entry* entry = table.findByHandle(picture);
    if (!entry)
        return 0;
    if (entry->useCount > 1)
        return --entry->useCount;

    entry->useCount = 0;
    if (!destroy(picture))
        IException::throwGUIError(failure, location);
    table.remove(*entry);
    delete entry;
    return 0;
}

unsigned long IResourceLibrary::addRef(const IBitmapHandle& bitmap)
{
    return addUse(bitmapRefTable(), bitmap);
}

unsigned long IResourceLibrary::addRef(const IPointerHandle& pointer)
{
    return addUse(pointerRefTable(), pointer);
}

unsigned long IResourceLibrary::removeRef(const IBitmapHandle& bitmap)
{
    return removeUse(
        bitmapRefTable(), bitmap, GpiDeleteBitmap, "IDELETEBITMAP",
        IExceptionLocation::in("ireslib2", "IResourceLibrary::removeRef(const IBitmapHandle&)"));
}

unsigned long IResourceLibrary::removeRef(const IPointerHandle& pointer)
{
    return removeUse(
        pointerRefTable(), pointer, WinDestroyPointer, "IDESTROYPOINTER",
        IExceptionLocation::in("ireslib3", "IResourceLibrary::removeRef(const IPointerHandle&)"));
}

// ---- Identifiers

IResourceId::IResourceId(unsigned long id)
    : IResourceId(id, IApplication::current().userResourceLibrary())
{}

IString IResourceId::asString() const { return "IResourceId(Id(" + IString(number) + ")"; }

IString IResourceId::asDebugInfo() const
{
    return "IResourceId(Id(" + IString(number) + ")," + library->asDebugInfo() + ")";
}
