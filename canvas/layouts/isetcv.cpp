/*
 * Arranges the children of a canvas in decks, optionally inside a group box with a text. The
 * setters for the arrangement keep their values in the extended style or in fields and mark the
 * layout as changed. Later layout() asks the children for their minimum sizes, lets an ISetLayout
 * compute places from the upper left corner, and turns these into positions measured from the
 * bottom. The height used for that stays in layoutHeight, which the resize handler compares with a
 * new height. Calls that reach other windows or observers may end the canvas, so a watch is asked
 * before members are used again.
 */
#include "isetcv.hpp"
#include "childsearch.h"
#include "colorareas.h"
#include "controlconstructors.h"
#include "defaultstyle.h"
#include "icolor.hpp"
#include "icvhdr.hpp"
#include "iexcept.hpp"
#include "ifont.hpp"
#include "ireslib.hpp"
#include "isetcv_layout.h"
#include "isizehdr.hpp"
#include "istattxt.hpp"
#include "librarymessages.h"
#include "platform/controls/static.h"
#include "windowtext.h"
#include "windowwatch.h"
#include <algorithm>
#include <bit>
#include <iterator>

constinit const INotificationId ISetCanvas::deckOrientationId = "ISetCanvas::deckOrientation";
constinit const INotificationId ISetCanvas::textId = "ISetCanvas::text";

DEFAULT_STYLE(ISetCanvas)

// Bits of the style of which one at most may be set.
static constexpr std::uint32_t
    orientations = (ISetCanvas::horizontalDecks | ISetCanvas::verticalDecks).extendedBits(),
    packTypes =
        (ISetCanvas::packTight | ISetCanvas::packEven | ISetCanvas::packExpanded).extendedBits(),
    columns =
        (ISetCanvas::leftAlign | ISetCanvas::centerAlign | ISetCanvas::rightAlign).extendedBits(),
    rows = (ISetCanvas::topAlign | ISetCanvas::centerVerticalAlign | ISetCanvas::bottomAlign)
               .extendedBits();

// Its children are placed from the top, so a new height moves them all; and a new width does where
// they are mirrored.
class ISetCanvasResizeHandler : public IResizeHandler
{
public:
    static ISetCanvasResizeHandler& instance()
    {
        // One object without state serves all set canvases. It is never deleted, so a canvas that
        // ends while the program exits can still remove it.
        static ISetCanvasResizeHandler& handler = *new ISetCanvasResizeHandler;
        return handler;
    }

protected:
    Boolean windowResize(IResizeEvent& event) override
    {
        // The cast holds because only the constructor of ISetCanvas adds this handler.
        auto& canvas = static_cast<ISetCanvas&>(*event.dispatchingWindow());
        const ISize now = event.newSize(), before = event.oldSize();
        // A height of 0 is passed over, and so is the one the children are placed for already. If
        // layout() ran while the canvas had no height and needed 80, a later size of 80 moves
        // nothing.
        const bool isOtherHeight = now.height() != 0 && now.height() != before.height() &&
                                   now.height() != canvas.layoutHeight;
        if (isOtherHeight || (now.width() != before.width() && isMirrored(canvas))) {
            canvas.setLayoutChanged(IWindow::layoutNeeded);
            // The message is posted, not sent, so the children are placed after this size event
            // and not within it.
            canvas.postEvent(ICanvasHandler::layoutMessage);
        }
        return false;
    }
};

ISetCanvas::ISetCanvas(unsigned long id, IWindow* parent, IWindow* owner, const IRectangle& initial,
                       const Style& style)
{
    // Each mask holds styles that exclude each other, so two bits from one mask are an error:
    // leftAlign with rightAlign gives 0x060, a count of 2. No bit at all is accepted, and the
    // getters then report the first choice. The test comes before initialize(), so a refused style
    // leaves no window behind.
    for (const std::uint32_t alternatives : {orientations, packTypes, columns, rows})
        if (std::popcount(style.extendedBits() & alternatives) > 1)
            IException::throwLibraryError(
                LibraryMessage::stylesExclude,
                IExceptionLocation::in("isetcv", CONSTRUCTOR_OF(ISetCanvas), 260),
                IException::invalidParameter);
    initialize(id, parent, owner, initial, style);
    const ISize character = characterSize();
    // Half the height is rounded down: a character of 8 by 17 gives a margin and a pad of 8 by 8.
    edge = gap = ISize(character.width(), character.height() / 2);
    addHandler(&ISetCanvasResizeHandler::instance());
}

