// The run time's functions beside the host's of the same names.
#include "runtel.hpp"
#include "check.h"
#include <cstring>
#include <iconv.h>
#include <langinfo.h>
#include <monetary.h>

TEST("texts, amounts and code sets of the run time are there for sources with the host's headers")
{
    CHECK(runtel::setlocale(runtel::ALL_CATEGORIES, "de_DE"));
    CHECK_EQUAL(runtel::nl_langinfo(runtel::CODE_SET), "UTF-8");
    CHECK_EQUAL(runtel::nl_langinfo(runtel::SHORT_DAYS + 6), "Sa");
    CHECK_EQUAL(runtel::nl_langinfo(runtel::DAYS + 6), "Samstag");
    CHECK_EQUAL(runtel::nl_langinfo(runtel::MONTHS + 2), "März");
    CHECK_EQUAL(runtel::nl_langinfo(runtel::DECIMAL_SIGN), ",");
    CHECK_EQUAL(runtel::nl_langinfo(runtel::CURRENCY_SIGN), "€");
    char text[30];
    CHECK_EQUAL(runtel::strfmon(text, sizeof text, "%n", 1234.5), strlen("1.234,50 €"));
    CHECK_EQUAL(text, "1.234,50 €");
    runtel::setlocale(runtel::ALL_CATEGORIES, "C");

    runtel::iconv_t converter = runtel::iconv_open("Latin1", "UTF-8");
    char word[] = "März", *in = word, *out = text;
    size_t inLeft = sizeof word, outLeft = sizeof text;
    CHECK_EQUAL(runtel::iconv(converter, &in, &inLeft, &out, &outLeft), 0);
    CHECK_EQUAL(text, "M\xE4rz");
    CHECK_EQUAL(runtel::iconv_close(converter), 0);
}
