// What values look like in the text of a stream, both ways.
#include "check.h"
#include <iomanip.h>
#include <locale.h>
#include <math.h>
#include <string.h>
#include <strstream.h>

struct Output
{
    char text[200] = {};
    // Gets one byte less than the array, which is all zeros at first, so text is terminated
    // without writing ends.
    ostrstream stream{text, sizeof text - 1};
};

TEST("values are written as the flags say")
{
    // Each row sets up a fresh stream, lets write put its values there and compares the whole
    // text. Internal padding goes between the sign or prefix and the digits, as in "0x****ff", and
    // right wins when left is set too.
    struct
    {
        long flags;
        // The width holds for one value only: with 6, the values -12 and 34 give "***-12" and then
        // "34" without padding.
        int width, precision;
        void (*write)(ostream& stream);
        const char* expected;
    } cases[] = {
        {0, 0, 6, [](ostream& s) { s << -12 << ' ' << 34u << ' ' << short{-5}; }, "-12 34 -5"},
        {0, 0, 6, [](ostream& s) { s << long(1UL << 63); }, "-9223372036854775808"},
        {ios::hex, 0, 6, [](ostream& s) { s << -1 << ' ' << -1L; }, "ffffffff ffffffffffffffff"},
        {ios::hex | ios::showbase | ios::uppercase, 0, 6, [](ostream& s) { s << -1; },
         "0XFFFFFFFF"},
        {ios::oct | ios::showbase, 0, 6, [](ostream& s) { s << 8 << ' ' << 0 << ' ' << 0u; },
         "010 00 0"},
        {ios::showpos, 0, 6, [](ostream& s) { s << 5 << 0 << 5u << 1.5; }, "+5+05+1.5"},
        {0, 6, 6, [](ostream& s) { s << -12 << 34; }, "***-1234"},
        {ios::left, 6, 6, [](ostream& s) { s << -12; }, "-12***"},
        {ios::internal, 6, 6, [](ostream& s) { s << -12; }, "-***12"},
        {ios::left | ios::right, 6, 6, [](ostream& s) { s << -12; }, "***-12"},
        {ios::internal | ios::hex | ios::showbase, 8, 6, [](ostream& s) { s << 255; }, "0x****ff"},
        {ios::internal | ios::showpos, 8, 6, [](ostream& s) { s << 2.5; }, "+****2.5"},
        {0, 5, 6,
         [](ostream& s) {
             s << "ab"
               << "cd";
         },
         "***abcd"},
        {0, 3, 6, [](ostream& s) { s << 'x' << 'y'; }, "**xy"},
        {0, 0, 6, [](ostream& s) { s << static_cast<char*>(nullptr) << 1; }, "1"},
        {0, 0, 6, [](ostream& s) { s << 1.0 << ' ' << 1234567.0 << ' ' << 0.1f; },
         "1 1.23457e+06 0.1"},
        {ios::showpoint, 0, 6, [](ostream& s) { s << 1.0; }, "1.00000"},
        {ios::fixed, 0, 2, [](ostream& s) { s << 2.345 << ' ' << 1e3L; }, "2.35 1000.00"},
        {ios::fixed, 0, 0, [](ostream& s) { s << 2.7; }, "3"},
        {ios::scientific | ios::uppercase, 0, 3, [](ostream& s) { s << 1500.0; }, "1.500E+03"},
        {0, 0, 6, [](ostream& s) { s << reinterpret_cast<void*>(0xAB) << 10; }, "0xab10"},
        {0, 6, 6, [](ostream& s) { s << L"wide" << L'x'; }, "**widex"},
    };
    for (const auto& row : cases) {
        Output output;
        // A row with a base clears all flags but skipws, so that no other base stays set beside
        // its own. The other rows leave the bits in 0x11 as they were.
        output.stream.setf(row.flags, row.flags & ios::basefield ? ~ios::skipws : ~0x11L);
        output.stream.fill('*');
        output.stream.width(row.width);
        output.stream.precision(row.precision);
        row.write(output.stream);
        CHECK_EQUAL(output.text, row.expected);
        CHECK(output.stream.good());
    }
}

