/*
 * Reads the attribute word of a window or presentation space, changes its fields in memory and
 * writes it back with apply(). Four functions bound at run time do the reading and writing; they
 * are looked up on first use and the outcome, found or not, is kept. The reading constructors
 * fetch them through requiredServices(), which throws when there are none, so an object that
 * exists proves that they are there. Setters only touch the copy in the object: nothing shows
 * until apply(). IWindow::BidiSettings wraps the same word with stricter setters.
 */
#include "ibidiset.hpp"
#include "bidimessages.h"
#include "idynlib.hpp"
#include "iexcept.hpp"
#include "igrafctx.hpp"
#include "librarymessages.h"
#include "platform/graphics/bidi.h"
#include "platform/kernel/modulenames.h"
#include "platform/kernel/system.h"
#include "platform/window/window.h"
#include <algorithm>
#include <iterator>
#include <optional>

// ---- The services

namespace {
// Filled as a whole by bindServices() or not handed out. Parameters without a name are passed as 0
// by the calls below.
struct BidiServices
{
    uint32_t (*queryWindow)(WindowHandle window, uint32_t item, uint32_t, uint32_t);
    uint32_t (*setWindow)(WindowHandle window, uint32_t item, uint32_t attributes, uint32_t mask,
                          uint32_t options, uint32_t);
    uint32_t (*querySpace)(SpaceHandle space);
    uint32_t (*setSpace)(SpaceHandle space, uint32_t attributes);
};
}

// The signature comes from the member that is filled, not from the library, so a member's type
// must agree with the function named beside it.
template <class Function>
static void bind(Function*& function, const IDynamicLinkLibrary& library, const char* name)
{
    function = reinterpret_cast<Function*>(library.procAddress(name));
}

static std::optional<BidiServices> bindServices()
{
    constexpr uint32_t hebrew = 862, arabic = 864;
    const uint32_t codePage = WinQueryCp(QUEUE_CURRENT);
    // With another code page the library is not even loaded.
    if (codePage != hebrew && codePage != arabic && codePage != UTF_8)
        return {};
    try {
        IDynamicLinkLibrary library(BIDI_SERVICES);
        BidiServices services;
        bind(services.queryWindow, library, "Win32QueryLangInfo");
        bind(services.setWindow, library, "Win32SetLangInfo");
        bind(services.querySpace, library, "Gpi32QueryBidiAttr");
        bind(services.setSpace, library, "Gpi32SetBidiAttr");
        // The pointers move into a static, while the library object ends with this block; without
        // the extra reference they could point into an unloaded library.
        library.addRef(); // stays loaded
        return services;
    } catch (const IException&) {
        // An IException from loading or binding becomes "not supported", which isBidiSupported()
        // can report without throwing.
        return {};
    }
}

// Asked for once; a process keeps its code page.
static const std::optional<BidiServices>& services()
{
    static const std::optional<BidiServices> services = bindServices();
    return services;
}

// The caller passes its own signature, so that the exception names the public method and not this
// helper.
static const BidiServices& requiredServices(const ICaller& caller)
{
    if (!services())
        IException::throwLibraryError(LibraryMessage::notAvailable,
                                      IExceptionLocation::in("iwindow8", caller));
    return *services();
}

IBase::Boolean IBidiSettings::isBidiSupported() { return services().has_value(); }

// ---- The attribute word

enum : uint32_t { NUMERALS_UNIT = 0x1000, TEXT_SHAPE_UNIT = 0x10000 };
// The index is the number that callers use, the value its bits in the word. The order matters to
// textOrientation(), which searches from the end: 0x13 contains the bits of 0x12, 0x11, 0x10 and
// 0x01 and must be tried before them.
static constexpr unsigned char orientations[] = {0, 0x01, 0x10, 0x11, 0x12, 0x13, 0x14};

static constexpr uint32_t attributesItem = 32; // of what the services know of a window

static uint32_t attributesOf(WindowHandle window, const ICaller& caller)
{
    return requiredServices(caller).queryWindow(window, attributesItem, 0, 0);
}
static uint32_t attributesOfSpace(SpaceHandle space, const ICaller& caller)
{
    return requiredServices(caller).querySpace(space);
}

