// Wide characters in streams, as the bytes that the locale has for them.
#include "runtime/core/localetext.hpp"
#include "runtime/stdio/stream.hpp"
#include <wchar.h>

// Answers WEOF so that callers can return it directly; others call it only to set errno.
static wint_t failWide()
{
    errno = EILSEQ;
    return WEOF;
}

// Only the first use of an undecided stream makes it wide. A width of -1 from fwide stays, and
// wide functions go on working.
static void orient(FILE* stream)
{
    if (stream->operation == NOT_USED && stream->width == 0)
        stream->width = 1;
}

// Answers how many places the character takes in a wide text; 0 when there is none.
static int readWide(FILE* stream, wchar_t (&places)[2], char (&bytes)[LONGEST_CHARACTER])
{
    orient(stream);
    // bytesToPlaces answers this while the bytes are only the start of a character. For one of two
    // bytes the first pass gives -2 and the second gives the count, which ends the loop.
    constexpr int MORE_NEEDED = -2;
    int count = MORE_NEEDED;
    for (int length = 0; count == MORE_NEEDED && length < LONGEST_CHARACTER;) {
        int byte = readByte(stream);
        // An end before the first byte is an ordinary end and leaves errno alone. An end inside a
        // character leaves the loop and becomes EILSEQ.
        if (byte == EOF && length == 0)
            return 0;
        if (byte == EOF)
            break;
        bytes[length++] = static_cast<char>(byte);
        count = bytesToPlaces(places, bytes, length);
    }
    if (count > 0)
        return count;
    failWide();
    return 0;
}

// Passes over the character that a text begins with.
static bool writeWide(const wchar_t*& text, FILE* stream)
{
    orient(stream);
    char bytes[LONGEST_CHARACTER];
    int count = takeBytes(bytes, text);
    if (count < 0)
        failWide();
    return count >= 0 && writeBytes(stream, bytes, count) == size_t(count);
}

wint_t fgetwc(FILE* stream)
{
    StreamGuard guard(stream);
    if (!guard)
        return WEOF;
    wchar_t places[2];
    char bytes[LONGEST_CHARACTER];
    int count = readWide(stream, places, bytes);
    // A character of two places can't be returned in one value, so it fails with EILSEQ although
    // its bytes have been read.
    return count == 1 ? places[0] : count == 0 ? WEOF : failWide();
}

wint_t getwc(FILE* stream) { return fgetwc(stream); }
wint_t getwchar() { return fgetwc(stdin); }

wint_t fputwc(wchar_t character, FILE* stream)
{
    StreamGuard guard(stream);
    const wchar_t text[] = {character, 0};
    const wchar_t* next = text;
    return guard && writeWide(next, stream) ? static_cast<uint16_t>(character) : WEOF;
}

wint_t putwc(wchar_t character, FILE* stream) { return fputwc(character, stream); }
wint_t putwchar(wchar_t character) { return fputwc(character, stdout); }

wint_t ungetwc(wint_t character, FILE* stream)
{
    StreamGuard guard(stream);
    if (!guard)
        return WEOF;
    // This must come before the cast below, which would make an ordinary character of WEOF.
    if (character == WEOF) {
        errno = EPUSHEOF;
        return WEOF;
    }
    char bytes[LONGEST_CHARACTER];
    int count = characterToBytes(bytes, static_cast<uint16_t>(character));
    if (count < 0)
        return failWide();
    return mayPushBack(stream) && pushBytesBack(stream, bytes, count) ? character : WEOF;
}

wchar_t* fgetws(wchar_t* line, int size, FILE* stream)
{
    StreamGuard guard(stream);
    if (!guard || size <= 0)
        return nullptr;
    wchar_t* to = line;
    // One place is kept for the terminator: a size of 10 takes at most 9 places, and a size of 1
    // gives an empty line without reading.
    wchar_t* const end = line + size - 1;
    while (to != end) {
        wchar_t places[2];
        char bytes[LONGEST_CHARACTER];
        int count = readWide(stream, places, bytes);
        // An end after some characters still gives a line. A failure gives null even then, and the
        // line has no terminator.
        if (count == 0 && (to == line || !stream->hasEnded))
            return nullptr;
        if (count == 0)
            break;
        // A character of two places meets a single free one, so its bytes go back for the next
        // call. Pushing LONGEST_CHARACTER bytes counts on such a character filling the whole
        // array.
        if (count > end - to) {
            pushBytesBack(stream, bytes, LONGEST_CHARACTER);
            if (to != line)
                break;
            failWide(); // it will never fit
            return nullptr;
        }
        to = wmemcpy(to, places, count) + count;
        if (*places == '\n')
            break;
    }
    *to = 0;
    return line;
}

int fputws(const wchar_t* text, FILE* stream)
{
    if (!text)
        return EOF;
    StreamGuard guard(stream);
    if (!guard)
        return EOF;
    const wchar_t* next = text;
    while (*next)
        if (!writeWide(next, stream))
            return EOF;
    // writeWide moves next by one or two places, so the answer counts places of the wide text, not
    // bytes.
    return static_cast<int>(next - text);
}

// Streams take both kinds of characters at any time; this only tells how they began.
int fwide(FILE* stream, int mode)
{
    StreamGuard guard(stream);
    if (!guard)
        return 0;
    // Once set, the width never changes here. A stream already used becomes -1 even for a mode
    // above 0, and a mode of 0 leaves an unused stream undecided.
    if (stream->width == 0)
        stream->width = stream->operation != NOT_USED || mode < 0 ? -1 : mode > 0;
    return stream->width;
}
