# What the folders below src, locales, tests and benchmarks are made of.

# The programs and what lies beside them.
set(ORVANE_PROGRAM_DIR ${CMAKE_BINARY_DIR}/programs)

# orvane_library(NAME [WINDOWS] LINK targets…): the static library of the folder src/NAME and those in it.
# WINDOWS precompiles Qt's widgets too.
function(orvane_library name)
    cmake_parse_arguments(PARSE_ARGV 1 arg "WINDOWS" "" "LINK")
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/${name}/*.cpp)
    file(GLOB_RECURSE headers CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/${name}/*.h)
    add_library(${name} STATIC ${sources})
    target_sources(${name} PUBLIC FILE_SET HEADERS BASE_DIRS ${CMAKE_SOURCE_DIR}/src FILES ${headers})
    target_link_libraries(${name} PUBLIC ${arg_LINK})
    orvane_precompile(${name} ${arg_WINDOWS})
    set_property(TARGET ${name} PROPERTY VERIFY_INTERFACE_HEADER_SETS ON)
    set_property(GLOBAL APPEND PROPERTY ORVANE_LIBRARIES ${name})
endfunction()

# A precompiled header weighs hundreds of megabytes, so all targets share two of them.
function(orvane_precompiled_module module)
    set(source ${CMAKE_BINARY_DIR}/precompiled.cpp)
    file(CONFIGURE OUTPUT ${source} CONTENT "")
    add_library(precompiled_${module} OBJECT ${source})
    target_link_libraries(precompiled_${module} PRIVATE Qt6::${module})
    target_precompile_headers(precompiled_${module} PRIVATE <Qt${module}>)
    set_property(TARGET precompiled_${module} PROPERTY AUTOMOC OFF)
endfunction()

function(orvane_precompile target windows)
    set_property(TARGET ${target} PROPERTY AUTOMOC_EXECUTABLE ${CMAKE_BINARY_DIR}/moc)
    if(target STREQUAL "pictures")  # it is compiled with other options
        target_precompile_headers(${target} PRIVATE <QtCore>)
    elseif(windows)
        target_precompile_headers(${target} REUSE_FROM precompiled_Widgets)
    else()
        target_precompile_headers(${target} REUSE_FROM precompiled_Core)
    endif()
endfunction()

# orvane_file_version(TARGET): lets GetFileVersion read the version of this program or library from its file.
function(orvane_file_version target)
    target_sources(${target} PRIVATE ${CMAKE_SOURCE_DIR}/cmake/file_version.cpp)
    set_source_files_properties(${CMAKE_SOURCE_DIR}/cmake/file_version.cpp TARGET_DIRECTORY ${target}
        PROPERTIES SKIP_PRECOMPILE_HEADERS ON)
    get_target_property(version ${target} ORVANE_FILE_VERSION)
    if(NOT version)
        set(version ${PROJECT_VERSION})
    endif()
    target_compile_definitions(${target} PRIVATE ORVANE_FILE_VERSION="${version}")
endfunction()

# orvane_language_library(NAME PROGRAM LANGUAGE tables…): the texts of the viewer or the installer in one language
# (de, en, us or fr), as a library that the program loads at run time.
function(orvane_language_library name program language)
    set(source ${CMAKE_CURRENT_BINARY_DIR}/${name}.cpp)
    set(flag ${CMAKE_SOURCE_DIR}/resources/flags/${language}.svg)
    set(tool ${CMAKE_SOURCE_DIR}/tools/make-language-library)
    add_custom_command(OUTPUT ${source}
        COMMAND Python3::Interpreter ${tool} ${source} ${program} ${language} ${flag} ${ARGN}
        DEPENDS ${tool} ${CMAKE_SOURCE_DIR}/tools/text_tables.py ${flag} ${ARGN})
    add_library(${name} MODULE ${source})
    set_target_properties(${name} PROPERTIES PREFIX "" AUTOMOC OFF)
    orvane_file_version(${name})
endfunction()

# orvane_built_in_keys(TARGET): puts the settings file of keys beside this program.
function(orvane_built_in_keys target)
    set(file ${CMAKE_SOURCE_DIR}/resources/keys.json)
    add_custom_command(TARGET ${target} POST_BUILD
        COMMAND ${CMAKE_COMMAND} -E copy_if_different ${file} $<TARGET_FILE_DIR:${target}>)
    set_property(TARGET ${target} APPEND PROPERTY LINK_DEPENDS ${file})
endfunction()

# orvane_tests(LIBRARY [WINDOWS|FONTS] [LINK targets…]): one test program from tests/LIBRARY and the folders in it,
# and one CTest entry a file *_test.cpp. FONTS is for a library that paints texts but has no windows.
function(orvane_tests library)
    cmake_parse_arguments(PARSE_ARGV 1 arg "WINDOWS;FONTS" "" "LINK")
    set(program ${library}_tests)
    set(folder ${CMAKE_SOURCE_DIR}/tests/${library})
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${folder}/*.cpp)
    if(arg_WINDOWS)
        list(APPEND sources ${CMAKE_SOURCE_DIR}/tests/support/window_main.cpp
            ${CMAKE_SOURCE_DIR}/tests/support/scripted_windows.cpp)
    elseif(arg_FONTS)
        list(APPEND sources ${CMAKE_SOURCE_DIR}/tests/support/font_main.cpp)
    else()
        list(APPEND sources ${CMAKE_SOURCE_DIR}/tests/support/core_main.cpp)
    endif()
    add_executable(${program} ${sources})
    target_link_libraries(${program} PRIVATE ${library} test_support ${arg_LINK})
    target_include_directories(${program} PRIVATE ${CMAKE_SOURCE_DIR}/tests)
    orvane_precompile(${program} ${arg_WINDOWS})
    orvane_file_version(${program})
    orvane_built_in_keys(${program})
    foreach(source ${sources})
        if(source MATCHES "/([a-z0-9_]+)_test\\.cpp$")
            add_test(NAME ${library}.${CMAKE_MATCH_1} COMMAND ${program} ${CMAKE_MATCH_1})
            set_tests_properties(${library}.${CMAKE_MATCH_1} PROPERTIES TIMEOUT 300)
        endif()
    endforeach()
endfunction()
