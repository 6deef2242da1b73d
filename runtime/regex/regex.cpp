/*
 * Passes the four public calls to the collate object of the current locale and holds functions
 * that compile, search, free and describe with such an object as their first argument. The
 * compiled program lives in re_comp from compiling to freeing, and a search without one is
 * refused. Messages come from the system's message file where it can be read, and from a built-in
 * table otherwise.
 */
#include "platform/kernel/system.h"
#include "runtime/locale/currentlocale.hpp"
#include "runtime/regex/regcomp.hpp"
#include "runtime/regex/regexsearch.hpp"

static const CollateObject* collate() { return currentLocale->collate; }

int regcomp(regex_t* expression, const char* pattern, int flags)
{
    return collate()->regcomp(collate(), expression, pattern, flags);
}

int regexec(const regex_t* expression, const char* text, size_t count, regmatch_t* matches,
            int flags)
{
    return collate()->regexec(collate(), expression, text, count, matches, flags);
}

size_t regerror(int code, const regex_t* expression, char* buffer, size_t size)
{
    return collate()->regerror(collate(), code, expression, buffer, size);
}

void regfree(regex_t* expression) { collate()->regfree(collate(), expression); }

int compileExpression(const CollateObject* collate, regex_t* expression, const char* pattern,
                      int flags)
{
    return RegexCompiler(*collate, *expression, pattern, flags).compile();
}

int searchText(const CollateObject* collate, const regex_t* expression, const char* text,
               size_t count, regmatch_t* matches, int flags)
{
    // freeExpression leaves null here, so searching with a freed expression ends in REG_BADPAT.
    if (!expression->re_comp)
        return REG_BADPAT;
    // With a count of 0 the search may stop at its first match, and matches is not written to.
    if (expression->re_cflags & REG_NOSUB)
        count = 0;
    RegexSearch search(*collate, *expression, text, flags, count);
    if (int result = search.run())
        return result;
    // The search keeps as many groups as this loop reads, the smaller of count and GROUPS.
    for (size_t i = 0; i < count && i < GROUPS; ++i)
        matches[i] = search.match(i);
    return 0;
}

void freeExpression(const CollateObject*, regex_t* expression)
{
    free(expression->re_comp);
    expression->re_comp = nullptr;
}

// Indexed by code minus REG_NOMATCH, so the order must follow that of the error codes.
static const char* const errorTexts[] = {
    "pattern not found",
    "invalid pattern",
    "invalid collating element",
    "invalid character class",
    "last character is \\",
    "invalid backreference number",
    "[] imbalance",
    "\\( \\) or ( ) imbalance",
    "\\{ \\} imbalence",
    "invalid \\{ \\} repetition",
    "invalid range expression",
    "out of memory",
    "*?+ not preceded by valid expression",
    "invalid multibyte character",
    "^ anchor not at beginning of pattern",
    "$ anchor not at end of pattern",
};

size_t describeError(const CollateObject*, int code, const regex_t*, char* buffer, size_t size)
{
    constexpr int FIRST_MESSAGE = 5300;
    if (code < REG_NOMATCH || code > REG_EANCHOREOL)
        return 0;
    size_t length = 0;
    if (size && DosGetMessage(nullptr, 0, buffer, size, FIRST_MESSAGE + code, "MRXCRERR.MSG",
                              &length) == NO_ERROR) {
        length = length < size ? length : size - 1;
        buffer[length] = '\0';
        return length + 1;
    }
    const char* text = errorTexts[code - REG_NOMATCH];
    length = strlen(text);
    // A short buffer gets what fits, but the result counts the whole text: "out of memory" in 5
    // bytes leaves "out " and returns 14.
    if (size) {
        size_t copied = length < size ? length : size - 1;
        memcpy(buffer, text, copied);
        buffer[copied] = '\0';
    }
    return length + 1;
}
