/*
 * Runs a drag from the finished list of items to the drop. begin() writes the items into the
 * system's record, collects their pictures and waits in DrgDrag(). If there is no target, the
 * items go at once; otherwise they stay for the messages that follow, and operationFrom() gets
 * from an item's id back to the operation. Items and operation keep each other alive, so
 * removeAllItems() is what ends them, and unfinished remembers the latest drop in case its target
 * disappears.
 */
#include "idmsrcop.hpp"
#include "idmimage.hpp"
#include "idmsrcev.hpp"
#include "iexcept.hpp"
#include "igbitmap.hpp"
#include "platform/services/drag.h"
#include "require.h"
#include "windowprocess.h"

IDMSourceOperation::IDMSourceOperation(IDMSourceBeginEvent& event, ImageStyle style) : style(style)
{
    setPosition(event.position());
    setSourceWindowHandle(event.controlHandle());
}

// The last one that was dropped, as long as the target has some of its items.
static constinit IDMSourceOperation* unfinished = nullptr;

IDMSourceOperation::~IDMSourceOperation()
{
    // unfinished holds no share, so it must not outlive the object it points to.
    if (unfinished == this)
        unfinished = nullptr;
    DrgFreeDraginfo(dragInfo());
}

unsigned long IDMSourceOperation::operation() const
{
    // Until there is a record, the operation set on this object counts; from then on the system's
    // entry does.
    return dragInfo() ? dragInfo()->operation : IDMOperation::operation();
}

// A program that is started again may get the same windows.
bool IDMSourceOperation::isTargetGone() const
{
    const uint32_t process = processOf(targetWindowHandle());
    // If process 40 was noted at the drop and the handle now belongs to 52, the target is gone
    // although the handle works. If no process could be noted, the handle itself has to tell.
    return targetProcess ? process != targetProcess : !process && !targetWindowHandle().isValid();
}

void IDMSourceOperation::begin()
{
    constexpr const char* here = "IDMSourceOperation::begin()";
    constexpr int32_t untilRelease = 0x38;
    if (!numberOfItems())
        return;
    // The temporary handle keeps the old operation alive until removeAllItems() has returned, even
    // if its items held the last shares.
    if (unfinished && unfinished != this && unfinished->isTargetGone())
        Handle::sharing(unfinished)->removeAllItems(); // nobody tells of their end any more
    // Read before the old record is freed, because operation() looks into that record.
    const unsigned long wanted = operation();
    const auto source = static_cast<WindowHandle>(sourceWindowHandle().value());
    DrgFreeDraginfo(dragInfo()); // of a drag before
    setDragInfo(DrgAllocDraginfo(static_cast<uint32_t>(numberOfItems())));
    require(dragInfo(), "DrgAllocDraginfo", IExceptionLocation::in("idmoper", here, 645));
    dragInfo()->source = source;
    dragInfo()->operation = static_cast<uint16_t>(wanted);
    for (unsigned position = 1; position <= numberOfItems(); ++position)
        record(position);

    const std::vector<DragImage> images = makeImages();
    void* const option = IDM::dragOption ? reinterpret_cast<void*>(0x80000000) : nullptr;
    const WindowHandle target = DrgDrag(source, dragInfo(), images.data(),
                                        static_cast<uint32_t>(images.size()), untilRelease, option);
    wasDropped = target;
    // The items may hold the last shares but the caller's, so nothing of this object is used after
    // they go.
    if (!target)
        return removeAllItems();
    setTargetWindowHandle(target);
    // Noted now, while the handle surely means the window that took the drop.
    targetProcess = processOf(target);
    unfinished = this;
}

void IDMSourceOperation::record(unsigned position)
{
    constexpr const char* here = "IDMSourceOperation::begin()";
    const IDMItem::Handle next = item(position);
    DragItem filled{};
    next->fillDragItem(filled);
    // Items count from 1 and the record's slots from 0, so item 1 goes into slot 0. The system
    // copies what is filled in here, and the item is then given the address of that copy.
    require(DrgSetDragitem(dragInfo(), &filled, sizeof filled, position - 1), "DrgSetDragitem",
            IExceptionLocation::in("idmoper", here, 694));
    next->setDragItem(DrgQueryDragitemPtr(dragInfo(), position - 1));
    require(next->dragItem(), "DrgQueryDragitemPtr", IExceptionLocation::in("idmoper", here, 707));
}

