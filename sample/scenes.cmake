# Places that are opened by their number, see scripts/tables/tb_scene.lua. Each folder has one: its scene, and the look of the
# whole picture. Their shapes are built from descriptions like those of the figures, and lit.
file(GLOB sceneShapes CONFIGURE_DEPENDS scenes/shapes/*)
foreach(scene town bridge)
    set(built ${CMAKE_CURRENT_BINARY_DIR}/scenes/${scene})
    set(build)
    foreach(shape ${sceneShapes})
        cmake_path(GET shape STEM name)
        list(APPEND build COMMAND buildfigure ${shape} ${built}
             COMMAND ${CMAKE_COMMAND} -E copy ${CMAKE_CURRENT_SOURCE_DIR}/scenes/lit.material.json ${built}/${name}.material.json)
    endforeach()
    file(GLOB parts CONFIGURE_DEPENDS scenes/${scene}/*)
    add_custom_command(OUTPUT ${made}/maps/${scene}/${scene}.ab
        COMMAND ${CMAKE_COMMAND} -E rm -rf ${built}
        ${build}
        COMMAND ${CMAKE_COMMAND} -E copy_directory ${CMAKE_CURRENT_SOURCE_DIR}/scenes/${scene} ${built}
        COMMAND placefigures ${built}/${scene}.scene.json
        COMMAND pack bundle ${built} ${made}/maps/${scene}/${scene}.ab
        DEPENDS buildfigure placefigures pack ${sceneShapes} ${parts} ${CMAKE_CURRENT_SOURCE_DIR}/scenes/lit.material.json
        VERBATIM)
    list(APPEND bundles ${made}/maps/${scene}/${scene}.ab)
endforeach()
