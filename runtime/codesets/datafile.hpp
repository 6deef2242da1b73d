// The content of a small file, or its start, with a NUL behind it.
#pragma once
#include <stddef.h>

class DataFile
{
public:
    explicit DataFile(const char* path, size_t most = 1 << 20);
    ~DataFile();
    DataFile(const DataFile&) = delete;

    const char* content() const { return text; } // null when the file cannot be read
    size_t size() const { return length; }
    char* keep(); // to be freed by who takes it

private:
    char* text = nullptr;
    size_t length = 0;
};
