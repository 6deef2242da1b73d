// How notebooks look: the sides of their tabs, shapes, alignments, sizes and colours.
#include "colorareas.h"
#include "iexcept.hpp"
#include "inotebk.hpp"
#include "librarymessages.h"
#include "platform/controls/notebook.h"
#include <algorithm>
#include <functional>
#include <numeric>

// Turns choices about a notebook's look into style bits and messages for its window, and reads
// them back. Binding, tab shape and the two text alignments pass through choose() and chosen(),
// with tables in the order of the enumerations; orientation is set the same way but decoded by its
// own method. Sizes go straight to the window. Colours of the five notebook parts are answered
// from partColors or, where nothing is recorded, from the system colours, without a message to the
// window. The wider set of colour areas is a table over these getters and setters.
constinit const INotificationId INotebook::orientationId = "INotebook::orientation";
// With constinit the compiler refuses an initial value that would have to be computed at program
// start, so constructors of static objects in other files can use the ids already.
constinit const INotificationId INotebook::pageBackgroundColorId = "INotebook::pageBackgroundColor";
constinit const INotificationId INotebook::majorTabBackgroundColorId =
    "INotebook::majorTabBackgroundColor";
constinit const INotificationId INotebook::minorTabBackgroundColorId =
    "INotebook::minorTabBackgroundColor";
constinit const INotificationId INotebook::majorTabForegroundColorId =
    "INotebook::majorTabForegroundColor";
constinit const INotificationId INotebook::minorTabForegroundColorId =
    "INotebook::minorTabForegroundColor";

// ---- Options

static constexpr INotebook::Style orientations[] = {
    INotebook::backPagesBottomRight | INotebook::majorTabsRight,
    INotebook::backPagesTopRight | INotebook::majorTabsRight,
    INotebook::backPagesBottomLeft | INotebook::majorTabsLeft,
    INotebook::backPagesTopLeft | INotebook::majorTabsLeft,
    INotebook::backPagesTopRight | INotebook::majorTabsTop,
    INotebook::backPagesTopLeft | INotebook::majorTabsTop,
    INotebook::backPagesBottomRight | INotebook::majorTabsBottom,
    INotebook::backPagesBottomLeft | INotebook::majorTabsBottom,
};
// The position of an entry is the value of its enumerator: spiral is 0, solid is 1. If the two
// orders differ, choose() sets the wrong bits and chosen() names the wrong option.
static constexpr INotebook::Style bindings[] = {INotebook::spiralBinding, INotebook::solidBinding};
static constexpr INotebook::Style shapes[] = {INotebook::squareTabs, INotebook::roundedTabs,
                                              INotebook::polygonTabs};
// Both alignment tables follow TextAlignment: left, right, center. Left is the entry without a
// window bit, so it is the answer when neither of the others is set.
static constexpr INotebook::Style statusAlignments[] = {
    INotebook::statusTextLeft, INotebook::statusTextRight, INotebook::statusTextCenter};
static constexpr INotebook::Style tabAlignments[] = {
    INotebook::tabTextLeft, INotebook::tabTextRight, INotebook::tabTextCenter};

// Puts one option of a group in place of whichever is set, and leaves the bits of other groups
// alone. For polygon tabs the window bits of the group are 0x100 | 0x200 = 0x300, so a style of
// 0x8111 becomes 0x8211.
bool INotebook::choose(std::span<const Style> options, int choice, const ICaller& caller)
{
    // An enumeration can carry a number cast from outside its range, and here the number becomes
    // an index. The check comes before any change, so the look stays as it was when this throws.
    if (choice < 0 || choice >= std::ssize(options))
        IException::throwLibraryError(LibraryMessage::notPossible,
                                      IExceptionLocation::in("inotebk", caller),
                                      IException::invalidParameter);
    // The bits of the whole group are cleared, so that two of its options are never left set
    // together and nobody has to find out first which one was.
    const IStyleBits all =
        std::accumulate(options.begin(), options.end(), IStyleBits(), std::bit_or<IStyleBits>());
    const auto replaced = [](unsigned long style, unsigned long others, unsigned long chosen) {
        return (style & ~others) | chosen;
    };
    // When changeStyle() answers false, the repaint and the extended bits are left out as well,
    // and setOrientation() tells no observer.
    if (!changeStyle(replaced(style(), all.windowBits(), options[choice].windowBits())))
        return false;
    refresh();
    // Options such as solidBinding exist only as extended bits: going from spiral to solid clears
    // 0x400 in the window's style and sets 0x2 here. chosen() doesn't read these bits.
    setExtendedStyle(replaced(extendedStyle(), all.extendedBits(), options[choice].extendedBits()));
    return true;
}

