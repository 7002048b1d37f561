# Builds the files that `./run` needs: the content for the stand-in content server, and an Android package.
# The package has only the fonts, atlases and pictures that the client needs up to the login. Each file has
# the same path here as in the client, and each folder becomes a bundle.
set(made ${CMAKE_CURRENT_BINARY_DIR}/made)
set(content ${CMAKE_CURRENT_BINARY_DIR}/content)
set(package ${CMAKE_CURRENT_BINARY_DIR}/package)

# add_bundle(maps/town/town FOLDER MAKE COMMAND ... DEPENDS ...) runs the commands after MAKE, and then packs
# the files of the folder into the bundle "/maps/town/town.ab".
function(add_bundle path folder)
    cmake_parse_arguments(ARG "" "" "MAKE;DEPENDS" ${ARGN})
    add_custom_command(OUTPUT ${made}/${path}.ab
        ${ARG_MAKE}
        COMMAND pack bundle ${folder} ${made}/${path}.ab
        DEPENDS ${ARG_DEPENDS} pack VERBATIM)
    set(bundles ${bundles} ${made}/${path}.ab PARENT_SCOPE)
endfunction()

foreach(bundle
        shader/shaderpackage
        uiatlas/heiti_font uiatlas/gemunulibre_font uiatlas/zhongheijian_font uiatlas/aldrich_font)
    file(GLOB_RECURSE parts CONFIGURE_DEPENDS ${bundle}/*)
    add_bundle(${bundle} ${CMAKE_CURRENT_SOURCE_DIR}/${bundle} DEPENDS ${parts})
endforeach()
# The sprites of an atlas are described in a table, see tools/atlas. Complicated sprites are cut out of an SVG
# picture in the folder "art": the one with the atlas's name or, if there is none, sprites.svg.
find_program(RSVG rsvg-convert REQUIRED)
set(look ${CMAKE_CURRENT_SOURCE_DIR}/art/look.txt)
foreach(painting sprites fightNumAtlas hero)
    set(painted ${CMAKE_CURRENT_BINARY_DIR}/${painting}.png)
    add_custom_command(OUTPUT ${painted}
        COMMAND ${RSVG} --zoom=2 ${CMAKE_CURRENT_SOURCE_DIR}/art/${painting}.svg -o ${painted}
        DEPENDS art/${painting}.svg VERBATIM)
endforeach()
file(GLOB atlases CONFIGURE_DEPENDS uiatlas/*.txt)
foreach(table ${atlases})
    cmake_path(GET table STEM name)
    set(painted ${CMAKE_CURRENT_BINARY_DIR}/sprites.png)
    if(EXISTS ${CMAKE_CURRENT_SOURCE_DIR}/art/${name}.svg)
        set(painted ${CMAKE_CURRENT_BINARY_DIR}/${name}.png)
    endif()
    set(drawn ${CMAKE_CURRENT_BINARY_DIR}/atlases/${name})
    add_bundle(uiatlas/${name} ${drawn}
        MAKE COMMAND drawatlas ${look} ${painted} ${table} ${drawn}
        DEPENDS drawatlas ${look} ${painted} ${table})
endforeach()
set(packaged ${bundles})
list(FILTER packaged INCLUDE REGEX /uiatlas/)

foreach(file
        abmanifest/MapsDependsInfo.txt agreement/privacy_agreement_nosdk.txt agreement/user_agreement_nosdk.txt
        loginAuthor/channel05_0.txt)
    configure_file(${file} ${made}/${file} COPYONLY)
    list(APPEND files ${made}/${file})
endforeach()

configure_file(gallery/landscape.png ${made}/images/landscape.png COPYONLY)
list(APPEND files ${made}/images/landscape.png)

include(figures.cmake)
include(effects.cmake)
include(stage.cmake)
include(scenes.cmake)
include(rooms.cmake)
include(sequences.cmake)
include(sounds.cmake)
include(pictures.cmake)
include(films.cmake)
include(story.cmake)

add_custom_command(OUTPUT ${made}/lua/casual.gl ${made}/lua/casualDes.gl
    COMMAND ${CMAKE_COMMAND} -E copy_directory ${packed} ${made}/lua
    DEPENDS ${packed}/casual.gl ${packed}/casualDes.gl VERBATIM)

file(GLOB tables CONFIGURE_DEPENDS tables/*.txt)
set(configs ${tables})
list(TRANSFORM configs REPLACE ".*/(.*)[.]txt" "${made}/configs/\\1.byte")
add_custom_command(OUTPUT ${configs}
    COMMAND pack tables ${CMAKE_CURRENT_SOURCE_DIR}/tables ${made}/configs
    DEPENDS pack ${tables} VERBATIM)

# The content is signed with a private key, and the client's settings have the public key. The first build makes
# a new pair of keys, so that nobody else can sign content for this client.
find_program(OPENSSL openssl REQUIRED)
set(key ${CMAKE_CURRENT_BINARY_DIR}/publisher.pem)
if(NOT EXISTS ${key})
    execute_process(COMMAND ${OPENSSL} genpkey -algorithm ed25519 -out ${key} COMMAND_ERROR_IS_FATAL ANY)
endif()
execute_process(COMMAND ${OPENSSL} pkey -in ${key} -pubout OUTPUT_VARIABLE public COMMAND_ERROR_IS_FATAL ANY)
string(REGEX REPLACE "-----[^-]*-----|\n" "" public "${public}")
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS settings.json)
file(READ settings.json settings)
string(JSON settings SET "${settings}" codePatchKey "\"${public}\"")
file(CONFIGURE OUTPUT settings.json CONTENT "${settings}\n" @ONLY)

