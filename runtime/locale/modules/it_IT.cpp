/*
 * Gives the Italian texts and conventions that localemodule.hpp declares, in UTF-8 and as
 * constants the compiler fixes.
 */
#include "runtime/locale/modules/localemodule.hpp"

constinit const TimeObject timeObject = {
    .dateFormat = "%d/%m/%Y",
    .timeFormat = "%T",
    .dateTimeFormat = "%a %e %b %Y, %T",
    .shortDays = {"dom", "lun", "mar", "mer", "gio", "ven", "sab"},
    .days = {"domenica", "lunedì", "martedì", "mercoledì", "giovedì", "venerdì", "sabato"},
    .shortMonths = {"gen", "feb", "mar", "apr", "mag", "giu", "lug", "ago", "set", "ott", "nov",
                    "dic"},
    .months = {"gennaio", "febbraio", "marzo", "aprile", "maggio", "giugno", "luglio", "agosto",
               "settembre", "ottobre", "novembre", "dicembre"},
    .halves = {"", ""},
};

// The last size of a grouping repeats, so a single 3 is enough to write 1234567 as "1.234.567".
static constexpr NumericObject numbers = {.decimalPoint = ",", .separator = ".", .grouping = "\3"};
constinit const NumericObject numericObject = numbers;

// The symbol comes first with a space behind it and the sign before both, so -1234.5 is written
// "-€ 1.234,50".
constinit const MonetaryObject monetaryObject =
    usualMoney("EUR ", "€", SymbolPlace::BEFORE_SPACE, numbers);

constinit const ResponseObject responseObject = {.yes = "^[+1sSyY]", .no = "^[-0nN]"};

constinit const CollateObject* const collateObject = &letterCollate;
