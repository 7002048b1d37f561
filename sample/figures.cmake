# The models of heroes and monsters, built from the descriptions in the folder "figures", see tools/figure.
# The game loads them from "/model/", and the gallery in scripts/controls.lua from "/models/".
file(GLOB descriptions CONFIGURE_DEPENDS figures/*.txt)
foreach(path
        models/zs models/fs models/qs models/gugu models/owl
        model/hero/zs model/hero/fs
        model/hero/alma model/hero/brock model/hero/fennel model/hero/ysolde model/hero/tobin model/hero/wren
        model/monster/moss_imp model/monster/bog_hound model/monster/marsh_wisp model/monster/bell_moth
        model/monster/bridge_troll model/monster/hollow_king
        model/npc/lamplighter)
    cmake_path(GET path FILENAME name)
    set(built ${CMAKE_CURRENT_BINARY_DIR}/figures/${path})
    add_bundle(${path} ${built}
        MAKE COMMAND ${CMAKE_COMMAND} -E rm -rf ${built}
             COMMAND buildfigure ${CMAKE_CURRENT_SOURCE_DIR}/figures/${name}.txt ${built}
        DEPENDS buildfigure ${descriptions})
endforeach()

# The effect "glimmer": sparks that can be shown in a window of the game.
set(glimmer ${CMAKE_CURRENT_SOURCE_DIR}/figures/glimmer)
set(light ${CMAKE_CURRENT_SOURCE_DIR}/stage/light)
set(built ${CMAKE_CURRENT_BINARY_DIR}/figures/glimmer)
add_bundle(models/glimmer ${built}
    MAKE COMMAND ${CMAKE_COMMAND} -E rm -rf ${built}
         COMMAND ${CMAKE_COMMAND} -E copy_directory ${glimmer} ${light} ${built}
    DEPENDS ${glimmer}/glimmer.template.json ${light}/spark.material.json ${light}/spark.shader)
