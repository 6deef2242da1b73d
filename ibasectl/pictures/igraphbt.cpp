/*
 * A push button with a graphic, shown in one of two ways. Usually a child IIconControl lies on the
 * face: the resize handler places it inside the margin, and the button handler moves it with the
 * pressed face. When the button draws the graphic itself, the child shrinks to nothing and merely
 * holds the handle, which giveGraphicToFace passes on. In both ways hasIcon tells which kind of
 * handle the child holds. The child must exist before handlers are added or a graphic is set, so
 * start and wrapGraphic make it early.
 */
#include "igraphbt.hpp"
#include "defaultstyle.h"
#include "icoordsy.hpp"
#include "iexcept.hpp"
#include "iiconctl.hpp"
#include "ireslib.hpp"
#include "isizehdr.hpp"
#include "platform/controls/button.h"
#include "platform/window/windowclass.h"

// Shared by the buttons and without state. It casts the window to IGraphicPushButton, so it
// belongs on no other kind.
class IGraphicButtonResizeHandler : public IResizeHandler
{
public:
    static IGraphicButtonResizeHandler& instance()
    {
        static IGraphicButtonResizeHandler& handler = *new IGraphicButtonResizeHandler;
        return handler;
    }

protected:
    Boolean windowResize(IResizeEvent& event) override
    {
        auto& button = static_cast<IGraphicPushButton&>(*event.dispatchingWindow());
        // A graphic drawn by the button must stay at 0 by 0, or the child would cover the face.
        if (event.newSize() != event.oldSize() && !button.isDrawnByButton())
            button.placeGraphic(event.newSize());
        return true;
    }
};

// The button draws its face in these messages, and must leave out the graphic on it.
class IGraphicButtonHandler : public IHandler
{
public:
    static IGraphicButtonHandler& instance()
    {
        static IGraphicButtonHandler& handler = *new IGraphicButtonHandler;
        return handler;
    }

    Boolean dispatchHandlerEvent(IEvent& event) override
    {
        auto& button = static_cast<IGraphicPushButton&>(*event.dispatchingWindow());
        switch (event.eventId()) {
        case BM_SETHILITE:
            // Must come before the default procedure: showPressed compares the new state with the
            // one the button still has.
            button.showPressed(event.parameter1() != 0);
            [[fallthrough]];
        case BM_SETDEFAULT:
        case WM_SETWINDOWPARAMS:
        case WM_REDRAWFACE:
            // With the bit set, drawing the face spares the child window. It is set only for the
            // default procedure.
            button.setStyle(button.style() | WS_CLIPCHILDREN);
            defaultProcedure(event);
            button.setStyle(button.style() & ~WS_CLIPCHILDREN);
            // The default procedure has run already. Answering false would let the message reach
            // it a second time.
            return true;
        default:
            return false;
        }
    }
};

namespace {
// A menu asked for on the graphic is the button's.
class GraphicMenuHandler : public IHandler
{
public:
    static GraphicMenuHandler& instance()
    {
        static GraphicMenuHandler& handler = *new GraphicMenuHandler;
        return handler;
    }

    Boolean dispatchHandlerEvent(IEvent& event) override
    {
        switch (event.eventId()) {
        case WM_INITMENU:
        case WM_MENUSELECT:
        case WM_MENUEND:
        case WM_CONTEXTMENU:
            // The graphic was made with the button as its parent. The message is sent on at once,
            // so the button's answer goes back to whoever asked.
            event.setResult(event.dispatchingWindow()->parent()->sendEvent(event));
            return true;
        default:
            return false;
        }
    }
};
}

DEFAULT_STYLE(IGraphicPushButton)

// The button comes up when its graphic is there. What comes up paints the canvas around at once,
// which asks the button for its size.
template <class Graphic>
void IGraphicPushButton::start(const Graphic& newGraphic, const IRectangle& initial,
                               const IStyleBits& style)
{
    // The child takes the icon control's default style, but hidden at first. Whether it is shown
    // in the end still follows that default.
    const IStyleBits usual = IIconControl::defaultStyle();
    const IStyleBits hidden(usual.windowBits() & ~visible.windowBits(), usual.extendedBits());
    graphic =
        std::make_unique<IIconControl>(id(), this, this, IPointerHandle(), IRectangle(), hidden);
    setExtendedStyle(extendedStyle() | style.extendedBits());
    addHandlers();
    // The handlers are attached by now, so this resize may already place the child. The style's
    // drawnByButton bit is read after it, and the child is then shrunk to nothing.
    moveSizeTo(initial);
    drawsItself = style.windowBits() & drawnByButton.windowBits();
    if (drawsItself)
        graphic->sizeTo({0, 0});
    setStyle(platformStyleBits(style) & ~visible.windowBits());
    // The type of the graphic picks the overload: number, resource, bitmap or icon. drawsItself
    // has to be settled by now, since it decides whether the face gets the handle.
    IGraphicPushButton::setGraphic(newGraphic);
    graphic->show(usual.windowBits() & visible.windowBits());
    if (style.windowBits() & visible.windowBits()) {
        show();
        refresh(immediate);
    }
}

