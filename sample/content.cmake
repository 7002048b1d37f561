# What ./run gives to the client: the content as the stand-in server publishes it, and an Android package that
# brings only fonts and atlases, which the login needs. Resources have the same paths here as there; a folder
# becomes a bundle.
set(content ${CMAKE_CURRENT_BINARY_DIR}/content)
set(package ${CMAKE_CURRENT_BINARY_DIR}/package)

foreach(bundle
        shader/shaderpackage
        uiatlas/heiti_font uiatlas/gemunulibre_font uiatlas/zhongheijian_font uiatlas/aldrich_font)
    file(GLOB_RECURSE parts CONFIGURE_DEPENDS ${bundle}/*)
    add_custom_command(OUTPUT ${content}/${bundle}.ab
        COMMAND pack bundle ${CMAKE_CURRENT_SOURCE_DIR}/${bundle} ${content}/${bundle}.ab
        DEPENDS pack ${parts} VERBATIM)
    list(APPEND bundles ${content}/${bundle}.ab)
endforeach()
# Atlases are drawn from a table, see tools/atlas.
file(GLOB atlases CONFIGURE_DEPENDS uiatlas/*.txt)
foreach(table ${atlases})
    cmake_path(GET table STEM name)
    set(drawn ${CMAKE_CURRENT_BINARY_DIR}/atlases/${name})
    add_custom_command(OUTPUT ${content}/uiatlas/${name}.ab
        COMMAND drawatlas ${table} ${drawn}
        COMMAND pack bundle ${drawn} ${content}/uiatlas/${name}.ab
        DEPENDS drawatlas pack ${table} VERBATIM)
    list(APPEND bundles ${content}/uiatlas/${name}.ab)
endforeach()
set(packaged ${bundles})
list(FILTER packaged INCLUDE REGEX /uiatlas/)

foreach(file
        abmanifest/MapsDependsInfo.txt agreement/privacy_agreement_nosdk.txt agreement/user_agreement_nosdk.txt)
    configure_file(${file} ${content}/${file} COPYONLY)
endforeach()

add_custom_command(OUTPUT ${content}/lua/casual.gl ${content}/lua/casualDes.gl
    COMMAND ${CMAKE_COMMAND} -E copy_directory ${packed} ${content}/lua
    DEPENDS ${packed}/casual.gl ${packed}/casualDes.gl VERBATIM)

file(GLOB tables CONFIGURE_DEPENDS tables/*.txt)
set(configs ${tables})
list(TRANSFORM configs REPLACE ".*/(.*)[.]txt" "${content}/configs/\\1.byte")
add_custom_command(OUTPUT ${configs}
    COMMAND pack tables ${CMAKE_CURRENT_SOURCE_DIR}/tables ${content}/configs
    DEPENDS pack ${tables} VERBATIM)

add_custom_command(OUTPUT game.apk
    COMMAND ${CMAKE_COMMAND} -E rm -rf ${package}
    COMMAND ${CMAKE_COMMAND} -E copy_directory ${CMAKE_CURRENT_SOURCE_DIR}/package ${package}/assets
    COMMAND ${CMAKE_COMMAND} -E make_directory ${package}/assets/qzResources/uiatlas
    COMMAND ${CMAKE_COMMAND} -E copy ${packaged} ${package}/assets/qzResources/uiatlas
    COMMAND pack list ${package}/assets/qzResources ${package}/assets/update.data
    COMMAND pack package ${package} game.apk
    DEPENDS pack ${packaged} package/sdkConfig.txt package/unPackageVersion.txt
    COMMENT "Packing the sample game" VERBATIM)
add_custom_target(sample DEPENDS game.apk ${bundles} ${configs} ${content}/lua/casual.gl)