std::vector<DragImage> IDMSourceOperation::makeImages()
{
    constexpr unsigned mostStacked = 3;
    std::vector<DragImage> images;
    // A count of 0 skips the loop and leads to the system's picture below.
    const unsigned long count = imageStyle() == systemImage ? 0 : numberOfItems();
    for (unsigned position = 1; position <= count; ++position) {
        const IDMItem::Handle next = item(position);
        const IDMImage& image = next->image();
        // Pictures are counted, not items. If five items all have one, the first three are shown,
        // the fourth gives the sign for more, and the fifth is not looked at.
        const bool isLast = imageStyle() == stackedImages && images.size() == mostStacked;
        DragImage filled{};
        image.fillDragImage(filled, false, isLast);
        if (!filled.image)
            continue;
        // A picture with an offset of its own stays there and does not move the place of the next
        // one. The sign for more takes the next place in any case.
        if (isLast || image.offset() == IPoint()) {
            filled.x = static_cast<int16_t>(nextImage.x());
            filled.y = static_cast<int16_t>(nextImage.y());
            storeImageOffset(&image);
        }
        images.push_back(filled);
        if (isLast)
            break;
    }
    if (images.empty()) {
        // Made once and never destroyed, so that the handle put into the image stays valid during
        // the drag.
        static auto& one = *new ISystemPointerHandle(ISystemPointerHandle::singleFile);
        static auto& several = *new ISystemPointerHandle(ISystemPointerHandle::multipleFiles);
        IDMImage().fillDragImage(images.emplace_back(), true);
        images.back().image = numberOfItems() <= 1 ? one : several;
    }
    return images;
}

static ISize sizeOf(const IPointerHandle& pointer)
{
    constexpr const char* here = "IDMSourceOperation::storeImageOffset(IDMImage*)";
    PointerInfo info;
    require(WinQueryPointerInfo(static_cast<PointerHandle>(pointer.value()), &info),
            "WinQueryPointerInfo", IExceptionLocation::in("idmoper", here, 1024));
    const int32_t metric = info.isPointer ? SV_CXPOINTER : SV_CXICON;
    // In the system's numbering each height follows its width, hence metric + 1.
    const ISize size(WinQuerySysValue(WINDOW_DESKTOP, metric),
                     WinQuerySysValue(WINDOW_DESKTOP, metric + 1));
    require(size.width() && size.height(), "WinQuerySysValue",
            IExceptionLocation::in("idmoper", here, info.isPointer ? 1007 : 1014));
    return size;
}

void IDMSourceOperation::storeImageOffset(const IDMImage* image)
{
    ISize size;
    if (image->style() & IDMImage::iconImage && image->pointer())
        size = sizeOf(image->pointer());
    else if (image->bitmap())
        size = IGBitmap(image->bitmap()).size();
    else
        return;
    // With no offset, a picture of 32 by 32 and 50 percent, the step is 32 * 50 / 100 = 16 each
    // way, so pictures lie at 0, 16 and 32. Fractions are cut off.
    const IPair step = image->offset() + size;
    nextImage +=
        IPair(step.coord1() * stacking.width() / 100, step.coord2() * stacking.height() / 100);
}

IDMSourceOperation::Handle IDMSourceOperation::operationFrom(DragInfo* info)
{
    require(
        DrgAccessDraginfo(info), "DrgAccessDraginfo",
        IExceptionLocation::in("idmoper", "IDMSourceOperation::operationFrom(_DRAGINFO*)", 934));
    Handle found;
    // Stops at the first item with an id, since the items of a drag share one operation, or when
    // the record has no more.
    for (uint32_t index = 0; !found; ++index) {
        const DragItem* item = DrgQueryDragitemPtr(info, index);
        if (!item)
            break;
        if (item->id)
            found = Handle::sharing(reinterpret_cast<IDMItem*>(item->id)->sourceOperation());
    }
    // Gives back the access taken above; found has its own share of the operation and does not
    // need the record.
    DrgFreeDraginfo(info);
    return found;
}
