// An object that containers show. Programs derive theirs from it.
//
// Objects live in the memory of the window system's records, so they are made by new: each alone,
// or many at once with an ICnrAllocator. One object may be in several containers; none of them owns
// it. Deleting it takes it out of all of them and deletes its descendants.
//
// Only the thread of its containers uses an object. Another one tells the window what has changed,
// by postEvent(): if it deleted an object that the user edits, both threads would hang.
//
//   struct Customer : ICnrObj
//   {
//       explicit Customer(const char* name) : ICnrObj(name) {}
//       IString town;
//   };
//   auto* ada = new Customer("Ada");
#pragma once
#include "iguihndl.hpp"
#include "ireshndl.hpp"
#include "ivbase.hpp"
#include <new>

class ICnrAllocator;
class ICnrCtl;
class IResourceId;
struct RecordCore;

class ICnrObj : public IVBase
{
public:
    ICnrObj();
    explicit ICnrObj(const IString& iconText, unsigned long iconId = 0);
    ICnrObj(const IString& iconText, const IResourceId& icon);
    ICnrObj(const IString& iconText, const IPointerHandle& icon);
    ICnrObj(const IResourceId& iconText, const IResourceId& icon);
    ICnrObj(const ICnrObj& other);
    ICnrObj& operator=(const ICnrObj&) = delete;
    ~ICnrObj() override;

    static void* operator new(std::size_t size) { return newRecord(size); }
    static void* operator new(std::size_t size, ICnrAllocator& allocator);
    static void* operator new(std::size_t size, const char* file, std::size_t line,
                              ICnrAllocator& allocator);
    static void operator delete(ICnrObj* object, std::destroying_delete_t);
    static void operator delete(void* object);
    static void operator delete(void* object, ICnrAllocator& allocator);
    static void operator delete(void* object, const char* file, std::size_t line,
                                ICnrAllocator& allocator);
    // A record with room for an object, which is to be constructed at the address.
    static void* newRecord(std::size_t size);
    static void deleteRecord(void* object);

    // What icon, name and text views show: texts on one line, but on two below an icon. While
    // refreshing is on, containers show a change at once, and that the object has come or gone.
    virtual void setIcon(const IPointerHandle& icon);
    virtual void setIcon(const IResourceId& icon);
    virtual void setIcon(unsigned long iconId);
    virtual void setIconText(const char* iconText);
    virtual void setIconText(const IString& iconText);
    virtual void setIconText(const IResourceId& iconText);
    virtual IPointerHandle icon() const;
    virtual IString iconText() const;
    virtual void enableRefresh(Boolean enable = true) { set(refreshIsOff, !enable); }
    virtual void disableRefresh() { set(refreshIsOff); }
    virtual Boolean isRefreshOn() const { return !is(refreshIsOff); }

    // In one container, or in all that hold the object.
    virtual void setInUse(Boolean inUse = true, ICnrCtl* container = nullptr);
    virtual void removeInUse(ICnrCtl* container = nullptr);
    virtual void enableDataUpdate(Boolean enable = true, ICnrCtl* container = nullptr);
    virtual void disableDataUpdate(ICnrCtl* container = nullptr);
    virtual void enableDrop(Boolean enable = true, ICnrCtl* container = nullptr);
    virtual void disableDrop(ICnrCtl* container = nullptr);
    virtual void show(Boolean show = true, ICnrCtl* container = nullptr);
    virtual void hide(ICnrCtl* container = nullptr);
    virtual void refresh(ICnrCtl* container = nullptr, Boolean immediate = false);
    virtual Boolean isInUse(ICnrCtl* container = nullptr) const;
    virtual Boolean isWriteable(ICnrCtl* container = nullptr) const;
    virtual Boolean isReadOnly(ICnrCtl* container = nullptr) const;
    virtual Boolean isDropOnAble(ICnrCtl* container = nullptr) const;
    virtual Boolean isVisible(ICnrCtl* container = nullptr) const;

    // An open object is in use.
    virtual void setOpen(Boolean open = true);
    virtual void setClosed();
    virtual Boolean isOpen() const;

    // What the user does with it in a container with an ICnrHandler. Entering opens it.
    virtual void handleOpen(ICnrCtl* container);
    virtual void handleInUse(ICnrCtl*, Boolean /*inUse*/) {}
    virtual void handleCursored(ICnrCtl*, Boolean /*cursored*/) {}
    virtual void handleSelected(ICnrCtl*, Boolean /*selected*/) {}
    virtual void handleCollapsed(ICnrCtl*) {}
    virtual void handleExpanded(ICnrCtl*) {}
    virtual unsigned long helpId() const { return 0; }

    // A new object for copies in containers. Classes with members of their own override it: those
    // that don't can't be copied.
    virtual ICnrObj* objectCopy();

    static Boolean isEqual(const ICnrObj* one, const ICnrObj* other) { return one == other; }

    // The record in front of the object, for those who talk to the window system.
    RecordCore* recordCore() const { return record; }

protected:
    virtual void setEmphasis(unsigned long emphasis, Boolean on = true,
                             ICnrCtl* container = nullptr);
    virtual void setAttributes(unsigned long attributesToClear, unsigned long attributesToSet,
                               ICnrCtl* container = nullptr);
    virtual Boolean hasAttributes(unsigned long attributes, ICnrCtl* container = nullptr) const;
    virtual void increaseUseCount() { ++useCount; } // the containers that hold it
    virtual void decreaseUseCount() { --useCount; }
    virtual void setRecord(void* newRecord);
    virtual void initialize();

private:
    friend class ICnrCtl;
    friend class ICnrCtlSet;
    friend class IDMCnrItem;

    enum Flag : std::uint32_t {
        hasHadChildren = 0x1,
        refreshIsOff = 0x2,
        hasOwnMembers = 0x4, // its class has
        isEnding = 0x8,
        isEndingWithOthers = 0x10, // who deletes them refreshes the containers
        leavesRecord = 0x20,       // to the container, which frees it
        wasDragged = 0x40          // unlike one that is made in its memory during the drag
    };
    bool is(Flag flag) const { return flags & flag; }
    void set(Flag flag, bool on = true) { flags = on ? flags | flag : flags & ~flag; }

    IString& recordText() const;
    IPointerHandle& recordIcon() const;
    void setFirstIcon(const IResourceId& icon);
    void showChange();
    void leaveContainers();
    void leave(ICnrCtl& container);
    void endIn(ICnrCtl& container);

    RecordCore* record;
    std::uint32_t useCount = 0;
    std::uint32_t flags = 0;
};
