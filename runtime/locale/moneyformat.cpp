// Amounts of money as text.
#include "runtime/locale/currentlocale.hpp"
#include "runtime/locale/growingtext.hpp"
#include "runtime/locale/leadbytes.hpp"
#include "runtime/numbers/formatnumber.hpp"
#include <errno.h>
#include <monetary.h>
#include <stdlib.h>
#include <string.h>

namespace {

// How an amount shows whether it is negative. The first one that a format asks for holds.
enum class SignStyle { SIGN, OTHER_SIGN, PARENTHESES, BY_PLACE };

// What stands between the percent sign and its letter.
struct MoneyConversion
{
    explicit MoneyConversion(const char*& at);

    // Room for one character of any code set and its ending zero.
    char fill[MB_LEN_MAX + 1] = " ";
    bool isValid = true;
    bool isGrouped = true;                     // no '^'
    SignStyle signStyle = SignStyle::BY_PLACE; // '+', 'C' and '('
    bool showsSymbol = true;                   // no '!'
    bool isLeft = false;
    size_t width = 0;
    // -1 means that the format gives no number: then nothing is filled on the left, and the locale
    // decides about the right.
    long leftDigits = -1, rightDigits = -1;
    char letter;

private:
    bool readFlag(const char*& at);
    // The smaller value wins, whatever the order of the flags: "%(+n" and "%+(n" both end with
    // SIGN. So the order within SignStyle matters. The answer is true so that readFlag() can pass
    // it on.
    bool prefer(SignStyle style)
    {
        if (style < signStyle)
            signStyle = style;
        return true;
    }
};

// Answers whether a flag was read. It leaves at on the last byte of the flag, and the loop in the
// constructor steps over that one.
bool MoneyConversion::readFlag(const char*& at)
{
    switch (*at) {
    case '=': {
        // The fill character may have several bytes in the code set of the current locale. A
        // length of 0, at the end of the format, or -1, for broken text, makes the whole
        // conversion invalid.
        int length = mblen(at + 1, MB_LEN_MAX);
        isValid = length > 0;
        if (!isValid)
            return false;
        memcpy(fill, at + 1, length);
        fill[length] = '\0';
        // From '=' this leads to the last byte of the fill character, not behind it.
        at += length;
        return true;
    }
    case '^':
        isGrouped = false;
        return true;
    case '+':
        return prefer(SignStyle::SIGN);
    case 'C':
        return prefer(SignStyle::OTHER_SIGN);
    case '(':
        return prefer(SignStyle::PARENTHESES);
    case '!':
        showsSymbol = false;
        return true;
    case '-':
        isLeft = true;
        return true;
    default:
        return false;
    }
}

// Takes flags in any order, then width, '#' with the digits on the left and '.' with those on the
// right, and leaves at on the letter. "=*#6.2n" gives the fill "*", 6, 2 and 'n'. The letter is
// zero if the format ends too early.
MoneyConversion::MoneyConversion(const char*& at)
{
    while (readFlag(at))
        ++at;
    width = passNumber(at);
    if (*at == '#')
        leftDigits = passNumber(++at);
    if (*at == '.')
        rightDigits = passNumber(++at);
    letter = *at;
}

// An amount on its way to a text.
class MoneyWriter
{
public:
    MoneyWriter(const MonetaryObject& money, const MoneyConversion& conversion, double value)
        : money(money), conversion(conversion), value(value),
          style(isNegative ? money.negative : money.positive),
          signPlace(isNegative ? money.negativeSignPlace : money.positiveSignPlace)
    {
        // This can't move to the initializer list in place of isValid: number is declared behind
        // isValid and wouldn't be constructed yet.
        isValid = writeNumber();
    }

    bool finish(GrowingText& result);

private:
    bool writeNumber();
    void writeWhole(const char* digits, long count);
    void addWithSymbol(GrowingText& to, const GrowingText& amount, const char* sign = "");
    void addInParentheses(GrowingText& to, const GrowingText& text);
    void addWithSign(GrowingText& to);
    bool hasSpace(char kinds) const
    {
        // The digit of a layout is a set of bits: '1' fits a spacing of 1, '2' one of 2, and '3'
        // both. Any other spacing in the locale means no space.
        return (style.space == 1 || style.space == 2) && (kinds - '0') & style.space;
    }
    const char* sign() const { return isNegative ? money.negativeSign : money.positiveSign; }
    const char* otherSign() const
    {
        return isNegative ? money.otherNegativeSign : money.otherPositiveSign;
    }

