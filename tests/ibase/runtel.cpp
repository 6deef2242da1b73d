// The run time's functions beside the host's of the same names.
#include "runtel.hpp"
#include "check.h"
#include <cstring>
#include <iconv.h>
#include <langinfo.h>
#include <monetary.h>
#include <regex.h>

TEST("texts, amounts and code sets of the run time are there for sources with the host's headers")
{
    // Needs a German locale on the system, or the check fails. The numbers added below count from
    // 0, with Sunday as the first day: + 6 is Saturday and + 2 is March.
    CHECK(runtel::setlocale(runtel::ALL_CATEGORIES, "de_DE"));
    CHECK_EQUAL(runtel::nl_langinfo(runtel::CODE_SET), "UTF-8");
    CHECK_EQUAL(runtel::nl_langinfo(runtel::SHORT_DAYS + 6), "Sa");
    CHECK_EQUAL(runtel::nl_langinfo(runtel::DAYS + 6), "Samstag");
    CHECK_EQUAL(runtel::nl_langinfo(runtel::MONTHS + 2), "März");
    CHECK_EQUAL(runtel::nl_langinfo(runtel::DECIMAL_SIGN), ",");
    CHECK_EQUAL(runtel::nl_langinfo(runtel::CURRENCY_SIGN), "€");
    char text[30];
    // The result counts bytes, not characters: 12 here, as the currency sign takes three in UTF-8.
    CHECK_EQUAL(runtel::strfmon(text, sizeof text, "%n", 1234.5), strlen("1.234,50 €"));
    CHECK_EQUAL(text, "1.234,50 €");
    // The locale belongs to the whole process, so it is set back for the tests that follow.
    runtel::setlocale(runtel::ALL_CATEGORIES, "C");

    runtel::iconv_t converter = runtel::iconv_open("Latin1", "UTF-8");
    char word[] = "März", *in = word, *out = text;
    // sizeof includes the final null, so the converted word is terminated too and nothing of the
    // amount above shows behind it.
    size_t inLeft = sizeof word, outLeft = sizeof text;
    CHECK_EQUAL(runtel::iconv(converter, &in, &inLeft, &out, &outLeft), 0);
    CHECK_EQUAL(text, "M\xE4rz");
    CHECK_EQUAL(runtel::iconv_close(converter), 0);
}

TEST("regular expressions of the run time are there, too")
{
    struct
    {
        runtel::regex_t expression;
        // Lies directly behind the expression: a regcomp() that took regex_t to be larger than
        // declared here would overwrite this text.
        char behind[8];
    } record = {{}, "behind"};
    runtel::regmatch_t matches[2];
    runtel::setlocale(runtel::CHARACTERS, "C.UTF-8");
    CHECK_EQUAL(runtel::regcomp(&record.expression, "(Ü).$", runtel::EXTENDED | runtel::ANY_CASE),
                0);
    CHECK_EQUAL(record.behind, "behind");
    CHECK_EQUAL(runtel::regexec(&record.expression, "früß", 2, matches, 0), 0);
    // Offsets are bytes: "fr" takes 2, and the two letters behind it take 2 each, so the match is
    // 2 to 6 and its group ends at 4.
    CHECK(matches[0].rm_so == 2 && matches[0].rm_eo == 6 && matches[1].rm_eo == 4);
    runtel::regfree(&record.expression);
    runtel::setlocale(runtel::CHARACTERS, "C");
    char text[30];
    // Without EXTENDED a bare parenthesis is an ordinary character and compiles, while "\\(" opens
    // a group that is never closed.
    CHECK(runtel::regerror(runtel::regcomp(&record.expression, "(", 0), nullptr, text, 30) == 0);
    CHECK(runtel::regerror(runtel::regcomp(&record.expression, "\\(", 0), nullptr, text, 30) > 0);
}
