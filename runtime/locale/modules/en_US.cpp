#include "runtime/locale/modules/localemodule.hpp"

constinit const TimeObject timeObject = {
    .dateFormat = "%m/%d/%Y",
    .timeFormat = "%r",
    .dateTimeFormat = "%a %d %b %Y %r %Z",
};

static constexpr NumericObject numbers = {.separator = ",", .grouping = "\3"};
constinit const NumericObject numericObject = numbers;

constinit const MonetaryObject monetaryObject =
    usualMoney("USD ", "$", SymbolPlace::BEFORE, numbers);

constinit const ResponseObject responseObject = {.yes = "^[+1yY]", .no = "^[-0nN]"};

constinit const CollateObject* const collateObject = &letterCollate;