// Undoes the addHandler() of the constructor; the handler itself lives on for the other canvases.
ISetCanvas::~ISetCanvas() { removeHandler(&ISetCanvasResizeHandler::instance()); }

unsigned long ISetCanvas::platformStyleBits(const IWindow::Style& style, Boolean extendedOnly) const
{
    // Covers the style bits of this class, 0x001 to 0x800. They are added only when the extended
    // bits are asked for, and they come from the current extended style, not from the argument.
    static constexpr unsigned long ownBits = 0xFFF;
    const unsigned long bits = ICanvas::platformStyleBits(style, extendedOnly);
    return extendedOnly ? bits | (extendedStyle() & ownBits) : bits;
}

ISetCanvas& ISetCanvas::changeLook(unsigned long newExtendedStyle)
{
    if (changeExtendedStyle(newExtendedStyle))
        setLayoutChanged(layoutNeeded | layoutWhenVisible);
    return *this;
}

// Must leave by an exception: the callers go on to index arrays with the value that they have just
// refused.
static void refuse(const char* function, unsigned long line)
{
    IException::throwLibraryError(LibraryMessage::notPossible,
                                  IExceptionLocation::in("isetcv", function, line),
                                  IException::invalidParameter);
}

ISetCanvas& ISetCanvas::setDeckOrientation(DeckOrientation orientation)
{
    if (orientation != horizontal && orientation != vertical)
        refuse("ISetCanvas::setDeckOrientation(DeckOrientation)", 449);
    const Style& next = orientation == vertical ? verticalDecks : horizontalDecks;
    const unsigned long before = extendedStyle();
    // Both orientation bits are cleared before one is set, which keeps them exclusive. From the
    // default 0x125, vertical gives 0x126.
    const unsigned long after = (before & ~orientations) | next.extendedBits();
    const IWindowWatch self(*this);
    changeLook(after);
    // Observers hear of real changes only, and only if the canvas outlived the change of its
    // style.
    if (after != before && !self.isGone())
        notifyObservers(INotificationEvent(deckOrientationId, *this, true, orientation));
    return *this;
}
ISetCanvas::DeckOrientation ISetCanvas::deckOrientation() const
{
    // Without either bit the decks are horizontal.
    return extendedStyle() & verticalDecks.extendedBits() ? vertical : horizontal;
}

ISetCanvas& ISetCanvas::setPackType(PackType type)
{
    // The order must be that of PackType, whose value is the index. The cast below turns a
    // negative value into a huge one, so a single comparison refuses both ends.
    static constexpr Style types[] = {packTight, packEven, packExpanded};
    if (static_cast<unsigned>(type) >= std::size(types))
        refuse("ISetCanvas::setPackType(PackType)", 508);
    return changeLook((extendedStyle() & ~packTypes) | types[type].extendedBits());
}
ISetCanvas::PackType ISetCanvas::packType() const
{
    const unsigned long style = extendedStyle();
    if (style & packEven.extendedBits())
        return even;
    return style & packExpanded.extendedBits() ? expanded : tight;
}

ISetCanvas& ISetCanvas::setAlignment(Alignment alignment)
{
    // An Alignment is 3 * row + column, so both arrays must keep the order start, middle, end. For
    // centerRight, which is 5, 5 % 3 = 2 picks rightAlign and 5 / 3 = 1 picks centerVerticalAlign.
    static constexpr Style inRow[] = {leftAlign, centerAlign, rightAlign};
    static constexpr Style inColumn[] = {topAlign, centerVerticalAlign, bottomAlign};
    if (static_cast<unsigned>(alignment) > bottomRight)
        refuse("ISetCanvas::setAlignment(Alignment)", 631);
    return changeLook((extendedStyle() & ~(columns | rows)) |
                      (inRow[alignment % 3] | inColumn[alignment / 3]).extendedBits());
}
ISetCanvas::Alignment ISetCanvas::alignment() const
{
    const unsigned long style = extendedStyle();
    // The reverse of setAlignment(): 0, 1 or 2 for start, middle or end, where start is also the
    // answer if no bit is set. Middle in the column and end in the row give 3 * 1 + 2 = 5,
    // centerRight.
    auto third = [style](const Style& middle, const Style& end) {
        return style & middle.extendedBits() ? 1 : style & end.extendedBits() ? 2 : 0;
    };
    return static_cast<Alignment>(3 * third(centerVerticalAlign, bottomAlign) +
                                  third(centerAlign, rightAlign));
}

