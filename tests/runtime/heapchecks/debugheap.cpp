/*
 * Misuses the debug heap in child programs and checks from outside how the runtime reports it.
 * Each child makes one mistake and passes invented file names and line numbers, which the parent
 * then looks for in the child's error output. Further tests cover checking less often, listing
 * blocks, mixing debug and plain functions, and handing reports to a debugger. Since a report ends
 * the program, every deliberate error needs a child of its own.
 */
#include "check.h"
#include <malloc.h>
#include <string.h>

static char* newBlock(size_t size) { return static_cast<char*>(_debug_malloc(size, "new.c", 11)); }

CHILD(writesBehindTheEnd)
{
    char* block = newBlock(5);
    // Being volatile, the index is unknown to the compiler, which therefore can neither warn about
    // the write nor drop it for being out of bounds.
    volatile size_t end = 5;
    block[end] = 'x';
    _debug_free(block, "free.c", 22);
    return 0;
}
static char* damagedBlock()
{
    char* block = newBlock(5);
    volatile int before = -3;
    block[before] ^= 'x'; // the header is another one each time, so an 'x' may be there already
    return block;
}
CHILD(writesBeforeTheStart)
{
    damagedBlock();
    _heap_check("check.c", 33);
    return 0;
}
CHILD(freesADamagedBlock)
{
    _debug_free(damagedBlock(), "free.c", 24);
    return 0;
}
CHILD(freesTwice)
{
    // Reading the pointer anew each time hides from the compiler that both calls free the same
    // block.
    char* volatile block = newBlock(5);
    _debug_free(block, "free.c", 22);
    _debug_free(block, "free.c", 23);
    return 0;
}
CHILD(usesADestroyedHeap)
{
    // Static memory stays readable after the heap is destroyed, so the late request can still be
    // recognized and reported.
    alignas(16) static char memory[1000];
    CrtHeap* heap = _ucreate(memory, sizeof memory, 0, _UHEAP_REGULAR, nullptr, nullptr);
    _udestroy(heap, 1);
    _debug_umalloc(heap, 10, "new.c", 44);
    return 0;
}
// The compiler may not see how long the block is: sanitizers would end the program first.
[[gnu::noipa]] static void writeBehind(void* block)
{
    // Writes 32 bytes, beginning with the first one behind the block.
    for (size_t i = _msize(block); i < _msize(block) + 32; ++i)
        static_cast<volatile char*>(block)[i] = 'x';
}
CHILD(writesIntoItsNextBlock)
{
    writeBehind(malloc(24));
    _heap_check("check.c", 34);
    return 0;
}
CHILD(writesIntoFreeMemory)
{
    void* volatile other = malloc(24);
    void* block = malloc(24);
    // The heap must still be sound here, so that whatever is reported later comes from the write
    // below.
    __heap_check();
    writeBehind(block);
    free(other);
    _heap_check("check.c", 35);
    return 0;
}

// The place counts from the start of the freed block: -1 hits the byte in front of it, 0 its first
// byte.
template <int place>
static int writesToFreedMemory()
{
    char* volatile block = static_cast<char*>(malloc(40));
    free(block);
    const_cast<volatile char*>(block)[place] = 'x';
    _heap_check("check.c", 36);
    return 0;
}
CHILD(writesBeforeFreedMemory) { return writesToFreedMemory<-1>(); }
CHILD(writesIntoFreedMemory) { return writesToFreedMemory<0>(); }

// Each row pairs a child with texts that must all appear in its errors: what is wrong, where it
// was noticed and, if known, where the block came from or was freed. Exit code 3 shows that the
// report ended the program, since the children themselves would return 0.
TEST("a damaged heap is reported with the places that matter, and ends the program")
{
    struct
    {
        check::ChildBody body;
        const char* texts[3];
    } cases[] = {
        {writesBehindTheEnd, {"wrote behind the end", "line 11 of new.c", "line 22 of free.c"}},
        {writesBeforeTheStart, {"in front of the block", "line 33 of check.c", "line 11 of new.c"}},
        {freesADamagedBlock, {"in front of the block", "line 24 of free.c", "line 11 of new.c"}},
        {freesTwice, {"not the address of a block", "line 23 of free.c", ""}},
        {writesIntoItsNextBlock, {"damaged", "line 34 of check.c", ""}},
        {writesIntoFreeMemory, {"damaged", "line 35 of check.c", ""}},
        {writesBeforeFreedMemory, {"free block", "line 36 of check.c", ""}},
        {writesIntoFreedMemory, {"free block", "line 36 of check.c", ""}},
        {usesADestroyedHeap, {"has been destroyed", "line 44 of new.c", ""}},
    };
    for (auto& [body, texts] : cases) {
        check::Ending ending = check::run(body);
        check::Case label(texts[0]);
        CHECK_EQUAL(ending.exitCode, 3);
        for (const char* text : texts)
            CHECK(ending.wrote(text));
    }
}