// One of the options has no bit of the window's own: the window has it when it has no other.
int INotebook::chosen(std::span<const Style> options) const
{
    // One common bit is enough for a match, so this suits only tables whose options share none.
    // Among the orientations, 0x14 (back pages top right, tabs right) would match the first entry,
    // 0x11, through the 0x10 they share.
    const auto has = [this](const Style& option) { return style() & option.windowBits(); };
    const auto isUsual = [](const Style& option) { return !option.windowBits(); };
    auto found = std::ranges::find_if(options, has);
    // The four tables used with this method each have such an entry. Without one the result would
    // be the size of the table, which is no enumerator.
    if (found == options.end())
        found = std::ranges::find_if(options, isUsual);
    return static_cast<int>(found - options.begin());
}

INotebook& INotebook::setBinding(Binding binding)
{
    return choose(bindings, binding, "INotebook::setBinding(Binding)"), *this;
}
INotebook::Binding INotebook::binding() const { return Binding(chosen(bindings)); }
INotebook& INotebook::setTabShape(TabShape shape)
{
    return choose(shapes, shape, "INotebook::setTabShape(TabShape)"), *this;
}
INotebook::TabShape INotebook::tabShape() const { return TabShape(chosen(shapes)); }
INotebook& INotebook::setStatusTextAlignment(TextAlignment alignment)
{
    return choose(statusAlignments, alignment, "INotebook::setStatusTextAlignment(TextAlignment)"),
           *this;
}
INotebook::TextAlignment INotebook::statusTextAlignment() const
{
    return TextAlignment(chosen(statusAlignments));
}
INotebook& INotebook::setTabTextAlignment(TextAlignment alignment)
{
    return choose(tabAlignments, alignment, "INotebook::setTabTextAlignment(TextAlignment)"), *this;
}
INotebook::TextAlignment INotebook::tabTextAlignment() const
{
    return TextAlignment(chosen(tabAlignments));
}

INotebook& INotebook::setOrientation(Orientation orientation)
{
    // Observers hear of it only after the style has changed, and get the new orientation with the
    // event.
    if (choose(orientations, orientation, "INotebook::setOrientation(Orientation)"))
        notifyObservers(INotificationEvent(orientationId, *this, true, orientation));
    return *this;
}

// The side of the tabs is looked up first. Each side goes with two corners only, so one more bit
// decides: classDefaultStyle has 0x10 and 0x1, which gives backpagesBottomRightTabsRight.
INotebook::Orientation INotebook::orientation() const
{
    const unsigned long bits = style();
    if (bits & BKS_MAJORTABRIGHT)
        return bits & BKS_BACKPAGESBR ? backpagesBottomRightTabsRight : backpagesTopRightTabsRight;
    if (bits & BKS_MAJORTABLEFT)
        return bits & BKS_BACKPAGESBL ? backpagesBottomLeftTabsLeft : backpagesTopLeftTabsLeft;
    if (bits & BKS_MAJORTABTOP)
        return bits & BKS_BACKPAGESTL ? backpagesTopLeftTabsTop : backpagesTopRightTabsTop;
    // A style that names no side for the tabs ends here too and counts as
    // backpagesBottomRightTabsBottom.
    return bits & BKS_MAJORTABBOTTOM && bits & BKS_BACKPAGESBL ? backpagesBottomLeftTabsBottom
                                                               : backpagesBottomRightTabsBottom;
}

// ---- Sizes

INotebook& INotebook::setDimensions(unsigned long part, const ISize& size, const ICaller& caller)
{
    if (!sendEvent(BKM_SETDIMENSIONS, IEventData(size.width(), size.height()), part))
        IException::throwGUIError("BKM_SETDIMENSIONS", IExceptionLocation::in("inotebk", caller));
    return *this;
}
INotebook& INotebook::setMajorTabSize(const ISize& size)
{
    return setDimensions(BKA_MAJORTAB, size, "INotebook::setMajorTabSize(const ISize&)");
}
INotebook& INotebook::setMinorTabSize(const ISize& size)
{
    return setDimensions(BKA_MINORTAB, size, "INotebook::setMinorTabSize(const ISize&)");
}
INotebook& INotebook::setPageButtonSize(const ISize& size)
{
    return setDimensions(BKA_PAGEBUTTON, size, "INotebook::setPageButtonSize(const ISize&)");
}

INotebook& INotebook::refreshTabs()
{
    if (!sendEvent(BKM_INVALIDATETABS))
        IException::throwGUIError("BKM_INVALIDATETABS",
                                  IExceptionLocation::in("inotebk", "INotebook::refreshTabs()"));
    return *this;
}

// ---- Colours. The window system numbers their parts 2, 4, 6, 8 and 10.

