#include "runtime/locale/modules/localemodule.hpp"

constinit const TimeObject timeObject = {
    .dateFormat = "%d/%m/%y",
    .timeFormat = "%T",
    .dateTimeFormat = "%a %d %b %Y %T %Z",
    .halves = {"am", "pm"},
};

static constexpr NumericObject numbers = {.separator = ",", .grouping = "\3"};
constinit const NumericObject numericObject = numbers;

constinit const MonetaryObject monetaryObject =
    usualMoney("GBP ", "£", SymbolPlace::BEFORE, numbers);

constinit const ResponseObject responseObject = {.yes = "^[+1yY]", .no = "^[-0nN]"};

constinit const CollateObject* const collateObject = &letterCollate;
