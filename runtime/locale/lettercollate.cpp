#include "runtime/locale/tablecollate.hpp"

// Made by tables/makeorder.cpp
#include "letterorder.inc"

static constexpr LetterTables tables = {lettersWeights, lettersMore};

constinit const CollateObject letterCollate =
    collateByTable(tables, lettersCharacters, lettersOrder);
