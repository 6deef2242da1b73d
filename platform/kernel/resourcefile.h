// A file of resources alone, NAME.res. Numbers are stored lowest byte first.
#pragma once
#include <stdint.h>

enum : uint32_t { RESOURCE_FILE_MAGIC = 0x5345524F }; // "ORES"
enum : uint32_t { RESOURCE_FILE_VERSION = 1 };

struct ResourceFileHeader
{
    uint32_t magic;
    uint32_t version;
    uint32_t count; // of the entries that follow
    uint32_t reserved;
};

struct ResourceFileEntry
{
    uint32_t kind; // a ResourceKind
    uint32_t number;
    uint32_t offset; // of the data from the start of the file
    uint32_t size;
};
