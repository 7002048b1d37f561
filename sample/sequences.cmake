# The sections of animation sequences, see scripts/tables/tb_animation.lua. Each section has a folder.
#
# During a sequence, the camera sees the ground and the houses of the town, but no actors and no buildings
# that can be clicked. So each section has its own copies of these buildings, at their positions in town.txt.
# The copy of the star tower is dark, like the tower itself for a new player. When the town is loaded, both
# stand at the same position, and would flicker if they looked different.
set(town ${CMAKE_CURRENT_SOURCE_DIR}/scenes/town/town.txt)
file(STRINGS ${town} models REGEX "^ +model ")
file(READ scenes/building.template.json.in look_of_buildings)
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${town} scenes/building.template.json.in)

set(common ${surface} ${CMAKE_CURRENT_SOURCE_DIR}/scenes/asleep.material.json ${light}/spark.material.json ${light}/spark.shader)
foreach(building ${townModels})
    set(place ${CMAKE_CURRENT_BINARY_DIR}/scenes/town/place/${building})
    list(APPEND common ${place}.mesh.json ${place}_light.png)
endforeach()
foreach(section dusk: homecoming:alma)
    string(REGEX REPLACE ".*:" "" hero ${section})
    string(REGEX REPLACE ":.*" "" section ${section})
    set(folder ${CMAKE_CURRENT_SOURCE_DIR}/sequences/${section})
    set(built ${CMAKE_CURRENT_BINARY_DIR}/sequences/${section})
    set(template ${CMAKE_CURRENT_BINARY_DIR}/sequences/${section}.template.json)
    set(above ${section}/)
    set(buildings)
    foreach(model ${models})
        string(REGEX MATCH "model +([^ ]+) +([^ ]+) +([^ ]+) +([^ ]+) +([^ ]+)" model "${model} 0")
        set(building ${CMAKE_MATCH_1})
        set(material place)
        if(building STREQUAL star_tower)
            set(material asleep)
        endif()
        set(placement " \"position\": [${CMAKE_MATCH_2}, ${CMAKE_MATCH_3}, ${CMAKE_MATCH_4}],")
        string(APPEND placement " \"rotation\": [0, ${CMAKE_MATCH_5}, 0],")
        string(CONFIGURE "${look_of_buildings}" building @ONLY)
        string(APPEND buildings ",\n${building}")
    endforeach()
    configure_file(${folder}/${section}.template.json.in ${template} @ONLY)
    file(GLOB parts CONFIGURE_DEPENDS ${folder}/*.json ${folder}/order.txt)
    set(build)
    if(hero)
        set(build COMMAND buildfigure ${CMAKE_CURRENT_SOURCE_DIR}/figures/${hero}.txt ${built})
    endif()
    add_bundle(calculusTimeline/${section} ${built}
        MAKE COMMAND ${CMAKE_COMMAND} -E rm -rf ${built}
             COMMAND ${CMAKE_COMMAND} -E make_directory ${built}
             ${build}
             COMMAND ${CMAKE_COMMAND} -E copy ${parts} ${common} ${template} ${built}
             COMMAND placefigures ${built}/${section}.template.json
        DEPENDS buildfigure placefigures ${parts} ${common} ${template} ${descriptions})
endforeach()
