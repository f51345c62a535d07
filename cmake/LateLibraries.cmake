# Libraries that are loaded at the first call instead of at the start of the program.

if(CMAKE_SYSTEM_PROCESSOR STREQUAL x86_64 AND NOT DORVIK_SANITIZE)
    enable_language(ASM)
    set(folder ${CMAKE_CURRENT_LIST_DIR}/late)
    add_library(LateLibraries STATIC ${folder}/FirstCall.S ${folder}/LoadFunction.cpp)
    target_link_libraries(LateLibraries PUBLIC ${CMAKE_DL_LIBS})
endif()

# dorvik_load_late(<imported target> [FUNCTIONS <regular expression>])
#
# Whatever links the target gets small functions in place of its libraries, which load these when the first of them is
# called. A program that calls one without having the library ends with a message. Only functions are available, not
# variables. FUNCTIONS selects some by their symbols. The sanitizer presets, and processors other than x86-64, link the
# libraries themselves.
function(dorvik_load_late target)
    cmake_parse_arguments(PARSE_ARGV 1 arg "" "FUNCTIONS" "")
    if(NOT TARGET LateLibraries)
        return()
    endif()
    if(NOT arg_FUNCTIONS)
        set(arg_FUNCTIONS ".")
    endif()
    set(sources)
    get_target_property(libraries ${target} INTERFACE_LINK_LIBRARIES)
    foreach(library ${libraries})
        execute_process(COMMAND ${CMAKE_READELF} -d ${library} OUTPUT_VARIABLE header COMMAND_ERROR_IS_FATAL ANY)
        execute_process(COMMAND ${CMAKE_NM} -D --defined-only ${library} OUTPUT_VARIABLE symbols
            COMMAND_ERROR_IS_FATAL ANY)
        string(REGEX MATCH "soname: \\[([^]]+)" soname "${header}")
        set(soname ${CMAKE_MATCH_1})
        string(REGEX MATCHALL " T [A-Za-z0-9_]+" functions "${symbols}")
        list(TRANSFORM functions REPLACE " T " "")
        list(FILTER functions INCLUDE REGEX ${arg_FUNCTIONS})
        if(NOT functions)
            continue()
        endif()
        list(TRANSFORM functions PREPEND "function ")
        list(JOIN functions "\n" functions)

        set(source ${CMAKE_CURRENT_BINARY_DIR}/late/${soname}.S)
        file(CONFIGURE OUTPUT ${source} CONTENT "#include <LateLibrary.inc>\nlibrary \"@soname@\"\n@functions@\n" @ONLY)
        list(APPEND sources ${source})
        set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${library})
    endforeach()

    string(REGEX REPLACE ".*::" "Late" replacement ${target})
    add_library(${replacement} STATIC ${sources})
    target_include_directories(${replacement} PRIVATE ${CMAKE_CURRENT_FUNCTION_LIST_DIR}/late)
    target_link_libraries(${replacement} PUBLIC LateLibraries)
    set_target_properties(${target} PROPERTIES INTERFACE_LINK_LIBRARIES ${replacement})
endfunction()
