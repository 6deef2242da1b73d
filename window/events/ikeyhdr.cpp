/*
 * Reads the parts of a WM_CHAR message and offers the stroke to the callbacks of a keyboard
 * handler. Flags in the first parameter tell which parts a stroke has, and a getter throws when
 * its part is missing, so the dispatcher asks for the flag before it lets a helper call
 * virtualKey(). A press goes to the callbacks for scan code, virtual key and character, in this
 * order, until one returns true; what is left over, and each release, ends in key().
 */
#include "ikeyhdr.hpp"
#include "iexcept.hpp"
#include "ikeyhdr_text.h"
#include "librarymessages.h"
#include "platform/kernel/characters.h"
#include "platform/window/window.h"
#include <iterator>

IKeyboardEvent::IKeyboardEvent() : IEvent(IWindowHandle(), 0, 0, 0) {}

static void requirePart(bool isThere, unsigned long messageId, const char* function,
                        unsigned long line)
{
    if (!isThere)
        IException::throwLibraryError(messageId, IExceptionLocation::in("ikeyevt", function, line));
}

// A letter with Ctrl or Alt is one too, though the window system does not call it so.
IBase::Boolean IKeyboardEvent::isCharacter() const
{
    // With Ctrl or Alt the character flag 0x1 may be missing. Flags 0x14, scan code and Ctrl, with
    // the code 0x63 still make a character; 0x54, the release of the same key, does not.
    const bool isShortcut = (isCtrlDown() || isAltDown()) && !isVirtualKey() && !isUpTransition();
    return hasFlag(0x1) || (isShortcut && parameter2().byte2() == 0);
}

char IKeyboardEvent::character() const
{
    static const char function[] = "IKeyboardEvent::character() const";
    requirePart(isCharacter(), LibraryMessage::noCharacter, function, 139);
    // Has to stand before the check for two bytes: a letter beyond ASCII gives 0 here, where that
    // check could throw.
    if (isUtf8() && characterOf(parameter2()) > 0x7F)
        return '\0';
    requirePart(parameter2().byte2() == 0, LibraryMessage::characterOfTwoBytes, function, 145);
    return parameter2().byte1();
}

IString textOfCodePoint(std::uint32_t point)
{
    const std::string text = textOfCharacter(point);
    return IString(text.data(), static_cast<unsigned>(text.size()));
}

IString IKeyboardEvent::mixedCharacter() const
{
    requirePart(isCharacter(), LibraryMessage::noCharacter,
                "IKeyboardEvent::mixedCharacter() const", 165);
    // Code point 0 means that none was found. The raw bytes are the text then: 0x41 and 0 make a
    // string of one byte, a second byte other than 0 makes it two.
    if (const std::uint32_t codePoint = characterOf(parameter2()))
        return textOfCodePoint(codePoint);
    const char bytes[] = {static_cast<char>(parameter2().byte1()),
                          static_cast<char>(parameter2().byte2())};
    return IString(bytes, bytes[1] ? 2 : 1);
}

unsigned long IKeyboardEvent::scanCode() const
{
    static const char function[] = "IKeyboardEvent::scanCode() const";
    requirePart(isScanCode(), LibraryMessage::noScanCode, function, 192);
    const bool isKnown = characterOf(parameter2()); // else a second byte may stand for the key
    // A stroke that is no character passes at once. A character needs a known code point or an
    // empty second byte.
    requirePart(!isCharacter() || isKnown || parameter2().byte2() == 0,
                LibraryMessage::noScanCodeForTwoBytes, function, 198);
    return parameter1().byte4();
}

IKeyboardEvent::VirtualKey IKeyboardEvent::virtualKey() const
{
    requirePart(isVirtualKey(), LibraryMessage::noVirtualKey, "IKeyboardEvent::virtualKey() const",
                231);
    // The key code is the index, so the order is fixed and codes without a name need their
    // unknownKey as a place holder: 5 gives backSpace, 0x16 gives up, 0x20 gives unknownKey.
    static constexpr unsigned char keys[] = {
        unknownKey, mouseButton1, mouseButton2, mouseButton3, breakKey,   backSpace, tab,
        backTab,    newLine,      shift,        ctrl,         unknownKey, altGraf,   pause,
        capsLock,   esc,          space,        pageUp,       pageDown,   end,       home,
        left,       up,           right,        down,         unknownKey, insert,    deleteKey,
        scrollLock, numLock,      enter,        sysRq,        unknownKey, f2,        f3,
        f4,         f5,           f6,           f7,           f8,         f9,        unknownKey,
        f11,        f12,          f13,          f14,          f15,        f16,       f17,
        f18,        f19,          f20,          f21,          f22,        f23,       f24,
        endDrag,
    };
    const unsigned code = parameter2().highHalf();
    switch (code) {
    case 0x80:
        return firstDBCS;
    case 0xFF:
        return lastDBCS;
    case 0x100:
        return firstUserKey;
    case 0x1FF:
        return lastUserKey;
    default:
        // The last index is 56, endDrag. From 57 on, codes that have no case above give unknownKey
        // instead of a read past the end.
        return code < std::size(keys) ? static_cast<VirtualKey>(keys[code]) : unknownKey;
    }
}

// A key of the numeric pad that types a character, though it could move the cursor.
static bool typesWithCursorKey(const IKeyboardEvent& event)
{
    const auto key = event.virtualKey();
    // Relies on the order of VirtualKey, where insert to down are one unbroken run with deleteKey,
    // home, end, the page keys and the arrows. Call it only for strokes with a virtual key, else
    // virtualKey() throws.
    return event.isCharacter() && IKeyboardEvent::insert <= key && key <= IKeyboardEvent::down;
}

// These keys may bring a character along, which is not offered to characterKeyPress. The same
// condition holds: the stroke must have a virtual key.
static bool isControlKey(const IKeyboardEvent& event)
{
    switch (event.virtualKey()) {
    case IKeyboardEvent::esc:
    case IKeyboardEvent::tab:
    case IKeyboardEvent::backSpace:
    case IKeyboardEvent::enter:
    case IKeyboardEvent::newLine:
        return true;
    default:
        return false;
    }
}

IBase::Boolean IKeyboardHandler::dispatchHandlerEvent(IEvent& event)
{
    if (event.eventId() != WM_CHAR)
        return false;
    return offerAs<IKeyboardEvent>(event, [this](IKeyboardEvent& event) {
        if (!event.isUpTransition()) {
            if (event.isScanCode() && scanCodeKeyPress(event))
                return true;
            // The helpers below are reached only when this is true. A keypad stroke that is both
            // home and the character 7 skips virtualKeyPress and goes to characterKeyPress; a tab
            // with a character does the reverse.
            const bool hasKey = event.isVirtualKey();
            if (hasKey && !typesWithCursorKey(event) && virtualKeyPress(event))
                return true;
            if (event.isCharacter() && !(hasKey && isControlKey(event)) && characterKeyPress(event))
                return true;
        }
        return key(event);
    });
}

IBase::Boolean IKeyboardHandler::scanCodeKeyPress(IKeyboardEvent&) { return false; }
IBase::Boolean IKeyboardHandler::virtualKeyPress(IKeyboardEvent&) { return false; }
IBase::Boolean IKeyboardHandler::characterKeyPress(IKeyboardEvent&) { return false; }
IBase::Boolean IKeyboardHandler::key(IKeyboardEvent&) { return false; }
