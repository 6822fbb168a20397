# korvane_embed(TARGET NAME FILE): the file's bytes, which the target's code declares as
#   namespace ostrel { extern const std::span<const uint8_t> NAME; }
function(korvane_embed target name file)
  get_filename_component(file ${file} ABSOLUTE)
  set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${file})
  file(READ ${file} bytes HEX)
  string(REGEX REPLACE "(..)" "0x\\1," bytes "${bytes}")
  set(source ${CMAKE_CURRENT_BINARY_DIR}/${name}.cpp)
  file(CONFIGURE OUTPUT ${source} @ONLY CONTENT "#include <cstdint>
#include <span>

namespace ostrel {
namespace {
constexpr uint8_t kBytes[] = {@bytes@};
}
extern const std::span<const uint8_t> @name@;
const std::span<const uint8_t> @name@ = kBytes;
}
")
  target_sources(${target} PRIVATE ${source})
endfunction()
