// Everything is drawn through a graphic context: a window's, one in memory with a bitmap of its
// own, or a presentation space that somebody else keeps. Attributes that are set hold for all that
// is drawn afterwards; a graphic's own hold while it is drawn.
//
//   #include <igshapes.hpp>
//   IGraphicContext context(canvas.handle());
//   context.setFillColor(IColor::yellow).setPenWidth(3);
//   context.draw(IGEllipse({50, 50}, 40)).draw(IGLine({0, 0}, {100, 100}));
#pragma once
#include "igbundle.hpp"
#include "igraphic.hpp"
#include "iguihndl.hpp"
#include "irect.hpp"
#include <memory>
#include <type_traits>
#include <vector>

class IFont;
class IPointArray;
class IG3PointArc;
class IGArc;
class IGChord;
class IGEllipse;
class IGLine;
class IGList;
class IGPie;
class IGPolygon;
class IGPolyline;
class IGRectangle;
class IGRegion;
class IGString;

class IGraphicContext : public IVBase
{
    template <class Type>
    using Parameter = std::conditional_t<std::is_class_v<Type>, const Type&, Type>;

public:
    // What a coordinate counts. Lengths follow the scale of the screen, as letters do: how large a
    // window is in these units, context.setHitPoint(IPoint(canvas.size())).hitPoint() answers.
    enum MappingMode : unsigned char {
        pels,
        lowMetric,   // 0.1 mm
        highMetric,  // 0.01 mm
        lowEnglish,  // 0.01 inch
        highEnglish, // 0.001 inch
        twips,       // 1/1440 inch
        arbitrary
    };

    // In memory, without a bitmap: to measure.
    IGraphicContext();
    // In memory, with a bitmap that is black. A side of 0, as a window has that was made very
    // small, counts as one pel, here and in bitmaps.
    explicit IGraphicContext(const ISize& size);
    explicit IGraphicContext(const IWindowHandle& window);
    // The space stays the caller's; it gets the attributes of a new context.
    explicit IGraphicContext(const IPresSpaceHandle& space);
    IGraphicContext(const IGraphicContext&) = delete;
    ~IGraphicContext() override;

    IPresSpaceHandle handle() const;
    // Sets what new contexts start with.
    IGraphicContext& initialize();

    // What new contexts start with: setDefaultPenColor(color), defaultPenColor() …
#define DECLARE_DEFAULT(Type, name, Name, bit)                                                     \
    static Type default##Name() { return defaults().name; }                                        \
    static void setDefault##Name(const Type& value) { defaults().name = value; }
    IGRAPHIC_ATTRIBUTES(DECLARE_DEFAULT)
#undef DECLARE_DEFAULT

    // For each attribute: setPenColor(color), penColor() … Those of drawing operation and filling
    // are the context's own, the others the presentation space's, whoever sets them there.
#define DECLARE_ATTRIBUTE(Type, name, Name, bit)                                                   \
    virtual IGraphicContext& set##Name(Parameter<Type> value);                                     \
    virtual Type name() const;
    IGRAPHIC_ATTRIBUTES(DECLARE_ATTRIBUTE)
#undef DECLARE_ATTRIBUTE

    // Takes the attributes that the bundle sets. An IGraphicBundle(context) made before brings back
    // how they were; an empty one changes nothing.
    virtual IGraphicContext& setGraphicBundle(const IGraphicBundle& bundle);
    virtual IGraphicBundle graphicBundle() const;

    virtual IGraphicContext& setFont(const IFont& font);
    virtual IGraphicContext& resetFont();
    virtual IFont font() const;
    virtual Boolean hasFont() const;

    // Keeps the attributes, but for a bitmap as pen pattern.
    virtual IGraphicContext& setMappingMode(MappingMode mode);
    virtual MappingMode mappingMode() const;
    virtual IGraphicContext& setPageSize(const ISize& size);
    virtual ISize pageSize() const;
    // With arbitrary units this zooms a drawing, and all of it stays in line: a world transform may
    // put a graphic with a transform of its own half a pel beside the others. Letters keep their
    // size, while those of a scalable font grow with a world transform. Bounding rectangles count
    // page units, IWindow::refresh() pels.
    virtual IGraphicContext& setPageViewport(const IRectangle& viewport);
    virtual IRectangle pageViewport() const;

