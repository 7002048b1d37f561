# Places that are opened by their number, see scripts/tables/tb_scene.lua. Each has a folder: NAME.txt describes its shapes and
# lamps, from which tools/place builds a mesh and computes the light; the rest lies there as the engine reads it. The look of
# the finished picture is a bundle of its own.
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
    add_custom_command(OUTPUT ${made}/maps/${scene}/${scene}_profile.ab
        COMMAND ${CMAKE_COMMAND} -E make_directory ${built}/profile
        COMMAND ${CMAKE_COMMAND} -E copy ${profile} ${built}/profile
        COMMAND pack bundle ${built}/profile ${made}/maps/${scene}/${scene}_profile.ab
        DEPENDS pack ${profile} VERBATIM)

    file(GLOB parts CONFIGURE_DEPENDS ${folder}/*.json)
    list(REMOVE_ITEM parts ${profile})
    set(parts ${parts} ${place} ${surface} ${light}/spark.material.json ${light}/spark.shader)
    add_custom_command(OUTPUT ${made}/maps/${scene}/${scene}.ab
        COMMAND ${CMAKE_COMMAND} -E rm -rf ${built}/all
        COMMAND ${CMAKE_COMMAND} -E make_directory ${built}/all
        COMMAND ${CMAKE_COMMAND} -E copy ${parts} ${built}/all
        COMMAND pack bundle ${built}/all ${made}/maps/${scene}/${scene}.ab
        DEPENDS pack ${parts} VERBATIM)
    list(APPEND bundles ${made}/maps/${scene}/${scene}.ab ${made}/maps/${scene}/${scene}_profile.ab)
endforeach()

# The buildings of the town, lit within it: each is a model that tb_structure names.
foreach(building ${townModels})
    set(built ${CMAKE_CURRENT_BINARY_DIR}/scenes/town)
    set(template ${built}/templates/${building}.template.json)
    configure_file(scenes/building.template.json.in ${template} @ONLY)
    set(parts ${built}/place/${building}.mesh.json ${built}/place/${building}_light.png ${surface} ${template})
    add_custom_command(OUTPUT ${made}/model/constructions/${building}.ab
        COMMAND ${CMAKE_COMMAND} -E make_directory ${built}/${building}
        COMMAND ${CMAKE_COMMAND} -E copy ${parts} ${built}/${building}
        COMMAND pack bundle ${built}/${building} ${made}/model/constructions/${building}.ab
        DEPENDS pack ${parts} VERBATIM)
    list(APPEND bundles ${made}/model/constructions/${building}.ab)
endforeach()

# How the door of the hall opens.
file(GLOB parts CONFIGURE_DEPENDS scenes/doors/*)
add_custom_command(OUTPUT ${made}/model/uiroom/door_animator.ab
    COMMAND pack bundle ${CMAKE_CURRENT_SOURCE_DIR}/scenes/doors ${made}/model/uiroom/door_animator.ab
    DEPENDS pack ${parts} VERBATIM)
list(APPEND bundles ${made}/model/uiroom/door_animator.ab)

# The look of scenes that bring none, and the blur behind windows.
foreach(name ty_profile blur_profile)
    add_custom_command(OUTPUT ${made}/volume/${name}.ab
        COMMAND pack bundle ${CMAKE_CURRENT_SOURCE_DIR}/volume/${name} ${made}/volume/${name}.ab
        DEPENDS pack volume/${name}/${name}.volume.json VERBATIM)
    list(APPEND bundles ${made}/volume/${name}.ab)
endforeach()
