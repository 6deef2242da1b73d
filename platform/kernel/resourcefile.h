// Compiled resources, as they lie in a file NAME.res and inside programs and libraries. Numbers are
// stored lowest byte first. The entries are sorted by kind, then by number.
//
// The data of an entry holds these values one after the other, without gaps. The figures in
// brackets are bits; a text is its length (16) and its UTF-8 bytes, a block its length (32) and
// its bytes.
//
//   string, message   the bytes of the text alone
//   menu              item count (16); of each item style, attribute, id, bitmap id and id of its
//                     submenu's default item (16 each), text, and the submenu as one more menu if
//                     the style says that there is one
//   accelerators      an AcceleratorTable
//   dialog            style, FrameCreationFlag bits (32 each), 1 when measured in pels (16), x, y,
//                     cx, cy (32 each), title, presentation parameters as a block; item count (16);
//                     of each item class (32), class name when that is 0, id (16), style, x, y, cx,
//                     cy (32 each), text, picture id (16), presentation parameters and control data
//                     as blocks
//   pointer, bitmap   see resourcepicture.h
//   help table        frame count (16); of each frame its id, its general panel and an item count
//                     (16 each), of each item its id and panel (16 each)
//   data              as the program knows it
#pragma once
#include <stdint.h>

constexpr uint32_t RESOURCE_FILE_MAGIC = 0x5345524F; // "ORES"
constexpr uint32_t RESOURCE_FILE_VERSION = 1;
constexpr uint32_t RESOURCE_ALIGNMENT = 8;
constexpr int DEEPEST_SUBMENU = 20;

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
    uint32_t offset; // of the data from the start of the file, a multiple of RESOURCE_ALIGNMENT
    uint32_t size;
};