IGraphicPushButton::IGraphicPushButton(unsigned long id, IWindow* parent, IWindow* owner,
                                       unsigned long bitmapId, const IRectangle& initial,
                                       const Style& style)
    : IPushButton(id, parent, owner, {}, {})
{
    start(bitmapId, initial, style);
}

IGraphicPushButton::IGraphicPushButton(unsigned long id, IWindow* parent, IWindow* owner,
                                       const IResourceId& graphic, const IRectangle& initial,
                                       const Style& style)
    : IPushButton(id, parent, owner, {}, {})
{
    start(graphic, initial, style);
}

IGraphicPushButton::IGraphicPushButton(unsigned long id, IWindow* parent, IWindow* owner,
                                       const IBitmapHandle& bitmap, const IRectangle& initial,
                                       const Style& style)
    : IPushButton(id, parent, owner, {}, {})
{
    start(bitmap, initial, style);
}

IGraphicPushButton::IGraphicPushButton(unsigned long id, IWindow* parent, IWindow* owner,
                                       const IPointerHandle& icon, const IRectangle& initial,
                                       const Style& style)
    : IPushButton(id, parent, owner, {}, {})
{
    start(icon, initial, style);
}

// A button that exists already draws its picture itself, so wrapping starts in that mode.
IGraphicPushButton::IGraphicPushButton(unsigned long id, IWindow* parent)
    : IPushButton(id, parent), drawsItself(true), isWrapped(true)
{
    wrapGraphic({"IGraphicPushButton::IGraphicPushButton(unsigned long,IWindow*)", 309});
}

IGraphicPushButton::IGraphicPushButton(const IWindowHandle& handle)
    : IPushButton(handle), drawsItself(true), isWrapped(true)
{
    wrapGraphic({"IGraphicPushButton::IGraphicPushButton(const IWindowHandle&)", 352});
}

// The result points to the caller's data and copies nothing, so the data must live as long as the
// parameters are in use.
static WindowParams paramsFor(ButtonData& data)
{
    WindowParams params{};
    params.status = PARAMS_CONTROLDATA;
    params.controlDataSize = sizeof data;
    params.controlData = &data;
    return params;
}

// Reads the picture out of the button's control data and gives it to a new child. The face keeps
// its picture, so nothing has to be sent back. When the button doesn't answer the query, an
// exception is thrown.
void IGraphicPushButton::wrapGraphic(const ICaller& caller)
{
    ButtonData data;
    WindowParams params = paramsFor(data);
    if (!sendEvent(WM_QUERYWINDOWPARAMS, &params))
        IException::throwGUIError("WM_QUERYWINDOWPARAMS",
                                  IExceptionLocation::in("igraphbt", caller));
    graphic = std::make_unique<IIconControl>(1, this, this, IPointerHandle());
    // Without BS_BITMAP the handle counts as an icon.
    hasIcon = !(style() & BS_BITMAP);
    if (hasIcon)
        graphic->setIcon(IPointerHandle(data.picture));
    else
        graphic->setBitmap(IBitmapHandle(data.picture));
    addHandlers();
}

void IGraphicPushButton::addHandlers()
{
    addHandler(&IGraphicButtonResizeHandler::instance());
    addHandler(&IGraphicButtonHandler::instance());
    graphic->addHandler(&GraphicMenuHandler::instance());
}

IGraphicPushButton::~IGraphicPushButton()
{
    removeHandler(&IGraphicButtonHandler::instance());
    removeHandler(&IGraphicButtonResizeHandler::instance());
    // Only a wrapped button whose window still exists, and still has a picture style, gets its
    // graphic back.
    if (!isWrapped || !isValid() || !(style() & (BS_BITMAP | BS_ICON)))
        return;
    // Needed in both modes: while the child showed the graphic, the face had none. The copy in the
    // window's slot then holds the picture after this object is gone.
    giveGraphicToFace();
    if (std::shared_ptr<void>* const kept = keptBy(handle())) {
        if (hasIcon)
            *kept = std::make_shared<IPointerHandle>(icon());
        else
            *kept = std::make_shared<IBitmapHandle>(bitmap());
    }
}

unsigned long IGraphicPushButton::platformStyleBits(const IWindow::Style& style,
                                                    Boolean extendedOnly) const
{
    const unsigned long bits = IPushButton::platformStyleBits(style, extendedOnly);
    // A bitmap is the starting kind. setControlData exchanges the bit when an icon is set.
    return extendedOnly ? bits : bits | BS_BITMAP;
}

