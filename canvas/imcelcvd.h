// What a multi-cell canvas keeps.
#pragma once
#include "ikeysset.hpp"
#include "imcelcv.hpp"
#include "imcelcvl.h"

struct IMultiCellCanvas::Grid
{
    IKeySortedSet<IMultiCellCvCell, &IMultiCellCvCell::key> cells; // row by row
    IRCHeaders columns{true}, rows{false};
    ISize layoutSize; // that the children are placed for
};
