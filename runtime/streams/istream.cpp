/*
 * Takes characters, lines, words and wide characters from a buffer and moves the place of reading.
 * An operation first asks ipfx, which may flush the tied stream and skip white space, and goes on
 * only if no state bit is set. Longer reads go through passOn, which hands whole stretches of the
 * buffer to a function and advances by what that accepts. The unformatted reads leave their count
 * in taken, and the end of the input shows in eofbit, with failbit when a request was not met.
 */
#include "runtime/core/localetext.hpp"
#include <ctype.h>
#include <fstream.h>
#include <limits.h>
#include <string.h>

istream::istream(streambuf* buffer) : istream() { init(buffer); }

istream::istream(streambuf* buffer, int skip, ostream* tie) : istream(buffer)
{
    this->skip(skip);
    this->tie(tie);
}

istream::istream(int handle, int skip, ostream* tie) : istream()
{
    // The stream owns this buffer and deletes it at its own end.
    own(new filebuf(handle));
    this->skip(skip);
    this->tie(tie);
}

istream::istream(int size, char* text, int skip) : istream()
{
    // The negated size makes the whole array readable and also writable.
    own(new streambuf(text, size, -size));
    this->skip(skip);
}

istream::~istream() = default;

iostream::iostream(streambuf* buffer) { init(buffer); }
iostream::~iostream() = default;

int istream::do_ipfx(int need)
{
    // With fatalbit there may be no buffer, so nothing below may touch it.
    if (state & fatalbit)
        return 0;
    // A prompt must be visible before the program waits for input. With a need of 0 it is unknown
    // how much will be read, so the tied stream is always flushed; otherwise only when the buffer
    // holds too little.
    if (tied && (need == 0 || need > buffer->in_avail()))
        flushTied();
    if (state == 0 && need == 0 && format & skipws)
        eatwhite();
    // The end may have been met just now or by an earlier read. After a number that ran up to the
    // end only eofbit is set; the next request adds failbit here.
    if (state & eofbit)
        setstate(failbit);
    return state == 0;
}

void istream::eatwhite()
{
    const unsigned short* classes = _ctype;
    while (buffer->hasInput()) {
        const char* next = buffer->getNext;
        const char* end = buffer->getEnd;
        while (next < end && classes[streambuf::byte(*next)] & _CTYPE_SPACE)
            ++next;
        // Stored before the loop asks hasInput again, which refills the buffer only when this
        // pointer has reached the end.
        buffer->getNext = const_cast<char*>(next);
        if (next < end)
            return;
    }
    setstate(eofbit);
}

istream& istream::get_complicated(char& character)
{
    taken = 0;
    if (!ipfx(1))
        return *this;
    int next = buffer->sbumpc();
    if (next == EOF) {
        setstate(eofbit | failbit);
        return *this;
    }
    character = static_cast<char>(next);
    taken = 1;
    return *this;
}

int istream::get()
{
    char character = 0;
    // As an unsigned char, the byte 0xFF is 255 and differs from EOF.
    return get(character) && taken ? static_cast<unsigned char>(character) : EOF;
}

int istream::peek() { return ipfx(1) ? buffer->sgetc() : EOF; }

// Offers the input to a function that answers how many characters it takes, whole stretches of the
// buffer at a time. Stops before the delimiter, if it is not EOF.
template <class Taker>
long istream::passOn(long most, int delimiter, Taker take)
{
    long count = 0;
    while (count < most) {
        if (!buffer->hasInput()) {
            // An end after some characters is no failure; an end before the first one is.
            setstate(count ? eofbit : eofbit | failbit);
            break;
        }
        const char* from = buffer->getNext;
        long length = buffer->getEnd - from;
        if (length > most - count)
            length = most - count;
        // The search covers no more than may still be taken, so a delimiter right behind the last
        // allowed character goes unnoticed.
        const void* found = delimiter == EOF ? nullptr : memchr(from, delimiter, length);
        if (found)
            length = static_cast<const char*>(found) - from;
        long accepted = take(from, length);
        // What was refused stays in the buffer, and so does the delimiter. From "ab;c" with ';'
        // two characters go and the ';' is next.
        buffer->getNext += accepted;
        count += accepted;
        if (found || accepted < length)
            break;
    }
    return count;
}

istream& istream::get(char* text, int size, char delimiter)
{
    taken = 0;
    if (size <= 0)
        return *this;
    // One place is kept for the NUL, which is written even if nothing could be read. The function
    // moves its own copy of text along, so text itself still points to the start.
    if (ipfx(1))
        taken = static_cast<int>(passOn(size - 1, streambuf::byte(delimiter),
                                        [text](const char* from, long length) mutable {
                                            memcpy(text, from, length);
                                            text += length;
                                            return length;
                                        }));
    text[taken] = '\0';
    return *this;
}

