// Files that media are read from and written to. These answer a MediaError.
#pragma once
#include <functional>
#include <memory>
#include <stdint.h>
#include <stdio.h>

struct FileCloser
{
    void operator()(FILE* file) const { fclose(file); }
};
using File = std::unique_ptr<FILE, FileCloser>;

// Whatever is no ordinary file counts as damaged; a pipe would keep its reader waiting.
uint32_t openMediaFile(const char* path, File& file, uint64_t& size);
// The file under that name is the old one or the new one, never half of it. Who has opened the old
// one goes on reading it.
uint32_t replaceFile(const char* path, const std::function<bool(FILE*)>& write);
