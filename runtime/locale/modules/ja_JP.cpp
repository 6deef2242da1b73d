/*
 * Gives the Japanese texts and conventions that localemodule.hpp declares, in UTF-8. Unlike a
 * language that sorts with letterCollate, it builds a collation of its own from generated tables.
 * All of it is constant, and the collation is reached through the pointer at the end.
 */
#include "runtime/locale/modules/localemodule.hpp"
#include "runtime/locale/tablecollate.hpp"

// Made by tables/makeorder.cpp
#include "japaneseorder.inc"

// The index is the number that the text stands for, from 0 to 99, so digits[21] is "二十一". A text
// left out would shift all that follow, and digitCount has to agree with the length.
static constexpr const char* digits[] = {
    "〇",     "一",     "二",     "三",     "四",     "五",     "六",     "七",     "八",
    "九",     "十",     "十一",   "十二",   "十三",   "十四",   "十五",   "十六",   "十七",
    "十八",   "十九",   "二十",   "二十一", "二十二", "二十三", "二十四", "二十五", "二十六",
    "二十七", "二十八", "二十九", "三十",   "三十一", "三十二", "三十三", "三十四", "三十五",
    "三十六", "三十七", "三十八", "三十九", "四十",   "四十一", "四十二", "四十三", "四十四",
    "四十五", "四十六", "四十七", "四十八", "四十九", "五十",   "五十一", "五十二", "五十三",
    "五十四", "五十五", "五十六", "五十七", "五十八", "五十九", "六十",   "六十一", "六十二",
    "六十三", "六十四", "六十五", "六十六", "六十七", "六十八", "六十九", "七十",   "七十一",
    "七十二", "七十三", "七十四", "七十五", "七十六", "七十七", "七十八", "七十九", "八十",
    "八十一", "八十二", "八十三", "八十四", "八十五", "八十六", "八十七", "八十八", "八十九",
    "九十",   "九十一", "九十二", "九十三", "九十四", "九十五", "九十六", "九十七", "九十八",
    "九十九"};

// Short months are padded with a blank to the width of "10月". In eras the first year of a reign is
// an entry of its own, so that it reads 元年 instead of a number; the next entry goes on with year 2
// on 1 January. So 2020 is 令和2年 and 2021 is 令和3年.
constinit const TimeObject timeObject = {
    .dateFormat = "%Y年%m月%d日",
    .timeFormat = "%H時%M分%S秒",
    .dateTimeFormat = "%Y年%m月%d日 %H時%M分%S秒",
    .halfDayFormat = "%p%I時%M分%S秒",
    .shortDays = {"日", "月", "火", "水", "木", "金", "土"},
    .days = {"日曜日", "月曜日", "火曜日", "水曜日", "木曜日", "金曜日", "土曜日"},
    .shortMonths = {" 1月", " 2月", " 3月", " 4月", " 5月", " 6月", " 7月", " 8月", " 9月", "10月",
                    "11月", "12月"},
    .months = {"1月", "2月", "3月", "4月", "5月", "6月", "7月", "8月", "9月", "10月", "11月",
               "12月"},
    .halves = {"午前", "午後"},
    .eras = "+:2:2020/01/01:+*:令和:%EC%Ey年;+:1:2019/05/01:2019/12/31:令和:%EC元年;"
            "+:2:1990/01/01:2019/04/30:平成:%EC%Ey年;+:1:1989/01/08:1989/12/31:平成:%EC元年;"
            "+:2:1927/01/01:1989/01/07:昭和:%EC%Ey年;+:1:1926/12/25:1926/12/31:昭和:%EC元年;"
            "+:2:1913/01/01:1926/12/24:大正:%EC%Ey年;+:1:1912/07/30:1912/12/31:大正:%EC元年;"
            "+:6:1873/01/01:1912/07/29:明治:%EC%Ey年;+:1:0001/01/01:1872/12/31:西暦:%EC%Ey年;"
            "-:1:-0001/12/31:-*:紀元前:%EC%Ey年",
    .eraDateFormat = "%EY%m月%d日",
    .digits = digits,
    .digitCount = 100,
};

constinit const NumericObject numericObject = {.separator = ",", .grouping = "\3"};

// Amounts have no fraction unless a format asks for one. Sign place 4 puts the sign right behind
// the symbol, so -1234 is written "￥-1,234" and, with the international symbol, "JPY -1,234".
constinit const MonetaryObject monetaryObject = {
    .internationalSymbol = "JPY ",
    .symbol = "￥",
    .decimalPoint = ".",
    .separator = ",",
    .grouping = "\3",
    .negativeSign = "-",
    .internationalDigits = 0,
    .digits = 0,
    .positive = {.symbolPrecedes = 1, .space = 0},
    .negative = {.symbolPrecedes = 1, .space = 0},
    .positiveSignPlace = 4,
    .negativeSignPlace = 4,
    .otherNegativeSign = "-", // behind the amount
    .leftParenthesis = "(",
    .rightParenthesis = ")",
};

// Only the start of an answer is compared. The '-' stands first in its brackets, where it means
// itself and no range.
constinit const ResponseObject responseObject = {.yes = "^([+1yYｙＹ]|はい|ハイ)",
                                                 .no = "^([-0nNｎＮ]|いいえ|イイエ)"};

static constexpr LetterTables tables = {japaneseWeights, japaneseMore};
// As constinit, this compiles only while collateByTable() and the tables can be evaluated by the
// compiler.
static constinit const CollateObject japaneseCollate =
    collateByTable(tables, japaneseCharacters, japaneseOrder);
constinit const CollateObject* const collateObject = &japaneseCollate;
