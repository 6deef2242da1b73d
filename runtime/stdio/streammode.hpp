// How a stream is to be opened: its mode, as in "rb+, blksize=8192", and its name, as in
// "dd:input", for which an environment variable has a file and options.
#pragma once
#include "platform/kernel/files.h"

// Sets errno and answers false.
bool refuse(int error);

enum StreamKind : uint8_t { ANY_FILE, MEMORY_FILE };

// Sizes are checked; streams of bytes only use the block size, for their buffer.
struct RecordSizes
{
    enum : long { NOT_GIVEN = -1, LONGEST = 32760 };
    bool isValid(long most) const; // false with errno set

    long block = NOT_GIVEN;
    long record = NOT_GIVEN;
};

struct StreamMode
{
    bool parse(const char* text); // false with errno set

    bool isText = true;
    StreamKind kind = ANY_FILE;
    uint8_t access = 0; // bits of StreamAccess
    RecordSizes sizes;
    bool hasVariableRecords = false;
};

enum NameOptions : bool { WITHOUT_OPTIONS, WITH_OPTIONS };

struct StreamName
{
    StreamName() = default;
    ~StreamName();
    StreamName(const StreamName&) = delete;
    bool parse(const char* name, NameOptions options); // false with errno set

    char* ddName = nullptr;   // null for a plain name (owned)
    char* fileName = nullptr; // (owned)
    RecordSizes sizes;
    uint32_t share = DENY_WRITE;
    bool isMemory = false;
    bool writesThrough = false;
};
