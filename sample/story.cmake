# The files of stories: portraits of the speakers, backgrounds, the sprites of the window, and the timelines.
set(source ${CMAKE_CURRENT_SOURCE_DIR}/story)
set(built ${CMAKE_CURRENT_BINARY_DIR}/story)
set(plot ${made}/images/plot)

# The numbers are rows of tb_hero_clothes.
set(copyHeads)
foreach(who 100101:alma 100201:brock 100301:fennel)
    string(REGEX REPLACE ":.*" "" row ${who})
    string(REGEX REPLACE ".*:" "" hero ${who})
    set(portrait ${plot}/lihui_${row}.png)
    add_custom_command(OUTPUT ${portrait}
        COMMAND buildfigure ${source}/portraits/${hero}.txt ${built}/${hero}
        COMMAND ${CMAKE_COMMAND} -E make_directory ${plot}
        COMMAND drawportrait ${source}/portraits.txt ${source}/portraits/${hero}.txt ${built}/${hero}/${hero}.mesh.json
                ${portrait}
        DEPENDS buildfigure drawportrait ${source}/portraits.txt ${source}/portraits/${hero}.txt ${descriptions}
        COMMENT "Painting a portrait of ${hero}" VERBATIM)
    list(APPEND files ${portrait})
    list(APPEND portraits ${portrait})
    list(APPEND copyHeads COMMAND ${CMAKE_COMMAND} -E copy ${portrait} ${built}/atlas/${hero}.png)
endforeach()

# Draws the two backgrounds of the opening story from road.svg. Each hides the elements of one class.
foreach(place 10001:awake 10002:asleep)
    string(REGEX REPLACE ":.*" "" number ${place})
    string(REGEX REPLACE ".*:" "" otherClass ${place})
    set(picture ${plot}/ui_plot_${number}_bg.jpg)
    file(CONFIGURE OUTPUT ${built}/${number}.css CONTENT ".${otherClass} { display: none }\n")
    add_custom_command(OUTPUT ${picture}
        COMMAND ${CMAKE_COMMAND} -E make_directory ${plot}
        COMMAND ${RSVG} --zoom=1.5 --stylesheet ${built}/${number}.css ${source}/places/road.svg -o ${built}/${number}.png
        COMMAND pack photograph ${built}/${number}.png ${picture}
        DEPENDS pack ${source}/places/road.svg VERBATIM)
    list(APPEND files ${picture})
endforeach()

add_bundle(uiatlas/plot ${built}/plot
    MAKE COMMAND ${CMAKE_COMMAND} -E make_directory ${built}/atlas
         COMMAND ${CMAKE_COMMAND} -E copy ${source}/plot.svg ${built}/atlas/plot.svg
         ${copyHeads}
         COMMAND ${RSVG} --zoom=2 ${built}/atlas/plot.svg -o ${built}/plot.png
         COMMAND drawatlas ${look} ${built}/plot.png ${source}/plot.txt ${built}/plot
    DEPENDS drawatlas ${look} ${source}/plot.svg ${source}/plot.txt ${portraits})
file(GLOB plays CONFIGURE_DEPENDS story/plays/*.txt)
foreach(play ${plays})
    cmake_path(GET play STEM name)
    add_bundle(timeline/${name} ${built}/${name}
        MAKE COMMAND ${CMAKE_COMMAND} -E make_directory ${built}/${name}
             COMMAND buildstory ${play} ${built}/${name}/${name}.timeline.json
        DEPENDS buildstory ${play})
endforeach()
