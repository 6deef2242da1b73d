/*
 * Puts operator new and delete through shortages, handlers, empty and aligned blocks and source
 * places, then builds and destroys arrays through the __vec__ calls. The array tests share
 * history, blocks and throwingElement: construct() and destroy() write letters, allocate() and
 * release() count blocks. begin() has to run before each build, because it empties the history and
 * names the failing element.
 */
#include "check.h"
#include <malloc.h>
#include <new.h>
#include <stdint.h>
#include <stdlib.h>

// The sanitizers have their own new and delete, which come first.
#if !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__)

static volatile size_t tooMuch = size_t(1) << 62;
// Adding 63 to round this up to a multiple of 64 wraps around to 54, a size that could be granted;
// the test expects bad_alloc instead.
static volatile size_t nearlyAll = SIZE_MAX - 8;

TEST("without a handler a shortage throws, and the forms that do not throw answer null")
{
    CHECK_THROWS(std::bad_alloc, ::operator new(tooMuch));
    CHECK(!::operator new(tooMuch, std::nothrow));
    CHECK(!::operator new[](tooMuch, std::align_val_t(64), std::nothrow));
    CHECK_THROWS(std::bad_alloc, ::operator new(nearlyAll, std::align_val_t(64)));
}

TEST("the thread's handler goes before the process's, which is the standard library's too")
{
    struct FromThread
    {};
    struct FromProcess
    {};
    // A handler that returned would make operator new try again, so both handlers leave by
    // throwing.
    new_handler processHandler = [] { throw FromProcess(); };
    set_new_handler(processHandler);
    CHECK(std::get_new_handler() == processHandler);
    CHECK_THROWS(FromProcess, ::operator new(tooMuch));
    _set_mt_new_handler([] { throw FromThread(); });
    CHECK_THROWS(FromThread, ::operator new(tooMuch));
    // The thread's handler still throws, and something other than bad_alloc, yet null has to come
    // back.
    CHECK(!::operator new(tooMuch, std::nothrow));
    _set_mt_new_handler(nullptr);
    set_new_handler(nullptr);
}

TEST("blocks of 0 bytes differ, and aligned ones are aligned")
{
    void* one = ::operator new(0);
    void* other = ::operator new(0);
    CHECK(one && other && one != other);
    ::operator delete(one);
    ::operator delete(other);
    for (size_t alignment = 1; alignment <= 4096; alignment *= 2) {
        check::Case label(alignment);
        void* block = ::operator new(3, std::align_val_t(alignment));
        CHECK_EQUAL(reinterpret_cast<uintptr_t>(block) % alignment, 0);
        ::operator delete(block, std::align_val_t(alignment));
    }
}

#endif

TEST("a block made with a place in the source is told with it")
{
    static bool isTold;
    void* block = operator new(10, "cellar.cpp", 7);
    _heap_walk([](const void*, size_t size, int, int, const char* file, size_t line) {
        isTold |= file && __builtin_strcmp(file, "cellar.cpp") == 0 && line == 7 && size == 10;
        return 0;
    });
    operator delete(block, "cellar.cpp", 8);
    CHECK(isTold);
}

// Elements that write down what happens to them.
static char history[100];
static int blocks;
// Index of the element whose construct() or destroy() throws, -1 for none.
static int throwingElement;
static void note(char event)
{
    size_t length = __builtin_strlen(history);
    history[length] = event;
    history[length + 1] = 0;
}
static void construct(void* element)
{
    static int count;
    // An empty history marks a new array, so the letters start again at 'a'.
    if (!*history)
        count = 0;
    // Throws before anything is noted, so a failing element 2 leaves no 'c' in the history.
    if (count == throwingElement)
        throw count;
    *static_cast<char*>(element) = 'a' + count++;
    note(*static_cast<char*>(element));
}
static void destroy(void* element, int mode, int)
{
    CHECK_EQUAL(mode, 2);
    char name = *static_cast<char*>(element);
    // 'c' - 0x20 is 'C'. The note comes before the throw, so a failing end shows too.
    note(name - 0x20);
    if (name - 'a' == throwingElement)
        throw name;
}
static void* allocate(size_t size)
{
    ++blocks;
    // Eight bytes more than the 12 of the elements, for the count that __vec__delete2 finds again
    // when it is given -1.
    CHECK_EQUAL(size, 8 + 3 * 4);
    return malloc(size);
}
static void release(void* block, size_t)
{
    --blocks;
    free(block);
}
static void begin(int throwing)
{
    *history = 0;
    throwingElement = throwing;
}

TEST("an array built by calls knows its count, and is destroyed backwards")
{
    begin(-1);
    void* array = __vec__new2(nullptr, 3, 4, construct, destroy, allocate, release);
    __vec__delete2(array, -1, 4, destroy, release);
    CHECK_EQUAL(history, "abcCBA");
    CHECK_EQUAL(blocks, 0);
}

TEST("an element that fails takes the others along, and the block")
{
    begin(2);
    CHECK_THROWS(int, __vec__new2(nullptr, 3, 4, construct, destroy, allocate, release));
    CHECK_EQUAL(history, "abBA");
    CHECK_EQUAL(blocks, 0);

    begin(-1);
    void* array = __vec__new2(nullptr, 3, 4, construct, destroy, allocate, release);
    // Set only after building, so that 'b' fails at its end; 'a' is still destroyed after it and
    // the block released.
    throwingElement = 1;
    CHECK_THROWS(char, __vec__delete2(array, -1, 4, destroy, release));
    CHECK_EQUAL(history, "abcCBA");
    CHECK_EQUAL(blocks, 0);
}
