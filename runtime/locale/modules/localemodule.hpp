// What the source of a locale module defines. Bytes are UTF-8.
#pragma once
#include <localeobjects.h>

extern const TimeObject timeObject;
extern const NumericObject numericObject;
extern const MonetaryObject monetaryObject;
extern const ResponseObject responseObject;
extern const CollateObject* const collateObject;

// As most countries write amounts: with two digits behind the point, groups of three, the sign
// first and parentheses for those who ask for them.
enum class SymbolPlace { BEFORE, BEFORE_SPACE, BEHIND_SPACE };
constexpr MonetaryObject usualMoney(const char* internationalSymbol, const char* symbol,
                                    SymbolPlace place, const NumericObject& numbers)
{
    const MoneyStyle style = {place != SymbolPlace::BEHIND_SPACE, place != SymbolPlace::BEFORE};
    return {
        .internationalSymbol = internationalSymbol,
        .symbol = symbol,
        .decimalPoint = numbers.decimalPoint,
        .separator = numbers.separator,
        .grouping = "\3",
        .negativeSign = "-",
        .internationalDigits = 2,
        .digits = 2,
        .positive = style,
        .negative = style,
        .positiveSignPlace = 1,
        .negativeSignPlace = 1,
        .otherNegativeSign = "-", // behind the amount
        .leftParenthesis = "(",
        .rightParenthesis = ")",
    };
}
