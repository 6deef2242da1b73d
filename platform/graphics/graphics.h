// All drawing calls.
#pragma once
#include "platform/graphics/bitmaps.h"
#include "platform/graphics/fonts.h"
#include "platform/graphics/pointers.h"
#include "platform/graphics/regions.h"
#include "platform/graphics/shapes.h"
#include "platform/graphics/spaces.h"
