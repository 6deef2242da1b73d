/*
 * Shows text in a static window with the help of one shared handler, and keeps most of its looks
 * as style bits. Each switch of a look goes through switchLook(), which repaints and tells
 * observers only if something changed. The minimum size comes from the text, the character limit
 * and a margin, and setText() compares it before and after to spare the parent a needless layout.
 * Calls that may end with the window gone are followed by a question to an IWindowWatch.
 */
#include "istattxt.hpp"
#include "colorareas.h"
#include "controlconstructors.h"
#include "defaultstyle.h"
#include "iexcept.hpp"
#include "ifont.hpp"
#include "istattxt_painting.h"
#include "platform/controls/static.h"
#include "platform/window/frames.h"
#include "styleflags.h"
#include "windowtext.h"
#include "windowwatch.h"

// With constinit the ids have their values before any dynamic initialisation, so static objects in
// other files can use them.
constinit const INotificationId IStaticText::fillColorId = "IStaticText::fillColor";
constinit const INotificationId IStaticText::fillBackgroundId = "IStaticText::fillBackground";
constinit const INotificationId IStaticText::strikeoutId = "IStaticText::strikeout";
constinit const INotificationId IStaticText::underscoreId = "IStaticText::underscore";
constinit const INotificationId IStaticText::halftoneId = "IStaticText::halftone";
constinit const INotificationId IStaticText::limitId = "IStaticText::limit";

DEFAULT_STYLE(IStaticText)

IStaticText::IStaticText(unsigned long id, IWindow* parent, IWindow* owner,
                         const IRectangle& initial, const Style& style)
{
    required(parent, "parent != 0",
             IExceptionLocation::in("istattxt", CONSTRUCTOR_OF(IStaticText), 185));
    createControl(id, *parent, owner, initial, style, className(CLASS_STATIC));
    addHandler(&IStaticTextHandler::instance());
}

IStaticText::IStaticText(unsigned long id, IWindow* parent)
{
    wrapWindow(id, parent);
    addHandler(&IStaticTextHandler::instance());
    // A window from a dialog may lack this bit. It is switched directly, without the repaint and
    // the notification of enableFillBackground().
    switchStyle(fillBackground.windowBits(), true);
}

IStaticText::IStaticText(const IWindowHandle& handle)
{
    wrapWindow(handle);
    addHandler(&IStaticTextHandler::instance());
    switchStyle(fillBackground.windowBits(), true);
}

IStaticText::~IStaticText() { removeHandler(&IStaticTextHandler::instance()); }

unsigned long IStaticText::platformStyleBits(const IWindow::Style& style,
                                             Boolean extendedOnly) const
{
    // The style bits go to the window unchanged, so they must equal the platform's values.
    static_assert(center == TEXT_CENTER && right == TEXT_RIGHT && vertCenter == TEXT_VCENTER &&
                  bottom == TEXT_BOTTOM && halftone == TEXT_HALFTONE && mnemonic == TEXT_MNEMONIC &&
                  wordBreak == TEXT_WORDBREAK && fillBackground == SS_FILLED);
    const unsigned long bits = ITextControl::platformStyleBits(style, extendedOnly);
    // The mask keeps out bits that aren't options, which could otherwise change the kind SS_TEXT.
    return extendedOnly ? bits : bits | (style.windowBits() & SS_OPTIONS) | SS_TEXT;
}

IStaticText& IStaticText::setAlignment(Alignment alignment)
{
    // Indexed by Alignment. From the third entry on there are three columns for each row, which
    // alignment() relies on to calculate the value.
    static constexpr IStyleBits alignments[] = {
        {},
        wordBreak,
        center,
        right,
        vertCenter,
        vertCenter | center,
        vertCenter | right,
        bottom,
        bottom | center,
        bottom | right,
    };
    // Word break is among the bits cleared, so a change from topLeftWrapped to another alignment
    // ends the wrapping.
    static constexpr IStyleBits all = center | right | vertCenter | bottom | wordBreak;
    const IStyleBits& bits =
        entryFor(alignment, alignments,
                 IExceptionLocation::in("istattxt", "IStaticText::setAlignment(Alignment)", 536));
    if (changeStyle((style() & ~all.windowBits()) | bits.windowBits()))
        refresh();
    return *this;
}

IStaticText::Alignment IStaticText::alignment() const
{
    const unsigned long style = this->style();
    auto has = [style](const Style& bit) { return (style & bit.windowBits()) != 0; };
    // If both bits of a direction are set, right wins over center and bottom over vertCenter.
    const int column = has(right) ? 2 : has(center);
    const int row = has(bottom) ? 2 : has(vertCenter);
    if (row == 0 && column == 0)
        return has(wordBreak) ? topLeftWrapped : topLeft;
    // The inverse of the table in setAlignment(): vertCenter with right is row 1, column 2, thus 1
    // + 3 + 2 = 6, the entry vertCenter | right. The 1 makes room for topLeftWrapped, which only
    // the top left corner has.
    return static_cast<Alignment>(1 + 3 * row + column);
}

void IStaticText::notify(const INotificationId& id, const IEventData& value)
{
    notifyObservers(INotificationEvent(id, *this, true, value));
}

// A look lies either in the window bits or in the extended bits, and the first that isn't zero
// decides which are switched. Observers come last, so nothing here touches the control after they
// have run.
IStaticText& IStaticText::switchLook(const Style& look, Boolean on, const INotificationId& id)
{
    const bool isOther = look.windowBits() ? switchStyle(look.windowBits(), on)
                                           : switchExtendedStyle(look.extendedBits(), on);
    if (isOther) {
        refresh();
        notify(id, on);
    }
    return *this;
}

