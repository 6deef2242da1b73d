/*
 * Shares out the room between a part of the frame (client, title bar or menu bar) and a window
 * beside it. IFrameExtension does the arithmetic: placeIn cuts its strip off the part's rectangle
 * and remembers it in lastPlace, from which drawSeparator later finds where the lines go. The
 * IFrameWindow methods keep the list of these records and lay the frame out again after a change.
 * Calls into windows can run handlers that delete the frame, hence the IWindowWatch objects around
 * them.
 */
#include "iframext.hpp"
#include "icolor.hpp"
#include "iexcept.hpp"
#include "iframe_data.h"
#include "iwposbuf.hpp"
#include "librarymessages.h"
#include "platform/graphics/spaces.h"
#include "windowwatch.h"
#include <algorithm>

IFrameExtension::IFrameExtension(IWindow* window, Location location, SeparatorType separator)
    : extension(window), place(location), line(separator)
{}
IFrameExtension::IFrameExtension(IWindow* window, Location location, unsigned long pixels,
                                 SeparatorType separator)
    : IFrameExtension(window, location, separator)
{
    // Qualified below because the parameter hides the enumerator of the same name.
    pixelCount = pixels;
    kind = SizeKind::pixels;
}
IFrameExtension::IFrameExtension(IWindow* window, Location location, double proportion,
                                 SeparatorType separator)
    : IFrameExtension(window, location, separator)
{
    shareOfRoom = proportion;
    kind = share;
}

// A size that was given in another way reads as 0 here, and likewise for the proportion.
unsigned long IFrameExtension::pixelSize() const { return kind == pixels ? pixelCount : 0; }
double IFrameExtension::proportion() const { return kind == share ? shareOfRoom : 0; }

void IFrameExtension::setSize(unsigned long size)
{
    pixelCount = size;
    kind = pixels;
}

void IFrameExtension::setProportion(double proportion)
{
    shareOfRoom = proportion;
    kind = share;
}

void IFrameExtension::useMinimumSize()
{
    kind = minimum;
    extension->setLayoutChanged(IWindow::minimumSizeChanged);
}

// Only an extension that goes by its minimum size can be outgrown. Any difference counts, so one
// that now needs less room is laid out again, too.
bool IFrameExtension::isOutgrown() const
{
    return kind == minimum && extentOf(extension->size()) != extentOf(extension->minimumSize());
}

// The extent is measured across the edge that the extension shares with its part. Pixels are
// limited to the room: 50 in a room of 30 gives 30. A share is cut to whole pixels: 0.25 of 203
// gives 50. A minimum size is returned unlimited, so callers have to clip it.
long IFrameExtension::extentIn(long room) const
{
    switch (kind) {
    case pixels:
        // A negative room must become 0 first; converted to unsigned it would be a huge number and
        // limit nothing.
        return std::min<unsigned long>(pixelCount, std::max(room, 0L));
    case share:
        return static_cast<long>(shareOfRoom * room);
    default:
        return extentOf(extension->minimumSize());
    }
}

// Along the shared edge the extension takes all the room there is.
ISize IFrameExtension::sizeFor(const ISize& available) const
{
    const long extent = extentIn(extentOf(available));
    return isVertical() ? ISize(available.width(), extent) : ISize(extent, available.height());
}

// The edge that the extension lies at.
IRectangle IFrameExtension::withEdgeMoved(const IRectangle& r, long outwards) const
{
    // A positive number enlarges the rectangle and a negative one shrinks it. For an extension
    // left of the client, (0, 0, 100, 80) moved by -20 becomes (20, 0, 100, 80).
    switch (place) {
    case aboveClient:
        return {r.left(), r.bottom(), r.right(), r.top() + outwards};
    case belowClient:
        return {r.left(), r.bottom() - outwards, r.right(), r.top()};
    case leftOfTitleBar:
    case leftOfMenuBar:
    case leftOfClient:
        return {r.left() - outwards, r.bottom(), r.right(), r.top()};
    default:
        return {r.left(), r.bottom(), r.right() + outwards, r.top()};
    }
}

