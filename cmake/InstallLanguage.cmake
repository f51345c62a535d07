# The first language of an installed client is that of whoever installs it. Each user can choose another in the client.

set(language english)
foreach(variable LC_ALL LC_MESSAGES LANG)
    if(NOT "$ENV{${variable}}" STREQUAL "")
        if("$ENV{${variable}}" MATCHES "^zh")
            set(language chinese)
        endif()
        break()
    endif()
endforeach()
set(file $ENV{DESTDIR}${CMAKE_INSTALL_PREFIX}/lib/dorvik/config/appconfig.ini)
file(WRITE ${file} "[Config]\nLanguage=${language}\n")
file(CHMOD ${file} PERMISSIONS OWNER_READ OWNER_WRITE GROUP_READ WORLD_READ)
