/*
 * Shows an icon by way of a bitmap control: setIcon() keeps the pointer handle and gives the base
 * class the icon's colour bitmap, or its mask if there is none. At each painting the shared
 * handler asks picture() for the bitmaps, fills the background if wanted, combines mask and colour
 * with what is there, and draws the text on top. When the base class has been given another bitmap
 * since, picture() returns nothing and the handler passes the event on.
 */
#include "iiconctl.hpp"
#include "bitmapdrawing.h"
#include "defaultstyle.h"
#include "iexcept.hpp"
#include "ipainhdr.hpp"
#include "ireslib.hpp"
#include "istattxt_painting.h"
#include "platform/graphics/pointers.h"

// The bitmaps of an icon. The mask is twice as high as the icon.
struct IIconControl::Picture
{
    // The mask holds two halves: from 0 up the XOR part, from the icon's height up the AND part.
    // An icon without a colour bitmap has a null color and is drawn from the mask alone.
    BitmapHandle mask, color;
    ISize size;
};

// Nothing when a bitmap was set in place of the icon.
IIconControl::Picture IIconControl::picture() const
{
    PointerInfo info{};
    if (!shown || !WinQueryPointerInfo(shown, &info))
        return {};
    // Must be the same choice as in setIcon(), or the comparison below would fail for an icon that
    // is still shown.
    const BitmapHandle inUse = info.color ? info.color : info.mask;
    if (bitmap() != inUse)
        return {};
    const ISize size = sizeOf(inUse);
    // A mask of 32 by 64 without a colour bitmap makes an icon of 32 by 32. A colour bitmap has
    // the icon's size already.
    return {info.mask, info.color, info.color ? size : ISize(size.width(), size.height() / 2)};
}