# Copies the content into the folder of the stand-in content server, and signs the copy. Don't change files
# there, because the signature would become invalid. On desktops, the client loads "*.web" instead of "*.ab",
# so each bundle gets both names.
foreach(bundle ${bundles})
    string(REPLACE ${made} ${content} copy ${bundle})
    string(REGEX REPLACE "[.]ab$" ".web" desktop ${copy})
    list(APPEND copies COMMAND ${CMAKE_COMMAND} -E copy ${copy} ${desktop})
endforeach()
add_custom_command(OUTPUT ${content}/version_android.txt
    COMMAND ${CMAKE_COMMAND} -E rm -rf ${content}
    COMMAND ${CMAKE_COMMAND} -E copy_directory ${made} ${content}
    ${copies}
    COMMAND pack publish ${content} ${key}
    DEPENDS pack ${key} ${bundles} ${configs} ${files} ${made}/lua/casual.gl
    COMMENT "Publishing the sample game" VERBATIM)

foreach(picture ${packagedPictures})
    string(REPLACE ${made} ${package}/assets/qzResources copy ${picture})
    cmake_path(GET copy PARENT_PATH folder)
    list(APPEND copyPictures COMMAND ${CMAKE_COMMAND} -E make_directory ${folder}
                             COMMAND ${CMAKE_COMMAND} -E copy ${picture} ${copy})
endforeach()
# channel05.apk is the package for a distribution channel that has an SDK. Only its settings are different.
add_custom_command(OUTPUT game.apk channel05.apk
    COMMAND ${CMAKE_COMMAND} -E rm -rf ${package}
    COMMAND ${CMAKE_COMMAND} -E copy_directory ${CMAKE_CURRENT_SOURCE_DIR}/package ${package}/assets
    COMMAND ${RSVG} ${CMAKE_CURRENT_SOURCE_DIR}/art/login_ui_logo.svg -o ${package}/assets/login_ui_logo.png
    COMMAND ${CMAKE_COMMAND} -E make_directory ${package}/assets/qzResources/uiatlas
    COMMAND ${CMAKE_COMMAND} -E copy ${packaged} ${package}/assets/qzResources/uiatlas
    ${copyPictures}
    COMMAND pack list ${package}/assets/qzResources ${package}/assets/update.data
    COMMAND pack package ${package} game.apk
    COMMAND ${CMAKE_COMMAND} -E copy ${CMAKE_CURRENT_SOURCE_DIR}/channel05.json ${package}/assets/sdkConfig.txt
    COMMAND pack package ${package} channel05.apk
    DEPENDS pack ${packaged} ${packagedPictures} art/login_ui_logo.svg package/sdkConfig.txt
            package/unPackageVersion.txt channel05.json
    COMMENT "Packing the sample game" VERBATIM)
add_custom_target(sample DEPENDS game.apk channel05.apk ${content}/version_android.txt)
