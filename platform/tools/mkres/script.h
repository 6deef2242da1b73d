// A resource file as its compilers read it: word by word, with errors told as compilers do. Of the
// headers that it includes only the macros, enumerators and constants count.
#pragma once
#include "tokens.h"
#include <map>
#include <optional>

// Nothing sensible can be read behind it; told already.
struct SyntaxError
{};

class Script
{
public:
    explicit Script(const std::string& preprocessed);

    // False for a source that the preprocessor hasn't seen, and for one that is no resource file.
    bool isPreprocessed() const;
    bool atEnd() const { return next->kind == Token::end; }
    const Place& place() const { return next->place; }

    // Takes the word, in any case, or the symbol, if it comes next.
    bool take(const char* wanted);
    void expect(const char* wanted);
    // True until the closing brace, which is taken.
    bool inBlock() { return !take("}"); }

    bool isNumber() const;
    int64_t number(int64_t smallest, int64_t largest);
    uint16_t id() { return static_cast<uint16_t>(number(0, 0xFFFF)); }
    bool isText() const { return next->kind == Token::text; }
    std::string quoted(); // one text
    std::string text();   // neighbours are joined

    void error(const Place& place, const std::string& what);
    void warn(const Place& place, const std::string& what);
    [[noreturn]] void unexpected(const char* wanted);
    bool hasErrors() const { return errors; }

private:
    // Empty for what is no number.
    std::optional<int64_t> expression(int depth = 0);
    std::optional<int64_t> sum(int depth);
    std::optional<int64_t> operand(int depth);
    void refuseEntriesOfHeaders();
    void readHeaders();
    void readEnumerators();
    void readConstant();

    std::vector<Token> tokens;
    const Token* next;
    std::map<std::string, int64_t> constants;
    bool errors = false;
};
