// What filling and line drawing know of each other.
#pragma once
#include "platform/graphics/pels/outline.h"

namespace graphics {

// What belongs to a filled outline: the pels whose middles lie inside, or also those of the edges
// as thin lines would have them, in the rows whose middles they cross.
enum class Border { outside, inside };
void addInside(const Outline& outline, bool winding, Border border, const PelRect& view,
               Pels& pels);

// The pels of the thin outline in the first and last row of each edge.
void addEdgeEnds(const Outline& outline, const PelRect& view, Pels& pels);

}
