/*
 * Walks over the tokens of a preprocessed source with one pointer, next, which the reading methods
 * move forward. The constructor collects constants from the headers' tokens and then drops these
 * tokens, so that the entry compilers see those of .resdef files. number() evaluates expressions
 * of literals and constants by recursive descent through expression, sum and operand. error() lets
 * the reading go on, while unexpected() throws SyntaxError.
 */
#include "script.h"
#include <algorithm>
#include <stdio.h>
#include <strings.h>

static bool isHeader(const Token& token)
{
    constexpr std::string_view own = ".resdef";
    return !token.place.file->ends_with(own);
}

Script::Script(const std::string& preprocessed) : tokens(cutIntoTokens(preprocessed))
{
    next = tokens.data();
    readHeaders();
    refuseEntriesOfHeaders();
    // The end token stays even if its place is in a header, because atEnd and isPreprocessed look
    // at it. Erasing moves the tokens, so next has to be set again.
    std::erase_if(tokens, [](const Token& t) { return t.kind != Token::end && isHeader(t); });
    next = tokens.data();
}

// The preprocessor names the file in which the text ends, too.
bool Script::isPreprocessed() const { return !isHeader(tokens.back()); }

// They would get lost: as of texts that a block takes from a file of their own.
void Script::refuseEntriesOfHeaders()
{
    // Braces in headers aren't counted, so a header token at a depth above 0 comes from an include
    // inside a block of a .resdef file.
    int depth = 0;
    for (const Token& token : tokens) {
        if (!isHeader(token))
            depth += token.is("{") - token.is("}");
        else if (depth > 0)
            return error(token.place, "the name of a file with resources ends in .resdef");
    }
}

// What else a header holds may be any C++, which is passed over.
void Script::readHeaders()
{
    while (!atEnd())
        if (isHeader(*next) && next->is("enum"))
            readEnumerators();
        else if (isHeader(*next) && next->is("constexpr"))
            readConstant();
        else
            ++next;
}

// enum Id { ID_MAIN = 100, ID_OPEN };
void Script::readEnumerators()
{
    while (!atEnd() && !next->is("{") && !next->is(";"))
        ++next;
    // For { A = 100, B } A gets 100, ++value makes 101 for B, and the brace ends the loop. With a
    // comma before the brace, the brace is taken for a name, is no word, and ends it too.
    for (int64_t value = 0; next->is("{") || next->is(","); ++value) {
        const Token& name = *++next;
        if (name.kind != Token::word)
            return;
        ++next;
        if (take("=")) {
            const std::optional<int64_t> given = expression();
            // If the expression stops short of a comma or brace, as at the * of 4 * 2, the value
            // is unknown, and so are those that would count on from it.
            if (!given || !(next->is(",") || next->is("}")))
                return;
            value = *given;
        }
        constants[name.characters] = value;
    }
}

// constexpr int ID_MAIN = 100, ID_OPEN = 101;
void Script::readConstant()
{
    do {
        std::string name;
        // The last token ahead of = is the name; the words of the type are overwritten on the way.
        while (!atEnd() && !next->is("=") && !next->is(";") && !next->is("{"))
            name = (next++)->characters;
        if (!take("="))
            return;
        const std::optional<int64_t> value = expression();
        if (!value || !(next->is(",") || next->is(";")))
            return;
        constants[name] = *value;
    } while (take(","));
}

bool Script::take(const char* wanted)
{
    // Quoted texts don't match, so a "}" in quotes can't close a block.
    const bool isNext = (next->kind == Token::word || next->kind == Token::symbol) &&
                        strcasecmp(next->characters.c_str(), wanted) == 0;
    if (isNext)
        ++next;
    return isNext;
}

void Script::expect(const char* wanted)
{
    if (!take(wanted))
        unexpected(wanted);
}

bool Script::isNumber() const
{
    return next->kind == Token::number || next->is("(") || next->is("-") ||
           (next->kind == Token::word && constants.contains(next->characters));
}

int64_t Script::number(int64_t smallest, int64_t largest)
{
    const Place start = place();
    const std::optional<int64_t> value = expression();
    if (!value)
        unexpected("a number");
    // The value is returned even when out of range, and reading goes on; the error keeps the
    // target from being written.
    if (*value < smallest || *value > largest)
        error(start, std::to_string(*value) + " is not between " + std::to_string(smallest) +
                         " and " + std::to_string(largest));
    return *value;
}

std::optional<int64_t> Script::expression(int depth)
{
    // The | binds weaker than + and -, as in C++: 1 | 2 + 4 is 1 | 6, which is 7.
    std::optional<int64_t> value = sum(depth);
    while (value && take("|")) {
        const std::optional<int64_t> more = sum(depth);
        value = more ? std::optional(*value | *more) : more;
    }
    // Bounds what a bracketed expression hands to the sum around it, as takeNumber does for
    // literals.
    return value ? std::optional(std::clamp(*value, -TOO_LARGE, TOO_LARGE)) : value;
}

std::optional<int64_t> Script::sum(int depth)
{
    std::optional<int64_t> value = operand(depth);
    // A minus continues the sum, so 10 -1 is read as 9 even where numbers stand side by side
    // without commas.
    while (value && (next->is("+") || next->is("-"))) {
        const int64_t sign = (next++)->is("-") ? -1 : 1;
        const std::optional<int64_t> more = operand(depth);
        value = more ? std::optional(*value + sign * *more) : more;
    }
    return value;
}

std::optional<int64_t> Script::operand(int depth)
{
    // Bounds the recursion: signs or brackets nested this deep yield no number.
    constexpr int deepest = 100;
    if (depth == deepest)
        return std::nullopt;
    if (take("-")) {
        const std::optional<int64_t> value = operand(depth + 1);
        return value ? std::optional(-*value) : value;
    }
    if (take("(")) {
        const std::optional<int64_t> value = expression(depth + 1);
        return take(")") ? value : std::nullopt;
    }
    if (!isNumber())
        return std::nullopt;
    // With - and ( handled above, isNumber lets through a literal or a known name, so the lookup
    // adds no constant.
    const Token& token = *next++;
    return token.kind == Token::number ? token.value : constants[token.characters];
}

std::string Script::quoted()
{
    if (!isText())
        unexpected("a text in quotes");
    return (next++)->characters;
}

std::string Script::text()
{
    constexpr size_t longest = 0xFFFF;
    const Place start = place();
    std::string text = quoted();
    // Where neighbours must stay apart, as the file names in compilePictures, quoted() is called
    // instead.
    while (isText())
        text += quoted();
    if (text.size() > longest)
        error(start, "the text is longer than 65535 bytes");
    return text;
}

static void tell(const Place& place, const char* kind, const std::string& what)
{
    fprintf(stderr, "%s:%d: %s: %s\n", place.file->c_str(), place.line, kind, what.c_str());
}

void Script::error(const Place& place, const std::string& what)
{
    tell(place, "error", what);
    errors = true;
}

void Script::warn(const Place& place, const std::string& what) { tell(place, "warning", what); }

void Script::unexpected(const char* wanted)
{
    const std::string found = next->kind == Token::text ? '"' + next->characters + '"'
                              : atEnd()                 ? next->characters
                                                        : '\'' + next->characters + '\'';
    error(place(), "expected " + std::string(wanted) + " before " + found);
    throw SyntaxError();
}
