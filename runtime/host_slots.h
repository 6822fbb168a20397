// What the board and the game's library ask of the host: the disc's files and sectors, and the
// pads.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace trevask {

using DiscFileReader = std::function<bool(const std::string& name, std::vector<uint8_t>& out)>;
using DiscFileLister = std::function<std::vector<std::string>(bool extra)>;
// Sectors are counted as frame addresses: the first sector of the first track is 150.
using DiscSectorReader = std::function<bool(uint32_t sector, uint8_t* buffer)>;
using PadReader = std::function<uint16_t(int port)>;

void SetDiscFileReader(DiscFileReader reader);
void SetExtraDiscFileReader(DiscFileReader reader);
void SetDiscFileLister(DiscFileLister lister);
void SetDiscSectorReader(DiscSectorReader reader);
void SetPadReader(PadReader reader);

bool ReadDiscFile(const std::string& name, std::vector<uint8_t>& out);
bool ReadExtraDiscFile(const std::string& name, std::vector<uint8_t>& out);
std::vector<std::string> DiscFileNames(bool extra);
bool ReadDiscSector(uint32_t sector, uint8_t* buffer);
uint16_t ReadPad(int port);

}  // namespace trevask
