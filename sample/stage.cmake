# The stage on which the player creates a role: the scene, its effects, and the heroes. Their shapes are built
# from descriptions, see tools/figure.
file(GLOB_RECURSE stageParts CONFIGURE_DEPENDS stage/*)
file(GLOB figureParts CONFIGURE_DEPENDS figures/*)
foreach(bundle chuangjue cj_scene_efx_all xj_lianyi cj_all)
    set(built ${CMAKE_CURRENT_BINARY_DIR}/stage/${bundle})
    set(build)
    file(GLOB shapes CONFIGURE_DEPENDS stage/shapes/${bundle}/*)
    foreach(shape ${shapes})
        list(APPEND build COMMAND buildfigure ${shape} ${built})
    endforeach()
    file(GLOB whole CONFIGURE_DEPENDS stage/${bundle}/${bundle}.*)
    cmake_path(GET whole FILENAME whole)
    add_bundle(images/loading/res/${bundle} ${built}
        MAKE COMMAND ${CMAKE_COMMAND} -E rm -rf ${built}
             ${build}
             COMMAND ${CMAKE_COMMAND} -E copy_directory
                     ${CMAKE_CURRENT_SOURCE_DIR}/stage/light ${CMAKE_CURRENT_SOURCE_DIR}/stage/${bundle} ${built}
             COMMAND placefigures ${built}/${whole}
        DEPENDS buildfigure placefigures ${stageParts} ${figureParts})
endforeach()