IStaticText& IStaticText::enableStrikeout(Boolean enable)
{
    return switchLook(strikeout, enable, strikeoutId);
}
IStaticText& IStaticText::disableStrikeout() { return enableStrikeout(false); }
IBase::Boolean IStaticText::isStrikeout() const
{
    return extendedStyle() & strikeout.extendedBits();
}

IStaticText& IStaticText::enableUnderscore(Boolean enable)
{
    return switchLook(underscore, enable, underscoreId);
}
IStaticText& IStaticText::disableUnderscore() { return enableUnderscore(false); }
IBase::Boolean IStaticText::isUnderscore() const
{
    return extendedStyle() & underscore.extendedBits();
}

IStaticText& IStaticText::enableHalftone(Boolean enable)
{
    return switchLook(halftone, enable, halftoneId);
}
IStaticText& IStaticText::disableHalftone() { return enableHalftone(false); }
IBase::Boolean IStaticText::isHalftone() const { return style() & halftone.windowBits(); }

IStaticText& IStaticText::enableFillBackground(Boolean enable)
{
    return switchLook(fillBackground, enable, fillBackgroundId);
}
IStaticText& IStaticText::disableFillBackground() { return enableFillBackground(false); }
IBase::Boolean IStaticText::isFillBackground() const
{
    return style() & fillBackground.windowBits();
}

// Without a fill colour of its own the control asks for the background colour each time, so it
// follows later changes of that.
IColor IStaticText::fillColor() const { return hasFillColor ? ownFillColor : backgroundColor(); }

IStaticText& IStaticText::setFillColor(const IColor& color)
{
    if (color == ownFillColor)
        return *this;
    hasFillColor = true;
    ownFillColor = color;
    refresh();
    notify(fillColorId);
    return *this;
}

IStaticText& IStaticText::resetFillColor()
{
    if (!hasFillColor)
        return *this;
    hasFillColor = false;
    ownFillColor = backgroundColor();
    refresh();
    notify(fillColorId);
    return *this;
}

IStaticText& IStaticText::setLimit(unsigned long characters)
{
    if (characters == characterLimit)
        return *this;
    characterLimit = characters;
    // The new layout may end with the window gone; then there is no one left to notify for.
    const IWindowWatch self(*this);
    setLayoutChanged(minimumSizeChanged | layoutWhenVisible);
    if (!self.isGone())
        notify(limitId, characters);
    return *this;
}

ISize IStaticText::limitSize() const
{
    // A limit of 0 means none. The empty size then leaves the text's own size to decide in
    // calcMinimumSize().
    if (characterLimit == 0)
        return {};
    const ISize character = characterSize();
    const long width = characterLimit * character.width();
    // The height of a blank counts too, so an empty text still gets a full line. For the width, 20
    // characters of 8 make 160, which a proportional font passes through widened().
    const long height = std::max(character.height(), displaySize(" ").height());
    return {font().isFixed() ? width : widened(width, characterLimit), height};
}

// Text that is a frame's extension keeps clear of the frame's border.
static ISize marginOf(const IStaticText& control)
{
    static constexpr ISize atBorder(6, 0);
    const IWindow* const parent = control.parent();
    // The client window is left out: the frame arranges it as well, but it is no extension.
    const bool isExtension =
        parent && control.id() != FID_CLIENT && parent->arrangesChild(control.handle());
    return isExtension ? atBorder : ISize();
}

// Takes off at each side the margin that calcMinimumSize() adds twice, so a text of minimum size
// fits exactly.
IRectangle IStaticText::textArea() const { return IRectangle(size()).shrunkBy(marginOf(*this)); }

ISize IStaticText::calcMinimumSize() const
{
    const ISize limit = limitSize(), margins = marginOf(*this) * 2;
    // For an extension, a text of 80 by 16 without a limit needs 92 by 16. With a limit of 160 by
    // 16 it needs 172 by 16, however short the text.
    return ISize(displaySize().maximum(limit)) + margins;
}

// The parent lays out again only when the new text needs another size.
IStaticText& IStaticText::setText(const char* text)
{
    const IWindowWatch self(*this);
    // Has to be asked before the text changes, as the comparison below needs the old size.
    const ISize before = minimumSize();
    if (!self.isGone())
        ITextControl::setText(text);
    if (self.isGone())
        return *this;
    // Empties the cache, or minimumSize() would return the old size and the parent would never
    // hear of the change.
    setMinimumSizeCache(ISize());
    if (minimumSize() != before && !self.isGone()) {
        setLayoutChanged(minimumSizeChanged);
        // Takes the flag back once the parent has been told, so that it doesn't stay set for a
        // later layout.
        if (!self.isGone())
            setLayoutChanged(0, minimumSizeChanged);
    }
    return *this;
}

IStaticText& IStaticText::setText(const IResourceId& text)
{
    ITextControl::setText(text);
    return *this;
}

IColor IStaticText::foregroundColor() const
{
    return color(PP_FOREGROUND, IGUIColor(IColor::staticText));
}
IColor IStaticText::backgroundColor() const
{
    return color(PP_BACKGROUND, defaultColorFor(handle()));
}

// In the order of ColorArea. The fill colour has no entry, being a member and not a colour of the
// window, so color() and setColor() must deal with it before they look here.
static constexpr AreaColor colorAreas[] = {foregroundArea, backgroundArea};

IColor IStaticText::color(ColorArea area) const
{
    if (area == fill)
        return fillColor();
    return colorOf(*this, area, colorAreas, "IStaticText::color(ColorArea) const");
}

IStaticText& IStaticText::setColor(ColorArea area, const IColor& color)
{
    if (area == fill)
        return setFillColor(color);
    setColorOf(*this, area, colorAreas, color,
               {"IStaticText::setColor(ColorArea,const IColor&)", 820});
    return *this;
}