class IIconControlPaintHandler : public IPaintHandler
{
public:
    static IIconControlPaintHandler& instance()
    {
        // Never deleted, so a control that is destroyed while the program ends can still remove
        // it.
        static IIconControlPaintHandler& handler = *new IIconControlPaintHandler;
        return handler;
    }

protected:
    Boolean paintWindow(IPaintEvent& event) override
    {
        // The cast needs this handler to be attached to IIconControl objects only, as the
        // constructors below do.
        const auto& control = static_cast<const IIconControl&>(*event.window());
        const SpaceHandle space = event.presSpaceHandle();
        // From here on colours in this space are RGB values, which the fill and the white and
        // black in draw() rely on.
        GpiCreateLogColorTable(space, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
        if (control.isFillBackground()) {
            const PelRect all = IRectangle(control.size()).asRECTL();
            WinFillRect(space, &all, control.fillColor().asRGBLong());
        }
        const IIconControl::Picture picture = control.picture();
        // False leaves the painting to the next handler, as for a bitmap set in place of the icon.
        if (!picture.mask)
            return false;
        draw(picture, control.size(), space);
        fadeWithButton(control, space);
        IStaticTextHandler::drawText(control, space, IStaticTextHandler::Behind::kept);
        return true;
    }

private:
    // The order of the three steps matters. AND keeps the background where the mask is 1 and
    // blackens it where it is 0, OR puts the colours into the black, and XOR inverts where its
    // half is 1. Over a background of 0x336699, AND 1 with black and XOR 0 leaves 0x336699, while
    // XOR 1 gives 0xCC9966.
    static void draw(const IIconControl::Picture& picture, const ISize& window, SpaceHandle space)
    {
        static constexpr std::int32_t white = 0xFFFFFF, black = 0;
        GpiSetColor(space, white);
        GpiSetBackColor(space, black);
        drawOver(window, space, picture.mask, picture.size.height(), picture.size, ROP_SRCAND);
        if (picture.color)
            drawOver(window, space, picture.color, 0, picture.size, ROP_SRCPAINT);
        drawOver(window, space, picture.mask, 0, picture.size, ROP_SRCINVERT);
    }
};

DEFAULT_STYLE(IIconControl)

IIconControl::IIconControl(unsigned long id, IWindow* parent, IWindow* owner,
                           const IPointerHandle& icon, const IRectangle& initial,
                           const Style& style)
    : IBitmapControl(id, parent, owner, IBitmapHandle(), initial, {}),
      isSizedToIcon(style.windowBits() & sizeToIcon.windowBits())
{
    setExtendedStyle(extendedStyle() | style.extendedBits());
    // sizeToIcon is kept in isSizedToIcon and not passed to the window. visible is held back until
    // the icon and the handler are in place, so the first painting has both.
    setStyle(platformStyleBits(style) & ~(sizeToIcon | visible).windowBits());
    IIconControl::setIcon(icon);
    addHandler(&IIconControlPaintHandler::instance());
    if (style & visible) {
        show();
        refresh(immediate);
    }
}

static IPointerHandle load(const IResourceId& id) { return id.resourceLibrary().loadIcon(id); }

IIconControl::IIconControl(unsigned long id, IWindow* parent, IWindow* owner,
                           const IResourceId& icon, const IRectangle& initial, const Style& style)
    : IIconControl(id, parent, owner, load(icon), initial, style)
{}

IIconControl::IIconControl(unsigned long id, IWindow* parent, IWindow* owner, unsigned long iconId,
                           const IRectangle& initial, const Style& style)
    : IIconControl(id, parent, owner, IResourceId(iconId), initial, style)
{}

IIconControl::IIconControl(unsigned long id, IWindow* parent, IWindow* owner,
                           ISystemPointerHandle::Identifier icon, const IRectangle& initial,
                           const Style& style)
    : IIconControl(id, parent, owner, ISystemPointerHandle(icon), initial, style)
{}

// A wrapped control takes the size of its icon, at once and with each later setIcon().
IIconControl::IIconControl(unsigned long id, IWindow* parent)
    : IBitmapControl(id, parent), isSizedToIcon(true)
{
    wrapIcon();
}

IIconControl::IIconControl(const IWindowHandle& handle)
    : IBitmapControl(handle), isSizedToIcon(true)
{
    wrapIcon();
}

// What the window showed may be a bitmap, which the control shows already.
void IIconControl::wrapIcon()
{
    const unsigned long picture = takePicture();
    // Only the result of the query counts here: it tells an icon from a bitmap.
    PointerInfo info;
    if (WinQueryPointerInfo(picture, &info))
        IIconControl::setIcon(IPointerHandle(picture));
    addHandler(&IIconControlPaintHandler::instance());
}

IIconControl::~IIconControl()
{
    // Counterpart of takePicture() in wrapIcon(), with the icon set last and not the one found at
    // first.
    if (shown)
        returnPicture(shown);
    removeHandler(&IIconControlPaintHandler::instance());
}

IIconControl& IIconControl::setIcon(const IPointerHandle& icon)
{
    shown = icon;
    // Zeroed, so that a null icon leads to an empty bitmap handle below.
    PointerInfo info{};
    if (icon)
        WinQueryPointerInfo(icon, &info);
    // Has to come before calcMinimumSize(), since picture() accepts the icon only if its bitmap is
    // the current one.
    setBitmap(IBitmapHandle(info.color ? info.color : info.mask));
    if (isSizedToIcon)
        sizeTo(calcMinimumSize());
    refresh();
    return *this;
}

IIconControl& IIconControl::setIcon(const IResourceId& icon) { return setIcon(load(icon)); }
IIconControl& IIconControl::setIcon(unsigned long iconId) { return setIcon(IResourceId(iconId)); }
IIconControl& IIconControl::setIcon(ISystemPointerHandle::Identifier icon)
{
    return setIcon(ISystemPointerHandle(icon));
}

// Large enough for text and icon alike: a text of 40 by 16 with an icon of 32 by 32 needs 40 by
// 32.
ISize IIconControl::calcMinimumSize() const
{
    const Picture picture = this->picture();
    return picture.mask ? IStaticText::calcMinimumSize().maximum(picture.size)
                        : IBitmapControl::calcMinimumSize();
}

IRectangle IIconControl::layoutRectangle() const { return {position(), ISize()}; }
