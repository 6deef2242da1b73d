#include "runtime/files/memoryfile.hpp"
#include <malloc.h>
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

void addMemoryFile(MemoryFile* file)
{
    file->older = newest;
    if (newest)
        newest->newer = file;
    newest = file;
}

void removeMemoryFile(MemoryFile* file)
{
    (file->newer ? file->newer->older : newest) = file->older;
    if (file->older)
        file->older->newer = file->newer;
    file->destroy();
}

MemoryFile* MemoryFile::make(const char* name)
{
    auto* file = static_cast<MemoryFile*>(_ucalloc(_reg_heap, 1, sizeof(MemoryFile)));
    if (!file)
        return nullptr;
    file->name = static_cast<char*>(_umalloc(_reg_heap, strlen(name) + 1));
    if (file->name && file->addBlock()) {
        strcpy(file->name, name);
        return file;
    }
    file->destroy();
    return nullptr;
}

void MemoryFile::destroy()
{
    while (MemoryBlock* block = first) {
        first = block->next;
        free(block);
    }
    free(name);
    free(this);
}

bool MemoryFile::addBlock()
{
    auto* block = static_cast<MemoryBlock*>(_ucalloc(_reg_heap, 1, sizeof(MemoryBlock)));
    if (!block)
        return false;
    block->previous = last;
    block->start = last ? last->start + MemoryBlock::SIZE : 0;
    (last ? last->next : first) = block;
    last = block;
    lastSize = 0;
    return true;
}

void MemoryFile::clear()
{
    while (last != first) {
        last = last->previous;
        free(last->next);
    }
    *first = {};
    lastSize = 0;
}

bool MemoryFile::owns(const MemoryBlock* block) const
{
    const MemoryBlock* own = first;
    while (own && own != block)
        own = own->next;
    return own;
}

size_t MemoryFile::read(MemoryPlace& place, char* to, size_t size)
{
    size_t left = size;
    while (left > 0) {
        size_t filled = place.block == last ? lastSize : size_t{MemoryBlock::SIZE};
        if (place.offset >= filled) {
            if (place.block == last)
                break;
            place = {place.block->next, 0};
            continue;
        }
        size_t piece = filled - place.offset < left ? filled - place.offset : left;
        memcpy(to, place.block->data + place.offset, piece);
        place.offset += piece;
        to += piece;
        left -= piece;
    }
    return size - left;
}

size_t MemoryFile::write(MemoryPlace& place, const char* from, size_t size)
{
    size_t left = size;
    while (left > 0) {
        size_t room = MemoryBlock::SIZE - place.offset;
        if (room == 0) {
            if (place.block == last && !addBlock())
                break;
            place = {place.block->next, 0};
            continue;
        }
        size_t piece = room < left ? room : left;
        memcpy(place.block->data + place.offset, from, piece);
        place.offset += piece;
        from += piece;
        left -= piece;
        if (place.block == last && place.offset > lastSize)
            lastSize = place.offset;
    }
    return size - left;
}

bool MemoryFile::find(size_t position, bool mayGrow, MemoryPlace& place)
{
    if (!mayGrow && position > size())
        return false;
    MemoryBlock* block = position > last->start ? last : first;
    position -= block->start;
    for (; position > MemoryBlock::SIZE; position -= MemoryBlock::SIZE) {
        if (block == last) {
            if (!addBlock())
                return false;
        }
        block = block->next;
    }
    if (block == last && position > lastSize)
        lastSize = position;
    place = {block, position};
    return true;
}
