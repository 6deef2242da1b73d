/*
 * Defines the cursor base's destructor out of line, which anchors its virtual table here.
 */
#include "icursor.hpp"

ICollectionCursor::~ICollectionCursor() = default;
