// What the resource compiler says of faults in its source. What it makes of sound ones is tested by
// the programs that load it.
#include "tests/check.h"
#include <fstream>
#include <stdio.h>
#include <stdlib.h>
#include <string>
#include <unistd.h>

class Folder
{
public:
    Folder() { path = mkdtemp(name); }
    ~Folder() { system(("rm -r " + path).c_str()); }
    std::string path;

private:
    char name[20] = "/tmp/mkresXXXXXX";
};

struct Outcome
{
    std::string output;
    bool succeeded;
};

// The source starts in line 10 of x.resdef, as the preprocessor would tell.
static Outcome compile(const std::string& source)
{
    Folder folder;
    std::ofstream(folder.path + "/x.i") << "# 10 \"x.resdef\"\n" << source << '\n';
    std::ofstream(folder.path + "/text.png") << "no picture";
    const std::string command =
        "cd " + folder.path + " && '" MKRES "' x.i x.res 2>&1 && test -s x.res";
    Outcome outcome;
    FILE* pipe = popen(command.c_str(), "r");
    for (int c; (c = fgetc(pipe)) != EOF;)
        outcome.output += static_cast<char>(c);
    outcome.succeeded = pclose(pipe) == 0;
    return outcome;
}

TEST("faults are told with file and line, as compilers do")
{
    const struct
    {
        const char *source, *message;
    } cases[] = {
        {"STRINGS { 1 \"a\"\n 1 \"b\" }",
         "x.resdef:11: error: there is a resource of this kind with id 1 already"},
        {"#pragma GCC poison x\n\nSTRINGS { 1 \"\" }",
         "x.resdef:12: error: an empty text would count as missing"},
        {"STRINGS { 1 \"\" }", "x.resdef:10: error: an empty text would count as missing"},
        {"STRINGS { 1 \"a\" ", "x.resdef:11: error: expected a number before end of the file"},
        {"STRINGS { ID_MAIN \"a\" }", "x.resdef:10: error: expected a number before 'ID_MAIN'"},
        {"MENU 65536 { }", "x.resdef:10: error: 65536 is not between 0 and 65535"},
        {"MENU 18446744073709551615 { }",
         "x.resdef:10: error: 4294967296 is not between 0 and 65535"},
        {"MENU 1 {\n SUBMENU 2 \"a\" DEFAULT 9 {\n ITEM 3 \"b\" } }",
         "x.resdef:11: error: the default item is not in the submenu"},
        {"MENU 1 { ITEM 1 \"a\" CHEKED }",
         "x.resdef:10: error: expected ITEM, SUBMENU, SEPARATOR, } or an option before 'CHEKED'"},
        {"ACCELERATORS 1 { CTRL \"o\" 1\n \"o\" 2\n CTRL \"o\" 3 HELP }",
         "x.resdef:12: error: the key is in the table already"},
        {"ACCELERATORS 1 { \"oo\" 1 }", "x.resdef:10: error: an accelerator key is one character"},
        {"ACCELERATORS 1 { F25 1 }", "x.resdef:10: error: expected a key before 'F25'"},
        {"DIALOG 1 \"a\" AT 1, 2 SIZE 3 { }", "x.resdef:10: error: expected , before '{'"},
        {"ICON 1 \"missing.png\"", "x.resdef:10: error: cannot read missing.png"},
        {"BITMAP 1 \"text.png\"",
         "x.resdef:10: error: this is no PNG or BMP file that can be read"},
        {"STRINGS {\n# 1 \"texts.h\"\n1 \"a\"\n# 12 \"x.resdef\"\n}",
         "texts.h:1: error: the name of a file with resources ends in .resdef"},
        {"PICTURE 1 \"a\"", "x.resdef:10: error: expected a kind of resource before 'PICTURE'"},
    };
    for (const auto& expected : cases) {
        check::Case name(expected.source);
        const Outcome outcome = compile(expected.source);
        CHECK(!outcome.succeeded);
        CHECK_EQUAL(outcome.output, std::string(expected.message) + '\n');
    }
}

TEST("two items with one mnemonic are worth a warning, no more")
{
    const Outcome outcome = compile("MENU 1 { ITEM 1 \"~Open\"\nITEM 2 \"Cl~~~ose\" }");
    CHECK(outcome.succeeded);
    CHECK_EQUAL(outcome.output, "x.resdef:11: warning: two items of the menu answer to 'O', "
                                "the first one in line 10\n");
}

TEST("a source that is missing, a folder or not preprocessed gives no empty resources")
{
    Folder folder;
    std::ofstream(folder.path + "/x.resdef") << "STRINGS { 1 \"a\" }\n";
    for (const char* source : {"missing.i", ".", "x.resdef"}) {
        check::Case name(source);
        const std::string command =
            "cd " + folder.path + " && '" MKRES "' " + source + " x.res 2>x";
        CHECK_EQUAL(WEXITSTATUS(system(command.c_str())), 1);
        CHECK(access((folder.path + "/x.res").c_str(), F_OK) != 0);
        std::string message;
        std::getline(std::ifstream(folder.path + "/x"), message);
        CHECK(message.starts_with(source + std::string(": error: ")));
    }
}
