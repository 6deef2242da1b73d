// What hangs on the pointer for a dragged item: a pointer picture, a bitmap or a polygon. It is cut
// 128 pels away from the pointer: things that are larger want a stretch size.
//
//   IDMImage folder(ISystemBitmapHandle(ISystemBitmapHandle::folder), {-8, -8});
#pragma once
#include "ipair.hpp"
#include "ireshndl.hpp"
#include "istyle.hpp"
#include "ivbase.hpp"
#include <memory>

class IResourceId;
struct DragImage;

class IDMImage : public IVBase
{
public:
    using Style = IStyleOf<IDMImage>;
    static constexpr Style normal{0, 0};
    static constexpr Style iconImage{0x1, 0};
    static constexpr Style bitmapImage{0x2, 0};
    static constexpr Style polygonImage{0x4, 0};
    static constexpr Style stretch{0x8, 0};
    static constexpr Style transparent{0x10, 0};
    static constexpr Style closed{0x20, 0}; // of a polygon
    static constexpr Style none{0, 0};
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    // The offset is that from the pointer. A stretch size of 0 by 0 leaves the picture as it is.
    IDMImage() = default;
    explicit IDMImage(const IPointerHandle& pointer, const IPoint& offset = {},
                      const ISize& stretchSize = {}, const Style& style = defaultStyle());
    explicit IDMImage(const IBitmapHandle& bitmap, const IPoint& offset = {},
                      const ISize& stretchSize = {}, const Style& style = defaultStyle());
    IDMImage(const IPoint* points, unsigned long numberOfPoints, const IPoint& offset = {},
             const Style& style = defaultStyle());
    // Takes over the points, which were made with new[].
    IDMImage(IPoint* points, const IPoint& offset, const Style& style,
             unsigned long numberOfPoints);
    IDMImage(const IResourceId& resource, Boolean isPointer, const IPoint& offset = {},
             const ISize& stretchSize = {}, const Style& style = defaultStyle());
    IDMImage(const IResourceId& resource, const IPoint& offset, const ISize& stretchSize,
             const Style& style, Boolean isPointer);
    IDMImage(const IDMImage& other);
    IDMImage& operator=(const IDMImage& other);

    // A picture of another kind does not drive out the one before: pointers come first, then
    // bitmaps.
    IDMImage& setPointer(const IPointerHandle& pointer);
    IDMImage& setBitmap(const IBitmapHandle& bitmap);
    IDMImage& setPolygon(const IPoint* points, unsigned long numberOfPoints);
    IDMImage& setPolygon(IPoint* points);              // takes over as many as there were
    IDMImage& setNumberOfPoints(unsigned long number); // of the polygon that comes next
    IDMImage& setStretchSize(const ISize& size);
    IDMImage& setOffset(const IPoint& offset) { return place = offset, *this; }
    IDMImage& setStyle(const Style& style) { return itsStyle = style, *this; }

    IPointerHandle pointer() const { return itsPointer; }
    IBitmapHandle bitmap() const { return itsBitmap; }
    const IPoint* points() const { return itsPoints.get(); }
    unsigned long numberOfPoints() const { return count; }
    IPoint offset() const { return place; }
    ISize stretchSize() const { return itsSize; }
    Style style() const { return itsStyle; }

    // The record is valid as long as the image. Blank, its picture is the caller's to add; else it
    // may be the one pointer that stands for all that have no picture.
    void fillDragImage(DragImage& record, Boolean blank = false,
                       Boolean defaultPointerOnly = false) const;

private:
    IPointerHandle itsPointer;
    IBitmapHandle itsBitmap;
    std::unique_ptr<IPoint[]> itsPoints;
    unsigned long count = 0;
    IPoint place;
    ISize itsSize;
    Style itsStyle;
};
