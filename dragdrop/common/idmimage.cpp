#include "idmimage.hpp"
#include "ireslib.hpp"
#include "platform/services/drag.h"
#include <algorithm>

static constinit IDMImage::Style currentStyle = IDMImage::normal;

IDMImage::Style IDMImage::defaultStyle() { return currentStyle; }
void IDMImage::setDefaultStyle(const Style& style) { currentStyle = style; }

static IDMImage::Style withStretch(const IDMImage::Style& style, const ISize& size)
{
    return style | (size == ISize() ? IDMImage::none : IDMImage::stretch);
}

IDMImage::IDMImage(const IPointerHandle& pointer, const IPoint& offset, const ISize& stretchSize,
                   const Style& style)
    : itsPointer(pointer), place(offset), itsSize(stretchSize),
      itsStyle(withStretch(style | iconImage, stretchSize))
{}

IDMImage::IDMImage(const IBitmapHandle& bitmap, const IPoint& offset, const ISize& stretchSize,
                   const Style& style)
    : itsBitmap(bitmap), place(offset), itsSize(stretchSize),
      itsStyle(withStretch(style | bitmapImage, stretchSize))
{}

static std::unique_ptr<IPoint[]> copyOf(const IPoint* points, unsigned long count)
{
    if (!points || !count)
        return nullptr;
    auto copy = std::make_unique<IPoint[]>(count);
    std::copy_n(points, count, copy.get());
    return copy;
}

IDMImage::IDMImage(const IPoint* points, unsigned long numberOfPoints, const IPoint& offset,
                   const Style& style)
    : itsPoints(copyOf(points, numberOfPoints)), count(numberOfPoints), place(offset),
      itsStyle(style | polygonImage)
{}

IDMImage::IDMImage(IPoint* points, const IPoint& offset, const Style& style,
                   unsigned long numberOfPoints)
    : itsPoints(points), count(numberOfPoints), place(offset), itsStyle(style | polygonImage)
{}

IDMImage::IDMImage(const IResourceId& resource, Boolean isPointer, const IPoint& offset,
                   const ISize& stretchSize, const Style& style)
    : place(offset), itsSize(stretchSize), itsStyle(withStretch(style, stretchSize))
{
    if (isPointer)
        setPointer(resource.resourceLibrary().loadIcon(resource));
    else
        setBitmap(resource.resourceLibrary().loadBitmap(resource));
}

IDMImage::IDMImage(const IResourceId& resource, const IPoint& offset, const ISize& stretchSize,
                   const Style& style, Boolean isPointer)
    : IDMImage(resource, isPointer, offset, stretchSize, style)
{}

IDMImage::IDMImage(const IDMImage& other)
    : IVBase(other), itsPointer(other.itsPointer), itsBitmap(other.itsBitmap),
      itsPoints(copyOf(other.points(), other.count)), count(other.count), place(other.place),
      itsSize(other.itsSize), itsStyle(other.itsStyle)
{}

IDMImage& IDMImage::operator=(const IDMImage& other)
{
    if (this == &other)
        return *this;
    itsPoints = copyOf(other.points(), other.count);
    count = other.count;
    itsPointer = other.itsPointer;
    itsBitmap = other.itsBitmap;
    place = other.place;
    itsSize = other.itsSize;
    itsStyle = other.itsStyle;
    return *this;
}

IDMImage& IDMImage::setPointer(const IPointerHandle& pointer)
{
    itsPointer = pointer;
    itsStyle = itsStyle | iconImage;
    return *this;
}

IDMImage& IDMImage::setBitmap(const IBitmapHandle& bitmap)
{
    itsBitmap = bitmap;
    itsStyle = itsStyle | bitmapImage;
    return *this;
}

IDMImage& IDMImage::setPolygon(const IPoint* points, unsigned long numberOfPoints)
{
    itsPoints = copyOf(points, numberOfPoints);
    count = numberOfPoints;
    if (count)
        itsStyle = itsStyle | polygonImage;
    return *this;
}

IDMImage& IDMImage::setPolygon(IPoint* points)
{
    if (points != itsPoints.get())
        itsPoints.reset(points);
    itsStyle = itsStyle | polygonImage;
    return *this;
}

// Fewer may be the first ones of those there are.
IDMImage& IDMImage::setNumberOfPoints(unsigned long number)
{
    if (number > count)
        itsPoints.reset();
    count = number;
    return *this;
}

IDMImage& IDMImage::setStretchSize(const ISize& size)
{
    itsSize = size;
    itsStyle = itsStyle | stretch;
    return *this;
}

static unsigned long defaultPointer()
{
    static auto& only = *new ISystemPointerHandle(ISystemPointerHandle::drag);
    return only;
}

// What is too far from the pointer for the record stays out of sight.
static int16_t inRecord(long distance)
{
    return static_cast<int16_t>(std::clamp<long>(distance, INT16_MIN, INT16_MAX));
}

void IDMImage::fillDragImage(DragImage& record, Boolean blank, Boolean defaultPointerOnly) const
{
    if (blank || defaultPointerOnly) {
        record = {.length = sizeof record,
                  .image = blank ? record.image : defaultPointer(),
                  .flags = DRAGIMAGE_ICON};
        return;
    }
    const auto flags = itsStyle.windowBits();
    record = {.length = sizeof record,
              .pointCount = static_cast<uint16_t>(count),
              .image = flags & DRAGIMAGE_ICON     ? itsPointer.value()
                       : flags & DRAGIMAGE_BITMAP ? itsBitmap.value()
                                                  : reinterpret_cast<MessageWord>(points()),
              .size = itsSize.asSIZEL(),
              .flags = flags,
              .x = inRecord(place.x()),
              .y = inRecord(place.y())};
}
