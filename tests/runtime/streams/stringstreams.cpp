/*
 * Checks streams that work on arrays in memory, some growing by themselves and others given by the
 * program with a fixed size. Where an array grows, str freezes it and hands it to the program,
 * until freeze(0) gives it back to be freed with its buffer. The functions allocate and release
 * keep count in blocks, which shows who still owns what.
 */
#include "check.h"
#include <stdlib.h>
#include <string.h>
#include <strstream.h>

static int blocks = 0;
static void* allocate(long size)
{
    ++blocks;
    return malloc(size);
}
static void release(void* block)
{
    --blocks;
    free(block);
}

TEST("an array grows with what is written, and is the program's while it is frozen")
{
    char* text;
    {
        strstreambuf array(allocate, release);
        ostream stream(&array);
        for (int i = 0; i < 1000; ++i)
            stream << i % 10;
        CHECK_EQUAL(array.pcount(), 1000);
        text = array.str();
        // The array has grown several times, so the smaller blocks must have been released on the
        // way.
        CHECK_EQUAL(blocks, 1);
    }
    CHECK_EQUAL(blocks, 1);
    CHECK(memcmp(text + 990, "0123456789", 10) == 0);
    // The frozen array has outlived its buffer, and the program has to release it.
    release(text);
    {
        strstreambuf array(allocate, release);
        array.sputc('x');
        array.str();
        array.freeze(0);
    }
    CHECK_EQUAL(blocks, 0);
}

TEST("the program's array is never left")
{
    char text[12] = "start------";
    ostrstream stream(text, 8);
    stream << 1234567890;
    CHECK(stream.fail());
    CHECK_EQUAL(text, "12345678---");
    CHECK_EQUAL(stream.pcount(), 8);
    stream.rdbuf()->freeze(0);

    char more[12] = "ab";
    // With app, writing starts at the zero that ends "ab".
    ostrstream behind(more, sizeof more, ios::app);
    behind << "cd" << ends;
    CHECK_EQUAL(more, "abcd");

    strstream readOnly(more, 4, ios::in);
    readOnly << 'x';
    CHECK(readOnly.fail());
    readOnly.clear();
    char word[9];
    readOnly >> word;
    CHECK_EQUAL(word, "abcd");
}

TEST("what was written can be read")
{
    strstream stream;
    int number = 0;
    char word[10];
    stream << 42 << " apples ";
    stream >> number >> word;
    CHECK_EQUAL(number, 42);
    CHECK_EQUAL(word, "apples");
    for (int i = 0; i < 500; ++i) {
        // The blank ends the number, so reading stops before the end of the text and the stream
        // stays good for the next round.
        stream << i << ' ';
        stream >> number;
        CHECK_EQUAL(number, i);
    }
    stream.seekg(3);
    CHECK_EQUAL(stream.tellg(), 3);
    stream >> word;
    CHECK_EQUAL(word, "apples");
    stream.seekg(-1);
    CHECK(stream.bad());
}

TEST("a stream passes on what another buffer has, and the other way round")
{
    ostrstream copy;
    istrstream source("one;two");
    source.get(*copy.rdbuf(), ';');
    CHECK_EQUAL(source.gcount(), 3);
    source.get();
    // Copies all that the source has left, here "two".
    copy << '+' << source.rdbuf() << ends;
    CHECK_EQUAL(copy.str(), "one+two");
    CHECK_EQUAL(source.peek(), EOF);

    char small[3] = {};
    // Only two of the three bytes are lent, so the last stays zero and ends the text.
    strstreambuf target(small, 2, small);
    istrstream more("  abc");
    more >> &target;
    CHECK_EQUAL(small, "ab");
    CHECK_EQUAL(more.get(), 'c');
    copy.rdbuf()->freeze(0);
}

TEST("a plain buffer gives and takes what its array holds")
{
    char array[6] = "abcde";
    istream input(5, array);
    char word[9];
    input >> word;
    CHECK_EQUAL(word, "abcde");
    ostream output(5, array);
    output << "12345";
    CHECK(output.good());
    output << '6';
    CHECK(output.fail());
    CHECK_EQUAL(array, "12345");

    streambuf own;
    int count = 0;
    while (own.sputc('x') != EOF)
        ++count;
    CHECK_EQUAL(count, 1024);
    CHECK_EQUAL(own.sgetn(word, 9), 9);
    // Comes too late: the buffer already has its own array.
    CHECK(own.setbuf(array, 5) == nullptr);

    streambuf none;
    // Asks for no buffer at all, so not even one character finds a place.
    CHECK(none.setbuf(0, 0) == &none);
    CHECK_EQUAL(none.sputc('x'), EOF);
}