void IGraphicPushButton::setControlData(const IHandle& picture, unsigned long kind)
{
    // The style tells the button how to read the handle, so it changes before the handle is sent.
    // Both kinds are cleared first, which leaves just one of them set.
    setStyle((style() & ~(BS_BITMAP | BS_ICON)) | kind);
    ButtonData data;
    data.picture = picture;
    WindowParams params = paramsFor(data);
    if (!sendEvent(WM_SETWINDOWPARAMS, &params))
        IException::throwGUIError(
            "WM_SETWINDOWPARAMS",
            IExceptionLocation::in(
                "igraphbt", "IGraphicPushButton::setControlData(const IBitmapHandle&)", 580));
}

void IGraphicPushButton::giveGraphicToFace()
{
    if (hasIcon)
        setControlData(icon(), BS_ICON);
    else
        setControlData(bitmap(), BS_BITMAP);
}

void IGraphicPushButton::showGraphic()
{
    // In the other mode the child has the new graphic already and the face stays empty.
    if (drawsItself)
        giveGraphicToFace();
    setLayoutChanged(minimumSizeChanged);
    refresh();
}

IGraphicPushButton& IGraphicPushButton::setGraphic(const IBitmapHandle& bitmap)
{
    graphic->setBitmap(bitmap);
    // Set before showGraphic, which may pass the handle on to the face by this flag.
    hasIcon = false;
    showGraphic();
    return *this;
}

IGraphicPushButton& IGraphicPushButton::setGraphic(const IPointerHandle& icon)
{
    graphic->setIcon(icon);
    hasIcon = true;
    showGraphic();
    return *this;
}

IGraphicPushButton& IGraphicPushButton::setGraphic(const IResourceId& id)
{
    // The same id may name a bitmap or an icon. The bitmap is tried first and wins when both
    // exist.
    if (const IBitmapHandle bitmap = id.resourceLibrary().tryToLoadBitmap(id))
        return setGraphic(bitmap);
    return setGraphic(id.resourceLibrary().loadIcon(id));
}

IGraphicPushButton& IGraphicPushButton::setGraphic(unsigned long graphicId)
{
    return setGraphic(IResourceId(graphicId));
}

IBitmapHandle IGraphicPushButton::bitmap() const { return graphic->bitmap(); }
IPointerHandle IGraphicPushButton::icon() const { return graphic->icon(); }

IGraphicPushButton& IGraphicPushButton::enableDrawnByButton(Boolean enable)
{
    // Asking for the present mode again changes nothing and repaints nothing.
    if (drawsItself == enable)
        return *this;
    drawsItself = enable;
    if (enable) {
        graphic->sizeTo({0, 0});
        giveGraphicToFace();
    } else {
        // A null handle takes the picture off the face. Otherwise it would be drawn there and by
        // the child as well.
        setControlData(0, BS_BITMAP);
        placeGraphic(size());
    }
    refresh();
    return *this;
}
IGraphicPushButton& IGraphicPushButton::disableDrawnByButton()
{
    return enableDrawnByButton(false);
}

IGraphicPushButton& IGraphicPushButton::setMargin(const ISize& margin)
{
    edge = margin;
    // When the button draws the graphic, the margin counts only for the minimum size.
    if (!drawsItself)
        placeGraphic(size());
    setLayoutChanged(minimumSizeChanged);
    return *this;
}

void IGraphicPushButton::placeGraphic(const ISize& buttonSize)
{
    // The margin is kept on all sides: a 100 by 40 button with a margin of 5 by 5 puts the graphic
    // from (5,5) to (95,35). A negative margin moves the origin no further than 0, and a margin
    // larger than the button leaves the far corner at 0.
    const IPoint origin(edge);
    const IPoint corner = IPoint(buttonSize - edge).maximum(IPoint());
    graphic->moveSizeTo(IRectangle(origin.maximum(IPoint()), corner));
}

// The graphic goes down with the button's face, and to the right.
void IGraphicPushButton::showPressed(Boolean pressed)
{
    // The graphic moves by a relative step. A message that repeats the present state would shift
    // it once more, and it would not come back to its place.
    if (pressed == isHighlighted())
        return;
    const long step = pressed ? 1 : -1;
    // Where coordinates are converted, y grows downwards. Pressing then moves the graphic by (1,
    // 1), elsewhere by (1, -1), and releasing it takes the same step back.
    const long down = ICoordinateOrigin::isConversionNeeded() ? step : -step;
    if (!pressed && !hasBorder() && edge == ISize()) {
        // Where the graphic leaves the face.
        const IRectangle now = graphic->rect();
        refresh(IRectangle(now.left(), now.top(), now.right() + 1, now.top() + 1));
        refresh(IRectangle(now.left(), now.bottom(), now.left() + 1, now.top() + 1));
    }
    graphic->moveTo(graphic->position() + IPoint(step, down));
}

// A canvas may ask while the button is being made.
ISize IGraphicPushButton::calcMinimumSize() const
{
    // The margin counts on both sides: a 32 by 32 graphic with a margin of 4 by 4 needs 40 by 40.
    // Without a graphic yet, only the margins remain.
    return (graphic ? graphic->minimumSize() : ISize()) + edge * 2;
}