istream& istream::getline(char* text, int size, char delimiter)
{
    get(text, size, delimiter);
    // No state bit and room left mean that the delimiter stopped get; it is removed and counted,
    // but not stored. For "ab" and a newline, size 4 removes the newline and taken is 3; with size
    // 3 the array is full and the newline stays.
    if (state == 0 && taken < size - 1) {
        buffer->stossc();
        ++taken;
    }
    return *this;
}

static auto into(streambuf& target)
{
    return [&target](const char* from, long length) {
        return long{target.sputn(from, static_cast<int>(length))};
    };
}

istream& istream::get(streambuf& target, char delimiter)
{
    taken =
        ipfx(1) ? static_cast<int>(passOn(INT_MAX, streambuf::byte(delimiter), into(target))) : 0;
    return *this;
}

istream& istream::operator>>(streambuf* target)
{
    if (!target)
        setstate(failbit);
    else if (ipfx())
        passOn(LONG_MAX, EOF, into(*target));
    return *this;
}

istream& istream::ignore(int count, int delimiter)
{
    taken = 0;
    if (!ipfx(1))
        return *this;
    taken =
        static_cast<int>(passOn(count, delimiter, [](const char*, long length) { return length; }));
    // Here the end is a failure even after some characters. Otherwise a count not reached means
    // that the delimiter is next, and it is dropped and counted too.
    if (state & eofbit)
        setstate(failbit);
    else if (taken < count) {
        buffer->stossc();
        ++taken;
    }
    return *this;
}

istream& istream::read(char* bytes, int count)
{
    taken = 0;
    if (!ipfx(1))
        return *this;
    taken = buffer->sgetn(bytes, count);
    if (taken < count)
        setstate(eofbit | failbit);
    return *this;
}

istream& istream::putback(char character)
{
    if (state == 0 && buffer->sputbackc(character) == EOF)
        setstate(badbit);
    return *this;
}

int istream::sync() { return state & fatalbit ? EOF : buffer->sync(); }

istream& istream::seekg(long position)
{
    // Eofbit does not prevent a move, since noteMove clears it on success.
    if (!(state & fatalbit))
        noteMove(buffer->seekpos(position, in));
    return *this;
}

istream& istream::seekg(long offset, seek_dir direction)
{
    if (!(state & fatalbit))
        noteMove(buffer->seekoff(offset, direction, in));
    return *this;
}

long istream::tellg() { return state & fatalbit ? EOF : buffer->seekoff(0, cur, in); }

istream& istream::getGraphic(char& character)
{
    if (!ipfx())
        return *this;
    int next = buffer->sbumpc();
    if (next == EOF)
        setstate(eofbit | failbit);
    else
        character = static_cast<char>(next);
    return *this;
}

// Size 0 stands for an array of unknown size.
istream& istream::getWord(char* text, unsigned long size)
{
    // The limit includes the NUL: with a limit of 4, "hello" gives "hel" and leaves "lo". The
    // width counts for one word and is 0 afterwards, even when the read fails.
    unsigned long limit = size ? size : ULONG_MAX;
    if (fieldWidth > 0 && static_cast<unsigned long>(fieldWidth) < limit)
        limit = fieldWidth;
    fieldWidth = 0;
    char* start = text;
    if (ipfx()) {
        int next = buffer->sgetc();
        while (next != EOF && !(_ctype[next] & _CTYPE_SPACE) && --limit > 0) {
            *text++ = static_cast<char>(next);
            next = buffer->snextc();
        }
        if (next == EOF)
            setstate(text == start ? eofbit | failbit : eofbit);
    }
    *text = '\0';
    return *this;
}

// A wide character is as many bytes as the locale needs for it. False when there is none.
bool istream::getUnit(unsigned& unit, int need)
{
    constexpr int INCOMPLETE = -2;
    if (!ipfx(need))
        return false;
    char bytes[LONGEST_CHARACTER];
    int count = 0, length = INCOMPLETE;
    uint16_t character = 0;
    // Bytes are added one at a time while the text so far is only the beginning of a character.
    while (length == INCOMPLETE && count < LONGEST_CHARACTER) {
        int next = buffer->sbumpc();
        if (next == EOF) {
            setstate(eofbit | failbit);
            return false;
        }
        bytes[count++] = static_cast<char>(next);
        length = bytesToCharacter(&character, bytes, count);
    }
    if (length > 0) {
        unit = character;
        return true;
    }
    setstate(failbit);
    // The last byte may begin a character of its own, so it goes back. A single byte does not, so
    // that a repeated read gets past it.
    if (count > 1 && buffer->sputbackc(bytes[count - 1]) == EOF)
        setstate(eofbit | badbit);
    return false;
}

istream& eatwhite(istream& stream)
{
    // Skipping needs a buffer, but is allowed with other bits set. Reaching the end sets eofbit
    // alone.
    if (!(stream.rdstate() & ios::fatalbit))
        stream.eatwhite();
    return stream;
}
istream& ws(istream& stream) { return eatwhite(stream); }
istream& WS(istream& stream) { return eatwhite(stream); }