    const MonetaryObject& money;
    const MoneyConversion& conversion;
    const double value;
    // Has to stay behind value and in front of style and signPlace, since members are initialized
    // in the order of declaration and both of those choose by it.
    const bool isNegative = value < 0;
    const MoneyStyle& style;
    const int signPlace;
    bool isValid;
    GrowingText number;
};

// Whether a group of digits ends where so many stand to the right.
static bool isGroupEnd(const char* grouping, long digits)
{
    long size = 0;
    // Takes sizes from the right, repeating the last one, until nothing is left. With "\3", 6
    // digits come down to 0 and end a group, while 4 come down to -2 and don't. CHAR_MAX stops all
    // further grouping. The grouping must not be empty, as a size of 0 would loop forever;
    // writeWhole() checks that.
    while (digits > 0 && size != CHAR_MAX) {
        if (*grouping)
            size = *grouping++;
        digits -= size;
    }
    return digits == 0 && size != CHAR_MAX;
}

// Positions in front of the digits are filled.
void MoneyWriter::writeWhole(const char* digits, long count)
{
    bool isGrouped = conversion.isGrouped && *money.grouping && *money.separator;
    long position = conversion.leftDigits > count ? conversion.leftDigits : count;
    // The position counts the places from here to the decimal point, this one included, so
    // position - 1 places stand to the right.
    for (; position > 0; --position) {
        bool isFill = position > count;
        if (isFill)
            number.add(conversion.fill);
        else
            number.add(digits++, 1);
        // Among fill characters the separator becomes one more of them, so that columns line up:
        // with "=*#6" and groups of three, 1234 gives "**1,234" and 123 gives "****123". A fill of
        // '0' keeps the separator and gives "000,123".
        if (isGrouped && position > 1 && isGroupEnd(money.grouping, position - 1))
            number.add(isFill && *conversion.fill != '0' ? conversion.fill : money.separator);
    }
}

bool MoneyWriter::writeNumber()
{
    bool isInternational = conversion.letter == 'i';
    long fraction = conversion.rightDigits;
    // The format's number goes first, then that of the locale for this kind of symbol, then 2 if
    // the locale has none.
    if (fraction < 0)
        fraction = isInternational ? money.internationalDigits : money.digits;
    if (fraction < 0 || fraction == CHAR_MAX)
        fraction = 2;

    if (isNegative && (signPlace < 0 || signPlace > 5)) // the locale "C" has no signs
        number.add("-");
    int point, ignored;
    // The digits come without sign and point; point tells how many of them stand in front of it
    // and may be zero or negative. The sign is known from isNegative.
    const char* digits = _fcvt(value, fraction, &point, &ignored);
    if (!digits)
        return false;
    if (*digits > '9') { // a word for what is no number
        number.add(digits);
        return true;
    }
    GrowingText padded;
    // Small amounts need zeros in front: "5" with point -1, for 0.05, becomes "005" with point 1,
    // and so "0" and "05" around the decimal point.
    for (; point < 1; ++point)
        padded.add("0");
    padded.add(digits);
    long given = padded.length();
    long whole = point < given ? point : given;
    writeWhole(padded.data(), whole);
    if (fraction > 0) {
        number.add(*money.decimalPoint ? money.decimalPoint : currentLocale->numeric->decimalPoint);
        number.add(padded.data() + whole, given - whole);
    }
    // Only padded ends here; whether number got its memory is checked in finish().
    return !padded.ranOutOfMemory();
}

// Without parentheses in the locale the text stays plain.
void MoneyWriter::addInParentheses(GrowingText& to, const GrowingText& text)
{
    bool hasBoth = *money.leftParenthesis && *money.rightParenthesis;
    to.add(hasBoth ? money.leftParenthesis : "");
    to.add(text);
    to.add(hasBoth ? money.rightParenthesis : "");
}

// Amount, sign and currency by their letters; a digit is a space for that kind of spacing, 3 for
// either.
void MoneyWriter::addWithSymbol(GrowingText& to, const GrowingText& amount, const char* sign)
{
    // The row is symbolPrecedes, with the last one for locales that don't tell, and the column is
    // the sign's place. "S2C1A" gives "-€ 5" with a spacing of 1 and "- €5" with 2.
    static constexpr const char* layouts[3][5] = {{"A3C", "SA3C", "A1C2S", "A1S2C", "A1C2S"},
                                                  {"C1A", "S2C1A", "C1A2S", "S2C1A", "C2S1A"},
                                                  {"A", "SA", "AS", "A", "A"}};
    int order = style.symbolPrecedes;
    bool isKnown = signPlace >= 0 && signPlace <= 4;
    const char* layout = isKnown ? layouts[order == 0 || order == 1 ? order : 2][signPlace] : "A";
    const char* symbol = conversion.letter == 'i' ? money.internationalSymbol : money.symbol;
    // The international symbol brings its own space for what follows.
    size_t symbolLength = strlen(symbol);
    // Behind the amount nothing follows the symbol, so "EUR " is cut to "EUR".
    if (conversion.letter == 'i' && order == 0 && symbolLength > 3)
        symbolLength = 3;
    // With '!' the spaces fall away along with the symbol, while amount and sign, tested first,
    // stay. A text that already ends in a blank, as after "EUR ", gets no second one.
    for (; *layout; ++layout) {
        if (*layout == 'A')
            to.add(amount);
        else if (*layout == 'S')
            to.add(sign);
        else if (!conversion.showsSymbol)
            continue;
        else if (*layout == 'C')
            to.add(symbol, symbolLength);
        else if (hasSpace(*layout) && !to.endsInBlank())
            to.add(" ");
    }
}

void MoneyWriter::addWithSign(GrowingText& to)
{
    if (signPlace >= 1 && signPlace <= 4)
        addWithSymbol(to, number, sign());
    else
        to.add(number);
}

// To be called once, as the sign for 'C' is added to number itself.
bool MoneyWriter::finish(GrowingText& result)
{
    if (!isValid)
        return false;
    bool isByPlace = conversion.signStyle == SignStyle::BY_PLACE;
    bool isEnclosed = isNegative && conversion.signStyle == SignStyle::PARENTHESES;
    GrowingText inner;
    // Place 0 encloses the symbol too, as in "(€5)". At other places '(' encloses just the number,
    // and the symbol stays outside. This test must come before the next, which would also match.
    if (signPlace == 0 && (isByPlace || isEnclosed)) {
        addWithSymbol(inner, number);
        addInParentheses(result, inner);
    } else if (isEnclosed) {
        // French -5 becomes "(5,00)" here and then "(5,00) €". No sign is given, as the
        // parentheses stand for it.
        addInParentheses(inner, number);
        addWithSymbol(result, inner);
    } else if (conversion.signStyle == SignStyle::PARENTHESES) {
        addWithSymbol(result, number);
    } else if (conversion.signStyle == SignStyle::OTHER_SIGN) {
        number.add(otherSign());
        addWithSymbol(result, number);
    } else if (isByPlace && signPlace == 5) {
        result.add(number);
        result.add(otherSign());
    } else {
        addWithSign(result);
    }
    // The texts remember a lack of memory, so one test at the end covers all that was added.
    return !number.ranOutOfMemory() && !inner.ranOutOfMemory() && !result.ranOutOfMemory();
}

// The caller's buffer.
struct Output
{
    char* next;
    char* end; // where the last byte goes