IRectangle IFrameExtension::clientRectFor(const IRectangle& frame) const
{
    const long room = extentOf(frame.size());
    // Limited to the room below, so that the client shrinks to nothing instead of turning inside
    // out. In a frame 200 wide, a share of 0.25 with a thin line takes 50 + 1 and leaves the
    // client 149.
    const long taken = extentIn(room) + static_cast<long>(separatorWidth());
    return withEdgeMoved(frame, -std::min(taken, room));
}

// The reverse of clientRectFor. A share is one of the whole frame, which isn't known yet, so it is
// worked out from what remains: a client of 149 with a line of 1 and a share of 0.25 gives 150 *
// 0.25 / 0.75 = 50, and so a frame of 200.
IRectangle IFrameExtension::frameRectFor(const IRectangle& client) const
{
    const long separator = separatorWidth();
    long extent = 0;
    if (kind == pixels)
        extent = pixelCount;
    else if (kind == minimum)
        extent = extentOf(extension->minimumSize());
    else if (shareOfRoom < 1) // no frame is large enough to leave a client beside the whole room
        extent = static_cast<long>((extentOf(client.size()) + separator) * shareOfRoom /
                                   (1 - shareOfRoom));
    return withEdgeMoved(client, extent + separator);
}

// The reference goes in with the room for both and comes out with what is left for the part. The
// result is the extension's own place.
IWindowPosRecord IFrameExtension::placeIn(IWindowPosRecord& reference)
{
    const IRectangle room(reference.position(), reference.size());
    const ISize size = sizeFor(room.size());
    // These lie at the top or right edge, so their corner is counted back from the top right: in a
    // room of 100 by 80, a strip 20 high above the client starts at (0, 60). The others start at
    // the bottom left.
    const bool isAtFarCorner = place == rightOfTitleBar || place == rightOfMenuBar ||
                               place == rightOfClient || place == aboveClient;
    // In a frame that is low or minimized it covers neither menus nor title.
    lastPlace = IRectangle(isAtFarCorner ? room.topRight() - size : room.bottomLeft(), size) & room;

    // The separator's pixels are taken from the part but don't belong to lastPlace. The gap left
    // between the two is what drawSeparator fills.
    const long taken = extentOf(size) + static_cast<long>(separatorWidth());
    const IRectangle rest = withEdgeMoved(room, -std::min(taken, extentOf(room.size())));
    reference.setPosition(rest.bottomLeft()).setSize(rest.size());
    return IWindowPosRecord().setPosition(lastPlace.bottomLeft()).setSize(lastPlace.size());
}

IWindowPosRecord IFrameExtension::placeAgainst(IWindowPosRecord& reference)
{
    return placeIn(reference);
}

// The frame control whose room the extension shares.
unsigned long IFrameExtension::referenceId() const
{
    switch (place) {
    case leftOfTitleBar:
    case rightOfTitleBar:
        return FID_TITLEBAR;
    case leftOfMenuBar:
    case rightOfMenuBar:
        return FID_MENU;
    default:
        return FID_CLIENT;
    }
}

unsigned long IFrameExtension::separatorWidth() const
{
    switch (line) {
    case thinLine:
        return 1;
    case thickLine:
        return 3;
    default:
        return 0;
    }
}

// A strip of one pixel between the extension and the part that it lies against.
static PelRect stripBeside(const PelRect& r, IFrameExtension::Location place, int32_t distance)
{
    // The distance counts from the extension towards the part. Above the client, with the
    // extension's bottom at 60, distance 0 covers 59 to 60 and distance 2 covers 57 to 58.
    switch (place) {
    case IFrameExtension::aboveClient:
        return {r.left, r.bottom - distance - 1, r.right, r.bottom - distance};
    case IFrameExtension::belowClient:
        return {r.left, r.top + distance, r.right, r.top + distance + 1};
    case IFrameExtension::leftOfTitleBar:
    case IFrameExtension::leftOfMenuBar:
    case IFrameExtension::leftOfClient:
        return {r.right + distance, r.bottom, r.right + distance + 1, r.top};
    default:
        return {r.left - distance - 1, r.bottom, r.left - distance, r.top};
    }
}

