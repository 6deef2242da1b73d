#include <stdio.h>
#include <stdiostream.h>
#include <typeinfo>

stdiobuf::stdiobuf(FILE* stream) : stream(stream), hasWritten(false), oneByte(0)
{
    unbuffered(true);
}

stdiobuf::~stdiobuf()
{
    if (stream)
        fflush(stream);
}

// The empty area that is left tells that there was input.
void stdiobuf::giveBackInput()
{
    if (in_avail() > 0)
        ungetc(byte(*gptr()), stream);
    setg(eback(), eback(), eback());
}

// C streams want to be positioned between reading and writing.
static bool turnAround(FILE* stream) { return fseek(stream, ftell(stream), SEEK_SET) == 0; }

int stdiobuf::underflow()
{
    if (in_avail() > 0)
        return byte(*gptr());
    if (!stream || feof(stream))
        return EOF;
    if (hasWritten)
        turnAround(stream);
    hasWritten = false;
    int next = fgetc(stream);
    if (next == EOF)
        return EOF;
    oneByte = static_cast<char>(next);
    setg(&oneByte, &oneByte, &oneByte + 1);
    return next;
}

int stdiobuf::overflow(int character)
{
    if (!stream || character == EOF)
        return EOF;
    if (!hasWritten) {
        bool hasRead = eback();
        giveBackInput();
        if (hasRead)
            turnAround(stream);
    }
    hasWritten = true;
    return fputc(character, stream);
}

int stdiobuf::xsputn(const char* text, int count)
{
    bool isOverflowOurs = typeid(*this) == typeid(stdiobuf);
    if (!isOverflowOurs)
        return streambuf::xsputn(text, count);
    if (count <= 0 || overflow(byte(*text)) == EOF)
        return 0;
    return 1 + static_cast<int>(fwrite(text + 1, 1, count - 1, stream));
}

int stdiobuf::pbackfail(int character)
{
    if (!stream || ferror(stream))
        return EOF;
    giveBackInput();
    int result = ungetc(character, stream);
    if (ferror(stream))
        clearerr(stream);
    if (result == EOF)
        return EOF;
    setg(&oneByte, &oneByte, &oneByte); // it counts as input
    hasWritten = false;
    return result;
}

int stdiobuf::sync()
{
    if (!stream)
        return EOF;
    if (hasWritten)
        return fflush(stream) == 0 ? 0 : EOF;
    giveBackInput();
    return turnAround(stream) ? 0 : EOF;
}

long stdiobuf::seekoff(long offset, ios::seek_dir direction, int)
{
    if (!stream || direction > ios::end)
        return EOF;
    giveBackInput();
    if (direction == ios::cur) {
        offset += ftell(stream);
        direction = ios::beg;
    }
    return fseek(stream, offset, direction) == 0 ? ftell(stream) : EOF;
}

stdiostream::stdiostream(FILE* stream) : file(stream) { init(&file); }
stdiostream::~stdiostream() { dropBuffer(); }
