# How the libraries, tests and benchmarks of this project are built. A folder's sources are found by
# looking, so that a new class is a new pair of files and nothing else.

set(ORVIK_INCLUDE_DIR ${CMAKE_INSTALL_INCLUDEDIR}/orvik)
# Libraries and modules of each version lie beside those of others: programs that are running, or were
# built earlier, keep theirs.
set(ORVIK_MODULES orvik-${PROJECT_VERSION})

add_library(orvik_flags INTERFACE)
target_compile_options(orvik_flags INTERFACE
    -Wall -Wextra -Wno-missing-field-initializers -fno-semantic-interposition -iquote${PROJECT_SOURCE_DIR})
if(CMAKE_CXX_COMPILER_ID STREQUAL GNU AND CMAKE_CXX_COMPILER_VERSION VERSION_LESS 13)
    target_compile_options(orvik_flags INTERFACE -Wno-restrict) # which finds fault with its own strings
endif()
if(CMAKE_CXX_COMPILER_ID STREQUAL Clang)
    # What only GNU compilers know, and what those don't warn of.
    target_compile_options(orvik_flags INTERFACE -Wno-unknown-attributes -Wno-unknown-warning-option
        -Wno-bitwise-instead-of-logical -Wno-delete-non-abstract-non-virtual-dtor -Wno-deprecated-declarations
        -Wno-format-security -Wno-self-assign-overloaded -Wno-unused-private-field)
endif()
if(ORVIK_STRICT)
    target_compile_options(orvik_flags INTERFACE -Werror)
endif()
if(ORVIK_SANITIZE)
    target_compile_options(orvik_flags INTERFACE
        -fsanitize=${ORVIK_SANITIZE} -fno-sanitize-recover=all -fno-omit-frame-pointer)
    target_link_options(orvik_flags INTERFACE -fsanitize=${ORVIK_SANITIZE})
endif()

# The C headers of the run time, with the flags that they need.
function(orvik_c_headers folder)
    add_library(c_headers INTERFACE)
    add_library(orvik::c_headers ALIAS c_headers)
    target_include_directories(c_headers BEFORE INTERFACE
        $<BUILD_INTERFACE:${PROJECT_SOURCE_DIR}/${folder}> $<INSTALL_INTERFACE:${ORVIK_INCLUDE_DIR}/c>)
    target_compile_options(c_headers INTERFACE -fshort-wchar -funsigned-char -U_FORTIFY_SOURCE
        -fno-builtin-printf -fno-builtin-fprintf -fno-builtin-sprintf
        -fno-builtin-vprintf -fno-builtin-vfprintf -fno-builtin-vsprintf -fno-builtin-fputs
        -fno-builtin-sin -fno-builtin-cos -fno-builtin-tan -fno-builtin-atan2 -fno-builtin-pow -fno-builtin-fmod
        -fno-builtin-toupper -fno-builtin-tolower
        -fno-builtin-exit -fno-builtin-malloc -fno-builtin-calloc -fno-builtin-realloc -fno-builtin-free
        -fno-builtin-scanf -fno-builtin-fscanf -fno-builtin-sscanf
        "SHELL:$<$<COMPILE_LANGUAGE:C,CXX>:-include _plainnames.h>"
        $<$<COMPILE_LANGUAGE:C>:-Werror=implicit-function-declaration>
        $<$<COMPILE_LANGUAGE:CXX>:-fnon-call-exceptions>
        $<$<COMPILE_LANG_AND_ID:CXX,Clang>:-Wno-pragmas>) # for members called like functions of the run time
    install(TARGETS c_headers EXPORT orvik)
    install(DIRECTORY ${folder}/ DESTINATION ${ORVIK_INCLUDE_DIR}/c FILES_MATCHING PATTERN "*.h")
endfunction()

# The headers of the run time's C++ streams, for programs with either C library. They bring the library
# that the streams are in, without what else it asks of a program, such as C++20.
function(orvik_stream_headers folder)
    add_library(stream_headers INTERFACE)
    add_library(orvik::stream_headers ALIAS stream_headers)
    target_include_directories(stream_headers INTERFACE
        $<BUILD_INTERFACE:${PROJECT_SOURCE_DIR}/${folder}> $<INSTALL_INTERFACE:${ORVIK_INCLUDE_DIR}/streams>)
    target_link_libraries(stream_headers INTERFACE $<LINK_ONLY:runtel>)
    install(TARGETS stream_headers EXPORT orvik)
    install(DIRECTORY ${folder}/ DESTINATION ${ORVIK_INCLUDE_DIR}/streams FILES_MATCHING PATTERN "*.h")
