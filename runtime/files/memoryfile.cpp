/*
 * Holds the data of each file in zeroed blocks of 4088 bytes, reached through a table that doubles
 * when it is full. Files that can be found are linked from the newest to the oldest. A file comes
 * from make and is found once addMemoryFile has linked it; write lets it grow block by block
 * through growTo and addBlock, and read stops at its size. removeMemoryFile unlinks it and frees
 * everything.
 */
#include "runtime/files/memoryfile.hpp"
#include "runtime/core/crtlocaldata.hpp"
#include <malloc.h>
#include <stdlib.h>
#include <string.h>

static constinit MemoryFile* newest = nullptr;

// Empty names belong to temporary files, which nobody finds.
MemoryFile* findMemoryFile(const char* name)
{
    MemoryFile* file = *name ? newest : nullptr;
    while (file && strcmp(file->name, name) != 0)
        file = file->older;
    return file;
}

// Expects newer to be null, as make leaves it. Equal names are not refused; a search then meets
// the newest first.
void addMemoryFile(MemoryFile* file)
{
    file->older = newest;
    if (newest)
        newest->newer = file;
    newest = file;
}

// Only for a file in the list: without a newer neighbour it is taken for the newest, and the
// list's head is changed. One that was never added goes through destroy instead. The uses are not
// looked at here.
void removeMemoryFile(MemoryFile* file)
{
    (file->newer ? file->newer->older : newest) = file->older;
    if (file->older)
        file->older->newer = file->newer;
    file->destroy();
}

MemoryFile* MemoryFile::make(const char* name)
{
    // The zeroed memory gives an empty file with null pointers, so destroy also works on one whose
    // name found no room.
    auto* file = static_cast<MemoryFile*>(_ucalloc(_reg_heap, 1, sizeof(MemoryFile)));
    if (!file)
        return nullptr;
    file->name = static_cast<char*>(_umalloc(_reg_heap, strlen(name) + 1));
    if (file->name) {
        strcpy(file->name, name);
        return file;
    }
    file->destroy();
    return nullptr;
}

void MemoryFile::destroy()
{
    clear();
    free(blocks);
    free(name);
    free(this);
}

// The table itself stays for the next blocks; only destroy frees it.
void MemoryFile::clear()
{
    while (blockCount > 0)
        free(blocks[--blockCount]);
    size = 0;
}

bool MemoryFile::addBlock()
{
    if (blockCount == blockLimit) {
        const OwnMemory scope;
        const size_t limit = blockLimit ? 2 * blockLimit : 16;
        auto* larger = static_cast<char**>(realloc(blocks, limit * sizeof *blocks));
        if (!larger)
            return false;
        blocks = larger;
        blockLimit = limit;
    }
    auto* block = static_cast<char*>(_ucalloc(_reg_heap, 1, BLOCK_SIZE));
    if (!block)
        return false;
    blocks[blockCount++] = block;
    return true;
}

// If memory runs out, the size stays as it was, and blocks already added are kept for a later try.
// A size of 5000 needs two blocks.
bool MemoryFile::growTo(size_t newSize)
{
    while (blockCount * BLOCK_SIZE < newSize)
        if (!addBlock())
            return false;
    size = newSize;
    return true;
}

static size_t least(size_t one, size_t other) { return one < other ? one : other; }

size_t MemoryFile::read(size_t& position, char* to, size_t wanted) const
{
    size_t done = 0;
    while (done < wanted && position < size) {
        const size_t offset = position % BLOCK_SIZE;
        const size_t left = least(wanted - done, size - position);
        // No piece crosses a block's end: 200 bytes from position 4000 come as 88 and then 112.
        const size_t piece = least(left, BLOCK_SIZE - offset);
        memcpy(to + done, blocks[position / BLOCK_SIZE] + offset, piece);
        position += piece;
        done += piece;
    }
    return done;
}

size_t MemoryFile::write(size_t& position, const char* from, size_t given)
{
    size_t done = 0;
    while (done < given) {
        const size_t offset = position % BLOCK_SIZE;
        const size_t piece = least(given - done, BLOCK_SIZE - offset);
        // A position beyond the end is allowed: one byte at 10000 in an empty file first adds
        // three blocks. If that fails, the bytes already copied count and the position stands
        // behind them.
        if (position + piece > size && !growTo(position + piece))
            break;
        memcpy(blocks[position / BLOCK_SIZE] + offset, from + done, piece);
        position += piece;
        done += piece;
    }
    return done;
}
