// What a space shows at the moment. Who has many things to draw leaves out those that lie
// elsewhere.
#pragma once
#include "platform/graphics/pels/transform.h"
#include "platform/graphics/spaces.h"

struct Sight
{
    PelRect pels;                    // of the device, around all that can be drawn on
    graphics::Transform model, page; // the way there
};

// How far a drawing reaches at most.
struct Extent
{
    graphics::Vector low, high; // corners around all its points, in its own coordinates
    double penWidth = 1;        // of the lines through these
    double letters = 0;         // from them, in pels; also where letters grow with the drawing
};

LAYER_CALLS_BEGIN

// False where all has to be drawn: for a path, and while drawing is measured or looked for hits.
bool querySight(SpaceHandle space, Sight* sight);
// False only when nothing would be seen. The option tells how a transform of the drawing's own, if
// it has one, meets that of the space.
bool isInSight(const Sight* sight, const Extent* extent, const TransformMatrix* own,
               int32_t option);

LAYER_CALLS_END
