/*
 * A static text control that paints a bitmap itself. The constructors that make a window end in
 * one that sets the styles, attaches the shared paint handler, stores the bitmap and then shows
 * the window. Those that wrap a window first take its picture and turn it into a text window, and
 * the destructor gives the current picture back. setBitmap stores the handle, marks the layout as
 * changed and asks for a refresh, and the paint handler stretches what is stored then.
 */
#include "ibmpctl.hpp"
#include "bitmapdrawing.h"
#include "defaultstyle.h"
#include "ifont.hpp"
#include "ipainhdr.hpp"
#include "ireslib.hpp"
#include "iwcname.hpp"
#include "platform/controls/static.h"
#include "platform/window/windowclass.h"
#include "windowwatch.h"

namespace {
// One handler without state serves all bitmap controls. It casts the event's window to
// IBitmapControl, so it may be attached to nothing else.
class IBitmapControlPaintHandler : public IPaintHandler
{
public:
    static IBitmapControlPaintHandler& instance()
    {
        // Allocated with new and held by reference, so no destructor runs at the program's end,
        // and a control destroyed late can still remove it.
        static IBitmapControlPaintHandler& handler = *new IBitmapControlPaintHandler;
        return handler;
    }

protected:
    // The text, if there is one, is painted next.
    Boolean paintWindow(IPaintEvent& event) override
    {
        const auto& control = static_cast<const IBitmapControl&>(*event.window());
        const SpaceHandle space = event.presSpaceHandle();
        const ISize size = sizeOf(control.bitmap());
        // A stretched bitmap covers the whole window, so the ground needs clearing only when there
        // is none.
        if (size == ISize())
            event.clearBackground(control.backgroundColor());
        else
            drawOver(control.size(), space, control.bitmap(), 0, size, ROP_SRCCOPY);
        // Comes after the picture, since the veil has to lie over it.
        fadeWithButton(control, space);
        return control.textLength() == 0;
    }
};
}

DEFAULT_STYLE(IBitmapControl)

IBitmapControl::IBitmapControl(unsigned long id, IWindow* parent, IWindow* owner,
                               const IBitmapHandle& bitmap, const IRectangle& initial,
                               const Style& style)
    : IStaticText(id, parent, owner, initial, {})
{
    initialize(style);
    IBitmapControl::setBitmap(bitmap);
    if (style & visible) {
        show();
        refresh(immediate);
    }
}

static IBitmapHandle load(const IResourceId& id)
{
    // A null handle from here is no error for the control: setBitmap takes it and the background
    // is shown.
    return id.resourceLibrary().tryToLoadBitmap(id);
}

IBitmapControl::IBitmapControl(unsigned long id, IWindow* parent, IWindow* owner,
                               const IResourceId& bitmap, const IRectangle& initial,
                               const Style& style)
    : IBitmapControl(id, parent, owner, load(bitmap), initial, style)
{}

IBitmapControl::IBitmapControl(unsigned long id, IWindow* parent, IWindow* owner,
                               unsigned long bitmapId, const IRectangle& initial,
                               const Style& style)
    : IBitmapControl(id, parent, owner, IResourceId(bitmapId), initial, style)
{}

IBitmapControl::IBitmapControl(unsigned long id, IWindow* parent, IWindow* owner,
                               ISystemBitmapHandle::Identifier bitmap, const IRectangle& initial,
                               const Style& style)
    : IBitmapControl(id, parent, owner, ISystemBitmapHandle(bitmap), initial, style)
{}

// The window comes up when its bitmap is there, and does not fill itself before.
void IBitmapControl::initialize(const IStyleBits& style)
{
    setExtendedStyle(extendedStyle() | style.extendedBits());
    // The bit means something to this class only. It is remembered here because the next step
    // strips it from the window's style, where platformStyleBits would let it through.
    isSizedToBitmap = style.windowBits() & sizeToBitmap.windowBits();
    setStyle(platformStyleBits(style) & ~(sizeToBitmap | fillBackground | visible).windowBits());
    addHandler(&IBitmapControlPaintHandler::instance());
}

IBitmapControl::IBitmapControl(unsigned long id, IWindow* parent)
    : IStaticText(id, parent), isSizedToBitmap(true), isWrapped(true)
{
    disableFillBackground();
    addHandler(&IBitmapControlPaintHandler::instance());
    // The handler is attached already when the window changes its kind. Since isSizedToBitmap is
    // set, setBitmap also fits the window to the picture it had.
    IBitmapControl::setBitmap(IBitmapHandle(takePicture()));
}

IBitmapControl::IBitmapControl(const IWindowHandle& handle)
    : IStaticText(handle), isSizedToBitmap(true), isWrapped(true)
{
    disableFillBackground();
    addHandler(&IBitmapControlPaintHandler::instance());
    IBitmapControl::setBitmap(IBitmapHandle(takePicture()));
}

IBitmapControl::~IBitmapControl()
{
    // Does nothing for a window that this object made itself.
    returnPicture(shown);
    removeHandler(&IBitmapControlPaintHandler::instance());
}

