/*
 * Keeps what a tool-bar button shows: its view and options as extended style bits, a normal and a
 * latched picture, and an optional transparent colour. Painting is left to a shared draw handler,
 * which the constructor attaches and which reads these members. The setters store first, then call
 * refresh() and, where the size needed may differ, setLayoutChanged(). Buttons of standard size
 * are also entered in one registry with the common measures, so that a new measure reaches the
 * buttons that show what it concerns.
 */
#include "itbarbut.hpp"
#include "controlconstructors.h"
#include "defaultstyle.h"
#include "iapp.hpp"
#include "iexcept.hpp"
#include "ifont.hpp"
#include "igbitmap.hpp"
#include "ireslib.hpp"
#include "itbarbut_drawing.h"
#include "librarymessages.h"
#include "platform/window/window.h"
#include "resources/panelres/pictures.h"
#include "screenscale.h"
#include "smallfont.h"
#include "tablelock.h"
#include <algorithm>
#include <bit>

DEFAULT_STYLE(IToolBarButton)

static constexpr std::uint32_t views =
    (IToolBarButton::bitmapView | IToolBarButton::textView | IToolBarButton::bitmapAndTextView)
        .extendedBits();

// ---- The buttons of standard size

namespace {
// A button enters the list at the end of its constructor and leaves it in its destructor, both
// under the lock, so a pointer found in the list belongs to a button that is not yet destroyed.
struct StandardButtons
{
    static StandardButtons& instance()
    {
        // Made at first use and never deleted, so that a button destroyed late, while statics go
        // down, still finds the list and its lock.
        static StandardButtons& only = *new StandardButtons;
        return only;
    }
    // The size of those has changed which show that.
    template <class Shows>
    void resize(const Shows& shows)
    {
        IResourceLock locked(lock);
        // Runs over a copy, because a layout change may destroy or make buttons and so alter the
        // list during the loop. A pointer from the copy is looked up in the present list before it
        // is dereferenced; one whose button has gone meanwhile is skipped.
        for (IToolBarButton* button : std::vector(buttons)) // each may end others
            if (std::ranges::count(buttons, button) && button->isValid() && (button->*shows)())
                button->setLayoutChanged(IWindow::minimumSizeChanged);
    }

    ISize bitmapSize = scaled(ISize(20, 17));
    unsigned long textWidth = scaled(50), textLines = 1;
    ITableLock lock;
    std::vector<IToolBarButton*> buttons; // of all threads
};
}

ISize IToolBarButton::standardBitmapSize() { return StandardButtons::instance().bitmapSize; }
void IToolBarButton::setStandardBitmapSize(const ISize& size)
{
    // The measure has to be stored before resize(), as the buttons work out their new minimum size
    // from it. Buttons that show only text are passed over.
    StandardButtons::instance().bitmapSize = size;
    StandardButtons::instance().resize(&IToolBarButton::isBitmapVisible);
}
unsigned long IToolBarButton::standardTextWidth() { return StandardButtons::instance().textWidth; }
void IToolBarButton::setStandardTextWidth(unsigned long width)
{
    StandardButtons::instance().textWidth = width;
    StandardButtons::instance().resize(&IToolBarButton::isTextVisible);
}
unsigned long IToolBarButton::standardTextLines() { return StandardButtons::instance().textLines; }
void IToolBarButton::setStandardTextLines(unsigned long lines)
{
    StandardButtons::instance().textLines = lines;
    StandardButtons::instance().resize(&IToolBarButton::isTextVisible);
}

// ---- Making

static ISize sizeOf(const IBitmapHandle& bitmap)
{
    // A null handle gives an empty size and never reaches IGBitmap.
    return bitmap ? IGBitmap(bitmap).size() : ISize();
}

// Resources may have it in larger sizes. One that they don't have is doubled, which loses nothing.
IToolBarButton::Picture IToolBarButton::load(const IResourceLibrary& library, unsigned long id)
{
    const IBitmapHandle bitmap = library.tryToLoadBitmap(id);
    const ISize usual = sizeOf(bitmap);
    // Rounds up to a whole factor: if scaled(100) is 150, (150 + 99) / 100 is 2, and a bitmap of
    // 20 by 17 is asked for again at 40 by 34. At 100 it is 1 and the first handle serves. The
    // size to show comes from the usual size in both cases, so a finer bitmap does not make the
    // button larger.
    const long factor = (scaled(100) + 99) / 100;
    // The last member compares addresses: it is true only for the library object that the
    // application itself returns, and it decides later which drawing function is used.
    return {bitmap && factor > 1 ? library.tryToLoadBitmap(id, usual * IPair(factor)) : bitmap,
            scaled(usual), &library == &IApplication::current().resourceLibrary()};
}

