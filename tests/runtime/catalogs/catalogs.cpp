/*
 * Builds message catalogues with the makecatalog tool, opens them with catopen() and compares what
 * catgets() returns. A missing text shows itself by the default "none", which the caller passes
 * in. The first tests cover the source format and the life of a descriptor, the next the search
 * through NLSPATH and the language. The last one writes the binary file by hand, to reach states
 * that are described by its rows. Catalogues are made and opened under relative names, so both
 * steps depend on the same current folder.
 */
#include "check.h"
#include "tests/runtime/scratch.h"
#include <errno.h>
#include <locale.h>
#include <nl_types.h>
#include <string.h>

extern "C" long readlink(const char* path, char* buffer, size_t size);

// The value by which catopen() reports failure.
static const nl_catd NONE = reinterpret_cast<nl_catd>(-1);

// Runs the tool, which lies beside this program.
static int makeCatalog(const char* name, const char* texts)
{
    putFile("texts", texts, strlen(texts));
    char command[5000] = "'";
    // readlink() adds no ending zero; the zeros that fill the rest of the array supply it. The
    // quote in front keeps a path with blanks in one piece.
    readlink("/proc/self/exe", command + 1, 4000);
    // Replaces the program's own name behind the last slash: '/a/tests becomes '/a/makecatalog'
    // ./app.cat texts. The catalogue's name stays unquoted, so a blank in it starts another
    // argument.
    sprintf(strrchr(command, '/') + 1, "makecatalog' %s texts", name);
    return system(command);
}

static void setVariable(const char* entry) { _putenv(const_cast<char*>(entry)); }

TEST("texts are built into a catalogue and read from it")
{
    Scratch folder;
    // Texts before the first $set belong to set 1. There no quote character is set yet, so the
    // quote of message 3 is part of its text. After $quote, what follows the closing quote is
    // ignored, a backslash at the end of a line joins the next one, and \041 is octal for an
    // exclamation mark.
    CHECK_EQUAL(makeCatalog("./app.cat", "$ the first set\n"
                                         "1 plain text \n"
                                         "3 \"not a quote\n"
                                         "4\n"
                                         "$set 7\n"
                                         "$quote \"\n"
                                         "2 \"in \\\"quotes\\\"\\n\" ignored\n"
                                         "1 \" two \\\nlines\\041\"\n"
                                         "65535 last\n"),
                0);
    nl_catd catalog = catopen("./app.cat", 0);
    CHECK(catalog != NONE);
    // Set 2 lies in the gap between 1 and 7, set 8 beyond the last. 65536 + 1 would find message 1
    // if the number were cut to 16 bits.
    struct
    {
        int set, number;
        const char* text;
    } cases[] = {
        {1, 1, "plain text "}, {1, 3, "\"not a quote"}, {1, 4, ""},      {7, 2, "in \"quotes\"\n"},
        {7, 1, " two lines!"}, {7, 65535, "last"},      {1, 2, "none"},  {2, 1, "none"},
        {8, 1, "none"},        {-1, 1, "none"},         {1, -1, "none"}, {1, 65536 + 1, "none"},
    };
    for (const auto& row : cases) {
        check::Case label(row.number);
        CHECK_EQUAL(catgets(catalog, row.set, row.number, "none"), row.text);
    }
    CHECK_EQUAL(catgets(catalog, 7, 2, ""), catgets(catalog, 7, 2, ""));
    CHECK_EQUAL(catgets(NONE, 1, 1, "none"), "none");
    CHECK_EQUAL(catclose(catalog), 0);
    CHECK(makeCatalog("./app.cat", "no number\n") != 0);
    // The blank makes the folder . an argument of its own, and the tool has to fail on it.
    CHECK(makeCatalog("./app.cat .", "1 beside a folder\n") != 0);
}

TEST("a catalogue is open as long as someone needs it")
{
    Scratch folder;
    makeCatalog("app.cat", "1 text\n");
    nl_catd catalog = catopen("app.cat", 0);
    // Opening the same file again gives the same descriptor, and each catopen() needs its own
    // catclose(). After the first close the texts are still there, even with all streams closed;
    // after the second the descriptor is refused.
    CHECK_EQUAL(catopen("app.cat", 0), catalog);
    CHECK_EQUAL(catclose(catalog), 0);
    _fcloseall();
    CHECK_EQUAL(catgets(catalog, 1, 1, "none"), "text");
    CHECK_EQUAL(catclose(catalog), 0);
    CHECK_EQUAL(catclose(catalog), -1);
    CHECK_EQUAL(catgets(catalog, 1, 1, "none"), "none");
    CHECK_EQUAL(catclose(NONE), -1);
}