// The word is read in the initializer: if the services are absent, the exception leaves no object
// behind.
IBidiSettings::IBidiSettings(const IWindow& window)
    : attributes(attributesOf(window.handle(), "IBidiSettings::IBidiSettings(const IWindow&)"))
{}
IBidiSettings::IBidiSettings(const IWindowHandle& window)
    : attributes(attributesOf(window, "IBidiSettings::IBidiSettings(const IWindowHandle)"))
{}
IBidiSettings::IBidiSettings(const IGraphicContext& context)
    : attributes(attributesOfSpace(context.handle(),
                                   "IBidiSettings::IBidiSettings(const IGraphicContext&)"))
{}
IBidiSettings::IBidiSettings(const IPresSpaceHandle& space)
    : attributes(attributesOfSpace(space, "IBidiSettings::IBidiSettings(const IPresSpaceHandle)"))
{}

// Clears the field under mask, then sets bits. Nothing cuts bits to the mask, so a value that is
// too large would spill into neighbouring fields; setters check ranges before they call. With
// setTextShape(2), bits is 0x20000.
IBidiSettings& IBidiSettings::replace(std::uint32_t mask, std::uint32_t bits)
{
    attributes = (attributes & ~mask) | bits;
    return *this;
}

IBidiSettings& IBidiSettings::setTextType(unsigned char type)
{
    // Multiplying the flag by 0 or 1 gives no bit or the flag itself.
    return type <= 1 ? replace(BIDI_AS_READ, type * BIDI_AS_READ) : *this;
}
IBidiSettings& IBidiSettings::setTextShape(unsigned char shape)
{
    return shape <= 2 ? replace(BIDI_TEXT_SHAPE, shape * TEXT_SHAPE_UNIT) : *this;
}
IBidiSettings& IBidiSettings::setShapeOption(unsigned char option)
{
    return option <= 1 ? replace(BIDI_MIRRORED, option * BIDI_MIRRORED) : *this;
}
IBidiSettings& IBidiSettings::setNumeralDisplay(unsigned char numerals)
{
    // 2 becomes 0x2000, whereas 4 and above become 0 and so clear the field.
    return replace(BIDI_NUMERALS, numerals <= 3 ? numerals * NUMERALS_UNIT : 0);
}
IBidiSettings& IBidiSettings::enableSymmetricSwapping(Boolean enable)
{
    return replace(BIDI_SYMMETRIC_SWAPPING, enable * BIDI_SYMMETRIC_SWAPPING);
}
IBidiSettings& IBidiSettings::disableSymmetricSwapping() { return enableSymmetricSwapping(false); }
IBidiSettings& IBidiSettings::enableWordBreak(Boolean enable)
{
    return replace(BIDI_WORD_BREAK, enable * BIDI_WORD_BREAK);
}
IBidiSettings& IBidiSettings::disableWordBreak() { return enableWordBreak(false); }
IBidiSettings& IBidiSettings::setTextOrientation(unsigned char orientation)
{
    // The table has seven entries: 5 is looked up as 0x13, while 7 is past the end and gives 0.
    return replace(BIDI_ORIENTATION,
                   orientation < std::size(orientations) ? orientations[orientation] : 0);
}

unsigned char IBidiSettings::textType() const { return (attributes & BIDI_AS_READ) != 0; }
unsigned char IBidiSettings::textShape() const
{
    // Division brings the field down to a small number, 0x20000 to 2. A word read from a window
    // may hold more than the setter would write; that counts as 2.
    return std::min((attributes & BIDI_TEXT_SHAPE) / TEXT_SHAPE_UNIT, 2u);
}
unsigned char IBidiSettings::shapeOption() const { return (attributes & BIDI_MIRRORED) != 0; }
unsigned char IBidiSettings::numeralDisplay() const
{
    return (attributes & BIDI_NUMERALS) / NUMERALS_UNIT;
}
IBase::Boolean IBidiSettings::isSymmetricSwappingEnabled() const
{
    return attributes & BIDI_SYMMETRIC_SWAPPING;
}
IBase::Boolean IBidiSettings::isWordBreakEnabled() const { return attributes & BIDI_WORD_BREAK; }