IToolBarButton::Picture IToolBarButton::load(const IResourceId& id)
{
    // Id 0 ends here with a null bitmap and an empty size. resetSecondBitmap() relies on that to
    // take the latched bitmap away.
    if (!id)
        return {};
    const IResourceLibrary& own = IApplication::current().resourceLibrary();
    // Three attempts in turn: the library that the id names, then the own library if the id is in
    // its range, and at last the plain picture.
    Picture picture = load(id.resourceLibrary(), id);
    if (!picture.bitmap && id >= LibraryPicture::firstId)
        picture = load(own, id);
    return picture.bitmap ? picture : load(own, LibraryPicture::plain);
}

static IString loadText(unsigned long id)
{
    ICurrentApplication& program = IApplication::current();
    return (id < LibraryPicture::firstId ? program.userResourceLibrary()
                                         : program.resourceLibrary())
        .tryToLoadString(id);
}

IToolBarButton::IToolBarButton(unsigned long id, IWindow* parent, IWindow* owner,
                               const IRectangle& initial, const Style& style)
{
    static constexpr auto function = CONSTRUCTOR_OF(IToolBarButton);
    // Each view has a bit of its own, and bitmapAndTextView is not the union of the other two:
    // bitmapView | textView is 0x00C, counts 2 and is refused. No view bit at all is let through;
    // such a button shows neither bitmap nor text.
    if (std::popcount(style.extendedBits() & views) > 1)
        IException::throwLibraryError(LibraryMessage::stylesExclude,
                                      IExceptionLocation::in("itbarbut", function, 571),
                                      IException::invalidParameter);
    required(parent, "parent!=0", IExceptionLocation::in("itbarbut", function, 574));

    // Copied now, so a later change of the default affects only buttons made after it.
    if (hasDefaultTransparentColor())
        transparent = defaultTransparentColor();
    addHandler(&IToolBarButtonDrawHandler::instance());
    createControl(id, *parent, owner, initial, style, className(CLASS_BUTTON));
    useSmallFont(*this);
    if (style.extendedBits() & bitmapFromId.extendedBits())
        IToolBarButton::setBitmap(id);
    if (style.extendedBits() & textFromId.extendedBits())
        setText(loadText(id));
    // Registering comes last: if a step above throws, the destructor does not run, and an earlier
    // entry would stay in the list as a dangling pointer.
    if (isStandardSize()) {
        StandardButtons& standard = StandardButtons::instance();
        IResourceLock locked(standard.lock);
        standard.buttons.push_back(this);
    }
}

IToolBarButton::~IToolBarButton()
{
    {
        // Done for every button, since erasing one that was never listed changes nothing. The
        // block gives the lock back before the handler is removed.
        StandardButtons& standard = StandardButtons::instance();
        IResourceLock locked(standard.lock);
        std::erase(standard.buttons, this);
    }
    removeHandler(&IToolBarButtonDrawHandler::instance());
}

// ---- The view

IToolBarButton& IToolBarButton::setView(IToolBar::ButtonView view)
{
    // Indexed by the view, so the order must match the values of IToolBar::ButtonView. The cast
    // turns a negative value into a large one, so a single comparison turns away everything out of
    // range, and the button stays as it is.
    static constexpr Style styles[] = {bitmapView, textView, bitmapAndTextView};
    if (static_cast<unsigned>(view) >= std::size(styles))
        return *this;
    // Clears all three view bits before setting one, so that never two are on: from 0x0E4,
    // bitmapAndTextView gives 0x0E0 | 0x010 = 0x0F0.
    if (changeExtendedStyle((extendedStyle() & ~static_cast<unsigned long>(views)) |
                            styles[view].extendedBits())) {
        refresh();
        setLayoutChanged(minimumSizeChanged);
    }
    return *this;
}

IToolBar::ButtonView IToolBarButton::view() const
{
    // A button without any view bit is reported as textOnly, too.
    if (!isBitmapVisible())
        return IToolBar::textOnly;
    return isTextVisible() ? IToolBar::bitmapAndText : IToolBar::bitmapOnly;
}

IBase::Boolean IToolBarButton::isBitmapVisible() const
{
    return extendedStyle() & (bitmapView | bitmapAndTextView).extendedBits();
}
IBase::Boolean IToolBarButton::isTextVisible() const
{
    return extendedStyle() & (textView | bitmapAndTextView).extendedBits();
}
IBase::Boolean IToolBarButton::isStandardSize() const
{
    return extendedStyle() & standardSize.extendedBits();
}

ISize IToolBarButton::calcMinimumSize() const
{
    const ISize edges(5 * WinQuerySysValue(WINDOW_DESKTOP, SV_CXBORDER),
                      5 * WinQuerySysValue(WINDOW_DESKTOP, SV_CYBORDER));
    // Fits the contents. With edges of 5 by 5 and only a bitmap of 20 by 17, this gives max(5, 20
    // + 5) = 25 by 5 + 17 = 22.
    if (!isStandardSize()) {
        const ISize picture = isBitmapVisible() ? bitmapSize() : ISize();
        const ISize text = isTextVisible() ? ICustomButton::calcMinimumSize() : edges;
        return {std::max(text.width(), picture.width() + edges.width()),
                text.height() + picture.height()};
    }

    // Here the button's own bitmap and text play no part, only the common measures and the height
    // of its font. With edges of 5 by 5, a bitmap size of 20 by 17, a text width of 50 and one
    // line of 13 pels, the size grows from 7 by 7 to 27 by 24, and then to max(27, 5 + 8 + 50) =
    // 63 by 37.
    static constexpr long gap = 2, textGap = 8;
    const long textWidth = standardTextWidth();
    ISize size = edges + ISize(gap, gap);
    if (isBitmapVisible())
        size += standardBitmapSize();
    if (isTextVisible()) {
        size.setWidth(std::max(size.width(), edges.width() + textGap + textWidth));
        size += ISize(0, font().maxCharHeight() * standardTextLines());
    }
    return size;
}

