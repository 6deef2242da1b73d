// The memory of texts. Short ones come and go all the time, so each thread keeps the blocks of some
// that went, all of one size, for those that come next. These are never of a heap that the program
// may destroy: they do not come from its operator new.
#include "ibuffer.hpp"
#include <algorithm>
#include <cstdlib>
#include <pthread.h>

namespace {
struct SpareBlocks
{
    struct Block
    {
        Block* next;
    };

    void* take()
    {
        Block* block = first;
        if (block) {
            first = block->next;
            ++places;
        }
        return block;
    }
    bool keep(void* block)
    {
        if (!places && !makePlaces())
            return false;
        --places;
        first = new (block) Block{first};
        return true;
    }
    bool makePlaces();

    Block* first = nullptr;
    unsigned places = 0; // for more blocks
    bool wasUsed = false;
};
}

static constinit thread_local SpareBlocks spares;

// A thread that ends gives its blocks back. Texts that go after that leave none.
static void giveBack(void*)
{
    while (void* block = spares.take())
        std::free(block);
    spares.places = 0;
}

// The first text that goes may do so because memory is short. A thread_local object with a
// destructor would end the process then; this fails quietly.
[[gnu::noinline]] bool SpareBlocks::makePlaces()
{
#ifdef __SANITIZE_ADDRESS__ // finds uses of a text that is gone only when its memory is, too
    return false;
#endif
    static pthread_key_t atThreadEnd;
    static const bool hasKey = pthread_key_create(&atThreadEnd, giveBack) == 0;
    if (wasUsed || !hasKey || pthread_setspecific(atThreadEnd, this) != 0)
        return false;
    wasUsed = true;
    places = 64;
    return true;
}

// Kept out of line, like makePlaces, so that the quick ways stay short.
[[gnu::noinline]] static void* newBlock(std::size_t size)
{
    void* block;
    while (!(block = std::malloc(size))) {
        std::new_handler handler = std::get_new_handler();
        if (!handler)
            throw std::bad_alloc();
        handler();
    }
    return block;
}

void* IBuffer::operator new(std::size_t size, unsigned length)
{
    if (length > smallestRoom)
        return ::operator new(size + length + 1);
    void* spare = spares.take();
    return spare ? spare : newBlock(size + smallestRoom + 1);
}

// A buffer of any kind is plain memory: there is nothing to destroy.
void IBuffer::operator delete(IBuffer* buffer, std::destroying_delete_t)
{
    if (buffer->room != smallestRoom)
        ::operator delete(buffer);
    else if (!spares.keep(buffer))
        std::free(buffer);
}

IBuffer::IBuffer(unsigned length) : textLength(length), room(std::max(length, smallestRoom))
{
    contents()[length] = '\0';
}

IBuffer* IBuffer::allocate(unsigned length) const
{
    return length < lengthLimit ? new (length) IBuffer(length) : (overflow(), nullptr);
}