ISetCanvas& ISetCanvas::setDeckCount(unsigned long newCount)
{
    // 0 is refused because ISetLayout takes it as the sign to form decks by group.
    if (newCount == 0)
        IException::assertParameter(
            "decks != 0",
            IExceptionLocation::in("isetcv", "ISetCanvas::setDeckCount(unsigned long)", 711));
    // The count is kept even while decksByGroup is set; arrange() then passes 0 in its place.
    if (std::exchange(decks, newCount) != newCount)
        setLayoutChanged(layoutNeeded | layoutWhenVisible);
    return *this;
}

ISetCanvas& ISetCanvas::setMargin(const ISize& margin)
{
    if (margin.width() < 0 || margin.height() < 0)
        IException::assertParameter(
            "margin.width() >= 0 && margin.height() >= 0",
            IExceptionLocation::in("isetcv", "ISetCanvas::setMargin(const ISize&)", 731));
    if (std::exchange(edge, margin) != margin)
        setLayoutChanged(layoutNeeded | layoutWhenVisible);
    return *this;
}

ISetCanvas& ISetCanvas::setPad(const ISize& pad)
{
    // -1 is the lowest pad: neighbours then overlap by one unit, which makes their borders
    // coincide.
    if (pad.width() < -1 || pad.height() < -1)
        IException::assertParameter(
            "pad.width() >= -1 && pad.height() >= -1",
            IExceptionLocation::in("isetcv", "ISetCanvas::setPad(const ISize&)", 751));
    if (std::exchange(gap, pad) != pad)
        setLayoutChanged(layoutNeeded | layoutWhenVisible);
    return *this;
}

ISetCanvas& ISetCanvas::setGroupPad(unsigned long pad)
{
    if (std::exchange(groupGap, pad) != pad)
        setLayoutChanged(layoutNeeded | layoutWhenVisible);
    return *this;
}

IString ISetCanvas::text() const { return windowText(*this); }

ISetCanvas& ISetCanvas::setText(const IResourceId& text)
{
    return setText(text.resourceLibrary().loadString(text.id()));
}

ISetCanvas& ISetCanvas::setText(const char* newText)
{
    const IString next = newText;
    const unsigned long now = style();
    // Only a group box shows the text. An empty text turns a group box back into plain background
    // but leaves any other kind of control as it is.
    if (next.length())
        changeStyle((now & ~SS_KIND) | SS_GROUPBOX);
    else if ((now & SS_KIND) == SS_GROUPBOX)
        changeStyle((now & ~SS_KIND) | SS_BACKGROUND);

    // Who hears of it may end the canvas.
    const IWindowWatch self(*this);
    // The same text ends the call here, without a new layout or a notification. The canvas is
    // checked after windowText() has been asked.
    if (next == windowText(handle()) || self.isGone())
        return *this;
    WinSetWindowText(handle(), next);
    if (self.isGone())
        return *this;
    // A null pointer and an empty string both clear the text, but only null takes the second way,
    // which leaves out layoutWhenVisible and repaints instead.
    if (newText) {
        setLayoutChanged(layoutNeeded | layoutWhenVisible);
    } else {
        setLayoutChanged(layoutNeeded);
        refresh();
    }
    if (!self.isGone())
        notifyObservers(INotificationEvent(textId, *this));
    return *this;
}

ISetCanvas& ISetCanvas::setLayoutChanged(unsigned long flags, unsigned long flagsToClear)
{
    unsigned long own = withLayoutFor(withLayoutForNewChild(flags));
    // A new font changes the room for the text, which matters only while the canvas is a group
    // box.
    if (flags & fontChanged && (style() & SS_KIND) == SS_GROUPBOX)
        own |= layoutNeeded;
    ICanvas::setLayoutChanged(own, flagsToClear);
    return *this;
}

// Works on the size that layout() has just stored, so it must run after that. With a text 100 wide
// and characters 8 wide, the width becomes at least 100 + 16 + 4 + 1 = 121. A larger width stays,
// but for the 1 that is added. The height grows by a line too, which layout() takes back because
// its own result already contains the text line.
void ISetCanvas::expandForText()
{
    const IWindowWatch self(*this);
    const IString text = this->text();
    if (text.length() == 0 || self.isGone())
        return;
    const long extent =
        textExtent(*this, text,
                   IExceptionLocation::in("isetcv", "ISetCanvas::expandForText()", 931))
            .width();
    const IFont font = this->font();
    const long character = font.avgCharWidth(), line = font.maxCharHeight();
    const ISize needed = layoutSize().maximum(ISize(extent + 2 * character + character / 2, 0));
    setLayoutSize(needed + ISize(1, line + 1));
}