// Where the program has colours of its own, the lines have them, too.
void IFrameExtension::drawSeparator(const IPresSpaceHandle& space) const
{
    // One entry for each line of pixels, starting at the extension. separatorWidth() must not
    // exceed the number of entries; a thin line uses just the first.
    static constexpr struct
    {
        PresentationParam parameter;
        IColor::SystemColor usual;
    } colors[] = {{PP_BORDER, IColor::buttonDarkEdge},
                  {PP_BACKGROUND, IColor::buttonFace},
                  {PP_BORDER, IColor::buttonDarkEdge}};
    // Nothing to draw where the extension has no extent, or when its window is gone.
    if (extentOf(lastPlace.size()) == 0 || !extension->isValid())
        return;
    for (unsigned long i = 0; i < separatorWidth(); ++i) {
        const PelRect strip = stripBeside(lastPlace.asRECTL(), place, i);
        const auto& [parameter, usual] = colors[i];
        const IColor color = extension->color(parameter, IGUIColor(usual));
        WinFillRect(space, &strip, GpiQueryColorIndex(space, 0, color.asRGBLong()));
    }
}

// ---- The frame's side of it

const IFrameExtensionList* IFrameWindow::extensionList() const
{
    // Null until the first extension is added.
    return frameData->extensions.get();
}

// Compares addresses and doesn't look into the window, so it also serves for one that is already
// gone.
static IFrameExtension* recordOf(const IFrameExtensionList* list, const IWindow* window)
{
    if (list)
        for (IFrameExtension* extension : *list)
            if (extension->window() == window)
                return extension;
    return nullptr;
}

IBase::Boolean IFrameWindow::isAnExtension(const IWindow* window) const
{
    return recordOf(extensionList(), window) != nullptr;
}

IFrameExtension& IFrameWindow::extensionOf(const IWindow* window) const
{
    IFrameExtension* extension = recordOf(extensionList(), window);
    if (!extension)
        IException::throwLibraryError(
            LibraryMessage::noExtensionOfFrame,
            IExceptionLocation::in("iframe", "IFrameWindow::findExtension(IWindow*)"),
            IException::invalidParameter);
    return *extension;
}

// Positions count from 1. A window that isn't an extension throws in extensionOf, so the list
// exists and the loop finds its record.
unsigned long IFrameWindow::findExtension(const IWindow* window) const
{
    const IFrameExtension* wanted = &extensionOf(window);
    unsigned long position = 1;
    for (const IFrameExtension* extension : *extensionList()) {
        if (extension == wanted)
            break;
        ++position;
    }
    return position;
}

void IFrameWindow::requireNewExtension(const IWindow* window) const
{
    // Must come first, as the next check uses the window's handle.
    if (!window)
        IException::assertParameter("window != 0", IEXCEPTION_LOCATION());
    if (isAnExtension(window) || window->handle() == clientHandle())
        IException::throwLibraryError(
            LibraryMessage::partOfFrame,
            IExceptionLocation::in("iframe", "IFrameWindow::addExtension(IFrameExtension*)"),
            IException::invalidParameter);
}

IFrameWindow& IFrameWindow::addExtension(IFrameExtension* extension)
{
    // A null record is treated like a null window and refused by the check below.
    IWindow* const window = extension ? extension->window() : nullptr;
    requireNewExtension(window);
    if (!frameData->extensions)
        frameData->extensions = std::make_unique<IFrameExtensionList>();
    // Listed before its parent changes, so that whatever runs meanwhile already finds it to be an
    // extension; arrangesChild depends on that.
    frameData->extensions->add(extension);
    const IWindowWatch self(*this), added(*window);
    window->setParent(this);
    if (!self.isGone() && !added.isGone())
        window->setLayoutChanged(minimumSizeChanged); // texts need more room here
    if (!self.isGone())
        reformat();
    return *this;
}

IFrameWindow& IFrameWindow::addOwned(std::unique_ptr<IFrameExtension> extension)
{
    // Checked while the unique_ptr still owns the record, so a refusal frees it. Only after that
    // is it released to the frame.
    requireNewExtension(extension->window());
    return addExtension(extension.release());
}

