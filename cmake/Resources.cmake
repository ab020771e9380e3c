# suite_resources(Name): compiles all text files in resources/Name/ to build/bin/Name.res, which is loaded at run time.
# Also generates headers: Name_<text file>_ids.h with the ids of each text file, and Name_texts.inc with the strings.
# They are generated before anything is compiled, and change only when the ids in their text file do.
set(RESOURCE_TOOLS ${CMAKE_SOURCE_DIR}/tools/resources)
set(LOOK_TOKENS ${CMAKE_SOURCE_DIR}/resources/look/tokens.ini)
file(GLOB RESOURCE_SCRIPTS CONFIGURE_DEPENDS ${RESOURCE_TOOLS}/*.py)
find_package(Python3 REQUIRED COMPONENTS Interpreter)

function(suite_resources name)
  file(GLOB texts CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/resources/${name}/*.txt)
  set(headers ${CMAKE_BINARY_DIR}/generated/${name}_texts.inc)
  foreach(file IN LISTS texts)
    get_filename_component(subject ${file} NAME_WE)
    list(APPEND headers ${CMAKE_BINARY_DIR}/generated/${name}_${subject}_ids.h)
  endforeach()
  set(target ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/${name}.res)
  set(styles ${CMAKE_SOURCE_DIR}/platform/windows/window.h ${CMAKE_SOURCE_DIR}/platform/windows/controls/control_styles.h)
  file(MAKE_DIRECTORY ${CMAKE_RUNTIME_OUTPUT_DIRECTORY})
  add_custom_command(OUTPUT ${target}
    BYPRODUCTS ${headers}
    COMMAND ${Python3_EXECUTABLE} ${RESOURCE_TOOLS}/compile.py ${name} ${LOOK_TOKENS} ${target}
            --styles ${styles} --texts ${texts} --headers ${CMAKE_BINARY_DIR}/generated
    DEPENDS ${texts} ${RESOURCE_SCRIPTS} ${LOOK_TOKENS} ${styles}
    COMMENT "Resources of ${name}" VERBATIM)
  # Sub-folders named after a language contain translated copies of the text files, which become Name.<language>.
  set(targets ${target})
  file(GLOB translations CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/resources/${name}/*/*.txt)
  set(languages "")
  foreach(file IN LISTS translations)
    get_filename_component(folder ${file} DIRECTORY)
    list(APPEND languages ${folder})
  endforeach()
  list(REMOVE_DUPLICATES languages)
  foreach(folder IN LISTS languages)
    get_filename_component(language ${folder} NAME)
    set(translated ${translations})
    list(FILTER translated INCLUDE REGEX "/${language}/[^/]*$")
    set(target ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/${name}.${language})
    add_custom_command(OUTPUT ${target}
      COMMAND ${Python3_EXECUTABLE} ${RESOURCE_TOOLS}/compile.py ${name} ${LOOK_TOKENS} ${target}
              --styles ${styles} --texts ${texts} --translated ${translated}
      DEPENDS ${targets} ${translated} VERBATIM)
    list(APPEND targets ${target})
  endforeach()
  add_custom_target(${name}_resources ALL DEPENDS ${targets})
  add_dependencies(generated_headers ${name}_resources)
endfunction()

set(LOOK_HEADER ${CMAKE_BINARY_DIR}/generated/look_tokens.h)
add_custom_command(OUTPUT ${LOOK_HEADER}
  COMMAND ${CMAKE_COMMAND} -E make_directory ${CMAKE_BINARY_DIR}/generated
  COMMAND ${Python3_EXECUTABLE} ${RESOURCE_TOOLS}/look.py ${LOOK_TOKENS} ${LOOK_HEADER}
  DEPENDS ${RESOURCE_TOOLS}/look.py ${LOOK_TOKENS} VERBATIM)
add_custom_target(generated_headers DEPENDS ${LOOK_HEADER})

# The icons' licence requires that its text is distributed with them.
set(ICON_LICENCE ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/licences/bootstrap-icons.txt)
add_custom_command(OUTPUT ${ICON_LICENCE}
  COMMAND ${CMAKE_COMMAND} -E copy /usr/share/doc/bootstrap-icons/copyright ${ICON_LICENCE} VERBATIM)
add_custom_target(licences ALL DEPENDS ${ICON_LICENCE})
