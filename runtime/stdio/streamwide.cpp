// Wide characters in streams, as the bytes that the locale has for them.
#include "runtime/core/localetext.hpp"
#include "runtime/stdio/stream.hpp"
#include <wchar.h>

static wint_t failWide()
{
    errno = EILSEQ;
    return WEOF;
}

static void orient(FILE* stream)
{
    if (stream->operation == NOT_USED && stream->width == 0)
        stream->width = 1;
}

static wint_t readWide(FILE* stream)
{
    orient(stream);
    enum { MORE_NEEDED = -2 };
    char bytes[LONGEST_CHARACTER];
    uint16_t character;
    for (int count = 0; count < LONGEST_CHARACTER;) {
        int byte = readByte(stream);
        if (byte == EOF)
            return count ? failWide() : WEOF;
        bytes[count++] = static_cast<char>(byte);
        int length = bytesToCharacter(&character, bytes, count);
        if (length != MORE_NEEDED)
            return length < 0 ? failWide() : character;
    }
    return failWide();
}

static wint_t writeWide(wchar_t character, FILE* stream)
{
    orient(stream);
    char bytes[LONGEST_CHARACTER];
    int count = characterToBytes(bytes, character);
    if (count < 0)
        return failWide();
    return writeBytes(stream, bytes, count) == size_t(count) ? static_cast<uint16_t>(character)
                                                             : WEOF;
}

wint_t fgetwc(FILE* stream)
{
    StreamGuard guard(stream);
    return guard ? readWide(stream) : WEOF;
}

wint_t getwc(FILE* stream) { return fgetwc(stream); }
wint_t getwchar() { return fgetwc(stdin); }

wint_t fputwc(wchar_t character, FILE* stream)
{
    StreamGuard guard(stream);
    return guard ? writeWide(character, stream) : WEOF;
}

wint_t putwc(wchar_t character, FILE* stream) { return fputwc(character, stream); }
wint_t putwchar(wchar_t character) { return fputwc(character, stdout); }

wint_t ungetwc(wint_t character, FILE* stream)
{
    StreamGuard guard(stream);
    if (!guard)
        return WEOF;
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
    while (--size > 0) {
        wint_t character = readWide(stream);
        if (character == WEOF && (to == line || !stream->hasEnded))
            return nullptr;
        if (character == WEOF)
            break;
        *to++ = static_cast<wchar_t>(character);
        if (character == '\n')
            break;
    }
    *to = 0;
    return line;
}

int fputws(const wchar_t* text, FILE* stream)
{
    StreamGuard guard(stream);
    if (!guard)
        return EOF;
    int count = 0;
    for (; text[count]; ++count)
        if (writeWide(text[count], stream) == WEOF)
            return EOF;
    return count;
}

// Streams take both kinds of characters at any time; this only tells how they began.
int fwide(FILE* stream, int mode)
{
    StreamGuard guard(stream);
    if (!guard)
        return 0;
    if (stream->width == 0)
        stream->width = stream->operation != NOT_USED || mode < 0 ? -1 : mode > 0;
    return stream->width;
}
