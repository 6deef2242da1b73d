#pragma once

enum { ID_GREETING = 7 };