    virtual IGraphicContext& draw(const IGLine& line);
    virtual IGraphicContext& draw(const IGPolyline& polyline);
    virtual IGraphicContext& draw(const IGPolygon& polygon);
    virtual IGraphicContext& draw(const IGEllipse& ellipse);
    virtual IGraphicContext& draw(const IGRectangle& rectangle);
    virtual IGraphicContext& draw(const IGArc& arc);
    virtual IGraphicContext& draw(const IG3PointArc& arc);
    virtual IGraphicContext& draw(const IGPie& pie);
    virtual IGraphicContext& draw(const IGChord& chord);
    virtual IGraphicContext& draw(const IGString& string);
    virtual IGraphicContext& draw(const IGList& list);
    virtual IGraphicContext& draw(const IGRegion& region);
    // For graphics of a program's own: everything between these two is drawn with the attributes
    // and the transform of the graphic, if it has some. The pointers keep those of the context.
    IGraphicContext& prepareToDraw(const IGraphic& graphic, ITransformMatrix*& transform,
                                   IGraphicBundle*& attributes);
    IGraphicContext& restoreAfterDraw(const IGraphic& graphic, ITransformMatrix*& transform,
                                      IGraphicBundle*& attributes);
    virtual IGraphicContext& setCurrentDrawingPosition(const IPoint& point);
    virtual IPoint currentDrawingPosition() const;

    // The region stays its owner's. There is one at a time. To clip within it for a while:
    //   IGRegion part(page);
    //   context.setClipRegion(part &= IGRectangle(column));
    //   context.draw(text).setClipRegion(page);
    virtual IGraphicContext& setClipRegion(const IRegionHandle& region);
    virtual IGraphicContext& setClipRegion(const IGRegion& region);
    virtual IGraphicContext& clearClipRegion();
    virtual IRegionHandle clipRegion() const;

    // A pen of width 1 stays 1 pel, wider ones grow with the drawing.
    virtual IGraphicContext&
    setWorldTransformMatrix(const ITransformMatrix& matrix,
                            IGraphic::TransformMethod method = IGraphic::replace);
    virtual ITransformMatrix worldTransformMatrix() const;

    // Between start and end nothing is shown; the end tells what the drawing would have covered.
    virtual IGraphicContext& startBoundaryAccumulation();
    virtual IRectangle endBoundaryAccumulation();
    // Between start and end nothing is shown; graphics that touch the aperture around the hit point
    // are marked.
    virtual IGraphicContext& startHitTest();
    virtual IGraphicContext& endHitTest();
    // In pels of the device, while hitPoint() answers in page units.
    virtual IGraphicContext& setHitPoint(const IPoint& point);
    virtual IGraphicContext& setHitApertureSize(const ISize& size);
    virtual IPoint hitPoint() const;
    virtual ISize hitApertureSize() const;

    // For programs whose y grows downwards: shapes are mirrored within this height.
    IGraphicContext& setRecoordHeight(long height);
    long recoordHeight() const;

private:
    friend IGraphicBundle; // for the defaults
    friend class IGraphicLook;
    struct Data;
    class Drawing;   // igrafctx_drawing.cpp
    class ListSight; // igrafctx_sight.h

    static IGraphicBundle::Values& defaults();
    void createMemorySpace(const ISize& size, const char* function, unsigned long line);
    void setPage(const ISize& size, unsigned long options);
    void usePatternBitmap(unsigned long bitmap);
    // penPattern(), but the bitmap where there is one.
    unsigned long patternInUse() const;
    // Takes what prepareToDraw() kept.
    void putBack(ITransformMatrix*& transform, IGraphicBundle*& attributes);
    // Where a mirrored context puts it.
    IPoint placed(const IPoint& point) const;
    IRectangle placed(const IRectangle& rectangle) const;
    std::vector<PelPoint> placed(const IPointArray& points) const;

    std::unique_ptr<Data> data;
};
