// Where texts, menus, dialogs, pictures and tables of keys come from: the program itself, or a
// loaded library (IDynamicLinkLibrary).
//
//   IResourceId title(310);
//   IString text = title.resourceLibrary().loadString(title);
#pragma once
#include "iguihndl.hpp"
#include "ipair.hpp"
#include "ireshndl.hpp"
#include "ivbase.hpp"

class IGBitmapCache;
class IPrivateResource;
class IWindow;

using IWinProc = unsigned long(std::uint32_t window, std::uint32_t eventId,
                               unsigned long parameter1, unsigned long parameter2);

class IResourceLibrary : public IVBase
{
public:
    IResourceLibrary() = default;
    IString asString() const override;
    IString asDebugInfo() const override;

    virtual IString fileName() const;
    virtual Boolean isOpen() const;
    virtual IModuleHandle handle() const;

    // These throw an IAccessError when there is no such resource.
    virtual IString loadString(unsigned long id) const;
    virtual IString loadMessage(unsigned long id) const;
    virtual IMenuHandle loadMenu(unsigned long id, IWindow* owner) const;
    // On the desktop, unless a parent is given.
    virtual IWindowHandle loadDialog(unsigned long id, IWindow* parent, IWindow* owner,
                                     IWinProc* dialogProcedure,
                                     void* createParameters = nullptr) const;
    virtual IAccelTblHandle loadAccelTable(unsigned long id) const;
    virtual const IResourceLibrary& loadHelpTable(IWindow* helpWindow, unsigned long id) const;
    // A picture that is shared is loaded once and goes with its last handle; one that is not
    // belongs to the caller. Size 0 by 0 is the picture's own.
    virtual IPointerHandle loadIcon(unsigned long id, Boolean shared = true) const;
    virtual IPointerHandle loadMousePointer(unsigned long id, Boolean shared = true) const;
    virtual IBitmapHandle loadBitmap(unsigned long id, Boolean shared = true) const;
    virtual IBitmapHandle loadBitmap(unsigned long id, const ISize& size,
                                     Boolean shared = true) const;

    // These answer an empty text or handle.
    virtual IString tryToLoadString(unsigned long id) const;
    virtual IString findString(unsigned long id) const; // the same
    virtual IPointerHandle loadPointer(unsigned long id, Boolean shared = true) const;
    virtual IBitmapHandle tryToLoadBitmap(unsigned long id, Boolean shared = true) const;
    virtual IBitmapHandle tryToLoadBitmap(unsigned long id, const ISize& size,
                                          Boolean shared = true) const;

    // Into the caller's buffer, cut to its size, or without one into a new buffer, the caller's to
    // delete[]. Null when there is no text.
    char* loadText(Boolean fromStringTable, unsigned long id, char* buffer,
                   unsigned long bufferSize, Boolean throwOnError) const;

    // The pictures of the system itself.
    static IBitmapHandle systemBitmap(unsigned long id);
    static IPointerHandle systemPointer(unsigned long id, Boolean copy = false, Boolean = true);

    // Uses of a shared picture, which goes with the last one. The count that is left, 0 for a
    // picture that is not shared.
    static unsigned long addRef(const IBitmapHandle& bitmap);
    static unsigned long addRef(const IPointerHandle& pointer);
    static unsigned long removeRef(const IBitmapHandle& bitmap);
    static unsigned long removeRef(const IPointerHandle& pointer);
    static IGBitmapCache& bitmapRefTable();
    static IGBitmapCache& pointerRefTable();
    // Guards the shared pictures and the loaded libraries.
    static IPrivateResource& tableLock();
};

// For calls that take a Boolean, too: without it, enumerators would be one.
template <class Number>
concept IResourceNumber = std::integral<Number> || std::is_enum_v<Number>;

// One resource: its number, and the library that has it.
class IResourceId : public IBase
{
public:
    // In the application's user resource library.
    IResourceId(unsigned long id);
    IResourceId(unsigned long id, const IResourceLibrary& library) : number(id), library(&library)
    {}

    unsigned long id() const { return number; }
    operator unsigned long() const { return number; }
    const IResourceLibrary& resourceLibrary() const { return *library; }
    IString asString() const;
    IString asDebugInfo() const;

private:
    unsigned long number;
    const IResourceLibrary* library;
};
