/*
 * Puts characters, texts and wide texts into a buffer and moves the place of writing. Output
 * starts with opfx, which flushes the tied stream and refuses if a state bit is set, and ends with
 * osfx, which flushes when the format asks for it. Formatted text goes through putField for its
 * padding, while write hands its bytes to putAll directly. Wide text is first turned into bytes of
 * the locale. A buffer that takes less than it was given leaves a state bit set.
 */
#include "runtime/core/localetext.hpp"
#include <fstream.h>
#include <limits.h>
#include <new>
#include <stdlib.h>
#include <string.h>

ostream::ostream(streambuf* buffer) { init(buffer); }
ostream::ostream(int handle) { own(new filebuf(handle)); }
ostream::ostream(int size, char* text) { own(new streambuf(text, size, 0)); }
ostream::~ostream() = default;

int ostream::do_opfx()
{
    if (state & fatalbit)
        return 0;
    flushTied();
    return state == 0;
}

void ostream::do_osfx()
{
    // The function pointer is null until one has been installed.
    if (format & stdiosync && stdioflush)
        stdioflush();
    if (format & unitbuf)
        flush();
}

ostream& ostream::flush()
{
    if (!opfx())
        return *this;
    // Waiting output goes out by overflow, where EOF means that no character is added. Without
    // any, unread input is synchronized. An idle buffer is left alone and counts as success.
    bool succeeds = buffer->out_waiting() > 0 ? buffer->overflow(EOF) != EOF
                    : buffer->in_avail() > 0  ? buffer->sync() != EOF
                                              : true;
    if (!succeeds)
        setstate(badbit);
    return *this;
}

ostream& ostream::complicated_put(char character)
{
    if (!opfx())
        return *this;
    // sputc answers the byte as 0 to 255, so the character 0xFF is not mistaken for EOF.
    if (buffer->sputc(character) == EOF)
        setstate(eofbit | failbit);
    osfx();
    return *this;
}

// A buffer counts in ints.
static bool putAll(streambuf* buffer, const char* text, long length)
{
    while (length > 0) {
        // 3,000,000,000 characters go as 2,147,483,647 and then 852,516,353.
        int piece = length < INT_MAX ? static_cast<int>(length) : INT_MAX;
        if (buffer->sputn(text, piece) != piece)
            return false;
        text += piece;
        length -= piece;
    }
    return true;
}

ostream& ostream::write(const char* bytes, int count)
{
    if (!opfx())
        return *this;
    if (!putAll(buffer, bytes, count))
        setstate(badbit);
    osfx();
    return *this;
}

bool ostream::pad(int count)
{
    // The count goes down only for a character that was accepted, so what is left of it shows a
    // failure.
    while (count > 0 && buffer->sputc(filler) != EOF)
        --count;
    return count <= 0;
}

// Every formatted value comes through here. The prefix is a sign or a base.
ostream& ostream::putField(const char* text, long length, int prefixLength)
{
    if (!opfx())
        return *this;
    // A text longer than the width is not cut.
    int padding = length < fieldWidth ? fieldWidth - static_cast<int>(length) : 0;
    // The width counts for one value.
    fieldWidth = 0;
    // Right is the default when no adjustment is set, and it wins over the others.
    bool isRight = format & right || !(format & (left | internal));
    bool isInternal = !isRight && format & internal;
    // Internal padding goes behind the prefix: "-42" with width 6 and a prefix of 1 becomes "-
    // 42". The && stops at the first part that fails.
    bool succeeds = padding == 0 ? putAll(buffer, text, length)
                    : isRight    ? pad(padding) && putAll(buffer, text, length)
                    : isInternal ? putAll(buffer, text, prefixLength) && pad(padding) &&
                                       putAll(buffer, text + prefixLength, length - prefixLength)
                                 : putAll(buffer, text, length) && pad(padding);
    if (!succeeds)
        setstate(badbit);
    osfx();
    return *this;
}

ostream& ostream::putText(const char* text)
{
    // A null text puts nothing and leaves the width for the next value.
    return text ? putField(text, static_cast<long>(strlen(text))) : *this;
}

ostream& ostream::operator<<(streambuf* source)
{
    if (!source) {
        setstate(failbit);
        return *this;
    }
    if (!opfx())
        return *this;
    // hasInput refills the source when its stretch is used up. An empty source is no error.
    while (good() && source->hasInput()) {
        int length = source->in_avail();
        int accepted = buffer->sputn(source->getNext, length);
        // Characters that were refused stay in the source.
        source->getNext += accepted;
        if (accepted < length)
            setstate(badbit);
    }
    osfx();
    return *this;
}

template <class Unit>
static long lengthOf(const Unit* text)
{
    const Unit* end = text;
    while (*end)
        ++end;
    return end - text;
}

ostream& ostream::putUnits(const unsigned short* text)
{
    if (!text)
        return *this;
    // Room for the longest form of each unit and the NUL, so the conversion cannot run out of
    // space.
    long size = lengthOf(text) * LONGEST_CHARACTER + 1;
    auto* bytes = new (std::nothrow) char[size];
    // wcstombs answers -1 for a character that the locale cannot express, so this and a lack of
    // memory end the same way.
    long length = bytes ? wcstombs(bytes, reinterpret_cast<const wchar_t*>(text), size) : -1;
    if (length >= 0)
        putField(bytes, length);
    else
        setstate(badbit);
    delete[] bytes;
    return *this;
}

// The run time's own wide characters need two places for what lies past the first 65,536.
ostream& ostream::putUnits(const unsigned* text)
{
    if (!text)
        return *this;
    // The worst case is two units for each character, and a 0 at the end.
    auto* units = new (std::nothrow) unsigned short[2 * lengthOf(text) + 1];
    if (!units) {
        setstate(badbit);
        return *this;
    }
    unsigned short* end = units;
    for (; *text; ++text) {
        constexpr unsigned PAST_WIDE = 0x10000;
        // 0x1F600 less 0x10000 is 0xF600; its upper bits, 0x3D, give 0xD83D. The low ten bits,
        // 0x200, give 0xDE00 below and are the same with or without the subtraction.
        if (*text >= PAST_WIDE)
            *end++ = static_cast<unsigned short>(0xD800 + ((*text - PAST_WIDE) >> 10));
        *end++ = static_cast<unsigned short>(*text < PAST_WIDE ? *text : 0xDC00 + (*text & 0x3FF));
    }
    *end = 0;
    putUnits(units);
    delete[] units;
    return *this;
}

ostream& ostream::seekp(long position)
{
    // A stream that has failed may still be moved, unless it has fatalbit.
    if (!(state & fatalbit))
        noteMove(buffer->seekpos(position, out));
    return *this;
}

ostream& ostream::seekp(long offset, seek_dir direction)
{
    if (!(state & fatalbit))
        noteMove(buffer->seekoff(offset, direction, out));
    return *this;
}

long ostream::tellp() { return state & fatalbit ? EOF : buffer->seekoff(0, cur, out); }

ostream& endl(ostream& stream) { return stream.put('\n').flush(); }
// Needed for the text of an ostrstream, whose str adds no NUL itself.
ostream& ends(ostream& stream) { return stream.put('\0'); }
ostream& flush(ostream& stream) { return stream.flush(); }
