/*
 * Numbers two texts: 7, and 8 by counting on.
 */
#pragma once

enum { ID_GREETING = 7, ID_FAREWELL };
