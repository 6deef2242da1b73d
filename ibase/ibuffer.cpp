/*
 * Makes and describes the buffers behind strings. initialize() first finds out whether the code
 * page has double-byte characters and accordingly chooses the kind of the shared empty buffer. New
 * buffers come from allocate(), a virtual function, so a result is of the same kind as the buffer
 * that was asked. Results that share a buffer count one more use, except for the empty buffers,
 * whose count stays at notCounted.
 */
#include "ibuffer.hpp"
#include "idbcsbuf.hpp"
#include "iexcept.hpp"
#include "istring.hpp"
#include "librarymessages.h"
#include "platform/kernel/system.h"
#include "runtel.hpp"
#include <algorithm>
#include <cstdlib>
#include <cstring>

constinit IBuffer* IBuffer::nullBufferInstance = nullptr;
constinit IBuffer* IBuffer::sbcsNullBufferInstance = nullptr;
constinit unsigned char IBuffer::leadByteTable[256] = {};

void IBuffer::overflow()
{
    IException::throwLibraryError(LibraryMessage::textTooLong,
                                  IExceptionLocation::in("ibuffer0", "IBuffer::overflow()", 450),
                                  IException::invalidRequest, IException::recoverable);
    // overflow() is declared as never returning, so the call above has to leave by its exception.
    __builtin_unreachable();
}

// The code page tells which bytes begin a double-byte character; where it has none, the environment
// may name them, each by itself.
IBase::Boolean IBuffer::readLeadBytes()
{
    // The answer is a list of pairs, first and last lead byte, ended by a zero. The array starts
    // as zeros.
    unsigned char ranges[12] = {};
    const CountryCode current = {0, 0};
    if (DosQueryDBCSEnv(sizeof ranges, &current, ranges) == NO_ERROR && ranges[0]) {
        // A pair 0x81, 0x9F marks 31 bytes. The counter is wider than a byte, because an unsigned
        // char could never pass a last value of 0xFF and the loop would not end.
        for (const unsigned char* range = ranges; range[0]; range += 2)
            for (unsigned byte = range[0]; byte <= range[1]; ++byte)
                leadByteTable[byte] = 1;
        return true;
    }
    const char* bytes = std::getenv("IDBCSTABLE");
    if (!bytes || !*bytes)
        return false;
    for (; *bytes; ++bytes)
        leadByteTable[static_cast<unsigned char>(*bytes)] = 1;
    return true;
}

IBuffer* IBuffer::initialize()
{
    // Starts with a plain empty buffer. If there are lead bytes, it is kept for plain texts and a
    // double-byte one becomes the general empty buffer; otherwise sbcsNullBufferInstance stays
    // null. The lead bytes must be read first, as they decide this.
    IBuffer* buffer = new (0u) IBuffer(0);
    if (readLeadBytes()) {
        buffer->uses = notCounted;
        sbcsNullBufferInstance = buffer;
        buffer = new (0u) IDBCSBuffer(0);
    }
    setNullBuffer(buffer);
    return buffer;
}

void IBuffer::setNullBuffer(IBuffer* buffer)
{
    // A new buffer starts with one use. notCounted makes addRef() and removeRef() leave it alone,
    // so that it is never deleted.
    buffer->uses = notCounted;
    nullBufferInstance = buffer;
    IString::setNullBufferData(buffer->contents());
}

const char* IBuffer::className() const { return "IBuffer"; }

// An empty result is plain for a plain text, also where new texts know double-byte characters.
IBuffer* IBuffer::emptyBuffer() const
{
    // Compares the addresses of the names, not their letters. Without double-byte characters the
    // first test fails and the one empty buffer serves all.
    bool isPlain = sbcsNullBufferInstance && className() == sbcsNullBufferInstance->className();
    return isPlain ? sbcsNullBufferInstance : nullBufferInstance;
}

// Writes one piece, or pads in place of a null one, and answers the place behind it, where the
// next piece goes.
static char* putPiece(char* place, const void* piece, unsigned length, char pad)
{
    if (!piece)
        return std::fill_n(place, length, pad);
    std::memcpy(place, piece, length);
    return place + length;
}

IBuffer* IBuffer::newBuffer(const void* first, unsigned firstLength, const void* second,
                            unsigned secondLength, const void* third, unsigned thirdLength,
                            char pad) const
{
    // Both sums are checked before anything is allocated; a wrapped total would give a buffer too
    // small for the pieces.
    unsigned total = checkAddition(checkAddition(firstLength, secondLength), thirdLength);
    if (total == 0)
        return emptyBuffer()->unchanged();

    IBuffer* result = allocate(total);
    char* place = putPiece(result->contents(), first, firstLength, pad);
    place = putPiece(place, second, secondLength, pad);
    putPiece(place, third, thirdLength, pad);
    return result;
}

