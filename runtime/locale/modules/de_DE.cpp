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

static constexpr NumericObject numbers = {.decimalPoint = ",", .separator = ".", .grouping = "\3"};
constinit const NumericObject numericObject = numbers;

constinit const MonetaryObject monetaryObject =
    usualMoney("EUR ", "€", SymbolPlace::BEHIND_SPACE, numbers);

constinit const ResponseObject responseObject = {.yes = "^[+1jJyY]", .no = "^[-0nN]"};

constinit const CollateObject* const collateObject = &letterCollate;