// The highest one whose bits are all there.
unsigned char IBidiSettings::textOrientation() const
{
    // With 0x12 in the word, 6 fails for want of 0x04 and 5 for want of 0x01, then 4 fits. Entry 0
    // asks for no bits and always fits, so the index cannot run below zero.
    unsigned char orientation = std::size(orientations) - 1;
    while ((attributes & orientations[orientation]) != orientations[orientation])
        --orientation;
    return orientation;
}

// ---- Applying

void IBidiSettings::apply(const IPresSpaceHandle& space) const
{
    // Needs no check of its own: this object could not have been built from a window or space
    // without the services.
    services()->setSpace(space, attributes);
}
// Ends in the virtual overload for spaces, so a class that overrides that one changes this path
// too.
void IBidiSettings::apply(const IGraphicContext& context) const { apply(context.handle()); }

void IBidiSettings::apply(const IWindowHandle& window, Boolean includeChildren,
                          Boolean refresh) const
{
    // These bits are set at each write to a window, whatever the settings hold; all of them lie
    // within mask.
    constexpr uint32_t always = 0xB0000000, mask = 0xF11333FF;
    constexpr uint32_t withChildren = 2, withRefresh = 4;
    // Both options together make 6, children alone 2, refresh alone 4.
    services()->setWindow(window, attributesItem, attributes | always, mask,
                          includeChildren * withChildren + refresh * withRefresh, 0);
}

// A frame gives its children the settings that it gets, unless it is told before not to.
void IBidiSettings::apply(const IWindow& window, Boolean includeChildren, Boolean refresh) const
{
    requiredServices("IBidiSettings::apply(const IWindow&,IBase::Boolean,IBase::Boolean)");
    const IWindowHandle handle = window.handle(); // who hears of the settings may end the object
    // Asked before the first message for the same reason: from there on only the handle and this
    // flag are used, not the window.
    const bool isFrame = window.isFrameWindow();
    // Must precede the change, since the message speaks of the next one. Sent afterwards, it would
    // come too late for this change and affect a later one.
    if (isFrame && !includeChildren)
        handle.sendEvent(frameBidiMessage, false);
    apply(handle, includeChildren, refresh);
    // Follows the change, so the frame already has the new settings when it is told to hand them
    // on.
    if (isFrame && includeChildren)
        handle.sendEvent(toolBarBidiMessage, toolBarBidiCode);
}

// ---- The settings of a window

IWindow::BidiSettings::BidiSettings(const IWindow& window)
    : settings((requiredServices("IWindow::BidiSettings::BidiSettings(const IWindow&)"), window))
{}

// Passes on the values that the settings know.
#define BIDI_SETTER(name, highest)                                                                 \
    IWindow::BidiSettings& IWindow::BidiSettings::name(unsigned char value)                        \
    {                                                                                              \
        if (value <= highest)                                                                      \
            settings.name(value);                                                                  \
        return *this;                                                                              \
    }
// For type, shape and shape option the limits repeat those of IBidiSettings. For the other two
// they alter the result: setNumeralDisplay(7) leaves the field alone here, but would clear it
// there.
BIDI_SETTER(setTextType, 1)
BIDI_SETTER(setTextShape, 2)
BIDI_SETTER(setShapeOption, 1)
BIDI_SETTER(setNumeralDisplay, 3)
BIDI_SETTER(setTextOrientation, 6)
#undef BIDI_SETTER

IWindow::BidiSettings& IWindow::BidiSettings::enableSymmetricSwapping(Boolean enable)
{
    settings.enableSymmetricSwapping(enable);
    return *this;
}
IWindow::BidiSettings& IWindow::BidiSettings::disableSymmetricSwapping()
{
    return enableSymmetricSwapping(false);
}
IWindow::BidiSettings& IWindow::BidiSettings::enableWordBreak(Boolean enable)
{
    settings.enableWordBreak(enable);
    return *this;
}
IWindow::BidiSettings& IWindow::BidiSettings::disableWordBreak() { return enableWordBreak(false); }

IWindow& IWindow::setBidiSettings(const BidiSettings& settings, Boolean includeChildren,
                                  Boolean refresh)
{
    // Passing the window and not its handle picks the overload that also sends a frame its
    // messages.
    settings.settings.apply(*this, includeChildren, refresh);
    return *this;
}
