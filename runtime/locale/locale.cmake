# The tables of wide characters are made from what the host knows of them.
add_executable(makeclasses runtime/locale/tables/makeclasses.cpp)
target_link_libraries(makeclasses PRIVATE orvik_flags)
set(tables ${CMAKE_BINARY_DIR}/runtime)
add_custom_command(OUTPUT ${tables}/unicodetables.inc
    COMMAND ${CMAKE_COMMAND} -E make_directory ${tables}
    COMMAND makeclasses > ${tables}/unicodetables.inc
    DEPENDS makeclasses VERBATIM)
target_sources(runtel PRIVATE ${tables}/unicodetables.inc)
target_include_directories(runtel PRIVATE ${tables})

# Locale modules, each with a name for either way to write its code set. "C" has only these.
add_custom_target(locales)
set(folder ${CMAKE_BINARY_DIR}/lib/orvik/locale)
file(GLOB sources CONFIGURE_DEPENDS runtime/locale/modules/*.cpp)
foreach(source ${sources})
    get_filename_component(name ${source} NAME_WE)
    if(name STREQUAL instantiate)
        continue()
    endif()
    string(TOUPPER ${name} file)
    add_library(locale_${name} MODULE ${source} runtime/locale/modules/instantiate.cpp)
    set_target_properties(locale_${name} PROPERTIES PREFIX "" OUTPUT_NAME ${file} SUFFIX .LCL
        LIBRARY_OUTPUT_DIRECTORY ${folder} BUILD_WITH_INSTALL_RPATH ON INSTALL_RPATH $ORIGIN/../..)
    target_compile_options(locale_${name} PRIVATE -fvisibility=hidden)
    target_link_libraries(locale_${name} PRIVATE runtel c_headers orvik_flags)
    add_dependencies(locales locale_${name})
    file(MAKE_DIRECTORY ${folder}/${file})
    file(CREATE_LINK ../${file}.LCL ${folder}/${file}/UTF-8.LCL SYMBOLIC)
    file(CREATE_LINK ../${file}.LCL ${folder}/${file}/UTF8.LCL SYMBOLIC)
endforeach()
install(DIRECTORY ${folder} DESTINATION ${CMAKE_INSTALL_LIBDIR}/orvik)