endfunction()

# The files and folders that match patterns. Brackets belong to the path that the project lies in.
function(orvik_glob result)
    set(patterns)
    foreach(pattern ${ARGN})
        cmake_path(ABSOLUTE_PATH pattern)
        string(REPLACE "[" "[[]" pattern ${pattern})
        list(APPEND patterns ${pattern})
    endforeach()
    file(GLOB found CONFIGURE_DEPENDS ${patterns})
    set(${result} ${found} PARENT_SCOPE)
endfunction()

# The folders of these names, where "folder/*" stands for the rooms of a folder. One that isn't there is
# an error.
function(orvik_folders result)
    set(folders)
    foreach(name ${ARGN})
        orvik_glob(places ${name})
        set(found)
        foreach(place ${places})
            if(IS_DIRECTORY ${place})
                list(APPEND found ${place})
            endif()
        endforeach()
        if(NOT found)
            message(FATAL_ERROR "There is no folder ${name}")
        endif()
        list(APPEND folders ${found})
    endforeach()
    set(${result} ${folders} PARENT_SCOPE)
endfunction()

# orvik_library(name [HIDDEN] [PUBLIC_HEADERS] FOLDERS ... [INTERNAL ...] [USES ...] [LINKS ...])
# HIDDEN shows nothing to other libraries but what a header marks. PUBLIC_HEADERS offers the headers
# of FOLDERS to programs; those of INTERNAL folders stay here. USES are libraries that the headers
# need, LINKS the ones that only the sources need.
function(orvik_library name)
    cmake_parse_arguments(ARG "HIDDEN;PUBLIC_HEADERS" "" "FOLDERS;INTERNAL;USES;LINKS" ${ARGN})
    orvik_folders(folders ${ARG_FOLDERS})
    orvik_folders(internal ${ARG_INTERNAL})
    set(sources)
    foreach(folder ${folders} ${internal})
        orvik_glob(found ${folder}/*.cpp ${folder}/*.c)
        list(APPEND sources ${found})
    endforeach()

    add_library(${name} SHARED ${sources})
    add_library(orvik::${name} ALIAS ${name})
    set_target_properties(${name} PROPERTIES
        VERSION ${PROJECT_VERSION} SOVERSION ${PROJECT_VERSION}
        INSTALL_RPATH $ORIGIN BUILD_WITH_INSTALL_RPATH ON)
    target_link_libraries(${name} PUBLIC ${ARG_USES} PRIVATE ${ARG_LINKS} $<BUILD_INTERFACE:orvik_flags>)
    target_link_options(${name} PRIVATE -Wl,-z,defs)
    # Each has few bytes for a thread, found without a call.
    target_compile_options(${name} PRIVATE -ftls-model=initial-exec)
    if(ARG_HIDDEN)
        target_compile_options(${name} PRIVATE -fvisibility=hidden)
        target_link_options(${name} PRIVATE -Wl,--version-script=${PROJECT_SOURCE_DIR}/cmake/hidden.map)
    else()
        # Whatever a project around this one hides of its own.
        set_property(TARGET ${name} PROPERTY CXX_VISIBILITY_PRESET)
        set_property(TARGET ${name} PROPERTY VISIBILITY_INLINES_HIDDEN)
    endif()
    if(ARG_PUBLIC_HEADERS)
        foreach(folder ${folders})
            target_include_directories(${name} PUBLIC $<BUILD_INTERFACE:${folder}>)
            orvik_glob(headers ${folder}/*.hpp)
            install(FILES ${headers} DESTINATION ${ORVIK_INCLUDE_DIR})
            set_property(GLOBAL APPEND PROPERTY ORVIK_HEADERS ${headers})
        endforeach()
        target_include_directories(${name} PUBLIC $<INSTALL_INTERFACE:${ORVIK_INCLUDE_DIR}>)
        target_compile_features(${name} INTERFACE cxx_std_20)
    endif()
    install(TARGETS ${name} EXPORT orvik)
endfunction()

# orvik_source_options(options source ...) compiles single sources with flags of their own.
function(orvik_source_options options)
    foreach(source ${ARGN})
        if(NOT EXISTS ${CMAKE_CURRENT_SOURCE_DIR}/${source})
            message(FATAL_ERROR "There is no source ${source}")
        endif()
    endforeach()
    set_source_files_properties(${ARGN} PROPERTIES COMPILE_OPTIONS "${options}")
endfunction()

# A header of the layer that the library's own headers show to programs. It keeps its path.
function(orvik_public_header library header)
    get_filename_component(folder ${header} DIRECTORY)
    target_include_directories(${library} PUBLIC $<BUILD_INTERFACE:${PROJECT_SOURCE_DIR}>)
    install(FILES ${header} DESTINATION ${ORVIK_INCLUDE_DIR}/${folder})
endfunction()

# All that programs load while they run.
add_custom_target(orvik_modules)

# orvik_module(name [FOLDERS ...] [LINKS ...]) makes one of the sources and resources in these folders.
# It lies in the folder ORVIK_MODULES beside the libraries, with its name in capital letters.
function(orvik_module name)
    cmake_parse_arguments(ARG "" "" "FOLDERS;LINKS" ${ARGN})
    add_library(${name} MODULE)
    orvik_folders(folders ${ARG_FOLDERS})
    foreach(folder ${folders})
        orvik_glob(sources ${folder}/*.cpp)
        target_sources(${name} PRIVATE ${sources})
        orvik_glob(resources ${folder}/*.resdef)
        foreach(file ${resources})
            add_resources(${name} ${file})
        endforeach()
    endforeach()

    string(TOUPPER ${name} file)
    set_target_properties(${name} PROPERTIES PREFIX "" OUTPUT_NAME ${file} LINKER_LANGUAGE CXX
        LIBRARY_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR}/lib/${ORVIK_MODULES} INSTALL_RPATH $ORIGIN/..)
    target_include_directories(${name} PRIVATE ${PROJECT_SOURCE_DIR}) # for resources
    target_compile_options(${name} PRIVATE -fvisibility=hidden)
    target_link_libraries(${name} PRIVATE ${ARG_LINKS} orvik_flags)
    install(TARGETS ${name} DESTINATION ${CMAKE_INSTALL_LIBDIR}/${ORVIK_MODULES})
    add_dependencies(orvik_modules ${name})
endfunction()

# What find_package(orvik) reads.
function(orvik_install_package)
    set(folder ${CMAKE_INSTALL_LIBDIR}/cmake/orvik)
    install(EXPORT orvik NAMESPACE orvik:: DESTINATION ${folder} FILE orvikTargets.cmake)
    install(FILES cmake/orvikConfig.cmake cmake/resources.cmake cmake/resources.cpp.in DESTINATION ${folder})
    include(CMakePackageConfigHelpers)
    write_basic_package_version_file(${PROJECT_BINARY_DIR}/orvikConfigVersion.cmake COMPATIBILITY SameMajorVersion)
    install(FILES ${PROJECT_BINARY_DIR}/orvikConfigVersion.cmake DESTINATION ${folder})
endfunction()

# Tests press English letters, whatever the user speaks. Leaks of the host's libraries are listed;
# ours never are.
set(ORVIK_TEST_ENVIRONMENT LC_ALL= LC_MESSAGES= LANG=
    LSAN_OPTIONS=suppressions='${PROJECT_SOURCE_DIR}/tests/known_leaks':print_suppressions=0)

# orvik_tests(folder library ...) makes one test program of every source in tests/folder
# and its rooms. What lies in "parts" belongs to other programs.
function(orvik_tests folder)
    orvik_folders(place ${folder})
    orvik_glob(sources ${place}/*.cpp ${place}/*/*.cpp)
    foreach(source ${sources})
        cmake_path(RELATIVE_PATH source)
        if(source MATCHES /parts/)
            continue()
        endif()
        get_filename_component(name ${source} NAME_WE)
        string(REPLACE "/" "_" program "test_${folder}_${name}")
        add_executable(${program} ${source})
        target_link_libraries(${program} PRIVATE ${ARGN} check orvik_flags)
        add_dependencies(${program} needed_by_tests)
        add_test(NAME ${folder}/${name} COMMAND ${program})
        set_tests_properties(${folder}/${name} PROPERTIES TIMEOUT 300 ENVIRONMENT "${ORVIK_TEST_ENVIRONMENT}")
    endforeach()
endfunction()
