// malloc, free and realloc against the host's, for programs that allocate much and variously: the
// time that they take, and the most memory that the process needs.
#include <atomic>
#include <chrono>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <sys/resource.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>
#include <utility>
#include <vector>

extern "C" {
void* ourMalloc(size_t size) __asm__("_R_malloc");
void* ourRealloc(void* block, size_t size) __asm__("_R_realloc");
void ourFree(void* block) __asm__("_R_free");
}

struct Allocator
{
    void* (*allocate)(size_t);
    void* (*reallocate)(void*, size_t);
    void (*release)(void*);
};
static constexpr Allocator ours = {ourMalloc, ourRealloc, ourFree};
static constexpr Allocator host = {std::malloc, std::realloc, std::free};

class Random
{
public:
    explicit Random(uint64_t seed) : state(seed * 2 + 1) {}
    uint32_t operator()()
    {
        state = state * 6364136223846793005 + 1442695040888963407;
        return state >> 33;
    }
    uint32_t below(uint32_t limit) { return uint64_t((*this)()) * limit >> 31; }

private:
    uint64_t state;
};

// Mostly small objects and texts, some buffers of usual and odd sizes, now and then a large one.
static size_t someSize(Random& random)
{
    uint32_t kind = random.below(1000);
    if (kind < 700)
        return 8 + random.below(120);
    if (kind < 950)
        return 128 + random.below(896);
    if (kind < 975)
        return 1024 << random.below(5);
    if (kind < 998)
        return 1024 + random.below(15000);
    return 16384 + random.below(200000);
}

static void* filled(void* block, size_t size)
{
    std::memset(block, 1, size < 64 ? size : 64);
    return block;
}

// Objects that live long beside many that die at once.
static void mixedLives(const Allocator& heap, uint64_t seed)
{
    Random random(seed);
    std::vector<void*> lasting(10000);
    for (int i = 0; i < 1'000'000; ++i) {
        void*& place = lasting[random.below(lasting.size())];
        heap.release(place);
        size_t size = someSize(random);
        place = filled(heap.allocate(size), size);
        for (int shortLived = 0; shortLived < 3; ++shortLived) {
            size = someSize(random);
            heap.release(filled(heap.allocate(size), size));
        }
    }
    for (void* block : lasting)
        heap.release(block);
}

// A document is built up, then dropped.
static void builtAndDropped(const Allocator& heap, uint64_t seed)
{
    Random random(seed);
    std::vector<void*> document(100'000);
    for (int round = 0; round < 10; ++round) {
        for (void*& part : document) {
            size_t size = 16 + random.below(150);
            part = filled(heap.allocate(size), size);
        }
        for (void* part : document)
            heap.release(part);
    }
}

// Texts that grow by pieces.
static void growingTexts(const Allocator& heap, uint64_t seed)
{
    Random random(seed);
    for (int i = 0; i < 100'000; ++i) {
        char* text = nullptr;
        size_t length = 0, limit = 10 + random.below(2000);
        for (size_t room = 16; length < limit; room += room / 2 + 8) {
            text = static_cast<char*>(heap.reallocate(text, room));
            std::memset(text + length, 'a', room - length);
            length = room;
        }
        heap.release(text);
    }
}

// Messages that another thread reads and frees, when there is one.
static std::atomic<void*> places[4096];
static void tradedObjects(const Allocator& heap, uint64_t seed)
{
    Random random(seed);
    for (int i = 0; i < 500'000; ++i) {
        size_t size = 16 + random.below(500);
        heap.release(places[random.below(4096)].exchange(filled(heap.allocate(size), size)));
    }
}

// Each time other sizes are in use, and some objects of each time live on.
static void changingSizes(const Allocator& heap, uint64_t seed)
{
    Random random(seed);
    std::vector<void*> lasting(10'000), passing(20'000);
    for (int time = 0; time < 50; ++time) {
        size_t usual = 16 + random.below(600);
        for (void*& object : passing) {
            size_t size = usual + random.below(usual / 4);
            object = filled(heap.allocate(size), size);
        }
        for (void*& object : passing) {
            if (random.below(20) == 0)
                std::swap(object, lasting[random.below(lasting.size())]);
            heap.release(object);
        }
    }
    for (void* object : lasting)
        heap.release(object);
}

// A table lost every second entry before pages are built up and dropped.
static void pagesBesideGaps(const Allocator& heap, uint64_t seed)
{
    Random random(seed);
    std::vector<void*> table(200'000), page(500);
    for (void*& entry : table)
        entry = filled(heap.allocate(64), 64);
    for (size_t i = 0; i < table.size(); i += 2)
        heap.release(std::exchange(table[i], nullptr));
    for (int i = 0; i < 500; ++i) {
        size_t size = 200 + random.below(3800);
        for (void*& line : page)
            line = filled(heap.allocate(size), size);
        for (void* line : page)
            heap.release(line);
    }
    for (void* entry : table)
        heap.release(entry);
}

using Work = void (*)(const Allocator&, uint64_t seed);

static double secondsFor(Work work, const Allocator& heap, int threadCount)
{
    auto start = std::chrono::steady_clock::now();
    std::vector<std::thread> threads;
    for (int i = 1; i < threadCount; ++i)
        threads.emplace_back(work, heap, i);
    work(heap, 0);
    for (std::thread& thread : threads)
        thread.join();
    for (std::atomic<void*>& place : places)
        heap.release(place.exchange(nullptr));
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// In a process of its own, as memory that was used once may stay.
static double megabytesFor(Work work, const Allocator& heap, int threadCount)
{
    pid_t process = fork();
    if (!process) {
        secondsFor(work, heap, threadCount);
        _exit(0);
    }
    int status;
    rusage used;
    wait4(process, &status, 0, &used);
    return used.ru_maxrss / 1024.0;
}

static constexpr struct
{
    const char* name;
    Work work;
} programs[] = {
    {"mixed lives", mixedLives},       {"built and dropped", builtAndDropped},
    {"growing texts", growingTexts},   {"traded objects", tradedObjects},
    {"changing sizes", changingSizes}, {"pages beside gaps", pagesBesideGaps},
};
static constexpr int threadCounts[] = {1, 8};

int main()
{
    // All of them first, while this process is small: its memory counts for those that it starts.
    std::vector<double> megabytes;
    for (int threads : threadCounts)
        for (const auto& program : programs)
            for (const Allocator& heap : {ours, host})
                megabytes.push_back(megabytesFor(program.work, heap, threads));

    const double* memory = megabytes.data();
    for (int threads : threadCounts)
        for (const auto& program : programs) {
            double best[2] = {1e9, 1e9};
            for (int round = 0; round < 3; ++round) {
                best[0] = std::min(best[0], secondsFor(program.work, ours, threads));
                best[1] = std::min(best[1], secondsFor(program.work, host, threads));
            }
            std::printf("%-18s %d thread%s  ours %6.1f ms  host %6.1f ms  ratio %.2f"
                        "   ours %5.1f MB  host %5.1f MB  ratio %.2f\n",
                        program.name, threads, threads > 1 ? "s" : " ", best[0] * 1e3,
                        best[1] * 1e3, best[0] / best[1], memory[0], memory[1],
                        memory[0] / memory[1]);
            memory += 2;
        }
}
