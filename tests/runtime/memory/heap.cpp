#include "check.h"
#include "platform/kernel/threads.h"
#include "tests/runtime/scratch.h"
#include <fstream.h>
#include <malloc.h>
#include <process.h>
#include <signal.h>
#include <stdint.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <time.h>

// These tests do on purpose what the compiler rightly warns of.
#pragma GCC diagnostic ignored "-Wuse-after-free"
#pragma GCC diagnostic ignored "-Wfree-nonheap-object"

class Random
{
public:
    explicit Random(uint32_t seed) : state(seed) {}
    uint32_t below(uint32_t limit)
    {
        state = state * 6364136223846793005 + 1442695040888963407;
        return (state >> 33) % limit;
    }

private:
    uint64_t state;
};

// A heap over a piece of memory of its own, as programs make them.
class OwnHeap
{
public:
    explicit OwnHeap(size_t size, unsigned kind = _UHEAP_REGULAR)
        : memory(malloc(size)), heap(_ucreate(memory, size, 0, kind, nullptr, nullptr))
    {}
    ~OwnHeap()
    {
        _udestroy(heap, 1);
        free(memory);
    }
    OwnHeap(const OwnHeap&) = delete;
    operator CrtHeap*() const { return heap; }
    _ustats_t statistics() const
    {
        _ustats_t statistics;
        _ustats(heap, &statistics);
        return statistics;
    }

private:
    void* memory;
    CrtHeap* heap;
};

// What a program knows about its blocks: each holds its own pattern to the last byte.
class Blocks
{
public:
    static constexpr size_t COUNT = 500;

    explicit Blocks(uint32_t seed) : random(seed) {}

    void step(CrtHeap* heap)
    {
        Known& known = all[random.below(COUNT)];
        check(known);
        uint32_t action = random.below(10);
        size_t size = 1 + random.below(random.below(20) ? 300 : 20000);
        if (!known.bytes) {
            known.bytes =
                static_cast<uint8_t*>(action < 2 ? _ucalloc(heap, 1, size) : _umalloc(heap, size));
            for (size_t i = 0; action < 2 && known.bytes && i < size; ++i)
                if (known.bytes[i])
                    damaged = true;
        } else if (action < 4) {
            void* moved = realloc(known.bytes, size);
            if (!moved)
                return;
            known.bytes = static_cast<uint8_t*>(moved);
            check({known.bytes, known.size < size ? known.size : size, known.pattern});
        } else {
            free(known.bytes);
            known = {};
            return;
        }
        known.size = known.bytes ? size : 0;
        known.pattern = random.below(255) + 1;
        memset(known.bytes, known.pattern, known.size);
        if (known.bytes && _msize(known.bytes) != size)
            damaged = true;
    }

    void freeAll()
    {
        for (Known& known : all) {
            check(known);
            free(known.bytes);
            known = {};
        }
    }

    bool damaged = false;

private:
    struct Known
    {
        uint8_t* bytes;
        size_t size;
        int pattern;
    };
    void check(const Known& known)
    {
        if (reinterpret_cast<uintptr_t>(known.bytes) % 16)
            damaged = true;
        for (size_t i = 0; i < known.size; ++i)
            if (known.bytes[i] != known.pattern)
                damaged = true;
    }

    Known all[COUNT] = {};
    Random random;
};