TEST("catalogues are found by name and language")
{
    Scratch folder;
    system("mkdir de de_DE.850 fixed");
    makeCatalog("de/app.cat", "1 language\n");
    makeCatalog("de_DE.850/app.cat", "1 whole locale\n");
    makeCatalog("fixed/x.cat", "1 fixed\n");
    makeCatalog("app.cat", "1 here\n");
    // The name that the template of the third row yields: %t is DE, %c is 850, %% a percent sign,
    // and the unknown %x nothing.
    makeCatalog("DE-850-%app.cat", "1 parts\n");
    // Both separators and both slashes work. An entry without %N is passed over although
    // fixed/x.cat exists, and the search ends with the bare name in the current folder. An empty
    // entry in front means that bare name too, so it wins over de/app.cat in the last row.
    struct
    {
        const char *paths, *language, *text;
    } cases[] = {
        {"NLSPATH=de\\..\\%l\\%N;fixed\\x.cat", "LANG=de_DE.850", "language"},
        {"NLSPATH=fixed/x.cat:nowhere/%N:%L/%N", "LANG=de_DE.850", "whole locale"},
        {"NLSPATH=%t-%c-%%%x%N;%l/%N", "LANG=xx_DE.850", "parts"},
        {"NLSPATH=fixed/x.cat", "LANG=de", "here"},
        {"NLSPATH=", "LANG=de", "here"},
        {"NLSPATH=;%l/%N", "LANG=de", "here"},
    };
    for (const auto& row : cases) {
        check::Case label(row.paths);
        setVariable(row.paths);
        setVariable(row.language);
        // An arbitrary mark: a successful search must leave errno alone, even when earlier places
        // had no file.
        errno = 77;
        nl_catd catalog = catopen("app.cat", 0);
        CHECK_EQUAL(catgets(catalog, 1, 1, "none"), row.text);
        CHECK_EQUAL(catclose(catalog), 0);
        CHECK_EQUAL(errno, 77);
    }
    setVariable("NLSPATH=%l/%N");
    setVariable("LANG=xx");
    setlocale(LC_MESSAGES, "de_DE.UTF-8");
    // LANG names a language without a folder, so the text can be found just by the locale set
    // above.
    nl_catd catalog = catopen("app.cat", NL_CAT_LOCALE);
    CHECK_EQUAL(catgets(catalog, 1, 1, "none"), "language");
    catclose(catalog);
    CHECK_EQUAL(catopen("missing.cat", 0), NONE);
}

TEST("damaged catalogues are refused or lack the texts that are not there")
{
    Scratch folder;
    // The sound row fits exactly: text at 40, three bytes long, its ending zero at 43, the last
    // byte of the file. Offset 41 pushes that zero to 44, outside. 0xFFFFFFFF + 3 would wrap round
    // to 2 in 32 bits and look valid. Offset 0 means that there is no text.
    struct
    {
        const char* what;
        unsigned char sets, highest, number, count;
        unsigned length, offset;
        const char* text; // null when the file is no catalogue
    } cases[] = {
        {"sound", 1, 1, 1, 1, 3, 40, "abc"},
        {"absent", 1, 1, 1, 1, 3, 0, "none"},
        {"text behind the end", 1, 1, 1, 1, 3, 41, "none"},
        {"text far behind the end", 1, 1, 1, 1, 3, 0xFFFFFFFF, "none"},
        {"text longer than the file", 1, 1, 1, 1, 0xFFFF, 40, "none"},
        {"more sets than the file has", 3, 1, 1, 1, 3, 40, nullptr},
        {"more messages than the file has", 1, 1, 1, 200, 3, 40, nullptr},
        {"a set above the highest", 1, 1, 2, 1, 3, 40, nullptr},
    };
    for (const auto& row : cases) {
        check::Case label(row.what);
        // The fields are little-endian, and the rows need just their low bytes. The set's entry
        // holds its number at 28 and its count at 30; the single message follows at 32 with
        // number, length and offset, eight bytes in all.
        unsigned char file[44] = {0xF9, 1, 0, 0, row.sets, 0, row.highest};
        file[28] = row.number;
        file[30] = row.count;
        file[32] = 1;
        memcpy(file + 34, &row.length, 2);
        memcpy(file + 36, &row.offset, 4);
        memcpy(file + 40, "abc", 4);
        putFile("damaged.cat", reinterpret_cast<char*>(file), sizeof file);
        nl_catd catalog = catopen("./damaged.cat", 0);
        CHECK_EQUAL(catalog != NONE, row.text != nullptr);
        CHECK_EQUAL(catgets(catalog, 1, 1, "none"), row.text ? row.text : "none");
        catclose(catalog);
    }
}
