/*
 * Draws a plain frame with a static window, in one of three kinds held in the SS_KIND part of its
 * style. At creation the kind comes from the extended style bits, which platformStyleBits()
 * translates. Later, setOutlineType() and outlineType() work on the window's style alone, and the
 * kind found there also decides the default colour.
 */
#include "ioutlbox.hpp"
#include "colorareas.h"
#include "controlconstructors.h"
#include "defaultstyle.h"
#include "iexcept.hpp"
#include "librarymessages.h"
#include "platform/controls/static.h"
#include <iterator>

DEFAULT_STYLE(IOutlineBox)

IOutlineBox::IOutlineBox(unsigned long id, IWindow* parent, IWindow* owner,
                         const IRectangle& initial, const Style& style)
{
    static const char function[] = CONSTRUCTOR_OF(IOutlineBox);
    required(parent, "pwndParent!=0", IExceptionLocation::in("ioutlbox", function, 95));
    // Checked before the window is made. The class default passes with its extended bit 0x2, the
    // foreground frame; a style of window bits alone does not.
    if (!(style & (backgroundFrame | foregroundFrame | halftoneFrame)))
        IException::assertParameter(
            "(obsStyle & (backgroundFrame | foregroundFrame | halftoneFrame))!=0",
            IExceptionLocation::in("ioutlbox", function, 97));
    createControl(id, *parent, owner, initial, style, className(CLASS_STATIC));
}

IOutlineBox::IOutlineBox(unsigned long id, IWindow* parent) { wrapWindow(id, parent); }
IOutlineBox::IOutlineBox(const IWindowHandle& handle) { wrapWindow(handle); }

unsigned long IOutlineBox::platformStyleBits(const IWindow::Style& style,
                                             Boolean extendedOnly) const
{
    unsigned long bits = IControl::platformStyleBits(style, extendedOnly);
    if (extendedOnly)
        return bits;
    bits |= style.windowBits();
    // Read from the object and not from the style parameter, so the extended style must be stored
    // before this is called for a new window.
    const unsigned long frames = extendedStyle();
    if (frames & backgroundFrame.extendedBits())
        bits |= SS_BACKGROUNDFRAME;
    if (frames & foregroundFrame.extendedBits())
        bits |= SS_FOREGROUNDFRAME;
    if (frames & halftoneFrame.extendedBits())
        bits |= SS_HALFTONEFRAME;
    return bits;
}

IOutlineBox& IOutlineBox::setOutlineType(const OutlineType& type)
{
    // In the order of OutlineType, which differs from the order of the style bits: foreground is 0
    // here.
    static constexpr unsigned long kinds[] = {SS_FOREGROUNDFRAME, SS_BACKGROUNDFRAME,
                                              SS_HALFTONEFRAME};
    // The cast makes a negative value very large, so one comparison rejects both ends: -1 becomes
    // 4294967295.
    if (static_cast<unsigned>(type) >= std::size(kinds))
        IException::throwLibraryError(
            LibraryMessage::notPossible,
            IExceptionLocation::in("ioutlbox", "IOutlineBox::setOutlineType(const OutlineType&)",
                                   254),
            IException::invalidParameter);
    // The old kind is cleared as a whole first, since bits left from it would mix with the new
    // one. The frame is painted again only if the style changed.
    if (changeStyle((style() & ~SS_KIND) | kinds[type]))
        refresh();
    return *this;
}

IOutlineBox::OutlineType IOutlineBox::outlineType() const
{
    switch (style() & SS_KIND) {
    case SS_BACKGROUNDFRAME:
        return background;
    case SS_HALFTONEFRAME:
        return halftone;
    // Any other kind, as a wrapped window may have, counts as a foreground frame.
    default:
        return foreground;
    }
}

// A colour set for the window wins; the kind of frame matters only for the default.
IColor IOutlineBox::foregroundColor() const
{
    switch (outlineType()) {
    case background:
        return color(PP_FOREGROUND, defaultColorFor(handle()));
    case halftone:
        return color(PP_FOREGROUND, IGUIColor(IColor::halftoneFrame));
    default:
        return color(PP_FOREGROUND, IGUIColor(IColor::windowFrame));
    }
}

IRectangle IOutlineBox::layoutRectangle() const { return {position(), ISize()}; }

static constexpr AreaColor colorAreas[] = {foregroundArea};

IColor IOutlineBox::color(ColorArea area) const
{
    // Called only for its check of area, as the result isn't used.
    entryFor(area, colorAreas,
             IExceptionLocation::in("ibctlobs", "IOutlineBox::color(ColorArea) const"));
    return outlineType() == foreground ? foregroundColor() : backgroundColor();
}

IOutlineBox& IOutlineBox::setColor(ColorArea area, const IColor& color)
{
    entryFor(area, colorAreas,
             IExceptionLocation::in("ibctlobs", "IOutlineBox::setColor(ColorArea,const IColor&)"));
    // The colour is stored as the foreground colour whatever the kind, so it is still there after
    // a later setOutlineType().
    setForegroundColor(color);
    return *this;
}
