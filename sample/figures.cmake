# Heroes and monsters are built from descriptions, see tools/figure.
foreach(name zs fs qs gugu owl)
    set(figure ${CMAKE_CURRENT_SOURCE_DIR}/figures/${name}.txt)
    set(built ${CMAKE_CURRENT_BINARY_DIR}/figures/${name})
    add_custom_command(OUTPUT ${made}/models/${name}.ab
        COMMAND ${CMAKE_COMMAND} -E rm -rf ${built}
        COMMAND buildfigure ${figure} ${built}
        COMMAND pack bundle ${built} ${made}/models/${name}.ab
        DEPENDS buildfigure pack ${figure} ${CMAKE_CURRENT_SOURCE_DIR}/figures/human.txt VERBATIM)
    list(APPEND bundles ${made}/models/${name}.ab)
endforeach()

# Sparks for windows. They look like those of the stage.
set(glimmer ${CMAKE_CURRENT_SOURCE_DIR}/figures/glimmer)
set(light ${CMAKE_CURRENT_SOURCE_DIR}/stage/light)
set(built ${CMAKE_CURRENT_BINARY_DIR}/figures/glimmer)
add_custom_command(OUTPUT ${made}/models/glimmer.ab
    COMMAND ${CMAKE_COMMAND} -E rm -rf ${built}
    COMMAND ${CMAKE_COMMAND} -E copy_directory ${glimmer} ${light} ${built}
    COMMAND pack bundle ${built} ${made}/models/glimmer.ab
    DEPENDS pack ${glimmer}/glimmer.template.json ${light}/spark.material.json ${light}/spark.shader VERBATIM)
list(APPEND bundles ${made}/models/glimmer.ab)
