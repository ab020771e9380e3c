# How every library, program and test of the suite is built. A source file is found by its name:
#   name.cpp        part of the library          name_tests.cpp   tests, one program for each folder
#   name_bench.cpp  benchmarks                   name_fuzz.cpp    a fuzz target of its own

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_CXX_VISIBILITY_PRESET hidden)
set(CMAKE_VISIBILITY_INLINES_HIDDEN ON)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_LIBRARY_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/lib)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)
set(CMAKE_BUILD_RPATH_USE_ORIGIN ON)

set(CMAKE_LINK_DEPENDS_NO_SHARED ON) # a changed library doesn't cause its users to be linked again

if(NOT CMAKE_BUILD_TYPE)
  set(CMAKE_BUILD_TYPE RelWithDebInfo CACHE STRING "" FORCE)
endif()
set(CMAKE_CXX_FLAGS_RELWITHDEBINFO "-O2 -g1")

find_program(CCACHE ccache)
if(CCACHE)
  # Paths are relative to the checkout, so that all checkouts share the cache. Depend mode avoids running the
  # preprocessor for sources that aren't cached.
  set(launcher env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 CCACHE_DEPEND=1
    CCACHE_SLOPPINESS=pch_defines,time_macros CCACHE_PCH_EXTSUM=1 ${CCACHE})
  set(CMAKE_C_COMPILER_LAUNCHER ${launcher})
  set(CMAKE_CXX_COMPILER_LAUNCHER ${launcher})
endif()
find_program(MOLD mold)
if(MOLD)
  add_link_options(-fuse-ld=mold)
endif()

# Results must not depend on the processor's fused operations. Memory is often accessed as other types, which strict
# aliasing forbids. With precompiled headers, g++ 12 wrongly warns about strings that exceed their memory.
add_compile_options(-Wall -Wextra -Werror -Wno-missing-field-initializers -Wno-array-bounds -Wno-stringop-overflow
  -Wno-stringop-overread -ffp-contract=off -fno-strict-aliasing)

# Only for the first build: later, each change would also compile the sources that are joined with the changed one. See
# scripts/build_joined.
option(JOINED "compile several sources at a time" OFF)

# SANITIZE: compiles everything with sanitizers, "address" (which includes undefined behaviour) or "thread".
set(SANITIZE "" CACHE STRING "address, thread or nothing")
if(SANITIZE STREQUAL "address")
  add_compile_options(-fsanitize=address,undefined -fno-sanitize-recover=undefined -fno-omit-frame-pointer)
  add_link_options(-fsanitize=address,undefined)
elseif(SANITIZE STREQUAL "thread")
  add_compile_options(-fsanitize=thread)
  add_link_options(-fsanitize=thread)
endif()

include_directories(${CMAKE_SOURCE_DIR} ${CMAKE_BINARY_DIR}/generated)

find_package(PkgConfig REQUIRED)
find_package(GTest REQUIRED)
find_package(Threads REQUIRED)
find_package(fmt REQUIRED)
enable_testing()
include(cmake/Sanitized.cmake)
include(GoogleTest)

# Headers that nearly all sources include are precompiled three times: for libraries, for sanitized code, and for tests.
# Tests are optimized less, because most of them run only a moment; g++ 12 then wrongly warns about empty optionals. The
# suite's own headers aren't precompiled, because each change in them would build everything again.
set(common_headers <algorithm> <array> <cstdint> <functional> <memory> <optional> <span> <string> <string_view>
  <unordered_map> <vector>)
set(TEST_OPTIONS -O1 -Wno-maybe-uninitialized)
add_library(library_headers OBJECT EXCLUDE_FROM_ALL ${CMAKE_SOURCE_DIR}/cmake/precompiled.cpp)
target_link_libraries(library_headers PRIVATE Threads::Threads)
target_precompile_headers(library_headers PRIVATE ${common_headers})
add_library(sanitized_headers OBJECT EXCLUDE_FROM_ALL ${CMAKE_SOURCE_DIR}/cmake/precompiled.cpp)
target_link_libraries(sanitized_headers PRIVATE Threads::Threads)
target_compile_options(sanitized_headers PRIVATE ${SANITIZED_OPTIONS})
target_precompile_headers(sanitized_headers PRIVATE ${common_headers})
add_executable(test_headers EXCLUDE_FROM_ALL ${CMAKE_SOURCE_DIR}/cmake/precompiled.cpp)
target_link_libraries(test_headers PRIVATE fmt::fmt Threads::Threads GTest::gmock GTest::gtest)
target_compile_options(test_headers PRIVATE ${TEST_OPTIONS})
target_precompile_headers(test_headers PRIVATE ${common_headers} <map> <gtest/gtest.h>)

