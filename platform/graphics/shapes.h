// Lines, boxes, arcs, paths and the transforms they go through.
#pragma once
#include "platform/graphics/drawingrecords.h"
#include "platform/graphics/records.h"
#include "platform/kernel/calls.h"

enum ShapeControl : int32_t { SHAPE_FILL = 1, SHAPE_OUTLINE = 2 };
enum FillMode : int32_t { FILL_ALTERNATE = 0, FILL_WINDING = 2 };
enum TransformOption : int32_t { TRANSFORM_REPLACE, TRANSFORM_ADD, TRANSFORM_PREEMPT };
enum CoordinateSpace : int32_t { SPACE_PAGE = 4, SPACE_DEVICE = 5 };

// The unit circle's point (cos a, sin a) becomes (p cos a + r sin a, s cos a + q sin a).
struct ArcParams
{
    int32_t p, q, r, s;
};

LAYER_CALLS_BEGIN

bool GpiSetCurrentPosition(SpaceHandle space, const PelPoint* point);
bool GpiQueryCurrentPosition(SpaceHandle space, PelPoint* point);
bool GpiMove(SpaceHandle space, const PelPoint* point);

int32_t GpiLine(SpaceHandle space, const PelPoint* end);
int32_t GpiPolyLine(SpaceHandle space, int32_t count, const PelPoint* points);
// From the current position to the corner, both inclusive; roundings are the corners' axes.
int32_t GpiBox(SpaceHandle space, int32_t control, const PelPoint* corner, int32_t roundingWidth,
               int32_t roundingHeight);

bool GpiSetArcParams(SpaceHandle space, const ArcParams* shape);
int32_t GpiFullArc(SpaceHandle space, int32_t control, Fixed multiplier);
int32_t GpiPartialArc(SpaceHandle space, const PelPoint* center, Fixed multiplier, Fixed start,
                      Fixed sweep);
int32_t GpiPointArc(SpaceHandle space, const PelPoint* points);

bool GpiBeginPath(SpaceHandle space, int32_t path);
bool GpiEndPath(SpaceHandle space);
int32_t GpiStrokePath(SpaceHandle space, int32_t path, uint32_t options);
int32_t GpiFillPath(SpaceHandle space, int32_t path, int32_t mode);
// While a solid line follows around each area, soft edges leave theirs to it: two would shine
// through each other.
void expectFrames(SpaceHandle space, bool areExpected);
RegionHandle GpiPathToRegion(SpaceHandle space, int32_t path, int32_t mode);

bool GpiSetModelTransformMatrix(SpaceHandle space, int32_t count, const TransformMatrix* matrix,
                                int32_t option);
bool GpiQueryModelTransformMatrix(SpaceHandle space, int32_t count, TransformMatrix* matrix);
bool GpiTranslate(SpaceHandle space, TransformMatrix* matrix, int32_t option,
                  const PelPoint* distance);
bool GpiRotate(SpaceHandle space, TransformMatrix* matrix, int32_t option, Fixed angle,
               const PelPoint* center);
bool GpiScale(SpaceHandle space, TransformMatrix* matrix, int32_t option, const Fixed* factors,
              const PelPoint* center);
bool GpiConvert(SpaceHandle space, int32_t from, int32_t to, int32_t count, PelPoint* points);

LAYER_CALLS_END
