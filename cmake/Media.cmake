# The libraries for audio and video, as targets that every folder can link:
#
#   PkgConfig::FFMPEG    libavcodec, libavformat, libavfilter, libavutil, libswscale, libswresample
#   PkgConfig::SDL2
#
# With what they depend on these are more than half of the client's libraries, and the sign-in window needs none.

pkg_check_modules(FFMPEG REQUIRED IMPORTED_TARGET
    libavcodec>=59 libavformat libavfilter libavutil libswscale libswresample)
pkg_check_modules(SDL2 REQUIRED IMPORTED_TARGET sdl2)
dorvik_load_late(PkgConfig::FFMPEG)
dorvik_load_late(PkgConfig::SDL2)
