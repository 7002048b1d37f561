# Heroes and monsters are built from descriptions, see tools/figure.
foreach(name zs fs qs gugu)
    set(figure ${CMAKE_CURRENT_SOURCE_DIR}/figures/${name}.txt)
    set(built ${CMAKE_CURRENT_BINARY_DIR}/figures/${name})
    add_custom_command(OUTPUT ${made}/models/${name}.ab
        COMMAND ${CMAKE_COMMAND} -E rm -rf ${built}
        COMMAND buildfigure ${figure} ${built}
        COMMAND pack bundle ${built} ${made}/models/${name}.ab
        DEPENDS buildfigure pack ${figure} ${CMAKE_CURRENT_SOURCE_DIR}/figures/human.txt VERBATIM)
    list(APPEND bundles ${made}/models/${name}.ab)
endforeach()