IToolBarButton& IToolBarButton::setLayoutChanged(unsigned long flags, unsigned long flagsToClear)
{
    ICustomButton::setLayoutChanged(flags, flagsToClear);
    return *this;
}

// ---- The bitmaps

IToolBarButton& IToolBarButton::setPicture(Picture& picture, const Picture& newPicture)
{
    // The setters of both bitmaps end here; the reference is to either normal or latched.
    picture = newPicture;
    refresh();
    setLayoutChanged(minimumSizeChanged);
    return *this;
}

IToolBarButton& IToolBarButton::setBitmap(const IBitmapHandle& bitmap)
{
    // The third member stays false for a handle from the caller, so the transparent colour applies
    // to this bitmap when it is drawn.
    return setPicture(normal, {bitmap, scaled(sizeOf(bitmap))});
}
IToolBarButton& IToolBarButton::setBitmap(const IResourceId& bitmap)
{
    return setPicture(normal, load(bitmap));
}
IToolBarButton& IToolBarButton::setBitmap(unsigned long bitmapId)
{
    return setBitmap(IResourceId(bitmapId));
}

IToolBarButton& IToolBarButton::setLatchedBitmap(const IBitmapHandle& bitmap)
{
    return setPicture(latched, {bitmap, scaled(sizeOf(bitmap))});
}
IToolBarButton& IToolBarButton::setLatchedBitmap(const IResourceId& bitmap)
{
    return setPicture(latched, load(bitmap));
}
IToolBarButton& IToolBarButton::setLatchedBitmap(unsigned long bitmapId)
{
    return setLatchedBitmap(IResourceId(bitmapId));
}

IBitmapHandle IToolBarButton::bitmap() const { return normal.bitmap; }
IBitmapHandle IToolBarButton::latchedBitmap() const { return latched.bitmap; }

ISize IToolBarButton::bitmapSize() const { return shownSize(normal); }

ISize IToolBarButton::shownSize(const Picture& picture) const
{
    const ISize room = standardBitmapSize(), size = picture.size;
    if (!isStandardSize() || size <= room)
        return size;
    // The smaller ratio keeps the proportions and fits both ways: 80 by 40 in a room of 20 by 17
    // gives min(0.25, 0.425) = 0.25, hence 20 by 10. The lower bound of 1 keeps a very flat bitmap
    // such as 400 by 4 from losing its height.
    const double factor = std::min(static_cast<double>(room.width()) / size.width(),
                                   static_cast<double>(room.height()) / size.height());
    return ISize(size * factor).maximum({1, 1});
}

// ---- Their transparent colour

static std::optional<IColor>& currentTransparentColor()
{
    // Starts with a colour, not empty; only resetDefaultTransparentColor() empties it.
    static std::optional<IColor>& color = *new std::optional<IColor>(IColor(255, 0, 255));
    return color;
}
IBase::Boolean IToolBarButton::hasDefaultTransparentColor()
{
    return currentTransparentColor().has_value();
}
IColor IToolBarButton::defaultTransparentColor()
{
    // Black also stands for no colour, so hasDefaultTransparentColor() has to be asked to tell the
    // two apart.
    return currentTransparentColor().value_or(IColor(0, 0, 0));
}
void IToolBarButton::setDefaultTransparentColor(const IColor& color)
{
    currentTransparentColor() = color;
}
void IToolBarButton::resetDefaultTransparentColor() { currentTransparentColor().reset(); }

IToolBarButton& IToolBarButton::setTransparentColor(const IColor& color)
{
    // Repainting is enough, as no size depends on the colour.
    transparent = color;
    refresh();
    return *this;
}
IToolBarButton& IToolBarButton::resetTransparentColor()
{
    transparent.reset();
    refresh();
    return *this;
}
IColor IToolBarButton::transparentColor() const { return transparent.value_or(IColor(0, 0, 0)); }

// ---- Dragging

IToolBarButton& IToolBarButton::enableBitmapDragImage(Boolean enable)
{
    // The style bit forbids the image, hence the negation.
    switchExtendedStyle(noDragImage.extendedBits(), !enable);
    return *this;
}
IToolBarButton& IToolBarButton::disableBitmapDragImage() { return enableBitmapDragImage(false); }
IBase::Boolean IToolBarButton::isBitmapDragImage() const
{
    return !(extendedStyle() & noDragImage.extendedBits());
}