unsigned long IBitmapControl::takePicture()
{
    // The handle is asked for while the window still has its picture kind. After the change it is
    // a text window, which this class paints over.
    const unsigned long picture = sendEvent(SM_QUERYHANDLE);
    changeStyle((style() & ~SS_KIND) | SS_TEXT);
    return picture;
}

// The window shows a picture of any kind then, and keeps it.
template <class PictureHandle>
void IBitmapControl::returnPicture(const PictureHandle& picture)
{
    // The flag is cleared at the first call, even when the window is gone. If a derived class has
    // returned a picture of another handle type, the call in this class's destructor does not
    // replace it.
    if (!std::exchange(isWrapped, false) || !isValid())
        return;
    changeStyle((style() & ~SS_KIND) | SS_IMAGE);
    sendEvent(SM_SETHANDLE, picture.value());
    // The copy in the window's slot outlives this object. The shared_ptr<void> remembers the real
    // type and destroys it as a PictureHandle.
    if (std::shared_ptr<void>* const kept = keptBy(handle()))
        *kept = std::make_shared<PictureHandle>(picture);
}
// The template's body is in this file, so a version for icons has to be made here for others to
// link to. The one for bitmaps comes from the destructor.
template void IBitmapControl::returnPicture(const IPointerHandle& picture);

unsigned long IBitmapControl::platformStyleBits(const IWindow::Style& style,
                                                Boolean extendedOnly) const
{
    const unsigned long bits = IStaticText::platformStyleBits(style, extendedOnly);
    // The base class is not asked to know sizeToBitmap, so the bit is added to its answer. It is a
    // window bit, hence left out when only extended bits are wanted.
    return extendedOnly ? bits : bits | (style.windowBits() & sizeToBitmap.windowBits());
}

IBitmapControl& IBitmapControl::setBitmap(const IBitmapHandle& bitmap)
{
    // Stored before anything else, because calcMinimumSize measures what is stored.
    shown = bitmap;
    setLayoutChanged(minimumSizeChanged);
    if (isSizedToBitmap)
        sizeTo(calcMinimumSize());
    refresh();
    return *this;
}

IBitmapControl& IBitmapControl::setBitmap(const IResourceId& bitmap)
{
    return setBitmap(load(bitmap));
}
IBitmapControl& IBitmapControl::setBitmap(unsigned long bitmapId)
{
    return setBitmap(IResourceId(bitmapId));
}
IBitmapControl& IBitmapControl::setBitmap(ISystemBitmapHandle::Identifier bitmap)
{
    return setBitmap(ISystemBitmapHandle(bitmap));
}

ISize IBitmapControl::calcMinimumSize() const
{
    const ISize picture = sizeOf(shown);
    // The larger width and the larger height count separately: a text of 50 by 16 and a picture of
    // 32 by 32 need 50 by 32.
    return IStaticText::calcMinimumSize().maximum(picture);
}

ISize IBitmapControl::displaySize(const char* text) const
{
    // Asking for the text may run code that destroys the control. The watch is therefore checked
    // before the member is read, and a control that is gone measures as empty.
    const IWindowWatch self(*this);
    const IString measured = text ? IString(text) : this->text();
    if (self.isGone() || (shown && measured.length() == 0))
        return {};
    return IStaticText::displaySize(measured);
}

// Goes by the window class of the parent, not by its C++ type. The desktop and object windows are
// ruled out before the class is looked up.
static IWindow* buttonAround(const IWindow& control)
{
    IWindow* parent = control.parent();
    const bool isButton = parent && parent != IWindow::desktopWindow() &&
                          parent != IWindow::objectWindow() &&
                          IWindowClassName(parent->handle()) == className(CLASS_BUTTON);
    return isButton ? parent : nullptr;
}

static bool hasOwnBackground(const IWindow& control)
{
    // The answer is the number of bytes found, so 0 means that the control has no colour of its
    // own to pass on.
    std::int32_t color;
    return WinQueryPresParam(control.handle(), PP_BACKGROUND, 0, nullptr, sizeof color, &color,
                             PRESPARAM_OWN);
}

// A button takes the ground and the font that its picture was given.
IBitmapControl& IBitmapControl::setLayoutChanged(unsigned long flags, unsigned long flagsToClear)
{
    // The button is looked up only when a colour or font flag is set. Other layout changes go
    // straight to the base class.
    if (IWindow* button = flags & (colorChanged | fontChanged) ? buttonAround(*this) : nullptr) {
        if (flags & colorChanged && hasOwnBackground(*this) &&
            !(backgroundColor() == button->backgroundColor()))
            button->setBackgroundColor(backgroundColor());
        // Only a difference is passed on, so equal values don't set the button again. Fonts count
        // as equal when name and point size agree.
        const IFont own = font(), ofButton = button->font();
        if (flags & fontChanged &&
            (own.name() != ofButton.name() || own.pointSize() != ofButton.pointSize()))
            button->setFont(own);
    }
    IStaticText::setLayoutChanged(flags, flagsToClear);
    return *this;
}
