// Where a song loops, by the comments LOOPSTART, LOOPEND and LOOPLENGTH of its file.
#pragma once

#include <cstdint>
#include <string_view>

namespace port {

class Decoder;

class LoopTags {
  public:
    // NAME=VALUE. The last comment of a name holds.
    void Read(std::string_view comment);
    // Once, after the last comment.
    void ApplyTo(Decoder& decoder) const;

  private:
    int64_t start = -1, end = -1, length = -1;
};

}  // namespace port
