# Libraries of others. Only the sources that wrap one include its headers.
find_package(PkgConfig REQUIRED)
find_package(Threads REQUIRED)

set(libraries Threads::Threads)
foreach(package
        sdl2 epoxy egl            # window, input, drawing
        freetype2 tinygltf        # fonts, models
        openal opus libavformat libavcodec libavutil libswscale libswresample    # sound, voice, video
        libcurl libssl libcrypto libzip zlib libpcre2-8)
    pkg_check_modules(${package} REQUIRED IMPORTED_TARGET GLOBAL ${package})
    list(APPEND libraries PkgConfig::${package})
endforeach()

find_library(imgui imgui REQUIRED)
find_library(harfbuzz harfbuzz REQUIRED)
list(APPEND libraries ${imgui} ${harfbuzz})