IBuffer* IBuffer::newBuffer(const void* text, unsigned length) const
{
    if (length == 0)
        return emptyBuffer()->unchanged();
    IBuffer* result = allocate(length);
    std::memcpy(result->contents(), text, length);
    return result;
}

IBuffer* IBuffer::newLongerBuffer(const void* text, unsigned length) const
{
    unsigned total = checkAddition(textLength, length);
    unsigned wanted = total;
    // A text with a single user is likely to grow again, so its room doubles: 100 characters plus
    // 10 ask for 200, plus 150 for 250. A shared one asks for just the 110. Halving the limit
    // first keeps the doubling from wrapping.
    if (isUnshared())
        wanted = std::max(total, std::min(textLength, lengthLimit / 2) * 2);
    IBuffer* longer = allocate(wanted);
    std::memcpy(longer->contents(), contents(), textLength);
    // The added text may be part of this buffer, since the old buffer is neither changed nor
    // released here.
    std::memcpy(longer->contents() + textLength, text, length);
    // The length is the real total, not the larger room that was asked for.
    longer->setLength(total);
    return longer;
}

IBuffer* IBuffer::changeable()
{
    // An unshared buffer comes back with a second use, so isUnshared() is false for it afterwards.
    // The empty buffer has a count of 0, not 1, and takes the other branch, which answers an empty
    // buffer again.
    return isUnshared() ? unchanged() : newBuffer(contents(), textLength);
}

IString IBuffer::asDebugInfo() const
{
    IString shown = contents();
    // Up to 23 characters are shown whole. A shortened text is itself 10 + 3 + 10 = 23 long, so
    // cutting pays only from 24 on.
    if (textLength >= 24)
        shown = IString(contents(), 10) + "..." + IString(contents() + textLength - 10, 10);
    return IString(className()) + "(@" + IString(reinterpret_cast<unsigned long>(this)) +
           ",refs=" + IString(useCount()) + ",len=" + IString(textLength) + ",data=[" + shown +
           "])";
}

int IBuffer::charType(unsigned) const { return 0; }
const char* IBuffer::nextCharacter(const char* character) const { return character; }
const char* IBuffer::nextCharacterStart(const char* character) const { return character; }

IBase::Boolean IBuffer::allPass(IStringTest::Function function) const
{
    // Looks for the first character that fails the test; 0 means that none does. For isDigits(),
    // "12a" finds position 3 and fails. An empty text passes no test.
    return textLength && !indexOfAnyBut(IStringTest(function), 1);
}

IBase::Boolean IBuffer::isAlphanumeric() const { return allPass(runtel::isalnum); }
IBase::Boolean IBuffer::isAlphabetic() const { return allPass(runtel::isalpha); }
IBase::Boolean IBuffer::isControl() const { return allPass(runtel::iscntrl); }
IBase::Boolean IBuffer::isDigits() const { return allPass(runtel::isdigit); }
IBase::Boolean IBuffer::isGraphics() const { return allPass(runtel::isgraph); }
IBase::Boolean IBuffer::isHexDigits() const { return allPass(runtel::isxdigit); }
IBase::Boolean IBuffer::isLowerCase() const { return allPass(runtel::islower); }
IBase::Boolean IBuffer::isPrintable() const { return allPass(runtel::isprint); }
IBase::Boolean IBuffer::isPunctuation() const { return allPass(runtel::ispunct); }
IBase::Boolean IBuffer::isUpperCase() const { return allPass(runtel::isupper); }
IBase::Boolean IBuffer::isWhiteSpace() const { return allPass(runtel::isspace); }

IBase::Boolean IBuffer::isASCII() const
{
    return allPass([](int character) -> int { return character < 0x80; });
}

IBase::Boolean IBuffer::isDBCS() const { return false; }
// The MBCS questions ask their DBCS counterparts through virtual calls, so a kind of buffer that
// overrides the DBCS ones changes both.
IBase::Boolean IBuffer::isMBCS() const { return isDBCS(); }
IBase::Boolean IBuffer::isSBCS() const { return true; }
IBase::Boolean IBuffer::isValidDBCS() const { return true; }
IBase::Boolean IBuffer::isValidMBCS() const { return isValidDBCS(); }
IBase::Boolean IBuffer::includesDBCS() const { return false; }
IBase::Boolean IBuffer::includesMBCS() const { return includesDBCS(); }
IBase::Boolean IBuffer::includesSBCS() const { return true; }
