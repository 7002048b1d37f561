# Effects that are attached to actors, play in a fight, or always play in a scene. Each folder with a template
# becomes a bundle, which also gets the files of the folder "light". Text files describe shapes, which are
# built by the same tool as the heroes.
set(effects ${CMAKE_CURRENT_SOURCE_DIR}/effects)
file(GLOB light CONFIGURE_DEPENDS effects/light/*)
file(GLOB_RECURSE templates CONFIGURE_DEPENDS effects/*.template.json)
foreach(template ${templates})
    cmake_path(GET template PARENT_PATH folder)
    cmake_path(RELATIVE_PATH folder BASE_DIRECTORY ${effects} OUTPUT_VARIABLE name)
    cmake_path(GET template FILENAME whole)
    set(built ${CMAKE_CURRENT_BINARY_DIR}/effects/${name})
    set(build)
    set(tidy)
    file(GLOB parts CONFIGURE_DEPENDS ${folder}/*)
    file(GLOB shapes CONFIGURE_DEPENDS ${folder}/*.txt)
    foreach(shape ${shapes})
        cmake_path(GET shape FILENAME file)
        list(APPEND build COMMAND buildfigure ${shape} ${built})
        list(APPEND tidy COMMAND ${CMAKE_COMMAND} -E rm ${built}/${file})
    endforeach()
    add_bundle(effects/${name} ${built}
        MAKE COMMAND ${CMAKE_COMMAND} -E rm -rf ${built}
             ${build}
             COMMAND ${CMAKE_COMMAND} -E copy_directory ${effects}/light ${folder} ${built}
             ${tidy}
             COMMAND placefigures ${built}/${whole}
        DEPENDS buildfigure placefigures ${light} ${parts})
endforeach()

# How the camera moves during ultra skills, relative to the attacker's position and direction.
file(GLOB flights LIST_DIRECTORIES true CONFIGURE_DEPENDS effects/ultracam/*)
foreach(flight ${flights})
    cmake_path(GET flight FILENAME name)
    file(GLOB parts CONFIGURE_DEPENDS ${flight}/*)
    add_bundle(effects/ultracam/${name} ${flight} DEPENDS ${parts})
endforeach()
