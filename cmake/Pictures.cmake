# The images of the system. They are made from assets/pictures.txt, whose head explains how to add one.

set(DORVIK_PICTURE_TABLE ${CMAKE_SOURCE_DIR}/assets/pictures.txt)
file(GLOB DORVIK_SYMBOLS CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/assets/symbols/*.svg)

# dorvik_pictures(<target> [ALL_BUT] <prefix>...)
#
# Compiles the images whose resource paths lie below the prefixes, such as /Fennick, into a target. With ALL_BUT it is
# all other images. They are there as soon as the library or program is loaded.
function(dorvik_pictures target)
    set(prefixes ${ARGN})
    list(TRANSFORM prefixes REPLACE "^ALL_BUT$" "--all-but")
    set(folder ${CMAKE_BINARY_DIR}/pictures/${target})
    set(resources ${folder}/pictures.rcc)
    add_custom_command(OUTPUT ${resources}
        COMMAND make-pictures make ${DORVIK_PICTURE_TABLE} ${folder} ${prefixes}
        COMMAND Qt5::rcc --binary --format-version 2 --no-compress -o ${resources} ${folder}/pictures.qrc
        DEPENDS make-pictures ${DORVIK_PICTURE_TABLE} ${DORVIK_SYMBOLS}
        COMMENT "Making the pictures of ${target}"
        VERBATIM)

    # The assembler includes the binary directly; as a C++ array it would take longer to compile than everything else.
    file(CONFIGURE OUTPUT ${folder}/pictures.cpp CONTENT [[
#include <QResource>

asm(R"(
    .pushsection .rodata
    .balign 16
pictures:
    .incbin "@resources@"
    .popsection
)");
extern "C" const unsigned char pictures[] __attribute__((visibility("hidden")));

namespace {

struct Registration
{
    Registration() { QResource::registerResource(pictures); }
    ~Registration() { QResource::unregisterResource(pictures); }
} registration;

} // namespace
]] @ONLY)
    set_source_files_properties(${folder}/pictures.cpp PROPERTIES OBJECT_DEPENDS ${resources} SKIP_AUTOGEN ON)
    target_sources(${target} PRIVATE ${folder}/pictures.cpp)
endfunction()

# Looks for images that code, forms and style sheets name, but the table doesn't have. It looks again whenever one of
# these files changes.
function(dorvik_check_pictures)
    set(stamp ${CMAKE_BINARY_DIR}/pictures/checked)
    add_custom_command(OUTPUT ${stamp}
        COMMAND make-pictures check ${DORVIK_PICTURE_TABLE} ${CMAKE_SOURCE_DIR} ${stamp}
        DEPENDS make-pictures ${DORVIK_PICTURE_TABLE}
        DEPFILE ${stamp}.d
        COMMENT "Checking the names of pictures"
        VERBATIM)
    add_custom_target(check-pictures ALL DEPENDS ${stamp})
endfunction()
