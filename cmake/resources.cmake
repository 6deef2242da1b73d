# add_resources(target file.resdef) compiles resources and puts them into a program or library. The
# file may include the headers of the target's sources, for the numbers that both use.
function(add_resources target source)
    if(NOT source MATCHES "\\.resdef$") # all else that the preprocessor names is a header
        message(FATAL_ERROR "The name of a resource file ends in .resdef, unlike ${source}")
    endif()
    cmake_path(ABSOLUTE_PATH source)
    cmake_path(GET source STEM name)
    set(compiled ${CMAKE_CURRENT_BINARY_DIR}/${target}_${name})
    set(includes $<TARGET_PROPERTY:${target},INCLUDE_DIRECTORIES>)
    set(definitions $<TARGET_PROPERTY:${target},COMPILE_DEFINITIONS>)
    add_custom_command(OUTPUT ${compiled}.res
        COMMAND ${CMAKE_CXX_COMPILER} -E -x c++ -std=c++20
            "$<$<BOOL:${includes}>:-I$<JOIN:${includes},;-I>>"
            "$<$<BOOL:${definitions}>:-D$<JOIN:${definitions},;-D>>"
            -MD -MF ${compiled}.d -MQ ${compiled}.res -o ${compiled}.i ${source}
        COMMAND orvik::mkres -d ${compiled}.d ${compiled}.i ${compiled}.res
        DEPENDS ${source} orvik::mkres
        DEPFILE ${compiled}.d
        COMMENT "Compiling resources ${name}"
        COMMAND_EXPAND_LISTS VERBATIM)

    string(MAKE_C_IDENTIFIER enterResources_${target}_${name} entry)
    configure_file(${CMAKE_CURRENT_FUNCTION_LIST_DIR}/resources.cpp.in ${compiled}.cpp @ONLY)
    set_source_files_properties(${compiled}.cpp PROPERTIES
        OBJECT_DEPENDS ${compiled}.res COMPILE_OPTIONS -fno-lto)
    target_sources(${target} PRIVATE ${compiled}.cpp)
    # Works whether the target's other libraries are named with PRIVATE or without.
    set_property(TARGET ${target} APPEND PROPERTY LINK_LIBRARIES orvik::platform_kernel)
    get_target_property(type ${target} TYPE)
    if(type MATCHES "^(STATIC|OBJECT)_LIBRARY$")
        # Of static libraries, the linker takes only what it is asked for.
        set_property(TARGET ${target} APPEND PROPERTY INTERFACE_LINK_LIBRARIES
            -Wl,-u,${entry} $<LINK_ONLY:orvik::platform_kernel>)
    endif()
endfunction()
