#include "runtime/locale/modules/localemodule.hpp"
#include "runtime/locale/tablecollate.hpp"

// Made by tables/makeorder.cpp
#include "spanishorder.inc"

constinit const TimeObject timeObject = {
    .dateFormat = "%d/%m/%Y",
    .timeFormat = "%T",
    .dateTimeFormat = "%a %d %b %Y %T",
    .shortDays = {"dom", "lun", "mar", "mié", "jue", "vie", "sáb"},
    .days = {"domingo", "lunes", "martes", "miércoles", "jueves", "viernes", "sábado"},
    .shortMonths = {"ene", "feb", "mar", "abr", "may", "jun", "jul", "ago", "sep", "oct", "nov",
                    "dic"},
    .months = {"enero", "febrero", "marzo", "abril", "mayo", "junio", "julio", "agosto",
               "septiembre", "octubre", "noviembre", "diciembre"},
    .halves = {"", ""},
};

static constexpr NumericObject numbers = {.decimalPoint = ",", .separator = ".", .grouping = "\3"};
constinit const NumericObject numericObject = numbers;

constinit const MonetaryObject monetaryObject =
    usualMoney("EUR ", "€", SymbolPlace::BEHIND_SPACE, numbers);

constinit const ResponseObject responseObject = {.yes = "^[+1sSyY]", .no = "^[-0nN]"};

static constexpr LetterTables tables = {spanishWeights, spanishMore};
static constinit const CollateObject spanishCollate =
    collateByTable(tables, spanishCharacters, spanishOrder);
constinit const CollateObject* const collateObject = &spanishCollate;