IFrameWindow& IFrameWindow::addExtension(IWindow* window, Location location, unsigned long pixels,
                                         SeparatorType separator)
{
    return addOwned(std::make_unique<IFrameExtension>(window, location, pixels, separator));
}
IFrameWindow& IFrameWindow::addExtension(IWindow* window, Location location, long pixels,
                                         SeparatorType separator)
{
    return addExtension(window, location, static_cast<unsigned long>(pixels), separator);
}
IFrameWindow& IFrameWindow::addExtension(IWindow* window, Location location, double proportion,
                                         SeparatorType separator)
{
    return addOwned(std::make_unique<IFrameExtension>(window, location, proportion, separator));
}
IFrameWindow& IFrameWindow::addExtension(IWindow* window, Location location,
                                         SeparatorType separator)
{
    return addOwned(std::make_unique<IFrameExtension>(window, location, separator));
}

// The window stays alive, out of sight. It may be gone already.
IFrameWindow& IFrameWindow::removeExtension(IWindow* window, Boolean updateNow)
{
    // Takes the record over from the list, so it is deleted on return, after its entry has gone.
    const std::unique_ptr<IFrameExtension> extension(recordOf(extensionList(), window));
    if (!extension)
        return *this;
    frameData->extensions->removeAll(
        [&](const IFrameExtension* element) { return element == extension.get(); });
    // For a window that is just going, the record is all that may be dropped: neither it nor the
    // layout is touched.
    if (!updateNow)
        return *this;

    if (isVisible())
        disableUpdate();
    const IWindowWatch self(*this);
    if (window->isValid()) {
        const IWindowWatch former(*window);
        // The focus goes to the frame first, or the keyboard would stay with a window out of
        // sight. That can run handlers, so the window is checked again before it is moved.
        if (window->hasFocus())
            setFocus();
        if (!former.isGone())
            window->setParent(objectWindow());
    }
    if (!self.isGone())
        reformat();
    return *this;
}

// Without an update, since the child is on its way out.
void IFrameWindow::forgetChild(IWindow& child) { removeExtension(&child, false); }

IFrameWindow& IFrameWindow::setExtensionSize(IWindow* window, unsigned long pixels)
{
    extensionOf(window).setSize(pixels);
    reformat();
    return *this;
}
IFrameWindow& IFrameWindow::setExtensionSize(IWindow* window, long pixels)
{
    return setExtensionSize(window, static_cast<unsigned long>(pixels));
}
IFrameWindow& IFrameWindow::setExtensionSize(IWindow* window, double proportion)
{
    extensionOf(window).setProportion(proportion);
    reformat();
    return *this;
}
IFrameWindow& IFrameWindow::useMinimumExtensionSize(IWindow* window)
{
    // Telling the window of its new layout may run code that deletes the frame.
    const IWindowWatch self(*this);
    extensionOf(window).useMinimumSize();
    if (!self.isGone())
        reformat();
    return *this;
}

IBase::Boolean IFrameWindow::arrangesChild(const IWindowHandle& child) const
{
    // The handle may have no IWindow, so the pointer is tested before it is looked up.
    const IWindow* window = windowWithHandle(child, true);
    return IWindow::arrangesChild(child) || (window && isAnExtension(window));
}

IFrameWindow& IFrameWindow::setLayoutChanged(unsigned long flags, unsigned long flagsToClear)
{
    auto isOutgrown = [](const IFrameExtension* extension) { return extension->isOutgrown(); };
    // Only an extension at its minimum size that no longer fits makes the frame format again;
    // other changes go straight to the base class.
    if (flags & childMinimumSizeChanged && extensionList() &&
        std::any_of(extensionList()->begin(), extensionList()->end(), isOutgrown)) {
        // Set even while the frame is hidden, so the need to format stays noted; only a visible
        // frame does it at once.
        frameData->set(IFrameWindowData::formatPending);
        const IWindowWatch self(*this);
        if (style() & WS_VISIBLE)
            updateFormat();
        // The base class must not be called on a frame that went during formatting.
        if (self.isGone())
            return *this;
    }
    IWindow::setLayoutChanged(flags, flagsToClear);
    return *this;
}
