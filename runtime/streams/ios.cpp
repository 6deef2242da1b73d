/*
 * Keeps what input and output streams have in common: the buffer, the state bits, the format, the
 * tied stream and the extra words of a program. init sets all of this back and deletes the words,
 * so that pointer must be null or valid before it runs. The setters go through replace, which
 * answers the old value for a caller to restore later. The words are made on demand, by word and
 * uresize.
 */
#include "runtime/core/crtlocaldata.hpp"
#include <iostream.h>
#include <new>
#include <string.h>

constinit unsigned ios::nextbit = 0x10000;
constinit int ios::nextword = 0;
void (*ios::stdioflush)() = nullptr;

const long ios::basefield;
const long ios::adjustfield;
const long ios::floatfield;

ios::ios() : ownsBuffer(false), words(nullptr) { ios::init(nullptr); }
ios::ios(streambuf* buffer) : ios() { ios::init(buffer); }

ios::~ios()
{
    deleteOwnBuffer();
    delete[] words;
}

ios& ios::operator=(const ios& other)
{
    // The buffer taken over is not owned by this stream. If both already share one, the ownership
    // stays as it was.
    if (buffer != other.buffer)
        deleteOwnBuffer();
    buffer = other.buffer;
    return *this;
}

void ios::deleteOwnBuffer()
{
    if (ownsBuffer && buffer) {
        // Characters still waiting go out before the buffer is gone.
        buffer->sync();
        delete buffer;
    }
    ownsBuffer = false;
}

void ios::init(streambuf* newBuffer)
{
    buffer = newBuffer;
    state = newBuffer ? goodbit : fatalbit | failbit;
    format = skipws | dec;
    fieldWidth = 0;
    digits = 6;
    filler = ' ';
    tied = nullptr;
    delete[] words;
    words = nullptr;
    wordCount = 0;
}

void ios::own(streambuf* newBuffer)
{
    init(newBuffer);
    ownsBuffer = true;
}

// Meanwhile this stream is tied to none, so that streams may be tied in a ring.
void ios::flushTied()
{
    ostream* stream = tied;
    if (!stream || !stream->rdbuf() || !stream->rdbuf()->out_waiting())
        return;
    tied = nullptr;
    stream->flush();
    tied = stream;
}

// After a move of the buffer to another place, which may answer EOF.
void ios::noteMove(long position)
{
    // A successful move clears eofbit and badbit, but failbit outlasts it.
    state = position == EOF ? state | badbit : state & ~(eofbit | badbit);
}

template <class Setting, class Value>
static Setting replace(Setting& setting, Value value)
{
    Setting before = setting;
    setting = static_cast<Setting>(value);
    return before;
}

ostream* ios::tie(ostream* stream) { return replace(tied, stream); }
long ios::flags(long all) { return replace(format, all); }
long ios::setf(long bits) { return replace(format, format | bits); }
// The mask is cleared first, so that setf(hex, basefield) also turns dec off.
long ios::setf(long bits, long mask) { return replace(format, (format & ~mask) | (bits & mask)); }
long ios::unsetf(long bits) { return replace(format, format & ~bits); }
int ios::skip(int on) { return (on ? setf(skipws) : unsetf(skipws)) & skipws; }
int ios::width(int characters) { return replace(fieldWidth, characters); }
int ios::precision(int count) { return replace(digits, count < 0 ? 6 : count); }
char ios::fill(char character) { return replace(filler, character); }

// The first call answers 0x10000, the second 0x20000.
long ios::bitalloc() { return replace(nextbit, nextbit << 1); }
int ios::xalloc() { return nextword++; }

bool ios::uresize(unsigned count)
{
    OwnMemory memory; // the stream may be a standard one
    auto* larger = new (std::nothrow) Word[count]();
    if (!larger)
        return false;
    // The new words past the old ones are already 0. References that iword or pword gave out
    // earlier end with the old array.
    if (words)
        memcpy(larger, words, wordCount * sizeof *words);
    delete[] words;
    words = larger;
    wordCount = static_cast<int>(count);
    return true;
}

ios::Word& ios::word(int index)
{
    if (index < 0)
        index = 0;
    if (index < wordCount || uresize(static_cast<unsigned>(index) + 1))
        return words[index];
    setstate(failbit);
    // One dummy serves all streams, so it is set to 0 again for each request that failed.
    static constinit Word dummy = {};
    return dummy = {};
}

long& ios::iword(int index) { return word(index).number; }
void*& ios::pword(int index) { return word(index).pointer; }

static ios& setBase(ios& stream, long base)
{
    stream.setf(base, ios::basefield);
    return stream;
}
ios& dec(ios& stream) { return setBase(stream, ios::dec); }
ios& oct(ios& stream) { return setBase(stream, ios::oct); }
ios& hex(ios& stream) { return setBase(stream, ios::hex); }
