#include "runtime/locale/modules/localemodule.hpp"

constinit const TimeObject timeObject = {
    .dateFormat = "%m/%d/%Y",
    .timeFormat = "%r",
    .dateTimeFormat = "%a %d %b %Y %r %Z",
};

constinit const NumericObject numericObject = {.separator = ",", .grouping = "\3\3"};

constinit const MonetaryObject monetaryObject = {
    .internationalSymbol = "USD ",
    .symbol = "$",
    .decimalPoint = ".",
    .separator = ",",
    .grouping = "\3\3",
    .negativeSign = "-",
    .internationalDigits = 2,
    .digits = 2,
    .positive = {.symbolPrecedes = 1, .space = 0},
    .negative = {.symbolPrecedes = 1, .space = 0},
    .positiveSignPlace = 1,
    .negativeSignPlace = 1,
    .leftParenthesis = "(",
    .rightParenthesis = ")",
};

constinit const ResponseObject responseObject = {.yes = "^[+1yY]", .no = "^[-0nN]"};

constinit const CollateObject* const collateObject = &letterCollate;