# The main function of all fuzz targets.
add_library(fuzz_driver OBJECT EXCLUDE_FROM_ALL ${CMAKE_SOURCE_DIR}/tools/fuzz_driver.cpp)

# Precompiled headers differ in each build, even if their sources are the same. ccache compares these files instead.
foreach(target library_headers sanitized_headers test_headers)
  get_target_property(headers ${target} PRECOMPILE_HEADERS)
  file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/CMakeFiles/${target}.dir/cmake_pch.hxx.gch.sum
    CONTENT "${target} ${CMAKE_CXX_COMPILER_ID} ${CMAKE_CXX_COMPILER_VERSION} ${GTest_VERSION} ${headers}\n")
endforeach()

# suite_library(Name FOLDERS folder... [LINK library...] [PRIVATE_LINK library...])
# Builds lib<Name>.so from all sources in the folders, and for each folder its tests, benchmarks and fuzz targets.
# Tests link the library's objects, so that they can use symbols that the library doesn't export. They must not load
# lib<Name>.so as well.
function(suite_library name)
  cmake_parse_arguments(ARG "" "" "FOLDERS;LINK;PRIVATE_LINK" ${ARGN})
  suite_objects(${name} "${ARG_FOLDERS}" ${ARG_LINK} ${ARG_PRIVATE_LINK})
  add_library(${name} SHARED)
  target_link_libraries(${name} PUBLIC ${ARG_LINK} PRIVATE ${name}_objects)
  target_link_options(${name} PRIVATE -Wl,--no-undefined)
endfunction()

# suite_static_library(Name FOLDERS folder... LINK library...)
# The same, but linked into each library and program that uses it.
function(suite_static_library name)
  cmake_parse_arguments(ARG "" "" "FOLDERS;LINK" ${ARGN})
  suite_objects(${name} "${ARG_FOLDERS}" ${ARG_LINK})
  add_library(${name} STATIC)
  target_link_libraries(${name} PUBLIC ${ARG_LINK} PRIVATE ${name}_objects)
endfunction()

# suite_program(Name FOLDERS folder... LINK library...)
# Builds bin/Name from main.cpp and all sources in the folders, with the same tests as for a library. Tests
# can use everything except main.cpp.
function(suite_program name)
  cmake_parse_arguments(ARG "" "" "FOLDERS;LINK" ${ARGN})
  suite_objects(${name} "${ARG_FOLDERS}" ${ARG_LINK})
  add_executable(${name} main.cpp)
  target_link_libraries(${name} PRIVATE ${name}_objects)
endfunction()