    bool put(const char* text, size_t length)
    {
        // What doesn't fit is refused whole, never cut.
        if (length > size_t(end - next))
            return false;
        memcpy(next, text, length);
        next += length;
        return true;
    }
    bool fill(size_t count)
    {
        if (count > size_t(end - next))
            return false;
        memset(next, ' ', count);
        next += count;
        return true;
    }
};

}

static bool putAmount(const MonetaryObject& money, const MoneyConversion& conversion, double value,
                      Output& output)
{
    GrowingText text;
    if (!MoneyWriter(money, conversion, value).finish(text))
        return false;
    // The width counts bytes, not characters, so a "€" in UTF-8 takes three of it.
    size_t padding = conversion.width > text.length() ? conversion.width - text.length() : 0;
    return (conversion.isLeft || output.fill(padding)) && output.put(text.data(), text.length()) &&
           (!conversion.isLeft || output.fill(padding));
}

long formatMoney(const MonetaryObject* money, char* text, size_t size, const char* format,
                 va_list* arguments)
{
    if (!money || !text || !format || size == 0)
        return -1;
    Output output = {text, text + size - 1};
    while (*format) {
        if (*format != '%') {
            // Both bytes of a double-byte character go together, so the second is never taken for
            // a '%'. A lead byte right before the ending zero goes alone, else the loop would run
            // past the end.
            size_t length = isLeadByte(*format) && format[1] ? 2 : 1;
            if (!output.put(format, length))
                return -1;
            format += length;
            continue;
        }
        const char* at = format + 1;
        MoneyConversion conversion(at);
        if (!conversion.isValid)
            return -1;
        bool isAmount = conversion.letter == 'i' || conversion.letter == 'n';
        // Checked before the amount is written, so that a huge number after '#' doesn't first fill
        // the memory.
        if (conversion.leftDigits > output.end - output.next)
            return -1;
        bool isPut = isAmount ? putAmount(*money, conversion, va_arg(*arguments, double), output)
                              : output.put("%", 1);
        if (!isPut)
            return -1;
        // Behind an unknown letter only the '%' has been passed, and the rest follows as plain
        // text: "%5x" comes out unchanged. No argument is taken for it, nor for "%%".
        format = isAmount || conversion.letter == '%' ? at + 1 : format + 1;
    }
    *output.next = '\0';
    return output.next - text;
}

long strfmon(char* text, size_t size, const char* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    const MonetaryObject* money = currentLocale->monetary;
    // The work may change errno on its way; callers get it back as it was.
    int error = errno;
    long length = money->strfmon(money, text, size, format, &arguments);
    errno = error;
    va_end(arguments);
    return length;
}
