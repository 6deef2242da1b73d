/* Heaps: a program's own, their statistics, walks and checks, and the debug functions. */
#ifndef ORVIK_MALLOC_H
#define ORVIK_MALLOC_H
#include <_bind.h>
#include <stdlib.h>
_RT_BEGIN

/* Neither this nor _mheap reads what the block holds. */
size_t _msize(const void* block) _RT(_msize) __attribute__((__access__(__none__, 1)));

typedef struct CrtHeap CrtHeap;

/* The heap behind malloc, unless the thread has chosen another with _udefault. */
extern CrtHeap* const _reg_heap _RT(_reg_heap);

/* Kinds of heaps for _ucreate. A shared heap lies in memory that other processes use too. */
#define _UHEAP_TILED 1
#define _UHEAP_SHARED 2
#define _UHEAP_REGULAR 4

/* Gives memory to a heap that has run out: at least *size bytes, and may say more. *clean tells
   whether all of it is zero. The heap is locked meanwhile, as it is while the second function takes
   memory back. So neither may touch a window, whose thread may be waiting for the heap. */
typedef void* (*_ugetmore_t)(CrtHeap* heap, size_t* size, int* clean);
typedef void (*_urelease_t)(CrtHeap* heap, void* memory, size_t size);

/* A heap needs 256 bytes of the memory for itself. */
CrtHeap* _ucreate(void* memory, size_t size, int clean, unsigned kind, _ugetmore_t getmore,
                  _urelease_t release) _RT(_ucreate);
CrtHeap* _uaddmem(CrtHeap* heap, void* memory, size_t size, int clean) _RT(_uaddmem);
int _udestroy(CrtHeap* heap, int force) _RT(_udestroy);
int _uopen(CrtHeap* heap) _RT(_uopen);
int _uclose(CrtHeap* heap) _RT(_uclose);
CrtHeap* _udefault(CrtHeap* heap) _RT(_udefault);
CrtHeap* _mheap(const void* block) _RT(_mheap) __attribute__((__access__(__none__, 1)));

void* _umalloc(CrtHeap* heap, size_t size) _RT(_umalloc) __attribute__((__malloc__));
void* _ucalloc(CrtHeap* heap, size_t count, size_t size) _RT(_ucalloc) __attribute__((__malloc__));

/* Gives segments that are all free back. The run-time heap gives back the pages of other large free
   blocks, too. */
int _uheapmin(CrtHeap* heap) _RT(_uheapmin);
int _heapmin(void) _RT(_heapmin);

/* Keeps freed blocks of some sizes at hand. With bit 0 of the second option _uheapmin leaves them
   alone. The run-time heap does so anyway. */
int _upool(CrtHeap* heap, size_t minimum, size_t maximum, unsigned option1, unsigned option2)
    _RT(_upool);
int _uflush(CrtHeap* heap, size_t size) _RT(_uflush);

typedef struct
{
    size_t _total;
    size_t _used;
    int _tiled;
    int _shared;
    size_t _largest_free;
    size_t _allocations;
    size_t _frees;
    size_t _pool_minimum;
    size_t _pool_maximum;
    size_t _pooled;
    size_t _pool_allocations;
    size_t _pool_frees;
} _ustats_t;
int _ustats(CrtHeap* heap, _ustats_t* statistics) _RT(_ustats);

/* Walks and checks */
#define _UHEAP_SOUND 0
#define _UHEAP_EMPTY 1
#define _UHEAP_DAMAGED 2
#define _UHEAP_INVALID 3 /* not a heap, or destroyed */
#define _UBLOCK_FREE 4
#define _UBLOCK_USED 5
/* Called for each block. The file is that of a debug block, or null. Another answer than 0 ends the
   walk. The heap is locked meanwhile: a visitor that allocates, frees, forks or begins another walk
   waits for ever. */
typedef int (*_uvisitor_t)(const void* block, size_t size, int kind, int status, const char* file,
                           size_t line);
int _uheap_walk(CrtHeap* heap, _uvisitor_t visitor) _RT(_uheap_walk);
int _uheapchk(CrtHeap* heap) _RT(_uheapchk);
int _uheapset(CrtHeap* heap, unsigned fill) _RT(_uheapset);
int _heap_walk(_uvisitor_t visitor) _RT(_heap_walk);
int _heapchk(void) _RT(_heapchk);
int _heapset(unsigned fill) _RT(_heapset);