TEST("a number may be longer than any usual one")
{
    ostrstream stream;
    stream << setiosflags(ios::fixed) << setprecision(2000) << 1e300 << ends;
    const char* text = stream.str();
    // 1e300 has 301 digits before the point, and the precision asks for 2000 behind it.
    CHECK_EQUAL(strlen(text), 301 + 1 + 2000);
    // str has frozen the array, which makes it the program's; unfreezing lets the stream free it.
    stream.rdbuf()->freeze(0);
}

// One text to read, the base flags to read it with, and the value and exact state expected
// afterwards. A base of 0 sets none of the flags, so that the first digits decide.
template <class Value>
struct Reading
{
    const char* text;
    long base;
    Value value;
    int state;
};

template <class Value, size_t COUNT>
static void checkReading(const Reading<Value> (&cases)[COUNT])
{
    for (const auto& row : cases) {
        check::Case name(row.text);
        istrstream stream(row.text);
        stream.setf(row.base, ios::basefield);
        // Shows whether anything was stored: rows that expect 77 are those where the reading must
        // leave the variable alone.
        Value value = 77;
        stream >> value;
        // Only a NaN differs from itself, so the second half accepts a NaN where one is expected.
        CHECK(value == row.value || (value != value && row.value != row.value));
        CHECK_EQUAL(stream.rdstate(), row.state);
    }
}

enum { END = ios::eofbit, FAIL = ios::failbit };

TEST("whole numbers are read in the base that is set or that their first digits tell")
{
    // The end bit is set when reading ran into the end of the text, so "+5x" has state 0, as the
    // 'x' stops it. A number too large still stores its low bits: 2147483648 becomes the smallest
    // int, along with the fail bit.
    const Reading<int> ints[] = {
        {" 42 ", ios::dec, 42, 0},
        {"-2147483648", ios::dec, -2147483647 - 1, END},
        {"0x1A", 0, 26, END},
        {"017", 0, 15, END},
        {"0", 0, 0, END},
        {"0xg", 0, 77, FAIL},
        {"ffffffff", ios::hex, -1, END},
        {"2147483648", ios::dec, -2147483647 - 1, FAIL | END},
        {"+5x", ios::dec, 5, 0},
        {"x", ios::dec, 77, FAIL},
        {"   ", ios::dec, 77, FAIL | END},
        {"", ios::dec, 77, FAIL | END},
    };
    checkReading(ints);
    const Reading<short> shorts[] = {{"-5", ios::dec, -5, END},
                                     {"65535", ios::dec, -1, FAIL | END}};
    checkReading(shorts);
    // The first is the largest value that fits; one more wraps to 0 and fails.
    const Reading<unsigned long> longs[] = {
        {"18446744073709551615", ios::dec, ~0UL, END},
        {"18446744073709551616", ios::dec, 0, FAIL | END},
    };
    checkReading(longs);
}

TEST("floating-point numbers are read exactly, however long")
{
    char digits[3001] = {};
    memset(digits, '1', sizeof digits - 1);
    // The exponent and the final zero take the last 7 of 3001 bytes, which leaves 2994 ones.
    // Moving the point by 2990 puts 4 of them before it: 1111.111 and so on.
    memcpy(digits + sizeof digits - 7, "e-2990", 6);
    // Unlike a whole number, a text without any digits sets the bad bit here, not the fail bit.
    // The value stays 77 all the same.
    const Reading<double> doubles[] = {
        {"3.25 ", 0, 3.25, 0},
        {"-.5e1,", 0, -5, 0},
        {"1e-7", 0, 1e-7, END},
        {"0.1", 0, 0.1, END},
        {"-inf", 0, -HUGE_VAL, END},
        {"Infinity.", 0, HUGE_VAL, 0},
        {"nan", 0, __builtin_nan(""), END},
        {"x", 0, 77, ios::badbit},
        {digits, 0, 1111.1111111111111111111, END},
    };
    checkReading(doubles);
}

TEST("a word takes no more than its array or the width has room for")
{
    istrstream stream("  alphabet beta gamma");
    char word[5], *pointer = word;
    stream >> word;
    CHECK_EQUAL(word, "alph");
    // A pointer doesn't tell the size of its array, so the width has to: 3 leaves room for two
    // letters and the zero.
    stream >> setw(3) >> pointer;
    CHECK_EQUAL(word, "ab");
    // The first of these takes the "et" left of "alphabet", the second gets "beta".
    stream >> word >> word;
    CHECK_EQUAL(word, "beta");
}

