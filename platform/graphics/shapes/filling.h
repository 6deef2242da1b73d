// From outlines to the pels that they have inside the view. Some pels may come twice.
#pragma once
#include "platform/graphics/pels/outline.h"
#include "platform/graphics/spaces.h"

namespace graphics {

void addThinLines(const Outline& outline, int32_t lineType, const PelRect& view, Pels& pels);
// The ends of each straight piece: all pels of solid lines lie between them.
void addLineEnds(const Outline& outline, const PelRect& view, Pels& pels);
// The pels of the thin outline in the first and last row of each edge.
void addEdgeEnds(const Outline& outline, const PelRect& view, Pels& pels);

class SoftLines;
struct WidePen
{
    double width;
    int32_t type, end, join;
    SoftLines* softEdges = nullptr; // take the outer half pel all around
};
inline constexpr double longestTip = 10; // of a corner, in half widths
inline double reachOf(const WidePen& pen)
{
    constexpr double squareEnd = 1.5; // its corners lie a little nearer
    return pen.width / 2 * (pen.join == JOIN_MITRE ? longestTip : squareEnd) + 1;
}
void addWideLines(const Outline& outline, const WidePen& pen, const PelRect& view, Pels& pels);

// What belongs to a filled outline: the pels whose middles lie inside, or also those of the edges
// as thin lines would have them, in the rows whose middles they cross.
enum class Border { outside, inside };
void addInside(const Outline& outline, bool winding, Border border, const PelRect& view,
               Pels& pels);
// An area has the pels of its outline too: a fill and an outline in one colour look like one.
void addArea(const Outline& outline, bool winding, const PelRect& view, Pels& pels);

}
