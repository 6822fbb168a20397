# korvane_translated_code(NAME DATABASE... [SETS count]): an object library of the code that the translator
# makes of block databases, with the table of its sets. A program that links it runs this code in place of
# korvane's own. The number of sets follows from the databases, unless these are made by the build itself.
function(korvane_translated_code name)
  cmake_parse_arguments(PARSE_ARGV 1 code "" "SETS" "")
  set(databases ${code_UNPARSED_ARGUMENTS})
  if(NOT code_SETS)
    set(blocks 0)
    foreach(database IN LISTS databases)
      set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${database})
      file(STRINGS ${database} lines REGEX "^[^#]")
      list(LENGTH lines count)
      math(EXPR blocks "${blocks} + ${count}")
    endforeach()
    math(EXPR code_SETS "(${blocks} + 399) / 400")
  endif()

  set(folder ${CMAKE_CURRENT_BINARY_DIR}/${name}_code)
  file(MAKE_DIRECTORY ${folder})
  set(sources ${folder}/block_tables.cpp)
  if(code_SETS GREATER 0)
    math(EXPR last "${code_SETS} - 1")
    foreach(set RANGE ${last})
      list(APPEND sources ${folder}/set_${set}.cpp)
    endforeach()
  endif()
  add_custom_command(OUTPUT ${sources} COMMAND translator ${folder} ${code_SETS} ${databases}
                     DEPENDS translator ${databases} VERBATIM)
  add_library(${name} OBJECT ${sources})
  target_link_libraries(${name} PUBLIC korvane_flags)
  # Guest code may compare a register with itself, or move it there.
  target_compile_options(${name} PRIVATE -Wno-tautological-compare -Wno-self-assign)
endfunction()
