#include "iglstcv.hpp"
#include "defaultstyle.h"
#include "icolor.hpp"
#include "iglist.hpp"
#include "igrafctx.hpp"
#include "ipainhdr.hpp"
#include "irecohdr.hpp"
#include "platform/graphics/shapes.h"
#include "windowwatch.h"
#include <optional>

DEFAULT_STYLE(IGraphicListCanvas)

class IGraphicListCanvas::PaintHandler : public IPaintHandler
{
protected:
    Boolean paintWindow(IPaintEvent& event) override
    {
        auto& canvas = static_cast<IGraphicListCanvas&>(*event.dispatchingWindow());
        const std::optional<IColor> background = canvas.readyToPaint();
        if (!background)
            return true;
        std::optional<IGraphicContext> own;
        if (canvas.context)
            event.setGraphicContext(*canvas.context);
        event.clearBackground(*background);
        if (canvas.list)
            canvas.list->drawOn(canvas.context ? *canvas.context
                                               : own.emplace(event.presSpaceHandle()));
        return true;
    }
};

IPaintHandler& IGraphicListCanvas::paintHandler()
{
    static PaintHandler& handler = *new PaintHandler;
    return handler;
}

IGraphicListCanvas::IGraphicListCanvas(unsigned long id, IWindow* parent, IWindow* owner,
                                       const IRectangle& initial, const Style& style)
{
    if (style & defaultPaint)
        addHandler(&paintHandler());
    initialize(id, parent, owner, initial, style);
    IRecoordHandler::defaultHandler().handleEventsFor(this);
}

IGraphicListCanvas::~IGraphicListCanvas() { removeHandler(&paintHandler()); }

IGraphicListCanvas& IGraphicListCanvas::setGraphicList(IGList* newList)
{
    list = newList;
    setLayoutChanged(minimumSizeChanged | layoutNeeded | layoutWhenVisible);
    return *this;
}

IGraphicListCanvas& IGraphicListCanvas::setGraphicContext(IGraphicContext* newContext)
{
    context = newContext;
    return *this;
}

ISize IGraphicListCanvas::calcMinimumSize() const
{
    const IWindowWatch self(*this);
    const ISize needed = ICanvas::calcMinimumSize();
    if (self.isGone() || !list || list->isEmpty())
        return needed;
    std::optional<IGraphicContext> own;
    IGraphicContext& drawing = context ? *context : own.emplace(IWindowHandle(handle()));
    PelPoint corner = list->boundingRect(drawing).topRight().asPOINTL();
    GpiConvert(drawing.handle(), SPACE_PAGE, SPACE_DEVICE, 1, &corner); // the program's may zoom
    return needed.maximum(IPoint(corner) + IPair(1));                   // its last pels lie there
}
