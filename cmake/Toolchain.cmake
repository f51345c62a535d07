# Compiler and linker options, and the third-party libraries that several folders use.

set(CMAKE_CXX_STANDARD 17)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
set(CMAKE_C_VISIBILITY_PRESET hidden)
set(CMAKE_CXX_VISIBILITY_PRESET hidden)
set(CMAKE_VISIBILITY_INLINES_HIDDEN ON)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)

# All products lie in one folder, as they would be installed, and find each other there.
set(DORVIK_PRODUCTS ${CMAKE_BINARY_DIR}/bin)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${DORVIK_PRODUCTS})
set(CMAKE_LIBRARY_OUTPUT_DIRECTORY ${DORVIK_PRODUCTS})
set(CMAKE_BUILD_RPATH_USE_ORIGIN ON)
set(CMAKE_INSTALL_RPATH $ORIGIN)

add_compile_options(-Wall -Wextra -ffile-prefix-map=${CMAKE_SOURCE_DIR}=.)
add_link_options(-Wl,--no-undefined)

set(DORVIK_SANITIZE "" CACHE STRING "Sanitizers to build with, as for -fsanitize")
if(DORVIK_SANITIZE)
    add_compile_options(-fsanitize=${DORVIK_SANITIZE} -fno-sanitize-recover=undefined -fno-omit-frame-pointer -O1)
    add_link_options(-fsanitize=${DORVIK_SANITIZE})
endif()

find_program(MOLD mold)
if(MOLD)
    add_link_options(-fuse-ld=mold)
endif()

# One cache serves every checkout on a machine: paths below the source folder count as relative.
find_program(CCACHE ccache)
if(CCACHE)
    set(launcher env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 CCACHE_PCH_EXTSUM=1
        CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime ${CCACHE})
    set(CMAKE_C_COMPILER_LAUNCHER ${launcher})
    set(CMAKE_CXX_COMPILER_LAUNCHER ${launcher})
endif()

find_package(Threads REQUIRED)
find_package(Qt5 5.15 REQUIRED COMPONENTS Core Concurrent Gui Widgets Network Sql Svg X11Extras LinguistTools Test)
find_package(OpenSSL 3 REQUIRED)
find_package(spdlog REQUIRED)
find_package(nlohmann_json REQUIRED)
find_package(PkgConfig REQUIRED)

include(LateLibraries)
pkg_check_modules(CURL REQUIRED IMPORTED_TARGET libcurl)
dorvik_load_late(PkgConfig::CURL)
add_library(CURL::libcurl ALIAS PkgConfig::CURL)

# `./run` does without the test libraries. Empty targets stand in for them then, and the tests cannot be built.
find_package(GTest QUIET)
find_package(benchmark QUIET)
foreach(library GTest::gtest GTest::gmock benchmark::benchmark)
    if(NOT TARGET ${library})
        add_library(${library} INTERFACE IMPORTED)
    endif()
endforeach()

# QString is never converted to 8-bit implicitly.
add_compile_definitions(QT_NO_CAST_TO_ASCII QT_DEPRECATED_WARNINGS)
