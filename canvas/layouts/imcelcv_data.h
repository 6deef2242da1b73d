// What a multi-cell canvas keeps.
#pragma once
#include "ikeysset.hpp"
#include "imcelcv.hpp"
#include "imcelcv_cells.h"

struct IMultiCellCanvas::Grid
{
    IKeySortedSet<IMultiCellCvCell, &IMultiCellCvCell::key> cells; // row by row
    IRCHeaders columns{true}, rows{false};
    ISize layoutSize; // that the children are placed for
};
