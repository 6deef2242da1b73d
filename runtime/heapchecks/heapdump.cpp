// Lists of the blocks that the debug functions have handed out.
#include "runtime/core/messages.hpp"
#include "runtime/core/numbertext.hpp"
#include "runtime/heapchecks/debugcheck.hpp"
#include "runtime/memory/debugblock.hpp"
#include "runtime/memory/threadheap.hpp"
#include <string.h>

// The names count up from 162 to 167, so a name put in between would shift the message numbers
// behind it.
enum : int {
    MESSAGE_RULE = 162,
    MESSAGE_TITLE,
    MESSAGE_END,
    MESSAGE_BLOCK,
    MESSAGE_ORIGIN,
    MESSAGE_CONTENTS,
};

static constexpr size_t PER_LINE = 16;

// "[41424300  20202020  ...  ABC.    ...    ]"
static void printLine(const char* bytes, size_t count)
{
    // The last byte's digits stand in columns 37 and 38; two blanks follow, then 16 characters
    // from column 41 and the bracket in column 57. The 3 places beyond END take bracket, newline
    // and NUL.
    constexpr size_t TEXT = 41, END = TEXT + PER_LINE;
    char line[END + 3];
    memset(line, ' ', END);
    line[0] = '[';
    // The count may exceed one line, and only the first 16 bytes are shown. A shorter last line
    // keeps its blanks, so the bracket stays in its column.
    for (size_t i = 0; i < count && i < PER_LINE; ++i) {
        unsigned char byte = bytes[i];
        // Each four bytes are followed by two more blanks: byte 5 goes to column 1 + 10 + 2 = 13.
        memcpy(line + 1 + 2 * i + 2 * (i / 4), NumberText::hex(byte, 2), 2);
        line[TEXT + i] = byte < ' ' || byte > '~' ? '.' : byte;
    }
    memcpy(line + END, "]\n", 3);
    printText(line);
}

static void printContents(const char* bytes, size_t count)
{
    size_t indent = printMessageStart(MESSAGE_CONTENTS);
    for (size_t done = 0; done < count; done += PER_LINE) {
        // The first line stands behind the message's own start; later ones get as many blanks so
        // that the columns line up.
        for (size_t i = 0; done && i < indent; ++i)
            printText(" ");
        printLine(bytes + done, count - done);
    }
}

static void print(DebugRecord& record, int bytes)
{
    size_t size = record.size();
    printMessage(MESSAGE_RULE);
    // The size is passed off as an address to have it printed in that form too, beside the decimal
    // one.
    printMessage(MESSAGE_BLOCK, NumberText::address(record.memory()),
                 NumberText::address(reinterpret_cast<void*>(size)), NumberText::decimal(size));
    printMessage(MESSAGE_ORIGIN, NumberText::decimal(record.line), record.file ? record.file : "");
    // A negative number asks for the whole block. Of 100 bytes, 32 shows 32, while -1 and 500 show
    // all 100; 0 leaves the contents out.
    size_t shown = bytes < 0 || size_t(bytes) > size ? size : bytes;
    if (shown)
        printContents(record.memory(), shown);
    // Set by full dumps too, so a delta dump afterwards lists only blocks allocated since.
    record.dumped = 'Y';
}

enum DumpKind { DUMP_ALL, DUMP_DELTA };

static void dump(CrtHeap* heap, int bytes, DumpKind kind, const SourcePlace& call = {})
{
    // Damage ends the program here, before the loop below follows the links between the records.
    // If the call names a file, the heap also remembers it as its last check.
    checkAlways(heap, call);
    printMessage(MESSAGE_RULE);
    printMessage(MESSAGE_TITLE);
    eachPart(*heap, [=](CrtHeap& part) {
        // Goes from record to older record, so the newest block of each part is listed first.
        for (DebugRecord* record = part.debugRecords; record; record = record->older)
            if (kind == DUMP_ALL || record->dumped == 'N')
                print(*record, bytes);
        return 0;
    });
    printMessage(MESSAGE_RULE);
    printMessage(MESSAGE_END);
    printMessage(MESSAGE_RULE);
}

void __udump_allocated(CrtHeap* heap, int bytes) { dump(heap, bytes, DUMP_ALL); }
void __udump_allocated_delta(CrtHeap* heap, int bytes) { dump(heap, bytes, DUMP_DELTA); }
void _udump_allocated(CrtHeap* heap, int bytes, const char* file, size_t line)
{
    dump(heap, bytes, DUMP_ALL, {file, line});
}
void _udump_allocated_delta(CrtHeap* heap, int bytes, const char* file, size_t line)
{
    dump(heap, bytes, DUMP_DELTA, {file, line});
}

void __dump_allocated(int bytes) { __udump_allocated(_udefault(nullptr), bytes); }
// The marks are in the records themselves, so it does not matter which function made the earlier
// dump of the same heap.
void __dump_allocated_delta(int bytes) { __udump_allocated_delta(_udefault(nullptr), bytes); }
void _dump_allocated(int bytes, const char* file, size_t line)
{
    _udump_allocated(_udefault(nullptr), bytes, file, line);
}
void _dump_allocated_delta(int bytes, const char* file, size_t line)
{
    _udump_allocated_delta(_udefault(nullptr), bytes, file, line);
}

// The tiled heap is fixed here, while the functions above ask _udefault for the heap at each call.
void __tdump_allocated(int bytes) { __udump_allocated(&tiledHeap, bytes); }
void __tdump_allocated_delta(int bytes) { __udump_allocated_delta(&tiledHeap, bytes); }
void _tdump_allocated(int bytes, const char* file, size_t line)
{
    _udump_allocated(&tiledHeap, bytes, file, line);
}
void _tdump_allocated_delta(int bytes, const char* file, size_t line)
{
    _udump_allocated_delta(&tiledHeap, bytes, file, line);
}
