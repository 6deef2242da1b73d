// What the source of a locale module defines. Bytes are UTF-8.
#pragma once
#include "runtime/locale/localeobjects.hpp"

extern const TimeObject timeObject;
extern const NumericObject numericObject;
extern const MonetaryObject monetaryObject;
extern const ResponseObject responseObject;
extern const CollateObject* const collateObject;
