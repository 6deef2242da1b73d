# Flags that the run time needs, all of it or single sources.

# Link-time optimisation takes functions that have the names of the host's for those, and forgets which
# ones it was told not to know.
target_compile_options(runtel PRIVATE -fno-lto)

# These read whole words around a text's ends, and are what the compiler would turn their loops into.
# Only -O3 keeps the registers of their short loops out of memory.
set(plain_loops -O3 -falign-functions=64 -fno-builtin -fno-sanitize=all)
if(CMAKE_CXX_COMPILER_ID STREQUAL GNU)
    list(APPEND plain_loops -fno-tree-loop-distribute-patterns)
endif()
orvik_source_options("${plain_loops}" runtime/text/strings.cpp runtime/text/widestrings.cpp
    runtime/text/stringssse2.cpp runtime/text/stringsavx2.cpp)

# Registers from 16 on need no clearing afterwards, which would take longer than a short text.
if(CMAKE_CXX_COMPILER_ID STREQUAL GNU)
    foreach(number RANGE 15)
        list(APPEND plain_loops -ffixed-xmm${number})
    endforeach()
endif()
orvik_source_options("${plain_loops}" runtime/text/stringsavx512.cpp)

# The compiler takes for granted that functions of these names get no null pointer.
foreach(name fputc fputs fwrite puts printf fprintf vprintf vfprintf sprintf vsprintf snprintf vsnprintf
    scanf fscanf sscanf)
    target_compile_options(runtel PRIVATE -fno-builtin-${name})
endforeach()

# The interpreter of regular expressions gains a fifth, work on whole sets of characters far more. Its
# short loops take up to half as long again where the linker happens to put them across a border.
orvik_source_options("-O3;-falign-loops=32" runtime/regex/regexsearch.cpp
    runtime/regex/regexremembering.cpp runtime/regex/bracketlist.cpp)

# A program's signal handler may throw from where a fault happened. If the run time were ready for
# that at each access to memory, its loops would take up to a third longer.
get_target_property(sources runtel SOURCES)
set_property(SOURCE ${sources} APPEND PROPERTY COMPILE_OPTIONS -fexceptions -fno-non-call-exceptions)