// The line passed to each request equals its number among the allocations, newBlock being the
// first. The damage is done just before request 3, and the loop has no end of its own, so the line
// reported tells which request noticed.
CHILD(damagesAndCalls)
{
    char* block = newBlock(5);
    for (int call = 2;; ++call) {
        if (call == 3)
            const_cast<volatile char*>(block)[5] = 'x';
        _debug_malloc(1, "call.c", call);
    }
}

TEST("checks can be thinned out")
{
    const char* every[] = {"KWT7_HEAP_SKIP=0", nullptr};
    CHECK(check::run(damagesAndCalls, "", every).wrote("line 3 of call.c"));
    // With this setting requests 3 and 4 pass over the damage and request 5 finds it.
    const char* few[] = {"KWT7_HEAP_SKIP=3,2", nullptr};
    CHECK(check::run(damagesAndCalls, "", few).wrote("line 5 of call.c"));
}

CHILD(listsBlocks)
{
    strcpy(newBlock(20), "Some text");
    // Two lists in a row: the second may no longer show the block, so its origin must occur
    // exactly once in the output.
    _dump_allocated_delta(12, "dump.c", 1);
    _dump_allocated_delta(12, "dump.c", 2);
    return 0;
}

TEST("a list shows each block with its origin and first bytes, and the next one only what is new")
{
    check::Ending ending = check::run(listsBlocks);
    CHECK_EQUAL(ending.exitCode, 0);
    const char* line = strstr(ending.errors, "line 11 of new.c");
    CHECK(line && !strstr(line + 1, "line 11 of new.c"));
    // The twelve bytes are the nine characters of "Some text", its zero and two bytes of 0xAA
    // filling that were never written. The zero appears as a dot in the text column.
    CHECK(ending.wrote("[536F6D65  20746578  7400AAAA            Some text."));
}

TEST("blocks of the debug functions are filled, resized and freed like others")
{
    auto* block = reinterpret_cast<unsigned char*>(newBlock(30));
    CHECK_EQUAL(block[29], 0xAA);
    CHECK_EQUAL(_msize(block), 30);
    CHECK(_mheap(block) == _reg_heap);
    block = static_cast<unsigned char*>(_debug_realloc(block, 40, "", 0));
    CHECK_EQUAL(block[29], 0xAA);
    block[0] = 7;
    // The plain realloc and free must accept blocks of the debug functions and keep their
    // contents.
    block = static_cast<unsigned char*>(realloc(block, 50));
    CHECK_EQUAL(block[0], 7);
    free(block);
    free(newBlock(1));
    // A request for no bytes gives null, and so does resizing a block to 0.
    CHECK(!newBlock(0));
    CHECK(!_debug_realloc(_debug_calloc(3, 4, "", 0), 0, "", 0));
    __heap_check();

    // Tiled memory has a check of its own, made once with the block in use and once after it was
    // freed.
    void* tiled = _debug_tmalloc(100'000, "", 0);
    __theap_check();
    _debug_tfree(tiled, "", 0);
    __theap_check();
}

// Returns 0 only if the heap is sound at first and the damage then yields exactly the expected two
// messages, in this order.
CHILD(asksAsADebugger)
{
    const _heap_status_t* status = _xdbg_heap_check();
    if (status->_busy || !status->_sound)
        return 1;
    const_cast<volatile char*>(newBlock(5))[5] = 'x';
    status = _xdbg_heap_check();
    const _heap_report_t* reports = status->_reports;
    return status->_sound || reports[0]._message != 73 || reports[0]._insert_count != 2 ||
           reports[1]._message != 156 || reports[1]._insert_count != 1;
}

TEST("a debugger gets the reports instead of the user")
{
    const char* debugger[] = {"KWT7XDBG=1", nullptr};
    check::Ending ending = check::run(asksAsADebugger, "", debugger);
    CHECK_EQUAL(ending.exitCode, 0);
    // With KWT7XDBG set the damage may neither be printed nor end the program; it shows only in
    // the returned status.
    CHECK_EQUAL(ending.errors, "");
}