std::optional<long>* INotebook::recordedColor(unsigned long part)
{
    // Part 2 leads to index 0 and part 10 to index 4. Zero, odd numbers and those from 12 up give
    // null instead of a place outside the array.
    const bool isPart = part && part % 2 == 0 && part / 2 <= partColors.size();
    return isPart ? &partColors[part / 2 - 1] : nullptr;
}

IColor INotebook::partColor(unsigned long part) const
{
    // The index isn't checked here, so callers must pass one of the five part numbers. A recorded
    // colour is red, green and blue from the high byte down: 0x336699 gives 0x33, 0x66 and 0x99.
    if (const std::optional<long>& color = partColors[part / 2 - 1])
        return IColor(static_cast<unsigned char>(*color >> 16),
                      static_cast<unsigned char>(*color >> 8), static_cast<unsigned char>(*color));
    // The comparison relies on the two foreground parts having the highest numbers, 8 and 10; the
    // three backgrounds lie below.
    return IGUIColor(part >= BKA_FOREGROUNDMAJORCOLOR ? IColor::windowText : IColor::notebookPage);
}

INotebook& INotebook::setPartColor(unsigned long part, const IColor& color)
{
    // A colour equal to the present answer of partColor() sends no message, and so can't fail.
    // This method doesn't write partColors itself.
    if (partColor(part).asRGBLong() != color.asRGBLong() &&
        !sendEvent(BKM_SETNOTEBOOKCOLORS, color.asRGBLong(), part))
        IException::throwGUIError(
            "BKM_SETNOTEBOOKCOLORS",
            IExceptionLocation::in("inotebk",
                                   "INotebook::setNotebookColors(unsigned long,unsigned long)"));
    return *this;
}

INotebook& INotebook::forgetPartColor(unsigned long part)
{
    // Only for the five valid parts, as the pointer isn't tested. The window gets no message; just
    // the answer of partColor() falls back to the system colour.
    recordedColor(part)->reset();
    return *this;
}

// Defines getter, setter and reset for one part. The name comes in two spellings because the
// getter begins with a small letter: pageBackgroundColor(), but setPageBackgroundColor().
#define PART_COLOR(Part, part, number)                                                             \
    IColor INotebook::part##Color() const { return partColor(number); }                            \
    INotebook& INotebook::set##Part##Color(const IColor& color)                                    \
    {                                                                                              \
        return setPartColor(number, color);                                                        \
    }                                                                                              \
    INotebook& INotebook::reset##Part##Color() { return forgetPartColor(number); }
PART_COLOR(PageBackground, pageBackground, BKA_BACKGROUNDPAGECOLOR)
PART_COLOR(MajorTabBackground, majorTabBackground, BKA_BACKGROUNDMAJORCOLOR)
PART_COLOR(MinorTabBackground, minorTabBackground, BKA_BACKGROUNDMINORCOLOR)
PART_COLOR(MajorTabForeground, majorTabForeground, BKA_FOREGROUNDMAJORCOLOR)
PART_COLOR(MinorTabForeground, minorTabForeground, BKA_FOREGROUNDMINORCOLOR)
#undef PART_COLOR

IColor INotebook::backgroundColor() const
{
    // This overload comes from IWindow. Without the using declaration in the class,
    // color(ColorArea) would hide it.
    return color(PP_BACKGROUND, IGUIColor(IColor::disabledForeground));
}
IColor INotebook::hiliteBackgroundColor() const
{
    return color(PP_HILITE_BACKGROUND, IGUIColor(IColor::defaultButtonFrame));
}

// The entries stand in the order of ColorArea, which isn't that of the part numbers:
// majorTabForeground is third here, but its part number is 8.
static constexpr AreaColor colorAreas[] = {
    colorArea<INotebook, &INotebook::pageBackgroundColor, &INotebook::setPageBackgroundColor>,
    colorArea<INotebook, &INotebook::majorTabBackgroundColor,
              &INotebook::setMajorTabBackgroundColor>,
    colorArea<INotebook, &INotebook::majorTabForegroundColor,
              &INotebook::setMajorTabForegroundColor>,
    colorArea<INotebook, &INotebook::minorTabBackgroundColor,
              &INotebook::setMinorTabBackgroundColor>,
    colorArea<INotebook, &INotebook::minorTabForegroundColor,
              &INotebook::setMinorTabForegroundColor>,
    backgroundArea,
    borderArea,
    foregroundArea,
    hiliteBackgroundArea};

IColor INotebook::color(ColorArea area) const
{
    return colorOf(*this, area, colorAreas, "INotebook::color(ColorArea) const");
}
INotebook& INotebook::setColor(ColorArea area, const IColor& color)
{
    setColorOf(*this, area, colorAreas, color, "INotebook::setColor(ColorArea,const IColor&)");
    return *this;
}
