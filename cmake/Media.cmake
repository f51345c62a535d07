# The libraries for audio and video, as targets that every folder can link:
#
#   PkgConfig::FFMPEG    libavcodec, libavformat, libavfilter, libavutil, libswscale, libswresample
#   PkgConfig::SDL2

find_package(PkgConfig REQUIRED)
pkg_check_modules(FFMPEG REQUIRED IMPORTED_TARGET
    libavcodec>=59 libavformat libavfilter libavutil libswscale libswresample)
pkg_check_modules(SDL2 REQUIRED IMPORTED_TARGET sdl2)
