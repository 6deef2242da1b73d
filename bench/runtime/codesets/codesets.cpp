// Text between code sets, against the host's iconv.
#include "bench/race.h"
#include <iconv.h>
#include <string>

extern "C" {
// Times our iconv against the host's on the same text, and the opening and closing of converters.
// The asm names bind these declarations to our symbols, so that both versions can be called side
// by side. compare first makes the text in the other code set with the host's iconv, then races
// both directions; the figures are per byte of input.
iconv_t ourOpen(const char*, const char*) __asm__("_R_iconv_open");
std::size_t ourConvert(iconv_t, char**, std::size_t*, char**, std::size_t*) __asm__("_R_iconv");
int ourClose(iconv_t) __asm__("_R_iconv_close");
}

// Works on local pointers and counts, so each round starts again at the beginning. result must
// have room for the whole output, or the conversion stops early and less work is timed.
template <class Convert>
static void convertAll(iconv_t converter, Convert convert, std::string& text, std::string& result)
{
    char *in = text.data(), *out = result.data();
    std::size_t inLeft = text.size(), outLeft = result.size();
    convert(converter, &in, &inLeft, &out, &outLeft);
    keep(out);
}

// Appends whole copies, so no character is cut in two. 60 bytes of English give 1667 copies,
// 100020 bytes. An empty text would never end the loop.
static std::string repeated(const std::string& text)
{
    std::string all;
    while (all.size() < 100'000)
        all += text;
    return all;
}

// From UTF-8 and back.
static void compare(const char* language, const std::string& text, const char* codeSet)
{
    // Twice the size is enough for UTF-16, where a letter of one byte in UTF-8 takes two.
    std::string utf8 = repeated(text), bytes(utf8.size() * 2, ' '), result(bytes);
    iconv_t toBytes = iconv_open(codeSet, "UTF-8");
    char *in = utf8.data(), *out = bytes.data();
    std::size_t inLeft = utf8.size(), outLeft = bytes.size();
    iconv(toBytes, &in, &inLeft, &out, &outLeft);
    iconv_close(toBytes);
    // iconv has moved out past the last byte written; cutting here keeps the padding out of the
    // way back.
    bytes.resize(out - bytes.data());

    const struct
    {
        const char *from, *to;
        std::string& text;
    } directions[] = {{"UTF-8", codeSet, utf8}, {codeSet, "UTF-8", bytes}};
    for (const auto& [from, to, source] : directions) {
        // Both take the target code set first and the source second.
        iconv_t ours = ourOpen(to, from), theirs = iconv_open(to, from);
        char name[100];
        std::snprintf(name, sizeof name, "%s, %s to %s", language, from, to);
        race(
            name, source.size(), [&] { convertAll(ours, ourConvert, source, result); },
            [&] { convertAll(theirs, iconv, source, result); });
        ourClose(ours);
        iconv_close(theirs);
    }
}

int main()
{
    const std::string english = "The window opens slowly, and the list of items is returned. ";
    const std::string german = "Größere Fenster öffnen sich für gewöhnlich langsamer. ";
    const std::string french = "Les fenêtres déjà ouvertes réapparaîtront à côté. ";
    const std::string japanese = "大きいウィンドウはゆっくり開きます。";
    compare("English", english, "CP850");
    compare("German", german, "CP850");
    compare("French", french, "ISO8859-15");
    compare("German", german, "UTF-16LE");
    compare("Japanese", japanese, "CP932");
    compare("Japanese", japanese, "UTF-16LE");

    std::string text = repeated(german), result(text);
    iconv_t ours = ourOpen("CP850", "CP1252"), theirs = iconv_open("CP850", "CP1252");
    // Clears the top bit, so that each byte is ASCII and valid in both code sets: the two bytes of
    // "ö", C3 B6, become 43 36.
    for (char& byte : text)
        byte &= 0x7F;
    race(
        "CP1252 to CP850", text.size(), [&] { convertAll(ours, ourConvert, text, result); },
        [&] { convertAll(theirs, iconv, text, result); });
    raceOften(
        "open and close", [] { ourClose(ourOpen("CP850", "UTF-8")); },
        [] { iconv_close(iconv_open("CP850", "UTF-8")); });
    raceOften(
        "the same between old code sets", [] { ourClose(ourOpen("CP850", "CP1252")); },
        [] { iconv_close(iconv_open("CP850", "CP1252")); });
}
