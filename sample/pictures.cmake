# Converts the SVG pictures of the folder "images" to PNG files, and those of the loading screen to JPEG
# files. They are 1.5 times as large as a screen of 1280 x 720 needs. The PNG files are also in the
# application package, because the client shows some of them before the first download.
file(GLOB_RECURSE paintings CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} images/*.svg)
foreach(painting ${paintings})
    string(REGEX REPLACE "[.]svg$" "" picture ${made}/${painting})
    cmake_path(GET picture PARENT_PATH folder)
    set(draw COMMAND ${CMAKE_COMMAND} -E make_directory ${folder}
             COMMAND ${RSVG} --zoom=1.5 ${CMAKE_CURRENT_SOURCE_DIR}/${painting} -o)
    if(picture MATCHES "/loading[0-9]+$")
        cmake_path(GET picture FILENAME name)
        add_custom_command(OUTPUT ${picture}.jpg
            ${draw} ${CMAKE_CURRENT_BINARY_DIR}/${name}.png
            COMMAND pack photograph ${CMAKE_CURRENT_BINARY_DIR}/${name}.png ${picture}.jpg
            DEPENDS pack ${painting} VERBATIM)
        list(APPEND files ${picture}.jpg)
    else()
        add_custom_command(OUTPUT ${picture}.png ${draw} ${picture}.png DEPENDS ${painting} VERBATIM)
        list(APPEND files ${picture}.png)
        list(APPEND packagedPictures ${picture}.png)
    endif()
endforeach()

# The loading screen needs nine pictures. The sample game has only three, so each of them is copied twice.
foreach(number RANGE 4 9)
    math(EXPR painted "(${number} - 1) % 3 + 1")
    set(picture ${made}/images/loading/loading${number}.jpg)
    set(painting ${made}/images/loading/loading${painted}.jpg)
    add_custom_command(OUTPUT ${picture} COMMAND ${CMAKE_COMMAND} -E copy ${painting} ${picture}
        DEPENDS ${painting} VERBATIM)
    list(APPEND files ${picture})
endforeach()

# PNG and JPEG files are copied without a change: the client finds images/bag.png as "/images/bag.png".
file(GLOB_RECURSE drawn CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} images/*.png images/*.jpg)
foreach(picture ${drawn})
    configure_file(${picture} ${made}/${picture} COPYONLY)
    list(APPEND files ${made}/${picture})
endforeach()
