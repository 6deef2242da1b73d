// The "C" locale with all characters.
#include "runtime/locale/modules/localemodule.hpp"

constinit const TimeObject timeObject;
constinit const NumericObject numericObject;
constinit const MonetaryObject monetaryObject;
constinit const ResponseObject responseObject;
constinit const CollateObject* const collateObject = &plainCollate;
