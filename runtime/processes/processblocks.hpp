// The texts that a new program is started with.
#pragma once
#include <stddef.h>

// Memory that goes with its scope.
class ProcessBlock
{
public:
    ProcessBlock() = default;
    ~ProcessBlock();
    ProcessBlock(const ProcessBlock&) = delete;
    operator const char*() const { return memory; }

    // These make the text. False with errno set without memory.

    // The first argument, or the program where that is missing, a NUL, the others joined by blanks,
    // two NULs.
    bool joinArguments(const char* const* arguments, const char* program);
    // Each entry with its NUL, and one more NUL. Null stands for the process's own environment.
    bool joinEnvironment(const char* const* entries);

private:
    bool join(const char* const* entries);
    bool allocate(size_t size);
    char* memory = nullptr;
};
