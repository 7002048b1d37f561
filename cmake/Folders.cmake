# Compiler settings for all folders, and the functions with which their CMakeLists.txt files define libraries,
# tests and benchmarks.

add_library(common_settings INTERFACE)
target_include_directories(common_settings INTERFACE ${PROJECT_SOURCE_DIR})
# On Android phones, `char` is unsigned. It is also unsigned here, so that a comparison like "character < 0"
# causes a warning.
target_compile_options(common_settings INTERFACE
    -Wall -Wextra -Wpedantic -Wnon-virtual-dtor -Woverloaded-virtual -fno-omit-frame-pointer -funsigned-char)
if(CMAKE_CXX_COMPILER_ID STREQUAL GNU)
    # g++ 12 wrongly warns of overlapping copies inside std::string (https://gcc.gnu.org/PR105651). It also
    # warns of unnamed namespaces in files that are compiled together, because it treats them like headers.
    target_compile_options(common_settings INTERFACE -Wno-restrict -Wno-subobject-linkage)
else()
    # clang warns of deprecated functions that g++'s standard library itself uses
    # (https://github.com/llvm/llvm-project/issues/76515).
    target_compile_options(common_settings INTERFACE -Wno-deprecated-declarations)
endif()
if(WARNINGS_ARE_ERRORS)
    target_compile_options(common_settings INTERFACE -Werror)
endif()
if(SANITIZE)
    # With -O1 and -g1, the build is quick, the tests run almost at full speed, and call stacks still show
    # line numbers.
    #
    # The sanitizer for undefined behaviour adds a million small global variables. Each test runs in a process
    # of its own, which would spend most of its time on guarding these variables and on computing their
    # addresses. So global variables aren't guarded, and -no-pie fixes all addresses when the program is
    # linked. Accesses past the end of an array or a container are still found by the other sanitizer checks,
    # and by those of the standard library.
    target_compile_options(common_settings INTERFACE --param asan-globals=0 -D_GLIBCXX_ASSERTIONS)
    # The tools that draw the sample game's content are built without the sanitizers, which would make them
    # four times slower.
    target_compile_options(common_settings INTERFACE
        -O1 -g1 -fsanitize=address,undefined -fno-sanitize-recover=all
        "$<$<BOOL:$<TARGET_PROPERTY:DRAWS_CONTENT>>:-O2;-fno-sanitize=all>")
    target_link_options(common_settings INTERFACE -fsanitize=address,undefined -no-pie)
    target_sources(common_settings INTERFACE
        $<$<STREQUAL:$<TARGET_PROPERTY:TYPE>,EXECUTABLE>:${PROJECT_SOURCE_DIR}/cmake/SanitizerOptions.cpp>)
endif()

# Several source files of a folder are compiled together, because most of the compiler's time goes into the
# headers that they share. So a name in an anonymous namespace must be unique in its library, not only in its
# file.
if(NOT DEFINED CMAKE_UNITY_BUILD)
    set(CMAKE_UNITY_BUILD ON)
endif()

find_program(CCACHE ccache)
if(CCACHE)
    set(CMAKE_CXX_COMPILER_LAUNCHER ${CCACHE})
endif()
find_program(MOLD mold)
if(MOLD)
    target_link_options(common_settings INTERFACE -fuse-ld=mold)
endif()

# add_folder(engine_net Http.cpp Socket.cpp USES engine_core CURL::libcurl) makes a library of these files.
function(add_folder name)
    cmake_parse_arguments(ARG "" "" "USES;PRIVATELY_USES" ${ARGN})
    add_library(${name} STATIC ${ARG_UNPARSED_ARGUMENTS})
    target_link_libraries(${name} PUBLIC common_settings ${ARG_USES} PRIVATE ${ARG_PRIVATELY_USES})
endfunction()

# add_tests(engine_net_tests HttpTest.cpp USES engine_net) makes a test program. Each test runs in a process
# of its own.
function(add_tests name)
    cmake_parse_arguments(ARG "" "" "USES" ${ARGN})
    find_package(GTest REQUIRED)
    include(GoogleTest)
    add_executable(${name} ${ARG_UNPARSED_ARGUMENTS})
    target_link_libraries(${name} PRIVATE common_settings ${ARG_USES} GTest::gmock GTest::gtest_main)
    gtest_discover_tests(${name} DISCOVERY_MODE PRE_TEST TEST_PREFIX "${name}: "
        WORKING_DIRECTORY ${PROJECT_SOURCE_DIR} DISCOVERY_TIMEOUT 120
        PROPERTIES TIMEOUT 120)
endfunction()

# add_bench(engine_core_bench CallbackBench.cpp USES engine_core) makes a benchmark. Only `./run bench NAME`
# builds it.
function(add_bench name)
    cmake_parse_arguments(ARG "" "" "USES" ${ARGN})
    find_package(benchmark REQUIRED)
    add_executable(${name} EXCLUDE_FROM_ALL ${ARG_UNPARSED_ARGUMENTS})
    target_link_libraries(${name} PRIVATE common_settings ${ARG_USES} benchmark::benchmark_main)
endfunction()
