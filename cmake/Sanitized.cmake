# Beginnings of paths of code that reads untrusted data or manages memory manually. To add code, change only this list.
# The tests of this code and all fuzz targets run a second time with the address and undefined behaviour sanitizers:
# `ninja -C build sanitized && ctest --test-dir build/sanitized`.
set(SANITIZED
  platform/base/
  platform/graphics/
  platform/media/scanned_page
  platform/objects/
  platform/shell/item_id_list
  platform/windows/resource
  common/components/metafile_pages
  common/packing/
  common/xml/
  imaging/core/
  imaging/codecs/
  imaging/effects/
  imaging/animation/
  imaging/metadata/
  imaging/drawings/
  browser_core/thumbnails/
  drawing/services/
  drawing/plugins/
  drawing/geometry/
  drawing/painting/
  drawing/document/
  drawing/objects/
  drawing/files/
  drawing/render/
  drawing/editing/
  drawing_tools/base/
  drawing_tools/curves/
  drawing_tools/shapes/
  drawing_tools/selecting/
  drawing_tools/standard/
  drawing_tools/tables/
  drawing_tools/texts/
  graphic_filters/driver_support/
  graphic_filters/export/
  graphic_filters/framework/
  graphic_filters/geometry/
  graphic_filters/host/
  graphic_filters/import/
  v3_engine/base/
  v3_engine/geometry/
  v3_engine/document/
  v3_engine/conversion/
  v3_engine/painting/
  v3_engine/objects/
  v3_engine/texts/
  v3_engine/tables/
  v3_engine/editing/
  v3_engine/views/
  v3_engine/interfaces/
  imaging_dialogs/sound/wave
  imaging_dialogs/sound/ima
  imaging_dialogs/sound/pcm
  photo_browser/transfer/base64
  photo_browser/transfer/ftp_client
  photo_browser/transfer/ftp_replies
  photo_browser/transfer/get_web_file
  photo_browser/transfer/page_links
  photo_browser/transfer/proxy_socket
  photo_browser/transfer/url
  photo_browser/transfer/web_crawl
  photo_browser/transfer/web_target)

# Only these sources are compiled again. Tests and the rest of their library are taken from the release build. So all
# memory blocks are guarded, but only accesses by these sources are checked.
set(SANITIZERS -fsanitize=address,undefined -fno-sanitize-recover=undefined)
# The excluded checks would take a quarter of the compile time, and only find errors that the address sanitizer or a
# crash shows anyway.
set(SANITIZED_OPTIONS -O1 -fno-omit-frame-pointer ${SANITIZERS} -fno-sanitize=alignment,null,object-size,vptr)
set(SANITIZED_FOLDER ${CMAKE_BINARY_DIR}/sanitized)
file(WRITE ${SANITIZED_FOLDER}/CTestTestfile.cmake "")
add_custom_target(sanitized)

# Returns the entries of SANITIZED for the current folder, as alternatives of a regular expression.
function(suite_sanitized_beginnings variable)
  cmake_path(RELATIVE_PATH CMAKE_CURRENT_SOURCE_DIR BASE_DIRECTORY ${CMAKE_SOURCE_DIR} OUTPUT_VARIABLE library)
  set(own ${SANITIZED})
  list(FILTER own INCLUDE REGEX "^${library}/")
  list(TRANSFORM own REPLACE "^${library}/" "")
  list(JOIN own "|" own)
  set(${variable} "${own}" PARENT_SCOPE)
endfunction()

# suite_sanitized(Name LINK library...)
# Called by suite_objects() for each library, after its tests and fuzz targets. Uses the caller's variables `sources`
# and `own`.
function(suite_sanitized name)
  cmake_parse_arguments(ARG "" "" "LINK" ${ARGN})
  list(FILTER sources INCLUDE REGEX "^${CMAKE_CURRENT_SOURCE_DIR}/(${own})")
  get_target_property(programs ${name}_objects TEST_PROGRAMS)
  if(NOT own OR NOT sources OR NOT programs)
    return()
  endif()
  suite_join(joined sanitized/joined/${name} ${sources})
  add_library(${name}_sanitized OBJECT EXCLUDE_FROM_ALL ${joined})
  target_link_libraries(${name}_sanitized PRIVATE ${ARG_LINK})
  target_compile_options(${name}_sanitized PRIVATE ${SANITIZED_OPTIONS})
  target_precompile_headers(${name}_sanitized REUSE_FROM sanitized_headers)
  add_dependencies(${name}_sanitized generated_headers)

  foreach(program IN LISTS programs)
    get_target_property(tests ${program} SOURCES)
    get_target_property(seeds ${program} SEEDS)
    list(FILTER tests INCLUDE REGEX "^${CMAKE_CURRENT_SOURCE_DIR}/(${own})")
    if(seeds)
      suite_sanitized_program(${program} "$<TARGET_OBJECTS:${program}>;$<TARGET_OBJECTS:fuzz_driver>")
      suite_sanitized_test(${program} "\"${seeds}\"" "")
    elseif(tests)
      suite_sanitized_program(${program} "$<FILTER:$<TARGET_OBJECTS:${program}>,INCLUDE,[.]dir/[.]/(${own})>")
      foreach(part RANGE 3)
        suite_sanitized_test(${program} "" ".${part}" GTEST_TOTAL_SHARDS=4 GTEST_SHARD_INDEX=${part})
      endforeach()
    endif()
  endforeach()
endfunction()

# Links the library's objects, except those that are compiled again. Uses variables of suite_sanitized().
function(suite_sanitized_program program objects)
  add_executable(${program}_sanitized EXCLUDE_FROM_ALL
    $<TARGET_OBJECTS:${name}_sanitized> # must be first: the linker uses the first copy of an inline function
    "$<FILTER:$<TARGET_OBJECTS:${name}_objects>,EXCLUDE,[.]dir/[.]/(${own})|/joined/twice/>"
    "${objects}")
  set_target_properties(${program}_sanitized PROPERTIES LINKER_LANGUAGE CXX RUNTIME_OUTPUT_DIRECTORY ${SANITIZED_FOLDER})
  target_link_libraries(${program}_sanitized PRIVATE ${ARG_LINK} GTest::gmock GTest::gtest GTest::gtest_main)
  target_link_options(${program}_sanitized PRIVATE ${SANITIZERS})
  add_dependencies(sanitized ${program}_sanitized)
endfunction()

# Each program runs in four parts, not test by test, because starting a sanitized process is slow.
function(suite_sanitized_test program arguments part)
  set(settings ${ARGN} SUITE_TEST=1 UBSAN_OPTIONS=print_stacktrace=1
    LSAN_OPTIONS=suppressions='${CMAKE_SOURCE_DIR}/scripts/leaks.txt':print_suppressions=0)
  file(APPEND ${SANITIZED_FOLDER}/CTestTestfile.cmake
    "add_test(${program}${part} \"${SANITIZED_FOLDER}/${program}_sanitized\" ${arguments})\n"
    "set_tests_properties(${program}${part} PROPERTIES TIMEOUT 900 WORKING_DIRECTORY \"${CMAKE_SOURCE_DIR}\""
    " ENVIRONMENT \"${settings}\")\n")
endfunction()