/* The tiled heap. Addresses need no tiles any more; its large blocks go back when they are freed.
 */
void* _tmalloc(size_t size) _RT(_tmalloc) __attribute__((__malloc__));
void* _tcalloc(size_t count, size_t size) _RT(_tcalloc) __attribute__((__malloc__));
void* _trealloc(void* block, size_t size) _RT(_trealloc);
void _tfree(void* block) _RT(_tfree);
int _theapmin(void) _RT(_theapmin);

/* The debug functions keep the file and line of each request, guard the block's end, and check the
   heap at every call. A fault is reported and ends the program. The variable KWT7_HEAP_SKIP="n,m"
   makes them check only at every nth call, after the first m. free and realloc take their blocks
   too. */
void* _debug_calloc(size_t count, size_t size, const char* file, size_t line) _RT(_debug_calloc);
void* _debug_realloc(void* block, size_t size, const char* file, size_t line) _RT(_debug_realloc);
int _debug_heapmin(const char* file, size_t line) _RT(_debug_heapmin);
void* _debug_umalloc(CrtHeap* heap, size_t size, const char* file, size_t line) _RT(_debug_umalloc);
void* _debug_ucalloc(CrtHeap* heap, size_t count, size_t size, const char* file, size_t line)
    _RT(_debug_ucalloc);
int _debug_uheapmin(CrtHeap* heap, const char* file, size_t line) _RT(_debug_uheapmin);
void* _debug_tmalloc(size_t size, const char* file, size_t line) _RT(_debug_tmalloc);
void* _debug_tcalloc(size_t count, size_t size, const char* file, size_t line) _RT(_debug_tcalloc);
void* _debug_trealloc(void* block, size_t size, const char* file, size_t line) _RT(_debug_trealloc);
void _debug_tfree(void* block, const char* file, size_t line) _RT(_debug_tfree);
int _debug_theapmin(const char* file, size_t line) _RT(_debug_theapmin);

/* Checks of a whole heap */
void __uheap_check(CrtHeap* heap) _RT(__uheap_check);
void _uheap_check(CrtHeap* heap, const char* file, size_t line) _RT(_uheap_check);
void __heap_check(void) _RT(__heap_check);
void _heap_check(const char* file, size_t line) _RT(_heap_check);
void __theap_check(void) _RT(__theap_check);
void _theap_check(const char* file, size_t line) _RT(_theap_check);

/* Lists the debug blocks with so many of their bytes, all with a negative number. The "delta" forms
   leave out what was listed before. */
void __udump_allocated(CrtHeap* heap, int bytes) _RT(__udump_allocated);
void _udump_allocated(CrtHeap* heap, int bytes, const char* file, size_t line)
    _RT(_udump_allocated);
void __udump_allocated_delta(CrtHeap* heap, int bytes) _RT(__udump_allocated_delta);
void _udump_allocated_delta(CrtHeap* heap, int bytes, const char* file, size_t line)
    _RT(_udump_allocated_delta);
void __dump_allocated(int bytes) _RT(__dump_allocated);
void _dump_allocated(int bytes, const char* file, size_t line) _RT(_dump_allocated);
void __dump_allocated_delta(int bytes) _RT(__dump_allocated_delta);
void _dump_allocated_delta(int bytes, const char* file, size_t line) _RT(_dump_allocated_delta);
void __tdump_allocated(int bytes) _RT(__tdump_allocated);
void _tdump_allocated(int bytes, const char* file, size_t line) _RT(_tdump_allocated);
void __tdump_allocated_delta(int bytes) _RT(__tdump_allocated_delta);
void _tdump_allocated_delta(int bytes, const char* file, size_t line) _RT(_tdump_allocated_delta);

/* For debuggers: with the variable KWT7XDBG set, reports are kept here instead of being printed. */
typedef struct
{
    int _message;
    int _insert_count;
    char _insert1[64];
    char _insert2[260];
    char _insert3[16];
    char _insert4[16];
} _heap_report_t;
typedef struct
{
    const _heap_report_t* _reports; /* up to the first without a message */
    int _active;
    int _sound;
    int _busy; /* a lock was held; nothing was checked */
} _heap_status_t;
const _heap_status_t* _xdbg_heap_check(void) _RT(_xdbg_heap_check);

_RT_END
#endif
