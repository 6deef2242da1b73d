// Text becomes numbers.
#include "runtime/core/localetext.hpp"
#include "runtime/numbers/nearestfloat.hpp"
#include <iostream.h>
#include <limits>
#include <stdint.h>
#include <type_traits>

namespace {

// The characters that are still to come.
class Input
{
public:
    // Looks at the first character without taking it. Whatever ends a number is therefore still in
    // the buffer for the next read.
    explicit Input(streambuf* buffer) : buffer(buffer), next(buffer->sgetc()) {}
    int peek() const { return next; }
    void pass() { next = buffer->snextc(); }
    bool isOver() const { return next == EOF; }
    // In unsigned arithmetic EOF and characters below '0' become huge, so one comparison is
    // enough.
    bool isDigit() const { return static_cast<unsigned>(next - '0') < 10; }
    bool passLetter(char lower)
    {
        if ((next | 0x20) != lower || isOver())
            return false;
        pass();
        return true;
    }
    // Answers whether a minus sign was there.
    bool passSign()
    {
        bool isNegative = next == '-';
        if (isNegative || next == '+')
            pass();
        return isNegative;
    }

private:
    streambuf* buffer;
    int next;
};

// Reads a sign, a base and digits in its constructor. The magnitude is kept without the sign, so
// that the lowest negative number needs no special case.
struct WholeText
{
    uint64_t magnitude = 0;
    bool isNegative;
    bool hasDigits = false;
    bool isCut = false; // more bits than there are
    // Must stay behind isNegative and hasDigits, since members are initialized in the order of
    // their declaration. The sign has to be passed before baseOf looks for a 0, and baseOf sets
    // hasDigits, which a later initializer would set back.
    int base;

    WholeText(Input& input, long format) : isNegative(input.passSign()), base(baseOf(input, format))
    {
        for (int digit; (digit = digitValue(input.peek())) < base; input.pass()) {
            // After an overflow the loop still passes the remaining digits, so that they are not
            // taken for the next value.
            isCut |= __builtin_mul_overflow(magnitude, uint64_t(base), &magnitude);
            isCut |= __builtin_add_overflow(magnitude, uint64_t(digit), &magnitude);
            hasDigits = true;
        }
    }

    // Bits given in another base than ten may fill the type, its sign included.
    template <class Number>
    bool fits() const
    {
        using Limits = std::numeric_limits<Number>;
        constexpr uint64_t ALL_BITS = std::numeric_limits<std::make_unsigned_t<Number>>::max();
        // For an int in base ten, 2147483647 fits and so does -2147483648, thanks to the added 1.
        // In base 16, FFFFFFFF fits too and becomes -1.
        uint64_t most =
            Limits::is_signed && base == 10 ? uint64_t(Limits::max()) + isNegative : ALL_BITS;
        return !isCut && magnitude <= most;
    }

private:
    int baseOf(Input& input, long format)
    {
        // A base set in the format decides alone, and no prefix is looked for.
        if (format & ios::basefield)
            return format & ios::dec ? 10 : format & ios::oct ? 8 : 16;
        if (input.peek() != '0')
            return 10;
        input.pass();
        if (input.passLetter('x'))
            return 16;
        // The 0 already passed is a digit, so a lone "0" is a number, whereas "0x" without more is
        // none.
        hasDigits = true;
        return 8;
    }

    static int digitValue(int character)
    {
        // Above any base, so it ends the loop over the digits.
        constexpr int NONE = 99;
        if (static_cast<unsigned>(character - '0') < 10)
            return character - '0';
        int letter = character | 0x20;
        return character != EOF && letter >= 'a' && letter <= 'f' ? letter - 'a' + 10 : NONE;
    }
};

// Collects the digits that decide about the value. What follows them only matters in being not 0.
class FloatText
{
public:
    // The value is the digits as a whole number times ten to the power of scale. "12.5e3" gives
    // the digits 125 and scale -1, then 2 with the exponent: 125 times 100.
    FloatText(Input& input, char decimalPoint)
    {
        takeDigits(input, 0);
        if (input.peek() == static_cast<unsigned char>(decimalPoint)) {
            input.pass();
            takeDigits(input, -1);
        }
        // Without digits before it, an e does not begin an exponent.
        if (isThere && input.passLetter('e'))
            takeExponent(input);
    }
    explicit operator bool() const { return isThere; }

