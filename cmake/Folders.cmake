# The functions that a folder's CMakeLists.txt uses. A complete example:
#
#     dorvik_library(Wexholm LINKS Gorrin Tervain Qt5::Network)
#     dorvik_tests(Wexholm)
#     dorvik_benchmarks(Wexholm)
#
# Sources are found by location: public headers in include/<Name>/, the rest in src/, tests in tests/, benchmarks in
# benchmarks/. New files are picked up by the next build.

include(GoogleTest)

# What `./run` builds: the libraries and programs, without tests, benchmarks and the tour.
add_custom_target(products)

# Adds each folder below this one that has a CMakeLists.txt.
function(dorvik_add_folders)
    file(GLOB folders CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} */CMakeLists.txt)
    foreach(folder ${folders})
        get_filename_component(folder ${folder} DIRECTORY)
        add_subdirectory(${folder})
    endforeach()
endfunction()

# Every source, header, form and resource file of this folder that belongs to the product itself.
function(dorvik_find_sources result)
    set(found)
    foreach(folder ${ARGN})
        file(GLOB_RECURSE files CONFIGURE_DEPENDS
            ${folder}/*.cpp ${folder}/*.cc ${folder}/*.c ${folder}/*.h ${folder}/*.ui ${folder}/*.qrc)
        list(FILTER files EXCLUDE REGEX "/(tests|benchmarks)/")
        list(APPEND found ${files})
    endforeach()
    set(${result} ${found} PARENT_SCOPE)
endfunction()

# Qt's code generators run where a target links Qt.
function(dorvik_prepare_qt target)
    get_target_property(links ${target} LINK_LIBRARIES)
    if(links MATCHES "Qt5::")
        set_target_properties(${target} PROPERTIES AUTOMOC ON AUTOUIC ON AUTORCC ON)
        dorvik_notice_new_files(${target})
    endif()
endfunction()

# With Ninja, AUTOMOC scans only files that it already knows, so a new file must reset its timestamp.
function(dorvik_notice_new_files target)
    get_target_property(sources ${target} SOURCES)
    if(NOT sources STREQUAL "${DORVIK_SOURCES_OF_${target}}")
        file(REMOVE ${CMAKE_CURRENT_BINARY_DIR}/${target}_autogen/timestamp)
        set(DORVIK_SOURCES_OF_${target} "${sources}" CACHE INTERNAL "The sources at the last configuration")
    endif()
endfunction()

# dorvik_library(<Name> [VERSIONED] [FOLDERS <folder>...] [LINKS <target>...] [PRIVATE_LINKS <target>...])
#
# A shared library. Only what its public headers mark with <NAME>_API (from <Name/Export.h>) leaves it.
#   VERSIONED      gives its symbols a version of their own: for libraries that export a C name which another
#                  library exports too, so that each caller keeps the one it was linked with
#   FOLDERS        where its private sources lie, when not in src/
#   LINKS          libraries whose headers its public headers include
#   PRIVATE_LINKS  libraries that only its sources use
function(dorvik_library name)
    cmake_parse_arguments(PARSE_ARGV 1 arg "VERSIONED" "" "FOLDERS;LINKS;PRIVATE_LINKS")
    if(NOT arg_FOLDERS)
        set(arg_FOLDERS src)
    endif()
    dorvik_find_sources(sources include ${arg_FOLDERS})
    add_library(${name} SHARED ${sources})
    target_link_libraries(${name} PUBLIC ${arg_LINKS} PRIVATE ${arg_PRIVATE_LINKS})
    add_dependencies(products ${name})
    dorvik_prepare_qt(${name})

    string(TOUPPER ${name} macro)
    set(generated ${CMAKE_CURRENT_BINARY_DIR}/include)
    file(CONFIGURE OUTPUT ${generated}/${name}/Export.h CONTENT [[
#pragma once

// Marks what leaves the library @name@.
#define @macro@_API __attribute__((visibility("default")))
]] @ONLY)
    target_include_directories(${name} PUBLIC include ${generated} PRIVATE ${arg_FOLDERS})

    if(arg_VERSIONED)
        set(script ${CMAKE_CURRENT_BINARY_DIR}/${name}.map)
        file(CONFIGURE OUTPUT ${script} CONTENT "@macro@ { global: *; };\n" @ONLY)
        target_link_options(${name} PRIVATE -Wl,--version-script=${script})
    endif()
endfunction()

# dorvik_program(<Name> [FOLDERS <folder>...] [LINKS <target>...]): a program, from src/ unless told otherwise.
function(dorvik_program name)
    cmake_parse_arguments(PARSE_ARGV 1 arg "" "" "FOLDERS;LINKS")
    if(NOT arg_FOLDERS)
        set(arg_FOLDERS src)
    endif()
    dorvik_find_sources(sources ${arg_FOLDERS})
    add_executable(${name} ${sources})
    target_link_libraries(${name} PRIVATE ${arg_LINKS})
    dorvik_prepare_qt(${name})
    if(NOT arg_LINKS MATCHES "GTest::")
        add_dependencies(products ${name})
    endif()
endfunction()

# dorvik_ship(<folder> <file>...)
#
# Copies files into a folder beside the programs, where users may edit them. An edited copy is overwritten only when the
# source file becomes newer.
function(dorvik_ship folder)
    foreach(file ${ARGN})
        get_filename_component(file ${file} ABSOLUTE)
        get_filename_component(name ${file} NAME)
        set(copy ${DORVIK_PRODUCTS}/${folder}/${name})
        set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${file})
        if("${file}" IS_NEWER_THAN "${copy}")
            configure_file(${file} ${copy} COPYONLY)
        endif()
    endforeach()
endfunction()

# dorvik_tests(<Name> [FOLDER <folder>] [LINKS <target>...])
#
# The GoogleTest files of tests/ as one program, <Name>Tests. Each test runs in a process of its own with an
# empty writable folder of its own, so that tests share neither singletons nor files.
function(dorvik_tests name)
    cmake_parse_arguments(PARSE_ARGV 1 arg "" "FOLDER" "LINKS")
    if(NOT arg_FOLDER)
        set(arg_FOLDER tests)
    endif()
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${arg_FOLDER}/*.cpp ${arg_FOLDER}/*.h ${arg_FOLDER}/*.qrc)
    add_executable(${name}Tests ${sources}
        ${CMAKE_SOURCE_DIR}/cmake/TestMain.cpp ${CMAKE_SOURCE_DIR}/cmake/LeakSuppressions.cpp)
    if(DORVIK_SANITIZE STREQUAL thread)
        target_sources(${name}Tests PRIVATE ${CMAKE_SOURCE_DIR}/cmake/QtForThreadSanitizer.cpp)
        target_include_directories(${name}Tests SYSTEM PRIVATE ${Qt5Core_PRIVATE_INCLUDE_DIRS})
    endif()
    target_link_libraries(${name}Tests PRIVATE $<TARGET_NAME_IF_EXISTS:${name}> ${arg_LINKS} GTest::gmock)
    target_include_directories(${name}Tests PRIVATE src)
    target_compile_definitions(${name}Tests PRIVATE TEST_DATA="${CMAKE_CURRENT_SOURCE_DIR}/${arg_FOLDER}")
    set_target_properties(${name}Tests PROPERTIES
        AUTOMOC ON AUTORCC ON RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/tests)
    dorvik_notice_new_files(${name}Tests)
    gtest_discover_tests(${name}Tests TEST_PREFIX ${name}. DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 60)
endfunction()

# dorvik_benchmarks(<Name> [FOLDER <folder>] [LINKS <target>...])
#
# The Google Benchmark files of benchmarks/ as one program, <Name>Benchmarks, which `./test --bench` runs.
# "<what>/plain" is the baseline of "<what>/ours": the program prints how the two compare.
function(dorvik_benchmarks name)
    cmake_parse_arguments(PARSE_ARGV 1 arg "" "FOLDER" "LINKS")
    if(NOT arg_FOLDER)
        set(arg_FOLDER benchmarks)
    endif()
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${arg_FOLDER}/*.cpp ${arg_FOLDER}/*.h)
    add_executable(${name}Benchmarks ${sources} ${CMAKE_SOURCE_DIR}/cmake/BenchmarkMain.cpp)
    target_link_libraries(${name}Benchmarks PRIVATE $<TARGET_NAME_IF_EXISTS:${name}> ${arg_LINKS} benchmark::benchmark)
    set_target_properties(${name}Benchmarks PROPERTIES
        AUTOMOC ON RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/benchmarks)
endfunction()
