// Converts by way of wide characters.
#include "runtime/codesets/converters.hpp"
#include <errno.h>
#include <stdlib.h>

struct PairConverter : Converter
{
    // Both are owned and go with the pair; either may be NO_CONVERTER when openPair fails halfway.
    Converter *toWide, *fromWide;
    char buffer[4096];
};

static size_t resetBoth(PairConverter& pair, char** out, size_t* outLeft)
{
    pair.toWide->convert(pair.toWide, nullptr, nullptr, nullptr, nullptr);
    // Only this one gets the output, since the caller has no use for wide characters from toWide.
    const size_t result = pair.fromWide->convert(pair.fromWide, nullptr, nullptr, out, outLeft);
    if (result == CONVERSION_FAILED)
        pair.error = pair.fromWide->error;
    return result;
}

// Converts as much as the buffer holds. What does not reach the output does not count as taken: the
// input is converted again up to there.
static size_t convertPart(PairConverter& pair, char** in, size_t* inLeft, char** out,
                          size_t* outLeft)
{
    char* const start = *in;
    const size_t size = *inLeft;
    char* wide = pair.buffer;
    size_t room = sizeof pair.buffer;
    // May fail after some characters; these still go on to fromWide below before the failure is
    // reported.
    const size_t first = pair.toWide->convert(pair.toWide, in, inLeft, &wide, &room);
    const int firstError = pair.toWide->error;

    char* rest = pair.buffer;
    size_t restSize = wide - pair.buffer;
    const size_t second = pair.fromWide->convert(pair.fromWide, &rest, &restSize, out, outLeft);
    if (second == CONVERSION_FAILED) {
        *in = start;
        *inLeft = size;
        wide = pair.buffer;
        // Limits the repeat to the wide bytes that fromWide took. If it took 60 of 200, toWide
        // stops after 30 characters, and the input goes on just behind them.
        room = rest - pair.buffer;
        pair.toWide->convert(pair.toWide, in, inLeft, &wide, &room);
        return failConversion(&pair, pair.fromWide->error);
    }
    if (first != CONVERSION_FAILED)
        return first + second;
    // E2BIG from toWide means the buffer between, not the caller's output, so convert just goes on
    // with the next part. Without progress it has to fail, or that loop would never end.
    const bool isBufferFull = firstError == E2BIG && *in != start;
    return isBufferFull ? second : failConversion(&pair, firstError);
}

static size_t convert(Converter* self, char** in, size_t* inLeft, char** out, size_t* outLeft)
{
    auto& pair = static_cast<PairConverter&>(*self);
    if (!in || !*in || !*inLeft)
        return resetBoth(pair, out, outLeft);
    size_t substitutes = 0;
    while (*inLeft) {
        const size_t more = convertPart(pair, in, inLeft, out, outLeft);
        if (more == CONVERSION_FAILED)
            return more;
        substitutes += more;
    }
    return substitutes;
}

static int closeIfOpen(Converter* converter)
{
    return converter == NO_CONVERTER ? 0 : converter->close(converter);
}

static int close(Converter* self)
{
    auto* const pair = static_cast<PairConverter*>(self);
    // Closes both before looking at the results, so that a failure of the first does not leave the
    // second open.
    const int first = closeIfOpen(pair->toWide), second = closeIfOpen(pair->fromWide);
    free(pair);
    return first || second ? -1 : 0;
}

Converter* openPair(Converter*, const char* to, const char* from)
{
    auto* const pair = static_cast<PairConverter*>(malloc(sizeof(PairConverter)));
    if (!pair) {
        errno = ENOMEM;
        return NO_CONVERTER;
    }
    static_cast<Converter&>(*pair) = {.convert = convert, .close = close};
    pair->toWide = openConverter("UCS-2", from);
    // After a first failure the second is not tried, so that errno still tells the first reason.
    pair->fromWide = pair->toWide == NO_CONVERTER ? NO_CONVERTER : openConverter(to, "UCS-2");
    if (pair->fromWide != NO_CONVERTER)
        return pair;
    // Saved because closing and freeing may change errno.
    const int error = errno;
    close(pair);
    errno = error;
    return NO_CONVERTER;
}
