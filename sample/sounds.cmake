# Makes music and sounds from the notes in the folder "audio", see art/instruments.txt.
set(instruments ${CMAKE_CURRENT_SOURCE_DIR}/art/instruments.txt)
file(GLOB scores CONFIGURE_DEPENDS audio/*.txt)
foreach(score ${scores})
    cmake_path(GET score STEM name)
    set(played ${CMAKE_CURRENT_BINARY_DIR}/sounds/${name})
    add_bundle(audio/${name} ${played}
        MAKE COMMAND playscore ${instruments} ${score} ${played}/${name}.ogg
        DEPENDS playscore ${instruments} ${score})
endforeach()
