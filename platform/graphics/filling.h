// What filling and line drawing know of each other.
#pragma once
#include "platform/graphics/outline.h"

namespace graphics {

// How much of the edges belongs to a filled outline.
enum class Border {
    none,  // only pels whose middles lie inside
    steep, // also those of steep edges, as a thin line would have them
};
void addInside(const Outline& outline, bool winding, Border border, const PelRect& view,
               Pels& pels);

// The thin outline without the inner pels of its steep edges.
void addFlatEdges(const Outline& outline, const PelRect& view, Pels& pels);

}
