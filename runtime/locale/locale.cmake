# Tables of wide characters: their classes as the host knows them, and their orders.
set(tables ${PROJECT_BINARY_DIR}/runtime)
file(MAKE_DIRECTORY ${tables})
function(make_table file program)
    add_custom_command(OUTPUT ${tables}/${file} COMMAND ${program} ${ARGN} > ${tables}/${file}
        DEPENDS ${program} VERBATIM)
endfunction()
foreach(program makeclasses makeorder)
    add_executable(${program} runtime/locale/tables/${program}.cpp)
    target_link_libraries(${program} PRIVATE orvik_flags)
endforeach()
make_table(unicodetables.inc makeclasses)
make_table(letterorder.inc makeorder letters)
make_table(japaneseorder.inc makeorder japanese)
make_table(spanishorder.inc makeorder spanish)
target_sources(runtel PRIVATE ${tables}/unicodetables.inc ${tables}/letterorder.inc)
target_include_directories(runtel PRIVATE ${tables})

# Locale modules lie in a folder for each language, named after their code set in each way to write it.
add_custom_target(locales)
set(folder ${PROJECT_BINARY_DIR}/lib/${ORVIK_MODULES}/locale)
orvik_glob(sources runtime/locale/modules/*.cpp)
list(FILTER sources EXCLUDE REGEX "modules/instantiate")
foreach(source ${sources})
    get_filename_component(name ${source} NAME_WE)
    string(TOUPPER ${name} language)
    add_library(locale_${name} MODULE ${source} runtime/locale/modules/instantiate.cpp)
    set_target_properties(locale_${name} PROPERTIES PREFIX "" OUTPUT_NAME UTF-8 SUFFIX .LCL
        LIBRARY_OUTPUT_DIRECTORY ${folder}/${language}
        BUILD_WITH_INSTALL_RPATH ON INSTALL_RPATH $ORIGIN/../../..)
    target_compile_options(locale_${name} PRIVATE -fvisibility=hidden)
    target_link_libraries(locale_${name} PRIVATE runtel c_headers orvik_flags)
    add_dependencies(locales locale_${name})
    file(MAKE_DIRECTORY ${folder}/${language})
    foreach(codeset UTF8 MIREX-1208)
        file(CREATE_LINK UTF-8.LCL ${folder}/${language}/${codeset}.LCL SYMBOLIC)
    endforeach()
endforeach()
target_sources(locale_ja_JP PRIVATE ${tables}/japaneseorder.inc)
target_include_directories(locale_ja_JP PRIVATE ${tables})
target_sources(locale_es_ES PRIVATE ${tables}/spanishorder.inc)
target_include_directories(locale_es_ES PRIVATE ${tables})

# Converters between code sets, their names, and translation tables.
add_executable(makecodesets runtime/codesets/module/makecodesets.cpp)
target_link_libraries(makecodesets PRIVATE orvik_flags)
make_table(codesets.inc makecodesets)
add_custom_command(OUTPUT ${folder}/iconv/iconv.lst COMMAND makecodesets ${folder}
    DEPENDS makecodesets)
add_library(codesets MODULE runtime/codesets/module/codesets.cpp ${tables}/codesets.inc
    ${folder}/iconv/iconv.lst)
set_target_properties(codesets PROPERTIES PREFIX "" LIBRARY_OUTPUT_DIRECTORY ${folder}/iconv
    BUILD_WITH_INSTALL_RPATH ON INSTALL_RPATH $ORIGIN/../../..)
target_compile_options(codesets PRIVATE -fvisibility=hidden)
target_include_directories(codesets PRIVATE ${tables})
target_link_libraries(codesets PRIVATE runtel c_headers orvik_flags)
add_dependencies(locales codesets)
add_dependencies(orvik_modules locales)
# Programs on the run time have them also when nothing else is built. It can't depend on them itself, as
# they link it.
add_library(with_locales INTERFACE)
add_dependencies(with_locales locales)
target_link_libraries(runtel INTERFACE
    $<BUILD_INTERFACE:$<$<STREQUAL:$<TARGET_PROPERTY:TYPE>,EXECUTABLE>:with_locales>>)
install(DIRECTORY ${folder} DESTINATION ${CMAKE_INSTALL_LIBDIR}/${ORVIK_MODULES})