// Children without an IWindow object are left out. The number given only reserves memory.
static std::vector<ISetItem> askChildren(const ISetCanvas& canvas, unsigned long usualNumber)
{
    std::vector<ISetItem> items;
    items.reserve(usualNumber);
    forEachChild(canvas, [&](const IWindowHandle& handle) {
        if (const IWindow* child = IWindow::windowWithHandle(handle))
            items.push_back({handle, child->isGroup(),
                             dynamic_cast<const IStaticText*>(child) != nullptr,
                             child->minimumSize()});
    });
    // Asking one child for its minimum size may end another that is in the list already, so the
    // list is checked again at the end.
    std::erase_if(items, [](const auto& item) { return !IWindow::windowWithHandle(item.child); });
    return items;
}

// The text takes a line of its own above the children, inside a frame around them.
ISetLayout ISetCanvas::arrange(std::vector<ISetItem> items, long textLine) const
{
    // Decks are filled from the front of the list, so the order has to be right before ISetLayout
    // gets it.
    if (!areChildrenOrdered())
        std::ranges::reverse(items);
    const long line = WinQuerySysValue(WINDOW_DESKTOP, SV_CXBORDER);
    const ISize frame(line, 2 * line);
    // With a margin of 8 by 8, a border of 1 and a text line of 17, the margin becomes 9 by 27.
    const ISize margin = textLine ? edge + frame + ISize(0, textLine) : edge;
    const bool isByGroup = extendedStyle() & decksByGroup.extendedBits();
    return {std::move(items),
            {deckOrientation(), packType(), alignment(), isByGroup ? 0 : decks, margin, gap,
             static_cast<long>(groupGap)}};
}

ISetCanvas& ISetCanvas::layout()
{
    // Repeated calls cost nothing until something marks the layout again.
    if (!isLayoutChanged(layoutNeeded))
        return *this;
    const RunningLayout running(*this);
    const ISize before = layoutSize();
    const bool hasText = text().length();
    if (running.isOver())
        return *this;
    const long textLine = hasText ? characterSize().height() + 1 : 0;
    std::vector<ISetItem> items = askChildren(*this, numberOfChildren());
    if (running.isOver())
        return *this;
    const ISetLayout arrangement = arrange(std::move(items), textLine);
    // The extent already contains the margin at the left and top; adding it again makes room at
    // the right and bottom, where there is no text line. With a margin of 9 by 27, a text line of
    // 17 and children that reach 109 by 67, the canvas needs 118 by 77.
    const ISize needed = arrangement.extent() + arrangement.margin() - ISize(0, textLine);
    setLayoutSize(needed);
    expandForText();
    if (running.isOver())
        return *this;
    // Keeps the width from expandForText() but restores the height computed above.
    setLayoutSize({layoutSize().width(), needed.height()});

    const long height = size().height();
    // A canvas that has no height yet is laid out for the height it needs. The resize handler
    // relies on this value.
    layoutHeight = height ? height : needed.height();
    place([&](IWindowPosBuffer& places) {
        for (const ISetItem& item : arrangement.items()) {
            // Looked up anew by handle, since the child may have ended since it was asked for its
            // size.
            IWindow* child = windowWithHandle(item.child);
            if (!child)
                continue;
            // Places count downwards from the top, window positions upwards from the bottom. In a
            // height of 77, a child 20 high at y = 27 gets 77 - 27 - 20 = 30.
            const long bottom = layoutHeight - item.place.y() - item.size.height();
            const IRectangle extra = adjustmentOf(*child);
            places.moveSizeTo(child, {IPoint(item.place.x(), bottom) + extra.bottomLeft(),
                                      item.size + extra.size()});
        }
    });
    // Reported only if the needed size differs from the one before this layout.
    if (!running.isOver() && layoutSize() != before)
        setLayoutChanged(minimumSizeChanged);
    return *this;
}

IColor ISetCanvas::color(ColorArea area) const
{
    requireOnlyArea(area, "area == ISetCanvas::background", "ISetCanvas::color(ColorArea) const");
    return backgroundColor();
}

ISetCanvas& ISetCanvas::setColor(ColorArea area, const IColor& color)
{
    requireOnlyArea(area, "area == ISetCanvas::background",
                    "ISetCanvas::setColor(ColorArea,const IColor&)");
    setBackgroundColor(color);
    return *this;
}
