// Key strokes. What a control has no use for goes on to its parent, whose handlers hear it as well.
// Of what is typed in a combo box or a spin button, only handlers of the field in it hear; see the
// constructors of IEntryField that wrap one. The way ends at each frame: a dialog needs the
// handler, too.
//
//   struct Pages : IKeyboardHandler
//   {
//       Boolean virtualKeyPress(IKeyboardEvent& event) override
//       {
//           return event.virtualKey() == IKeyboardEvent::pageDown && (++page, true);
//       }
//       int page = 1;
//   } pages;
//   pages.handleEventsFor(&canvas);
#pragma once
#include "ihandler.hpp"

class IKeyboardEvent : public IEvent
{
public:
    enum VirtualKey {
        esc,
        tab,
        backTab,
        space,
        backSpace,
        enter,   // on the numeric keypad
        newLine, // the large Enter key
        shift,
        ctrl,
        altGraf,
        insert,
        deleteKey,
        home,
        end,
        pageUp,
        pageDown,
        left,
        right,
        up,
        down,
        capsLock,
        numLock,
        scrollLock,
        pause,
        sysRq,
        breakKey,
        f2,
        f3,
        f4,
        f5,
        f6,
        f7,
        f8,
        f9,
        f11,
        f12,
        f13,
        f14,
        f15,
        f16,
        f17,
        f18,
        f19,
        f20,
        f21,
        f22,
        f23,
        f24,
        mouseButton1,
        mouseButton2,
        mouseButton3,
        unknownKey, // Alt, Print Screen, F1 and F10 too
        endDrag,
        firstDBCS,
        lastDBCS,
        firstUserKey,
        lastUserKey
    };

    IKeyboardEvent();
    explicit IKeyboardEvent(const IEvent& event) : IEvent(event) {}

    Boolean isCharacter() const;
    Boolean isVirtualKey() const { return hasFlag(0x2); }
    Boolean isScanCode() const { return hasFlag(0x4); }
    Boolean isShiftDown() const { return hasFlag(0x8); }
    Boolean isCtrlDown() const { return hasFlag(0x10); }
    Boolean isAltDown() const { return hasFlag(0x20); }
    Boolean isUpTransition() const { return hasFlag(0x40); }
    Boolean isRepeat() const { return hasFlag(0x80); }
    Boolean isLoneKey() const { return hasFlag(0x100); }
    Boolean isDeadKey() const { return hasFlag(0x200); }
    Boolean isComposite() const { return hasFlag(0x400); }
    Boolean isInvalidComposite() const { return hasFlag(0x800); }

    // Each throws when the stroke has no such part. character() is 0 for letters of several bytes,
    // such as "ü"; in a classic code page it throws for those of two.
    char character() const;
    IString mixedCharacter() const; // all bytes of it; "!" for Shift and 1
    unsigned long scanCode() const; // which key it is, whatever stands on it
    VirtualKey virtualKey() const;
    unsigned long repeatCount() const { return parameter1().byte3(); }

private:
    Boolean hasFlag(unsigned flag) const { return parameter1().lowHalf() & flag; }
};

// The first callback that returns true ends the way of a stroke.
class IKeyboardHandler : public IHandler
{
public:
    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    virtual Boolean scanCodeKeyPress(IKeyboardEvent& event);
    virtual Boolean virtualKeyPress(IKeyboardEvent& event);
    // Also letters with Ctrl or Alt: who uses letters leaves these alone, since some open a menu or
    // lead to another control.
    virtual Boolean characterKeyPress(IKeyboardEvent& event);
    // Every stroke that no other callback took, and every release.
    virtual Boolean key(IKeyboardEvent& event);
};