function(suite_objects name folders)
  set(sources)
  foreach(folder IN LISTS folders)
    file(GLOB found CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/${folder}/*.cpp)
    list(FILTER found EXCLUDE REGEX "_(tests|bench|fuzz)\\.cpp$")
    list(APPEND sources ${found})
  endforeach()
  suite_sanitized_beginnings(own)
  set(compiled ${sources})
  if(JOINED) # sources that sanitized programs replace are joined separately
    set(twice ${sources})
    set(once ${sources})
    list(FILTER twice INCLUDE REGEX "^${CMAKE_CURRENT_SOURCE_DIR}/(${own})")
    list(FILTER once EXCLUDE REGEX "^${CMAKE_CURRENT_SOURCE_DIR}/(${own})")
    suite_join(twice joined/twice/${name} ${twice})
    suite_join(once joined/once/${name} ${once})
    set(compiled ${twice} ${once})
  endif()
  add_library(${name}_objects OBJECT ${compiled})
  target_precompile_headers(${name}_objects REUSE_FROM library_headers)
  target_link_libraries(${name}_objects PUBLIC ${ARGN} fmt::fmt Threads::Threads)
  add_dependencies(${name}_objects generated_headers)
  foreach(folder IN LISTS folders)
    suite_tests(${name} ${folder})
  endforeach()
  suite_sanitized(${name} LINK ${ARGN} fmt::fmt Threads::Threads)
endfunction()

# suite_join(variable folder source...): writes joined sources, each of which includes several of the given ones, into a
# folder of the build tree. This happens when CMake runs. If later changes make names clash, run `cmake build` again.
function(suite_join variable folder)
  execute_process(COMMAND python3 ${CMAKE_SOURCE_DIR}/cmake/join_sources.py ${CMAKE_BINARY_DIR}/${folder} ${ARGN}
    OUTPUT_VARIABLE joined COMMAND_ERROR_IS_FATAL ANY)
  string(REGEX MATCHALL "[^\n]+" joined "${joined}")
  # g++ takes the included sources for headers, and warns if their types have members from unnamed namespaces.
  set_source_files_properties(${joined} PROPERTIES COMPILE_OPTIONS "-Wno-subobject-linkage;-Wno-maybe-uninitialized")
  set(${variable} ${joined} PARENT_SCOPE)
endfunction()

# suite_opens(Name library...): libraries that Name opens by name at run time. They are built with Name and its tests.
function(suite_opens name)
  get_target_property(programs ${name}_objects TEST_PROGRAMS)
  foreach(program IN ITEMS ${name} LISTS programs)
    if(TARGET ${program})
      add_dependencies(${program} ${ARGN})
    endif()
  endforeach()
endfunction()

# tests/needs.txt lists the targets that each folder's tests need: "platform/windows/ Platform_windows_tests" and so on.
# `./check FOLDER` reads it.
file(WRITE ${CMAKE_BINARY_DIR}/tests/needs.txt "")
function(suite_test_needs place target)
  file(APPEND ${CMAKE_BINARY_DIR}/tests/needs.txt "${place}/ ${target}\n")
endfunction()

# Tests are named after their folder, "platform/windows.Menu.opens", so that `./check FOLDER` finds them.
function(suite_tests name folder)
  string(REPLACE "/" "_" flat ${folder})
  if(flat STREQUAL ".")
    set(flat all)
  endif()
  cmake_path(RELATIVE_PATH CMAKE_CURRENT_SOURCE_DIR BASE_DIRECTORY ${CMAKE_SOURCE_DIR} OUTPUT_VARIABLE place)
  if(NOT folder STREQUAL ".")
    cmake_path(APPEND place ${folder})
  endif()
  file(GLOB tests CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/${folder}/*_tests.cpp)
  if(tests)
    set(target ${name}_${flat}_tests)
    add_executable(${target} ${tests})
    target_link_libraries(${target} PRIVATE ${name}_objects GTest::gmock GTest::gtest GTest::gtest_main)
    target_compile_options(${target} PRIVATE ${TEST_OPTIONS})
    target_precompile_headers(${target} REUSE_FROM test_headers)
    set_target_properties(${target} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/tests)
    # The time limits only stop endless tests. They are long, because busy machines may be slow, even to list them.
    gtest_discover_tests(${target} DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 120 TEST_PREFIX "${place}."
      WORKING_DIRECTORY ${CMAKE_SOURCE_DIR} PROPERTIES TIMEOUT 300 ENVIRONMENT "SUITE_TEST=1")
    suite_test_needs(${place} ${target})
    set_property(TARGET ${name}_objects APPEND PROPERTY TEST_PROGRAMS ${target})
  endif()
  file(GLOB benches CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/${folder}/*_bench.cpp)
  if(benches)
    find_package(benchmark REQUIRED)
    set(target ${name}_${flat}_bench)
    add_executable(${target} EXCLUDE_FROM_ALL ${benches})
    target_link_libraries(${target} PRIVATE ${name}_objects benchmark::benchmark benchmark::benchmark_main)
    set_target_properties(${target} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bench)
  endif()
  file(GLOB fuzzers CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/${folder}/*_fuzz.cpp)
  foreach(fuzzer IN LISTS fuzzers)
    get_filename_component(base ${fuzzer} NAME_WE)
    add_executable(${base} ${fuzzer} $<TARGET_OBJECTS:fuzz_driver>)
    target_link_libraries(${base} PRIVATE ${name}_objects)
    set_target_properties(${base} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/fuzz)
    # Seeds: the files in fixtures/<base>/ beside the target. Add every input that has caused an error.
    set(seeds ${CMAKE_CURRENT_SOURCE_DIR}/${folder}/fixtures/${base})
    add_test(NAME ${place}.fuzz.${base} COMMAND ${base} ${seeds})
    set_tests_properties(${place}.fuzz.${base} PROPERTIES TIMEOUT 300)
    suite_test_needs(${place} ${base})
    set_property(TARGET ${name}_objects APPEND PROPERTY TEST_PROGRAMS ${base})
    set_target_properties(${base} PROPERTIES SEEDS ${seeds})
  endforeach()
endfunction()
