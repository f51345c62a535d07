# What `cmake --install build/release --prefix <folder>` puts there. The folder can be moved, and nothing in it is
# written at run time:
#
#   bin/Dorvik      a link, so that the client is found in PATH
#   lib/dorvik/     the programs and libraries, with their data beside them as in the build folder
#   share/          the entry in the desktop's menu, and its icon

block()

set(program_folder lib/dorvik)
set(CMAKE_INSTALL_DEFAULT_DIRECTORY_PERMISSIONS # whatever the umask of root is
    OWNER_READ OWNER_WRITE OWNER_EXECUTE GROUP_READ GROUP_EXECUTE WORLD_READ WORLD_EXECUTE)

# All products except the test service.
get_target_property(products products MANUALLY_ADDED_DEPENDENCIES)
foreach(target ${products} CloudApi DorvikClient)
    get_target_property(folder ${target} SOURCE_DIR)
    if(NOT folder MATCHES "^${CMAKE_SOURCE_DIR}/testbed")
        install(TARGETS ${target} RUNTIME DESTINATION ${program_folder} LIBRARY DESTINATION ${program_folder})
    endif()
endforeach()

# os::writableFolder() looks for this file.
file(WRITE ${CMAKE_BINARY_DIR}/installation/installed "The programs here keep their files in ~/.local/share/OrvaneNew.\n")
install(FILES ${CMAKE_BINARY_DIR}/installation/installed DESTINATION ${program_folder})

file(GLOB settings CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/assets/config/*)
install(FILES ${settings} DESTINATION ${program_folder}/config)
install(SCRIPT ${CMAKE_CURRENT_LIST_DIR}/InstallLanguage.cmake)
install(DIRECTORY ${DORVIK_PRODUCTS}/Assets ${DORVIK_PRODUCTS}/bundle DESTINATION ${program_folder})

file(CREATE_LINK ../${program_folder}/Dorvik ${CMAKE_BINARY_DIR}/installation/Dorvik SYMBOLIC)
install(FILES ${CMAKE_BINARY_DIR}/installation/Dorvik DESTINATION bin)
install(FILES ${CMAKE_SOURCE_DIR}/assets/desktop/dorvik.desktop DESTINATION share/applications)
install(FILES ${CMAKE_BINARY_DIR}/pictures/DorvikClient/Orvane/Assets/Image/logo/dorvik.svg
    DESTINATION share/icons/hicolor/scalable/apps)

endblock()
