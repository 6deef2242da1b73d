#include "idmcnrpl.h"
#include "icnrctl.hpp"
#include "icnrrec.h"
#include "icoordsy.hpp"

static IPoint originOf(const ICnrCtl& container, ViewportKind kind)
{
    PelRect viewport{};
    container.sendEvent(CM_QUERYVIEWPORTRECT, &viewport, kind);
    return {viewport.left, viewport.bottom};
}

IPoint workspacePoint(const ICnrCtl& container, const IPoint& onDesktop)
{
    PelPoint point = onDesktop.asPOINTL();
    WinMapWindowPoints(WINDOW_DESKTOP, container.handle(), &point, 1);
    const IPair scrolled =
        originOf(container, VIEWPORT_WORKSPACE) - originOf(container, VIEWPORT_WINDOW);
    return ICoordinateOrigin::toApplication(IPoint(point) + scrolled, container.size());
}

IRectangle iconPlace(const ICnrCtl& container, const ICnrObj& object)
{
    PelRect place{};
    const RecordRectQuery query{
        .size = sizeof query, .record = object.recordCore(), .parts = PART_ICON};
    container.sendEvent(CM_QUERYRECORDRECT, &place, &query);
    return place;
}

void moveIcon(const ICnrCtl& container, const ICnrObj& object, const IPoint& place)
{
    constexpr unsigned reposition = 2;
    container.sendEvent(CM_ERASERECORD, object.recordCore());
    object.recordCore()->position = ICoordinateOrigin::toNative(place, container.size()).asPOINTL();
    container.sendEvent(CM_INVALIDATERECORD, IRecordArray(object), countAndFlags(1, reposition));
}
