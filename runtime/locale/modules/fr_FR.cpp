/*
 * Gives the French texts and conventions that localemodule.hpp declares, in UTF-8 and as constants
 * the compiler fixes.
 */
#include "runtime/locale/modules/localemodule.hpp"

constinit const TimeObject timeObject = {
    .dateFormat = "%d/%m/%Y",
    .timeFormat = "%T",
    .dateTimeFormat = "%a %d %b %Y %T",
    .shortDays = {"dim.", "lun.", "mar.", "mer.", "jeu.", "ven.", "sam."},
    .days = {"dimanche", "lundi", "mardi", "mercredi", "jeudi", "vendredi", "samedi"},
    .shortMonths = {"janv.", "févr.", "mars", "avril", "mai", "juin", "juil.", "août", "sept.",
                    "oct.", "nov.", "déc."},
    .months = {"janvier", "février", "mars", "avril", "mai", "juin", "juillet", "août", "septembre",
               "octobre", "novembre", "décembre"},
    .halves = {"", ""},
};

// It is constexpr because usualMoney() below has to read it while compiling, which numericObject,
// being merely constinit, would not allow.
static constexpr NumericObject numbers = {.decimalPoint = ",", .separator = " ", .grouping = "\3"};
constinit const NumericObject numericObject = numbers;

// The symbol comes last with a space before it, so -1234.5 is written "-1 234,50 €".
constinit const MonetaryObject monetaryObject =
    usualMoney("EUR ", "€", SymbolPlace::BEHIND_SPACE, numbers);

constinit const ResponseObject responseObject = {.yes = "^[+1oOyY]", .no = "^[-0nN]"};

constinit const CollateObject* const collateObject = &letterCollate;
