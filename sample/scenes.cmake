# The scenes of scripts/tables/tb_scene.lua. Each has a folder, in which NAME.txt describes its shapes and
# lights. From this text, tools/place builds a mesh and a lightmap. The settings for post-processing are in a
# bundle of their own, the scene's "volume profile".
set(light ${CMAKE_CURRENT_SOURCE_DIR}/stage/light)
set(surface ${CMAKE_CURRENT_SOURCE_DIR}/scenes/place.material.json)
set(townModels lantern_hall forge inn market star_tower well)
foreach(scene town hall arena)
    set(folder ${CMAKE_CURRENT_SOURCE_DIR}/scenes/${scene})
    set(built ${CMAKE_CURRENT_BINARY_DIR}/scenes/${scene})
    set(place ${built}/place/${scene}.mesh.json ${built}/place/${scene}_light.png)
    set(models ${${scene}Models})
    list(TRANSFORM models REPLACE "(.+)" "${built}/place/\\1.mesh.json;${built}/place/\\1_light.png")
    add_custom_command(OUTPUT ${place} ${models}
        COMMAND buildplace ${folder}/${scene}.txt ${built}/place
        DEPENDS buildplace ${folder}/${scene}.txt
        COMMENT "Lighting the sample game's ${scene}" VERBATIM)
    set(profile ${folder}/${scene}_profile.volume.json)
    add_bundle(maps/${scene}/${scene}_profile ${built}/profile
        MAKE COMMAND ${CMAKE_COMMAND} -E make_directory ${built}/profile
             COMMAND ${CMAKE_COMMAND} -E copy ${profile} ${built}/profile
        DEPENDS ${profile})

    file(GLOB parts CONFIGURE_DEPENDS ${folder}/*.json)
    list(REMOVE_ITEM parts ${profile})
    set(parts ${parts} ${place} ${surface} ${light}/spark.material.json ${light}/spark.shader)
    add_bundle(maps/${scene}/${scene} ${built}/all
        MAKE COMMAND ${CMAKE_COMMAND} -E rm -rf ${built}/all
             COMMAND ${CMAKE_COMMAND} -E make_directory ${built}/all
             COMMAND ${CMAKE_COMMAND} -E copy ${parts} ${built}/all
        DEPENDS ${parts})
endforeach()

# The buildings of the town that can be clicked. Each is a model of its own, which tb_structure names, but its
# light was computed together with the town.
set(material place)
foreach(building ${townModels})
    set(built ${CMAKE_CURRENT_BINARY_DIR}/scenes/town)
    set(template ${built}/templates/${building}.template.json)
    configure_file(scenes/building.template.json.in ${template} @ONLY)
    set(parts ${built}/place/${building}.mesh.json ${built}/place/${building}_light.png ${surface} ${template})
    add_bundle(model/constructions/${building} ${built}/${building}
        MAKE COMMAND ${CMAKE_COMMAND} -E make_directory ${built}/${building}
             COMMAND ${CMAKE_COMMAND} -E copy ${parts} ${built}/${building}
        DEPENDS ${parts})
endforeach()

# The animation that opens the door of the hall.
file(GLOB parts CONFIGURE_DEPENDS scenes/doors/*)
add_bundle(model/uiroom/door_animator ${CMAKE_CURRENT_SOURCE_DIR}/scenes/doors DEPENDS ${parts})

# Volume profiles, which have the settings for post-processing: one for scenes without a profile of their own,
# and one that blurs the scene behind a window.
foreach(name ty_profile blur_profile)
    add_bundle(volume/${name} ${CMAKE_CURRENT_SOURCE_DIR}/volume/${name}
        DEPENDS volume/${name}/${name}.volume.json)
endforeach()