TEST("wide characters are those of the locale")
{
    CHECK(setlocale(LC_ALL, "en_US.UTF-8"));
    strstream stream;
    stream << L"a\u20AC\U0001F600" << L'\u00FC' << ' ' << ends;
    wchar_t letter = 0, euro = 0, smile = 0;
    stream >> letter >> euro;
    CHECK(letter == 'a' && euro == 0x20AC);
    stream >> smile; // has no room in one
    CHECK(stream.fail());
    // The failed reading has taken nothing away from the text that was written.
    CHECK_EQUAL(stream.str(), "a\u20AC\U0001F600\u00FC ");
    stream.rdbuf()->freeze(0);
    // The locale belongs to the whole process, so later tests would be run in this one.
    setlocale(LC_ALL, "C");
}

// getline takes the delimiter and counts it, so "one" gives 4; get leaves it, and the ';' is still
// there to peek at. Each step starts where the one before has stopped, so their order matters.
TEST("lines and pieces are read up to their delimiter")
{
    istrstream stream("one\ntwo;three\n\n12345\nrest");
    char text[6];
    stream.getline(text, sizeof text);
    CHECK_EQUAL(text, "one");
    CHECK_EQUAL(stream.gcount(), 4);
    stream.get(text, sizeof text, ';');
    CHECK_EQUAL(text, "two");
    CHECK_EQUAL(stream.peek(), ';');
    // Skips ";three" and its line end, 7 characters, and stops there well before 100.
    stream.ignore(100, '\n');
    CHECK_EQUAL(stream.gcount(), 7);
    // The next character is a line end, so the text is empty, which is not an error here.
    stream.get(text, sizeof text);
    CHECK(stream.good() && *text == '\0');
    stream.get();
    stream.getline(text, sizeof text); // just fits, so that the line end stays
    CHECK_EQUAL(text, "12345");
    CHECK_EQUAL(stream.get(), '\n');
    // A size of 1 has room for the final zero only, so nothing is taken.
    stream.get(text, 1);
    CHECK_EQUAL(stream.gcount(), 0);
    stream.getline(text, sizeof text);
    CHECK_EQUAL(text, "rest");
    // The end of the text closes the last line as well as a delimiter would; only the read after
    // it fails.
    CHECK_EQUAL(stream.rdstate(), ios::eofbit);
    stream.read(text, 1);
    CHECK_EQUAL(stream.rdstate(), ios::eofbit | ios::failbit);
}

TEST("characters can be put back, others too")
{
    char array[] = "abc";
    istrstream stream(array);
    char character;
    // The array may be written, so a character other than the one read can be put back and is read
    // next.
    stream.get(character).putback('x').get(character);
    CHECK_EQUAL(character, 'x');
    // The 'a' goes back to the first place, and there is none before it for the '-'.
    stream.putback('a').putback('-');
    CHECK(stream.bad());

    const unsigned char bytes[] = "abc";
    istrstream constant(bytes);
    // In a constant array only the character that is already there can be put back; the 'x'
    // differs and fails.
    constant.get(character).putback('a').get(character).putback('x');
    CHECK(constant.bad());
}

TEST("settings answer what was there before, and programs get bits and words of their own")
{
    ostrstream stream;
    stream.precision(-3);
    // Answers 6, so the -3 before has not been kept.
    CHECK_EQUAL(stream.precision(4), 6);
    CHECK_EQUAL(stream.setf(ios::hex, ios::basefield), ios::skipws | ios::dec);
    CHECK_EQUAL(stream.flags(), ios::skipws | ios::hex);
    CHECK_EQUAL(stream.skip(0), ios::skipws);

    // Goes past the index that xalloc gave, and asking for a word 100 further must leave the 42 in
    // place.
    int index = ios::xalloc() + 5;
    int other = 0;
    stream.iword(index) = 42;
    stream.pword(index + 100) = &other;
    CHECK_EQUAL(stream.iword(index), 42);
    CHECK(stream.pword(index + 100) == &other);

    long first = ios::bitalloc();
    // Bits are given out once for the whole process, so this holds only if nobody has asked
    // before. After 16 of them, 0 tells that there are no more.
    CHECK_EQUAL(first, 0x10000);
    for (int i = 1; i < 16; ++i)
        ios::bitalloc();
    CHECK_EQUAL(ios::bitalloc(), 0);
}
