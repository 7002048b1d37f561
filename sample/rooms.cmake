# The rooms of the main hall. Each is a model with its own lightmap, which tools/place builds from
# rooms/NAME.txt. scripts/tables/tb_uiroom.lua has the positions of the hero and the camera in each room.
foreach(model StarChamber:star_chamber Armoury:armoury)
    string(REGEX REPLACE ".*:" "" room ${model})
    string(REGEX REPLACE ":.*" "" model ${model})
    set(source ${CMAKE_CURRENT_SOURCE_DIR}/rooms/${room})
    set(built ${CMAKE_CURRENT_BINARY_DIR}/rooms/${room})
    set(place ${built}/place/${room}.mesh.json ${built}/place/${room}_light.png)
    add_custom_command(OUTPUT ${place}
        COMMAND buildplace ${source}.txt ${built}/place
        DEPENDS buildplace ${source}.txt
        COMMENT "Lighting the sample game's ${room}" VERBATIM)
    set(parts ${CMAKE_CURRENT_SOURCE_DIR}/rooms/${model}.template.json ${place} ${surface}
              ${light}/spark.material.json ${light}/spark.shader)
    add_bundle(model/uiroom/${room} ${built}/all
        MAKE COMMAND ${CMAKE_COMMAND} -E rm -rf ${built}/all
             COMMAND ${CMAKE_COMMAND} -E make_directory ${built}/all
             COMMAND ${CMAKE_COMMAND} -E copy ${parts} ${built}/all
        DEPENDS ${parts})
endforeach()