    template <class Float>
    Float value()
    {
        // Zeros at the start are not stored, so no digits means that the value is 0.
        if (count == 0)
            return 0;
        // Nonzero digits were dropped, so the value lies a little above the stored ones. The added
        // 1 says so, which can decide the rounding. It also lengthens the digits, so value may be
        // called once only.
        if (isCut)
            digits[count++] = '1';
        DecimalText text = {digits, digits + count, 1, leading, 0, count > LEADING_DIGITS};
        int unread = count > LEADING_DIGITS ? count - LEADING_DIGITS : 0;
        // The exponent belongs to leading, which lacks the unread digits. The added 1 is among
        // those but has no place in scale, hence the subtraction.
        long exponent = scale + unread - isCut;
        constexpr long FAR = 100'000;
        // Kept within an int; such powers are far outside the range of a floating-point type
        // anyway.
        text.exponent = static_cast<int>(exponent > FAR ? FAR : exponent < -FAR ? -FAR : exponent);
        Float result;
        nearestFloat(text, result);
        return result;
    }

private:
    void takeDigits(Input& input, int step)
    {
        for (; input.isDigit(); input.pass()) {
            isThere = true;
            char digit = static_cast<char>(input.peek());
            if (count == MOST_DIGITS) {
                isCut |= digit != '0';
                // A digit dropped before the point makes the number ten times larger, so scale
                // grows by 1. Behind the point, step is -1 and scale stays.
                scale += step + 1;
                continue;
            }
            scale += step;
            // Zeros at the start count for scale only: "0.05" stores 5 with scale -2.
            if (count == 0 && digit == '0')
                continue;
            if (count < LEADING_DIGITS)
                leading = leading * 10 + (digit - '0');
            digits[count++] = digit;
        }
    }

    void takeExponent(Input& input)
    {
        // Further digits are passed but no longer added, so that the exponent cannot overflow. The
        // bound is high enough for an exponent to balance a very long row of zeros.
        constexpr long ENOUGH = 1'000'000'000'000;
        bool isNegative = input.passSign();
        long exponent = 0;
        for (; input.isDigit(); input.pass())
            if (exponent < ENOUGH)
                exponent = exponent * 10 + (input.peek() - '0');
        scale += isNegative ? -exponent : exponent;
    }

    static constexpr int MOST_DIGITS = 800; // more than any double needs
    char digits[MOST_DIGITS + 1];
    int count = 0;
    uint64_t leading = 0;
    long scale = 0; // the power of ten that the digits are multiplied by
    bool isThere = false;
    bool isCut = false;
};

}

template <class Number>
istream& istream::getInteger(Number& value)
{
    if (!ipfx())
        return *this;
    Input input(buffer);
    if (input.isOver()) {
        setstate(eofbit | failbit);
        return *this;
    }
    WholeText text(input, format);
    // Without digits the variable keeps its value. Negating the unsigned magnitude wraps around
    // and gives the right bits for the lowest number too. A number that does not fit is stored by
    // its low bits, with failbit.
    if (text.hasDigits)
        value = static_cast<Number>(text.isNegative ? -text.magnitude : text.magnitude);
    if (!text.hasDigits || !text.fits<Number>())
        setstate(failbit);
    // A number may run up to the end of the input; that sets eofbit without failbit.
    if (input.isOver())
        setstate(eofbit);
    return *this;
}

istream& istream::operator>>(int& value) { return getInteger(value); }
istream& istream::operator>>(unsigned& value) { return getInteger(value); }
istream& istream::operator>>(long& value) { return getInteger(value); }
istream& istream::operator>>(unsigned long& value) { return getInteger(value); }

// A value that does not fit is stored as far as it does.
template <class Number>
istream& istream::getShort(Number& value)
{
    // Starts with the old value, so that a read that stores nothing leaves the variable unchanged.
    int wide = value;
    *this >> wide;
    // 70000 for a short becomes 4464, which differs from the number read, so failbit is set.
    value = static_cast<Number>(wide);
    if (value != wide)
        setstate(failbit);
    return *this;
}

istream& istream::operator>>(short& value) { return getShort(value); }
istream& istream::operator>>(unsigned short& value) { return getShort(value); }

// "inf", "infinity" or "nan". False when another word stands there.
template <class Float>
static bool readWord(Input& input, Float& value)
{
    auto passWord = [&](const char* letters) {
        // Letters that match are taken for good, even if the word then goes wrong.
        while (*letters && input.passLetter(*letters))
            ++letters;
        return *letters == '\0';
    };
    if ((input.peek() | 0x20) == 'n') {
        value = std::numeric_limits<Float>::quiet_NaN();
        return passWord("nan");
    }
    value = std::numeric_limits<Float>::infinity();
    // After "inf" an i must go on to "infinity"; another character ends the word and stays for the
    // next read.
    return passWord("inf") && ((input.peek() | 0x20) != 'i' || input.isOver() || passWord("inity"));
}

template <class Float>
istream& istream::getFloat(Float& value)
{
    if (!ipfx())
        return *this;
    Input input(buffer);
    if (input.isOver()) {
        setstate(eofbit | failbit);
        return *this;
    }
    bool isNegative = input.passSign();
    Float found = 0;
    int letter = input.isOver() ? 0 : input.peek() | 0x20;
    if (letter == 'i' || letter == 'n') {
        if (!readWord(input, found))
            setstate(failbit);
    } else if (FloatText text(input, numberStyle.decimalPoint); text) {
        found = text.value<Float>();
    } else {
        // No number at all sets badbit here, where the whole numbers set failbit.
        setstate(badbit);
    }
    // The sign is applied last, so that "-0" keeps it and "-inf" works as well.
    if (!fail())
        value = isNegative ? -found : found;
    if (input.isOver())
        setstate(eofbit);
    return *this;
}

istream& istream::operator>>(double& value) { return getFloat(value); }
istream& istream::operator>>(long double& value) { return getFloat(value); }

istream& istream::operator>>(float& value)
{
    double wide = value;
    *this >> wide;
    value = static_cast<float>(wide);
    return *this;
}
