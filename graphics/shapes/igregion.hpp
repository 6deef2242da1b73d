// An area of any form, made by joining and cutting regions and closed shapes. It is drawn in the
// pen's colour and pattern, and clips what is drawn elsewhere. Its pels are those of the device: it
// moves by moveBy() only, transforms leave it alone.
//
//   #include <igshapes.hpp>
//   IGRegion ring;
//   (ring += IGEllipse({50, 50}, 40)) -= IGEllipse({50, 50}, 20);
//   ring.drawOn(context);
#pragma once
#include "igraphic.hpp"
#include "iguihndl.hpp"

class IGChord;
class IGEllipse;
class IGPie;
class IGPolygon;
class IGRectangle;

class IGRegion : public IGraphic
{
public:
    IGRegion();
    // The region's, from now on.
    explicit IGRegion(const IRegionHandle& region);
    // What the window has still to paint.
    explicit IGRegion(const IWindowHandle& window);
    IGRegion(const IGraphicContext& context, const IRectangle& rectangle);
    IGRegion(const IGRegion& other);
    IGRegion& operator=(const IGRegion& other);
    ~IGRegion() override;
    IGraphicContext& drawOn(IGraphicContext& context) const override;

    IRegionHandle handle() const { return region; }
    virtual IGRegion& moveBy(const IPoint& distance);
    virtual IGRegion& clear();

    // The operand is a region, rectangle, ellipse, polygon, chord or pie: what lies in either, in
    // both, not in the operand, in one of them only.
    template <class Area>
    IGRegion& operator+=(const Area& area)
    {
        return combine(area, joined);
    }
    template <class Area>
    IGRegion& operator&=(const Area& area)
    {
        return combine(area, common);
    }
    template <class Area>
    IGRegion& operator-=(const Area& area)
    {
        return combine(area, without);
    }
    template <class Area>
    IGRegion& operator^=(const Area& area)
    {
        return combine(area, different);
    }

    // The area of a shape as the context would draw it; a new region, the caller's.
    static IRegionHandle doRect(IGraphicContext& context, const IGRectangle& rectangle);
    static IRegionHandle doEllipse(IGraphicContext& context, const IGEllipse& ellipse);
    static IRegionHandle doPolygon(IGraphicContext& context, const IGPolygon& polygon);
    static IRegionHandle doChord(IGraphicContext& context, const IGChord& chord);
    static IRegionHandle doPie(IGraphicContext& context, const IGPie& pie);

    IGRegion& rotateBy(double, const IPoint& = {}) override { return *this; }
    IGRegion& scaleBy(double, double, const IPoint& = {}) override { return *this; }
    IGRegion& translateBy(const IPoint&) override { return *this; }
    IGRegion& setTransformMatrix(const ITransformMatrix&) override { return *this; }

private:
    // The window system's numbers.
    enum Combination { joined = 1, different = 4, common = 6, without = 7 };

    IGRegion& combine(const IGRegion& other, Combination how);
    IGRegion& combine(const IGRectangle& rectangle, Combination how);
    IGRegion& combine(const IGEllipse& ellipse, Combination how);
    IGRegion& combine(const IGPolygon& polygon, Combination how);
    IGRegion& combine(const IGChord& chord, Combination how);
    IGRegion& combine(const IGPie& pie, Combination how);

    IRegionHandle region;
};
