// Whether both games are still the same: hashes of their states at the same frames, compared.
#pragma once

#include <cstdint>
#include <map>
#include <optional>

namespace port {

class StateCheck {
  public:
    static constexpr uint64_t kInterval = 60;  // Frames from one hash to the next.

    // The frame is the one that the state stands before.
    void AddOwn(uint64_t frame, uint32_t hash);
    // Leaves out what can't belong to a frame near those that both sides have confirmed.
    void AddPeer(uint64_t frame, uint32_t hash, uint64_t confirmed);
    // The first frame at which the games differ, told once.
    std::optional<uint64_t> Compare(uint64_t confirmed);

    uint64_t newestFrame = 0;  // Of the own hashes; 0 = none yet.
    uint32_t newestHash = 0;

  private:
    std::map<uint64_t, uint32_t> ownHashes, peerHashes;
};

}  // namespace port