TEST("a million random requests leave every block and the heap as they should be")
{
    OwnHeap own(600'000);
    CrtHeap* heaps[] = {own, _reg_heap};
    for (CrtHeap* heap : heaps) {
        Blocks blocks(1);
        for (int i = 0; i < 500'000; ++i) {
            blocks.step(heap);
            if (i % 1000 == 0 && _uheapchk(heap) != _UHEAP_SOUND) {
                CHECK(!"sound");
                return;
            }
        }
        blocks.freeAll();
        CHECK(!blocks.damaged);
        CHECK_EQUAL(_uheapchk(heap), _UHEAP_SOUND);
    }
    CHECK_EQUAL(own.statistics()._used, 0);
    CHECK_EQUAL(own.statistics()._largest_free, own.statistics()._total);
}

TEST("what is free is one piece again, in whatever order neighbours were freed")
{
    static const int orders[][3] = {{0, 1, 2}, {0, 2, 1}, {1, 0, 2},
                                    {1, 2, 0}, {2, 0, 1}, {2, 1, 0}};
    for (const int(&order)[3] : orders) {
        OwnHeap heap(4096);
        CHECK_EQUAL(heap.statistics()._total, 4096 - 256 - 16);
        void* blocks[3];
        for (void*& block : blocks)
            block = _umalloc(heap, 40);
        void* last = _umalloc(heap, heap.statistics()._largest_free - 16);
        CHECK_EQUAL(heap.statistics()._largest_free, 0);
        for (int number : order)
            free(blocks[number]);
        CHECK_EQUAL(heap.statistics()._largest_free, 3 * 64);
        free(last);
        CHECK_EQUAL(heap.statistics()._used, 0);
    }
}

TEST("a block comes from the lowest place that is large enough")
{
    OwnHeap heap(4096);
    void* gaps[3];
    size_t sizes[] = {48, 16, 48};
    for (int i = 0; i < 3; ++i) {
        gaps[i] = _umalloc(heap, sizes[i]);
        _umalloc(heap, 1);
    }
    for (void* gap : gaps)
        free(gap);
    CHECK(_umalloc(heap, 48) == gaps[0]);
    CHECK(_umalloc(heap, 48) == gaps[2]);
    CHECK(_umalloc(heap, 1) == gaps[1]);
}

TEST("realloc keeps the place unless the block needs more room")
{
    CrtHeap* previous = _udefault(nullptr);
    OwnHeap heap(4096);
    CHECK(_udefault(heap) == previous);
    auto* block = static_cast<char*>(realloc(nullptr, 100));
    CHECK(_mheap(block) == heap);
    strcpy(block, "contents");
    CHECK(realloc(block, 112) == block);
    size_t before = heap.statistics()._used;
    CHECK(realloc(block, 20) == block);
    CHECK_EQUAL(heap.statistics()._used, before - 80);
    CHECK_EQUAL(_msize(block), 20);
    auto* moved = static_cast<char*>(realloc(block, 33));
    CHECK(moved != block);
    CHECK_EQUAL(moved, "contents");
    CHECK(!realloc(moved, 1'000'000));
    CHECK_EQUAL(moved, "contents");
    CHECK(!realloc(moved, 0));
    CHECK_EQUAL(heap.statistics()._used, 0);
    CHECK(!malloc(0));
    CHECK(_udefault(previous) == heap);
}

TEST("a large block that grows in small steps seldom moves")
{
    constexpr size_t END = 3'000'000;
    char* block = nullptr;
    size_t moves = 0;
    for (size_t size = 100; size <= END; size += 100) {
        auto* grown = static_cast<char*>(realloc(block, size));
        moves += grown != block;
        block = grown;
        memset(block + size - 100, size / 100 % 128, 100);
    }
    CHECK(moves < 80);
    CHECK_EQUAL(_msize(block), END);
    CHECK_EQUAL(_heapchk(), _UHEAP_SOUND);
    CHECK(!realloc(block, SIZE_MAX - 20));
    CHECK(realloc(block, END / 2) == block);
    size_t wrong = 0;
    for (size_t i = 0; i < END / 2; ++i)
        wrong += block[i] != char((i / 100 + 1) % 128);
    CHECK_EQUAL(wrong, 0);
    free(block);
    CHECK_EQUAL(_heapchk(), _UHEAP_SOUND);
}

TEST("impossible heaps and requests are refused")
{
    alignas(16) static char memory[1024];
    CHECK(!_ucreate(memory, 255, 0, _UHEAP_REGULAR, nullptr, nullptr));
    CHECK(!_ucreate(nullptr, 1024, 0, _UHEAP_REGULAR, nullptr, nullptr));
    CHECK(!_ucreate(memory, 1024, 0, 0, nullptr, nullptr));
    CHECK(!_ucreate(memory, 1024, 0, _UHEAP_REGULAR | _UHEAP_TILED, nullptr, nullptr));
    CrtHeap* heap = _ucreate(memory, 1024, 0, _UHEAP_TILED | _UHEAP_SHARED, nullptr, nullptr);
    CHECK(!_umalloc(heap, 800));
    CHECK(!_umalloc(heap, SIZE_MAX - 8));
    CHECK(!_ucalloc(heap, SIZE_MAX / 2, 3));
    void* block = _umalloc(heap, 1);
    CHECK_EQUAL(_udestroy(heap, 0), 0);
    CHECK_EQUAL(_uheapchk(heap), _UHEAP_SOUND);
    free(block);
    CHECK_EQUAL(_udestroy(heap, 1), 0);
    CHECK(!_umalloc(heap, 1));
    CHECK_EQUAL(_uheapchk(heap), _UHEAP_INVALID);
    CHECK_EQUAL(_udestroy(_reg_heap, 1), -1);

    constexpr int ALWAYS_GRANTED = 1;
    int hostRule = 0;
    ifstream("/proc/sys/vm/overcommit_memory") >> hostRule;
    CHECK(hostRule == ALWAYS_GRANTED || !malloc(size_t(1) << 40));
}

// Memory that a heap asks for and gives back.
static int lent = 0;
static void* lend(CrtHeap*, size_t* size, int* clean)
{
    ++lent;
    *clean = 0;
    return malloc(*size += 100);
}
static void takeBack(CrtHeap*, void* memory, size_t)
{
    --lent;
    free(memory);
}

TEST("what the run time keeps never lies in a heap of the program's")
{
    OwnHeap own(100'000);
    _udefault(own);
    time_t start = 0;
    FILE* file = tmpfile();
    CHECK(localtime(&start) && asctime(gmtime(&start)) && tmpnam(nullptr) && strerror(9999));
    CHECK(fputs("text\n", file) == 5 && fflush(file) == 0);
    ofstream stream("/dev/null");
    stream << "text" << flush;
    _ExceptionHandler handler = [](auto...) { return 0; }; // goes on to others
    CHECK_EQUAL(_eh_add(handler), 0);
    _udefault(_reg_heap);
    CHECK_EQUAL(own.statistics()._used, 0);
    _eh_del(handler);
    fclose(file);
}

TEST("a heap asks for more memory and gives back what has become free")
{
    alignas(16) char memory[256];
    CrtHeap* heap = _ucreate(memory, sizeof memory, 0, _UHEAP_REGULAR, lend, takeBack);
    CHECK_EQUAL(_uheapchk(heap), _UHEAP_EMPTY);
    void* blocks[3];
    for (void*& block : blocks)
        block = _umalloc(heap, 1000);
    CHECK_EQUAL(lent, 3);
    free(blocks[1]);
    CHECK_EQUAL(_uheapmin(heap), 0);
    CHECK_EQUAL(lent, 2);
    CHECK_EQUAL(_uheapchk(heap), _UHEAP_SOUND);
    _udestroy(heap, 1);
    CHECK_EQUAL(lent, 0);

    heap = _ucreate(memory, sizeof memory, 0, _UHEAP_TILED, lend, takeBack);
    free(_umalloc(heap, 100'000));
    CHECK_EQUAL(lent, 0);
    _udestroy(heap, 1);
}

static long residentPages()
{
    long size = 0, resident = 0;
    ifstream("/proc/self/statm") >> size >> resident;
    return resident;
}

TEST("the host gets the memory of a large picture back as soon as it is freed")
{
    const long before = residentPages();
    for (size_t megabytes = 40; megabytes <= 120; megabytes += 20) {
        void* picture = malloc(megabytes << 20);
        memset(picture, 1, megabytes << 20);
        CHECK(residentPages() > before + 5000);
        free(picture);
    }
    CHECK(residentPages() < before + 5000); // 20 megabytes
}

CHILD(addsMemory)
{
    alignas(16) static struct
    {
        char forHeap[65536];
        uint64_t behind;
    } memory = {{}, 3};
    _uaddmem(_reg_heap, memory.forHeap, sizeof memory.forHeap, 1);
    void* blocks[100];
    bool isUsed = false;
    for (void*& block : blocks) {
        block = malloc(1000);
        isUsed |= block > &memory && block < &memory.behind;
    }
    for (void* block : blocks)
        free(block);
    return !isUsed || _heapchk() != _UHEAP_SOUND || memory.behind != 3;
}
TEST("the run-time heap leaves alone what lies behind memory that it is given")
{
    CHECK_EQUAL(check::run(addsMemory).exitCode, 0);
}

TEST("_heapmin gives back what small blocks took, also when a few of them are still in use")
{
    static void* blocks[400'000];
    for (void*& block : blocks)
        block = memset(malloc(100), 1, 100);
    const long before = residentPages();
    for (size_t i = 0; i < 400'000; ++i)
        if (i % 40'000)
            free(blocks[i]);
    CHECK_EQUAL(_heapmin(), 0);
    CHECK(residentPages() < before - 10'000); // 40 megabytes
    for (size_t i = 0; i < 400'000; i += 40'000)
        free(blocks[i]);
}

CHILD(damagesFreeBlock)
{
    char* volatile large = static_cast<char*>(malloc(3 << 20));
    void* behind = malloc(10'000);
    free(large);
    memset(large - 16, 'x', 8);
    return _heapmin() == -1 && behind ? 0 : 1;
}
TEST("_heapmin refuses a damaged heap") { CHECK_EQUAL(check::run(damagesFreeBlock).exitCode, 0); }

// What the heap wrote at the end of a large free block is still there when smaller ones have taken
// its place. The program's data end one byte into it, behind what looks like a free piece's header.
CHILD(writesOverPartOfMark)
{
    constexpr size_t REQUEST = 1001, SIZE = 1024;
    char* blocks[200];
    for (char*& block : blocks)
        block = static_cast<char*>(malloc(REQUEST));
    int last = 0;
    for (int inRow = 0; inRow < 6; ++last)
        inRow = blocks[last] + SIZE == blocks[last + 1] ? inRow + 1 : 0;
    for (int i = last - 5; i < last; ++i)
        free(blocks[i]);
    _heapchk(); // merges them

    static char* volatile front; // the heap may write there
    for (int i = 0; i < 200 && front != blocks[last] - SIZE; ++i)
        front = static_cast<char*>(malloc(REQUEST));
    if (front != blocks[last] - SIZE)
        return 2;
    const uint64_t header = 0x1A;
    memcpy(front + REQUEST - 9, &header, sizeof header);
    const char letter = front[REQUEST - 1] += 16;
    free(blocks[last]);
    return _heapchk() != _UHEAP_SOUND || front[REQUEST - 1] != letter;
}
TEST("the end of a block stays the program's, whatever is in it")
{
    CHECK_EQUAL(check::run(writesOverPartOfMark).exitCode, 0);
}

// Programs that never hold more than 4 megabytes. They end with 1 when the heap has taken far more.
static int isHeapTooLarge()
{
    _ustats_t statistics;
    _ustats(_reg_heap, &statistics);
    return statistics._total > 7'000'000;
}

CHILD(shrinksBuffers)
{
    for (int i = 0; i < 100'000; ++i)
        free(realloc(malloc(4096), 30));
    return isHeapTooLarge();
}
CHILD(replacesTextsByLongerOnes)
{
    static void* texts[10'000];
    for (size_t size = 20; size < 350; size += 5)
        for (void*& text : texts) {
            free(text);
            text = malloc(size);
        }
    return isHeapTooLarge();
}
CHILD(keepsAFewOfEachSize)
{
    static void* blocks[4000];
    Random random(1);
    for (int round = 0; round < 200; ++round) {
        const size_t size = 20 + random.below(1000);
        for (int i = 0; i < 4000; ++i)
            if (i % 20 != round % 20) {
                free(blocks[i]);
                blocks[i] = malloc(size);
            }
    }
    return isHeapTooLarge();
}
CHILD(growsTablesBesideSmallBlocks)
{
    static void* blocks[20'000];
    for (int round = 0; round < 20; ++round) {
        void* table = nullptr;
        for (int i = 0; i < 20'000; ++i) {
            free(blocks[i]);
            blocks[i] = malloc(50 + round);
            if (i % 100 == 0)
                table = realloc(table, (i + 100) * 100);
        }
        free(table);
    }
    return isHeapTooLarge();
}
static void* ofThreads[4000];
static void fillPlaces(void* size)
{
    for (void*& block : ofThreads)
        block = malloc(reinterpret_cast<uintptr_t>(size));
}
CHILD(freesWhatThreadsLeave)
{
    for (uintptr_t size = 20; size < 1000; size += 20) {
        unsigned thread = _beginthread(fillPlaces, nullptr, 0, reinterpret_cast<void*>(size));
        DosWaitThread(&thread, WAIT_UNTIL_ENDED);
        for (void* block : ofThreads)
            free(block);
    }
    return isHeapTooLarge();
}

TEST("freed memory serves requests of other sizes, so the heap stays as small as what it holds")
{
    CHECK_EQUAL(check::run(shrinksBuffers).exitCode, 0);
    CHECK_EQUAL(check::run(replacesTextsByLongerOnes).exitCode, 0);
    CHECK_EQUAL(check::run(keepsAFewOfEachSize).exitCode, 0);
    CHECK_EQUAL(check::run(growsTablesBesideSmallBlocks).exitCode, 0);
    CHECK_EQUAL(check::run(freesWhatThreadsLeave).exitCode, 0);
}

// Sanitizers need many addresses themselves.
#if !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__)
extern "C" int setrlimit(int resource, const long* limit);
static bool isShort;
static void takeMuch(void*)
{
    for (int i = 0; i < 5000; ++i)
        isShort |= !malloc(60'000);
}
CHILD(takesMuchOnTwoThreads)
{
    takeMuch(nullptr);
    unsigned thread = _beginthread(takeMuch, nullptr, 0, nullptr);
    DosWaitThread(&thread, WAIT_UNTIL_ENDED);
    return isShort;
}
TEST("the heap does with few addresses, too")
{
    constexpr int ADDRESSES = 9;
    constexpr long few[] = {1'000'000'000, -1}, some[] = {1'500'000'000, -1}, all[] = {-1, -1};
    setrlimit(ADDRESSES, some);
    CHECK_EQUAL(check::run(takesMuchOnTwoThreads).exitCode, 0);
    setrlimit(ADDRESSES, few);
    CHECK_EQUAL(check::run(keepsAFewOfEachSize).exitCode, 0);
    CHECK_EQUAL(check::run(freesWhatThreadsLeave).exitCode, 0);
    setrlimit(ADDRESSES, all);
}
#endif

TEST("pools keep freed blocks of their sizes at hand")
{
    OwnHeap heap(4096);
    CHECK_EQUAL(_upool(heap, 20, 10, 0, 0), 1);
    CHECK_EQUAL(_upool(heap, 10, 100, 0, 0), 0);
    void* low = _umalloc(heap, 50);
    void* high = _umalloc(heap, 50);
    free(low);
    free(high);
    CHECK(_umalloc(heap, 55) == high);
    CHECK_EQUAL(heap.statistics()._pooled, 80);
    CHECK_EQUAL(heap.statistics()._pool_allocations, 1);
    CHECK_EQUAL(_uheapchk(heap), _UHEAP_SOUND);
    CHECK_EQUAL(_uflush(heap, 1000), 1);
    CHECK_EQUAL(_uflush(heap, 50), 0);
    CHECK_EQUAL(heap.statistics()._pooled, 0);
    free(high);
    CHECK_EQUAL(_upool(heap, 0, 0, 0, 0), 0);
    CHECK_EQUAL(heap.statistics()._used, 0);
}

TEST("pools of the run-time heap count what goes through them")
{
    free(malloc(40));
    CHECK_EQUAL(_upool(_reg_heap, 16, 64, 0, 0), 0);
    _ustats_t statistics;
    _ustats(_reg_heap, &statistics);
    CHECK_EQUAL(statistics._pool_allocations, 0);
    CHECK_EQUAL(statistics._pool_frees, 0);
    for (int i = 0; i < 10; ++i) {
        free(malloc(40));
        free(malloc(100));
    }
    _ustats(_reg_heap, &statistics);
    CHECK_EQUAL(statistics._pool_allocations, 10);
    CHECK_EQUAL(statistics._pool_frees, 10);
    CHECK_EQUAL(_upool(_reg_heap, 0, 0, 0, 0), 0);
}

TEST("clean memory is handed out without being cleared again, and always reads as zero")
{
    static char memory[8192];
    CrtHeap* heap = _ucreate(memory, sizeof memory, 1, _UHEAP_REGULAR, nullptr, nullptr);
    for (int round = 0; round < 3; ++round) {
        char* blocks[20];
        for (char*& block : blocks) {
            block = static_cast<char*>(_ucalloc(heap, 10, 20));
            for (int i = 0; i < 200; ++i)
                CHECK_EQUAL(block[i], 0);
            memset(block, 'x', 200);
        }
        for (char* block : blocks)
            free(block);
    }
    CHECK_EQUAL(_uheapset(heap, 'f'), _UHEAP_SOUND);
    CHECK_EQUAL(*static_cast<char*>(_ucalloc(heap, 1, 5000)), 0);
    _udestroy(heap, 1);

    // Even when it is not as clean as the program says.
    heap = _ucreate(memory, sizeof memory, 1, _UHEAP_REGULAR, nullptr, nullptr);
    CHECK_EQUAL(static_cast<char*>(_ucalloc(heap, 1, 5000))[1000], 0);
}

TEST("what is not a block in use is left alone")
{
    OwnHeap heap(4096);
    auto* block = static_cast<char*>(_umalloc(heap, 40));
    void* neighbour = _umalloc(heap, 40);
    char onStack[64] = {};
    free(onStack + 16);
    free(block + 16);
    free(block + 1);
    CHECK(!realloc(onStack + 16, 10));
    CHECK_EQUAL(_msize(onStack + 16), 0);
    CHECK(!_mheap(block + 16));

    free(block);
    size_t used = heap.statistics()._used;
    free(block);
    CHECK_EQUAL(heap.statistics()._used, used);

    auto* header = static_cast<volatile char*>(neighbour) - 16;
    for (int i = 0; i < 16; ++i)
        header[i] = 'x';
    free(neighbour);
    CHECK_EQUAL(heap.statistics()._used, used);
    CHECK_EQUAL(_uheapchk(heap), _UHEAP_DAMAGED);
}

static void* expected;
static size_t found;
static int lookForExpected(const void* block, size_t size, int kind, int status, const char*,
                           size_t)
{
    if (block == expected && kind == _UBLOCK_USED && status == _UHEAP_SOUND)
        found = size;
    return found != 0;
}

TEST("a walk shows each block, until the visitor has seen enough")
{
    expected = malloc(123);
    found = 0;
    CHECK_EQUAL(_heap_walk(lookForExpected), _UHEAP_SOUND);
    CHECK_EQUAL(found, 123);
    free(expected);
}

static FILE* listing;
static int listBlock(const void* block, size_t size, int, int, const char*, size_t)
{
    const time_t now = time(nullptr);
    return fprintf(listing, "%p %lu\n", block, size) < 0 || !asctime(localtime(&now));
}
CHILD(listsBlocks)
{
    listing = fopen("listing", "w");
    return _heap_walk(listBlock);
}
TEST("the visitor of a walk may write a text file and ask for the time")
{
    Scratch scratch;
    CHECK_EQUAL(check::run(listsBlocks).exitCode, 0);
}

TEST("a free block that was written over is found in a program's heap, too")
{
    alignas(16) static char memory[10'000];
    CrtHeap* heap = _ucreate(memory, sizeof memory, 0, _UHEAP_REGULAR, nullptr, nullptr);
    char* volatile block = static_cast<char*>(_umalloc(heap, 40));
    _umalloc(heap, 40);
    free(block);
    CHECK_EQUAL(_uheapchk(heap), _UHEAP_SOUND);
    static constexpr int places[] = {0, -1};
    for (int place : places) {
        volatile char& byte = block[place];
        const char before = byte;
        byte = 'x';
        CHECK_EQUAL(_uheapchk(heap), _UHEAP_DAMAGED);
        byte = before;
        CHECK_EQUAL(_uheapchk(heap), _UHEAP_SOUND);
    }
}

// Blocks travel between the threads through these places.
static void* places[64];

static void tradeBlocks(void* seed)
{
    Random random(reinterpret_cast<uintptr_t>(seed));
    Blocks own(reinterpret_cast<uintptr_t>(seed));
    for (int i = 0; i < 20'000; ++i) {
        own.step(_reg_heap);
        size_t size = 1 + random.below(random.below(10) ? 500 : 10'000);
        auto* block = static_cast<uint8_t*>(malloc(size));
        memset(block, size & 0xFF, size);
        block = static_cast<uint8_t*>(
            __atomic_exchange_n(&places[random.below(64)], block, __ATOMIC_ACQ_REL));
        if (!block)
            continue;
        size = _msize(block);
        if (block[0] != (size & 0xFF) || block[size - 1] != (size & 0xFF))
            own.damaged = true;
        free(block);
        if (i % 2000 == 0 && _heapchk() != _UHEAP_SOUND)
            own.damaged = true;
    }
    own.freeAll();
    CHECK(!own.damaged);
}

TEST("eight threads take, trade and free blocks, while the heap is checked")
{
    for (int round = 0; round < 2; ++round) {
        unsigned threads[8];
        for (uintptr_t i = 0; i < 8; ++i)
            threads[i] =
                _beginthread(tradeBlocks, nullptr, 1 << 20, reinterpret_cast<void*>(i + 1));
        for (unsigned thread : threads)
            DosWaitThread(&thread, WAIT_UNTIL_ENDED);
    }
    for (void*& block : places) {
        free(block);
        block = nullptr;
    }
    CHECK_EQUAL(_heapchk(), _UHEAP_SOUND);
    CHECK_EQUAL(_heapmin(), 0);
    CHECK_EQUAL(_heapchk(), _UHEAP_SOUND);
}
