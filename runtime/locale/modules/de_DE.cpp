#include "runtime/locale/modules/localemodule.hpp"

constinit const TimeObject timeObject = {
    .dateFormat = "%d.%m.%Y",
    .timeFormat = "%T",
    .dateTimeFormat = "%a %d %b %Y %T %Z",
    .shortDays = {"So", "Mo", "Di", "Mi", "Do", "Fr", "Sa"},
    .days = {"Sonntag", "Montag", "Dienstag", "Mittwoch", "Donnerstag", "Freitag", "Samstag"},
    .shortMonths = {"Jan", "Feb", "Mär", "Apr", "Mai", "Jun", "Jul", "Aug", "Sep", "Okt", "Nov",
                    "Dez"},
    .months = {"Januar", "Februar", "März", "April", "Mai", "Juni", "Juli", "August", "September",
               "Oktober", "November", "Dezember"},
    .halves = {"", ""},
};

constinit const NumericObject numericObject = {
    .decimalPoint = ",", .separator = ".", .grouping = "\3\3"};

constinit const MonetaryObject monetaryObject = {
    .internationalSymbol = "EUR ",
    .symbol = "€",
    .decimalPoint = ",",
    .separator = ".",
    .grouping = "\3\3",
    .negativeSign = "-",
    .internationalDigits = 2,
    .digits = 2,
    .positive = {.symbolPrecedes = 0, .space = 1},
    .negative = {.symbolPrecedes = 0, .space = 1},
    .positiveSignPlace = 1,
    .negativeSignPlace = 1,
    .leftParenthesis = "(",
    .rightParenthesis = ")",
};

constinit const ResponseObject responseObject = {.yes = "^[+1jJyY]", .no = "^[-0nN]"};

constinit const CollateObject* const collateObject = &letterCollate;
