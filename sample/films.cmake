# Makes a video from an SVG picture whose layers move, see tools/film.
foreach(film video/LoginBgVideo230113)
    set(table ${CMAKE_CURRENT_SOURCE_DIR}/${film}.txt)
    set(painting ${CMAKE_CURRENT_SOURCE_DIR}/${film}.svg)
    set(layers ${CMAKE_CURRENT_BINARY_DIR}/${film})
    set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${table})
    file(STRINGS ${table} names REGEX "^[a-z]")
    list(TRANSFORM names REPLACE " .*" "")
    list(REMOVE_ITEM names film field lake)
    list(REMOVE_DUPLICATES names)
    set(paint COMMAND ${CMAKE_COMMAND} -E make_directory ${layers})
    foreach(name ${names})
        file(CONFIGURE OUTPUT ${layers}.styles/${name}.css
             CONTENT "svg > g { display: none } #${name} { display: inline }\n")
        list(APPEND paint
             COMMAND ${RSVG} --stylesheet ${layers}.styles/${name}.css ${painting} -o ${layers}/${name}.png)
    endforeach()
    cmake_path(GET film PARENT_PATH folder)
    add_custom_command(OUTPUT ${made}/${film}.mp4
        ${paint}
        COMMAND ${CMAKE_COMMAND} -E make_directory ${made}/${folder}
        COMMAND drawfilm ${table} ${layers} ${made}/${film}.mp4
        DEPENDS drawfilm ${table} ${painting}
        COMMENT "Filming ${film}" VERBATIM)
    list(APPEND files ${made}/${film}.mp4)
    list(APPEND packagedPictures ${made}/${film}.mp4)
endforeach()
